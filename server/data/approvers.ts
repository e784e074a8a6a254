/** Who decides: whom a step goes to, and whom it can be given to. */
import { APPROVER, DECISION, FLOW_NODE, type Decision } from '@/shared/approvals'
import { same } from '@/shared/codes'
import type { Context } from '../store/area'
import { ADMIN_ROLE, type User } from '../store/firm'
import { refuse } from '../store/outcome'
import type { World } from '../store/world'
import { type FlowStep, type StepUser } from './approvalFlow'

/** Who launches an approval. */
type Launcher = Pick<Context, 'world' | 'user'>

export const OWN_REQUEST = '发起人不能审批自己的申请'

/** The users who may decide at a step, or are informed there. */
export function candidates({ world, user: launcher }: Launcher, { approvalType, userIds, roleIds }: FlowStep) {
  const colleagues = world.colleagues(launcher)
  const all = userIds
    ? colleagues.filter(({ id }) => userIds.includes(id))
    : roleIds
      ? colleagues.filter(({ roleId }) => roleIds.includes(roleId))
      : colleagues
  // Nobody approves their own request while somebody else can, unless the template names them.
  const others = all.filter(({ id }) => id !== launcher.id)
  return approvalType === APPROVER.named || !others.length ? all : others
}

/** The head of the department, or of the firm when the head asks for themselves. */
function headFor(world: World, launcher: User, deptId: number | '') {
  const dept = world.depts.find(({ id }) => id === deptId)
  const admins = world.colleagues(launcher).filter(({ roleId }) => roleId === ADMIN_ROLE)
  return [dept?.chargeUser, ...admins.map(({ id }) => id)].find((id) => id && id !== launcher.id) ?? launcher.id
}

/** Some user chooses these approvers. */
export const CHOSEN_APPROVERS: string[] = [APPROVER.chosenAtLaunch, APPROVER.chosenBefore]

/** The people of a step as it begins. `named` are those whom somebody chose for it. */
export function stepUserIds(by: Launcher, step: FlowStep, deptId: number | '', named: unknown[] = []): number[] {
  const { world, user: launcher } = by
  const ids = candidates(by, step).map(({ id }) => id)
  const among = (ids: number[]) => ids.filter((id) => named.some((each) => same(each, id)))
  if (step.type === FLOW_NODE.launcher) return [launcher.id]
  if (step.type === FLOW_NODE.copied) {
    const more = step.allowsMore ? among(world.colleagues(launcher).map(({ id }) => id)) : []
    return [...new Set([...ids, ...more])].filter((id) => id !== launcher.id)
  }
  if (CHOSEN_APPROVERS.includes(step.approvalType!)) {
    if (!ids.includes(launcher.id) && among([launcher.id]).length) refuse(OWN_REQUEST)
    const { always = [], choseType } = step
    const chosen = among(ids)
    if (choseType === 'SINGLE') return (chosen.length ? chosen : always).slice(0, 1)
    return [...new Set([...always, ...chosen])]
  }
  return step.approvalType === APPROVER.departmentHead ? [headFor(world, launcher, deptId)] : ids
}

export const newStepUsers = (world: World, ids: number[], status: Decision = DECISION.ahead): StepUser[] =>
  ids.map((userId) => ({ id: world.nextId(), userId, status, isRead: '0' }))

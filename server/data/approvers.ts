/** Who decides at a step, and who can be chosen to. */
import { APPROVER, DECISION, FLOW_NODE, type Decision } from '@/shared/approvals'
import { same } from '@/shared/codes'
import type { Context } from '../store/area'
import { ADMIN_ROLE, type User } from '../store/firm'
import { refuse } from '../store/outcome'
import type { World } from '../store/world'
import { type FlowStep, type StepUser } from './approvalFlow'

/** The context of the launcher. */
type Launcher = Pick<Context, 'world' | 'user'>

export const OWN_REQUEST = '发起人不能审批自己的申请'

/** Returns the users who can decide at a step or get a copy there. */
export function candidates({ world, user: launcher }: Launcher, { approvalType, userIds, roleIds }: FlowStep) {
  const colleagues = world.colleagues(launcher)
  const all = userIds
    ? colleagues.filter(({ id }) => userIds.includes(id))
    : roleIds
      ? colleagues.filter(({ roleId }) => roleIds.includes(roleId))
      : colleagues
  // Launchers do not approve their own requests, unless the template names them or nobody else can.
  const others = all.filter(({ id }) => id !== launcher.id)
  return approvalType === APPROVER.named || !others.length ? all : others
}

/** Returns the head of the department, or an administrator if the launcher is the head. */
function headFor(world: World, launcher: User, deptId: number | '') {
  const dept = world.depts.find(({ id }) => id === deptId)
  const admins = world.colleagues(launcher).filter(({ roleId }) => roleId === ADMIN_ROLE)
  return [dept?.chargeUser, ...admins.map(({ id }) => id)].find((id) => id && id !== launcher.id) ?? launcher.id
}

/** The steps whose approvers are chosen by a user. */
export const CHOSEN_APPROVERS: string[] = [APPROVER.chosenAtLaunch, APPROVER.chosenBefore]

/** Returns the users of a new step. `choice` holds the ids that the launcher or an approver has chosen for it. */
export function stepUserIds(ctx: Launcher, step: FlowStep, deptId: number | '', choice: unknown[] = []): number[] {
  const { world, user: launcher } = ctx
  const ids = candidates(ctx, step).map(({ id }) => id)
  const among = (ids: number[]) => ids.filter((id) => choice.some((each) => same(each, id)))
  if (step.type === FLOW_NODE.launcher) return [launcher.id]
  if (step.type === FLOW_NODE.copied) {
    const more = step.allowsMore ? among(world.colleagues(launcher).map(({ id }) => id)) : []
    return [...new Set([...ids.filter((id) => id !== launcher.id), ...more])]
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

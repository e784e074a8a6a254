/** Who decides: whom a step goes to, and whom it can be given to. */
import { APPROVER, DECISION, FLOW_NODE, type Decision } from '@/shared/approvals'
import { same } from '@/shared/codes'
import type { Ask } from '../store/area'
import { ADMIN_ROLE, type Person } from '../store/firm'
import type { World } from '../store/world'
import { type FlowStep, type StepUser } from './approvalFlow'

type Who = Pick<Ask, 'world' | 'user'>

/** Whom a step can be given to by somebody else. */
export function candidates({ world, user }: Who, { people, roleIds }: FlowStep) {
  const colleagues = world.colleagues(user)
  return people
    ? colleagues.filter(({ id }) => people.includes(id))
    : roleIds
      ? colleagues.filter(({ roleId }) => roleIds.includes(roleId))
      : colleagues
}

/** The head of the department, or of the firm when the head asks for themselves. */
function headFor(world: World, launcher: Person, deptId: number | '') {
  const dept = world.depts.find(({ id }) => id === deptId)
  const admins = world.colleagues(launcher).filter(({ roleId }) => roleId === ADMIN_ROLE)
  return [dept?.chargeUser, ...admins.map(({ id }) => id)].find((id) => id && id !== launcher.id) ?? launcher.id
}

/** Some user chooses these approvers. */
export const FREE: string[] = [APPROVER.chosenAtLaunch, APPROVER.chosenBefore]

/** The people of a step as it begins. `named` are those whom somebody chose for it. */
export function peopleOf(ask: Who, step: FlowStep, deptId: number | '', named: unknown[] = []): number[] {
  const { world, user: launcher } = ask
  const ids = candidates(ask, step).map(({ id }) => id)
  const among = (ids: number[]) => ids.filter((id) => named.some((each) => same(each, id)))
  if (step.type === FLOW_NODE.launcher) return [launcher.id]
  if (step.type === FLOW_NODE.copied) {
    const more = step.takesMore ? among(world.colleagues(launcher).map(({ id }) => id)) : []
    return [...new Set([...ids, ...more])].filter((id) => id !== launcher.id)
  }
  if (FREE.includes(step.approvalType!)) return step.choseType === 'SINGLE' ? among(ids).slice(0, 1) : among(ids)
  if (step.approvalType === APPROVER.departmentHead) return [headFor(world, launcher, deptId)]
  // Nobody approves what they ask for, while there is somebody else who can.
  const others = ids.filter((id) => id !== launcher.id || step.people)
  return others.length ? others : ids
}

export const usersOf = (world: World, ids: number[], status: Decision = DECISION.ahead): StepUser[] =>
  ids.map((userId) => ({ id: world.nextId(), userId, status, isRead: '0' }))

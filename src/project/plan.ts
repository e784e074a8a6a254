import { isDone } from '@/business/nodes/nodeActions'
import { APPROVAL_STATE, DECISION } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import type { PlannedLaunch, WorkflowNode, WorkflowPoint } from '@/shared/nodes'
import type { WorkflowLink } from './project'

export type NameOf = (userId: Code | undefined) => string

/** The states of launched approvals and of approval points. */
const STATES: Record<string, string | undefined> = {
  [DECISION.ahead]: '未开始',
  [DECISION.open]: '审批中',
  [DECISION.agreed]: '审批通过',
  [DECISION.refused]: '已拒绝',
  [DECISION.handedOn]: '已转交',
}

export const isFinished = (node: WorkflowNode) =>
  node.nodeType === 'TASK' ? isDone(node) : same(node.approvalInfo?.status, APPROVAL_STATE.approved)

/** "(3/4)": the completed part of a stage. */
export const doneCount = ({ nodes }: WorkflowLink) =>
  nodes ? `(${nodes.filter(isFinished).length}/${nodes.length})` : ''

const stateOf = ({ approvalInfo }: PlannedLaunch) => STATES[String(approvalInfo?.status)]
export const launchText = (node: PlannedLaunch, nameOf: NameOf) =>
  stateOf(node) ?? `等待${nameOf(node.starterId)}发起这个审批`

/** Whether a node is late. Approvals count only after their launch, tasks until they are done. */
export const alarmOf = (node: WorkflowNode) =>
  (node.nodeType === 'TASK' ? isDone(node) : !stateOf(node)) ? undefined : node.alarmState

/** Whether a point may wait for a user. Only the server knows whether a user who is not among its approvers may decide. */
export function mayWaitFor(
  { pointUsers = [], pointState = DECISION.open }: Partial<WorkflowPoint>,
  userId: Code | false,
) {
  const own = pointUsers.filter((user) => same(user.userId, userId))
  const isOpen = ({ status, resultCode }: (typeof own)[number]) =>
    same(status, DECISION.open) && !same(resultCode, DECISION.handedOn)
  return same(pointState, DECISION.open) && (!own.length || own.some(isOpen))
}

const WAYS: Record<string, string | undefined> = { AND: '会签', OR: '或签' }

/** The approvers of a point and its state: a single approver by name, several as a number with the names below. */
export function approversOf({ pointUsers, approvalWay, pointState }: WorkflowPoint, nameOf: NameOf) {
  const users = pointUsers ?? []
  const name = STATES[String(pointState)]
  const state = name ? `(${name})` : ''
  const way = WAYS[String(approvalWay)]
  if (users.length === 1) return { text: nameOf(users[0].userId) + state, names: [] }
  // Users who have handed their decision on do not count.
  const counted = users.filter(({ resultCode }) => !same(resultCode, DECISION.handedOn))
  if (!way && counted.length > 1)
    return { text: nameOf(users.find(({ isTurned }) => same(isTurned, 1))?.userId) + state, names: [] }
  return {
    text: `${counted.length}人${way ?? ''}${state}`,
    names: counted.map(({ userId }) => nameOf(userId)),
  }
}

import { isDone } from '@/business/nodes/nodeActions'
import { same, type Code } from '@/shared/codes'
import type { PlannedLaunch, WorkflowNode, WorkflowPoint } from '@/shared/nodes'
import type { WorkflowLink } from './project'

export type NameOf = (userId: Code | undefined) => string

const AGREED = 3
const LAUNCHED: Record<string, string | undefined> = {
  1: '未开始',
  2: '审批中',
  [AGREED]: '审批通过',
  4: '已拒绝',
  5: '已转交',
}

export const isFinished = (node: WorkflowNode) =>
  node.nodeType === 'TASK' ? isDone(node) : same(node.approvalInfo?.status, AGREED)

/** "样品验证(3/4)": how much of a stage is done. */
export const stageTitle = ({ linkName = '', nodes }: WorkflowLink) =>
  nodes ? `${linkName}(${nodes.filter(isFinished).length}/${nodes.length})` : linkName

const stateOf = ({ approvalInfo }: PlannedLaunch) => LAUNCHED[String(approvalInfo?.status)]
export const launchText = (node: PlannedLaunch, nameOf: NameOf) =>
  stateOf(node) ?? `等待${nameOf(node.starterId)}发起这个审批`

/** Whether a node is early or late. That of an approval counts from its launch, that of a task until it is done. */
export const alarmOf = (node: WorkflowNode) =>
  (node.nodeType === 'TASK' ? isDone(node) : !stateOf(node)) ? undefined : node.alarmState

const POINT_STATES: Record<string, string | undefined> = {
  1: '(未开始)',
  2: '(审批中)',
  3: '(审批通过)',
  4: '(已拒绝)',
  5: '(已转交)',
}
const WAYS: Record<string, string | undefined> = { AND: '会签', OR: '或签' }

/** Who decides at a point, and how it stands: one by name, several by their number with the names below. */
export function deciders({ pointUsers, approvalWay, pointState }: WorkflowPoint, nameOf: NameOf) {
  const users = pointUsers ?? []
  const state = POINT_STATES[String(pointState)] ?? ''
  const way = WAYS[String(approvalWay)]
  if (users.length === 1) return { text: nameOf(users[0].userId) + state, names: [] }
  // Whoever has handed the decision on counts no more.
  const counted = users.filter(({ resultCode }) => !same(resultCode, 5))
  if (!way && counted.length > 1)
    return { text: nameOf(users.find(({ isTurned }) => same(isTurned, 1))?.userId) + state, names: [] }
  return {
    text: `${counted.length}人${way ?? ''}${state}`,
    names: counted.map(({ userId }) => nameOf(userId)),
  }
}

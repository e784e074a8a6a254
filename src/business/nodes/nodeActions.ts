import type { Page } from '@/kit/page'
import { getUserId } from '@/kit/prefs'
import { unansweredAttempt } from '@/kit/unanswered'
import { same, type Code } from '@/shared/codes'
import {
  checkTaskFinishable,
  isOngoing,
  PROJECT_STATE,
  TASK_STATE,
  type NodeState,
  type PlannedTask,
  type ProjectTask,
} from '@/shared/nodes'

/** The next action of a task's executor. */
type NodeAction = 'start' | 'finish'

const PATHS: Record<NodeAction, string> = {
  start: 'Api/workflow/link/node/start',
  finish: 'Api/workflow/link/node/finishTaskNode',
}

/** The confirmation before each action, with the label of its button. */
export type Questions = Record<NodeAction, [title: string, yes?: string]>
const QUESTIONS: Questions = {
  start: ['您确定开始这个任务?'],
  finish: ['确定修改成 "完成" 状态吗？'],
}

/** Changes of a task that the server has confirmed. */
export interface TaskChanges extends Partial<Omit<PlannedTask, 'task'>> {
  task?: Partial<ProjectTask>
}
const CHANGES: Record<NodeAction, TaskChanges> = {
  start: { nodeState: 'DOING', task: { taskState: TASK_STATE.ongoing } },
  finish: { nodeState: 'FINISH', task: { taskState: TASK_STATE.done } },
}
export const withChanges = <N extends PlannedTask>(node: N, { task, ...changes }: TaskChanges) =>
  ({ ...node, ...changes, task: { ...node.task, ...task } }) as N

export const isDone = ({ task }: Pick<PlannedTask, 'task'>) => same(task?.taskState, TASK_STATE.done)
export const executorOf = ({ taskExecutor, task }: Pick<PlannedTask, 'taskExecutor' | 'task'>) =>
  taskExecutor || task?.taskExecutor

/**
 * Returns what tapping a task's state does: an action, an error message, or nothing. Only the executor can change the
 * state.
 */
export function nextAction(
  node: PlannedTask,
  workflowState?: Code,
  userId: Code | false = getUserId(),
): { action?: NodeAction; refusal?: string } {
  if (isDone(node) || !same(executorOf(node), userId)) return {}
  if (same(workflowState, PROJECT_STATE.archived)) return { refusal: '项目已归档无法修改任务状态' }
  if (node.nodeState === 'WAITING') return { action: 'start' }
  // In all other states the server decides.
  const refusal = node.nodeState === 'DOING' ? checkTaskFinishable(node) : ''
  return refusal ? { refusal } : { action: 'finish' }
}

/**
 * Starts or finishes a task after confirmation, whichever comes next. Returns what this has changed, or `undefined`
 * if it was not done.
 */
export async function changeTaskState(page: Page, node: PlannedTask, workflowState?: Code, questions = QUESTIONS) {
  const { action, refusal } = nextAction(node, workflowState)
  if (refusal) page.toast(refusal)
  if (!action) return
  const [title, yes] = questions[action]
  if (!(await page.confirmed({ title }, yes))) return
  if (await page.change(PATHS[action], { nodeId: node.id }, { asForm: true })) return CHANGES[action]
}

const URGED: NodeState[] = ['WAITING', 'DOING']
export const mayUrge = ({ nodeState }: Pick<PlannedTask, 'nodeState'>, workflowState?: Code) =>
  isOngoing(workflowState) && !!nodeState && URGED.includes(nodeState)

/**
 * Reminds the executor of a task, given by `projectId` and `nodeId`, or the approvers of an approval. If an earlier
 * reminder may have arrived, the user decides whether to send another one.
 */
export async function sendReminder(page: Page, about: object) {
  const question = '上次催办没有收到回复，可能已经送达'
  const unanswered = unansweredAttempt('reminder', about)
  await page.save('Api/projectTask/sendUrge', about, { unanswered, question, maySkip: false, done: '您已发送催办' })
}

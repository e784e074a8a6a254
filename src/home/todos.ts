/** To-dos and the content of their cards, for all projects and approvals or for one project. */
import type { ListRow } from '@/business/list/pagedList'
import type { Tone } from './messages'
import type { Code, NodeId, ProjectId, WorkflowId } from '@/shared/codes'
import { formatTimeStr, momentOf, type ServerTime } from '@/shared/dates'
import type { NodeState, PlannedTask, WorkflowNode, WorkflowPoint } from '@/shared/nodes'
import type { UserInfo } from '@/shared/people'
import { same } from '@/shared/codes'
import { withBreaks } from '@/shared/markup'
import { getApprovalShowField, type ApprovalShowField } from '@/shared/summaries'

/** A task to start or finish, an approval to launch, or an approval point or approval to decide. */
type ToDoType = 'TASK' | 'COMPONENT' | 'POINT' | 'APPROVAL_FLOW'

/** A to-do from `Api/workBench/getToDoByUser`, for all projects and approvals. */
export interface ToDoItem {
  toDoType?: ToDoType | 'APPROVAL'
  id: Code
  /** The node of the task or approval in the plan, or the approval point. Decisions are sent with it. */
  businessId?: Code
  /** For an approval point: the node that it belongs to. */
  nodeId?: NodeId
  nodeType?: WorkflowNode['nodeType']
  workflowId?: WorkflowId
  workflowRelId?: ProjectId
  workflowName?: string
  taskContent?: string
  nodeState?: NodeState
  alarmState?: PlannedTask['alarmState']
  previewOvertimeDate?: ServerTime
  taskExecutor?: Code
  starterId?: Code
  approvalName?: string
  approvalConfigName?: string
  approvalConfigId?: Code
  nodePointAuthorityToDoList?: WorkflowPoint['authorities']
  createUserId?: Code
  userName?: string
  flowId?: Code
  approvalId?: Code
  showFieldsAll?: string
  showNewFields?: string
  startDate?: ServerTime
  updateTime?: ServerTime
}

/** A to-do from `Api/workflow/getMyTodo`, for one project; contains the whole node. */
export interface MyTodoItem {
  type?: ToDoType
  /** Missing for approvals to decide. */
  businessId?: Code
  nodeId?: NodeId
  data?: WorkflowNode
  approvalConfig?: { id: Code; approvalName?: string }
  approvalInfo?: {
    userName?: string
    approvalName?: string
    approvalId: Code
    flowId: Code
    approvalFlows?: { id: Code; showFieldsAll?: string; showNewFields?: string }[]
  }
  startDate?: ServerTime
  updateTime?: ServerTime
}

export interface Todo extends Omit<ToDoItem, 'toDoType' | 'businessId'>, ListRow {
  /** Includes the kind, because ids of different kinds can be the same. */
  id: string
  type: ToDoType
  businessId: Code
  /** The stage, for the to-dos of a single project. */
  linkName?: string
  time: string
  summary: ApprovalShowField[]
}

const TYPES: Record<string, ToDoType | undefined> = {
  TASK: 'TASK',
  COMPONENT: 'COMPONENT',
  POINT: 'POINT',
  APPROVAL: 'APPROVAL_FLOW',
  APPROVAL_FLOW: 'APPROVAL_FLOW',
}

/** Returns `undefined` for items of an unknown type, which have no card. */
export function todoOf(item: ToDoItem): Todo | undefined {
  const type = TYPES[item.toDoType ?? '']
  if (!type) return
  const businessId = item.businessId || item.id
  const { startDate, updateTime } = item
  return {
    ...item,
    linkName: undefined,
    type,
    businessId,
    id: `${type} ${businessId}`,
    nodeId: type === 'POINT' ? item.nodeId : businessId,
    time: formatTimeStr(type === 'APPROVAL_FLOW' ? startDate || updateTime : updateTime || startDate),
    summary: getApprovalShowField(item.showFieldsAll || item.showNewFields),
  }
}

export function todoInProject({
  type,
  businessId,
  nodeId,
  data: node,
  approvalConfig,
  approvalInfo,
  startDate,
  updateTime,
}: MyTodoItem) {
  const isTask = node?.nodeType === 'TASK'
  const id = businessId || approvalInfo?.flowId || ''
  const todo = todoOf({
    ...node,
    ...approvalInfo,
    ...approvalInfo?.approvalFlows?.find(({ id }) => same(id, approvalInfo.flowId)),
    toDoType: type,
    id,
    businessId: id,
    nodeId: node?.id ?? nodeId,
    startDate,
    updateTime,
    taskContent: isTask ? node.task?.taskContent || node.taskContent : undefined,
    approvalConfigId: approvalConfig?.id,
    approvalConfigName: approvalConfig?.approvalName,
    nodePointAuthorityToDoList: node?.points?.find(({ id }) => same(id, businessId))?.authorities,
  })
  return todo && { ...todo, linkName: node?.linkName }
}

/** Whether the approver has fields to fill in. */
export const pointNeedsForm = ({ nodePointAuthorityToDoList }: Todo) =>
  !!nodePointAuthorityToDoList?.some(({ authority }) => authority === 'W')

/** All known users by id: colleagues, and the users of partner firms. */
export interface People {
  colleagues: Record<string, Pick<UserInfo, 'nickname'> | undefined>
  partners: Record<string, { companyName?: string } | undefined>
}

/** Returns the user whose name is on a card. */
export function namedUser({ type, nodeType, taskExecutor, starterId, createUserId }: Todo) {
  if (type === 'APPROVAL_FLOW') return createUserId
  if (type === 'POINT') return nodeType === 'TASK' ? taskExecutor : starterId
}

const DELETED = '(审批已被删除)'
const DECIDE = ', 需要您审批'

/** Returns the submitter of an approval: the firm, if it comes from a partner. */
export const submitterOf = ({ createUserId, userName }: Todo, { colleagues, partners }: People) =>
  partners[String(createUserId)]?.companyName || colleagues[String(createUserId)]?.nickname || userName

/** Returns the title of a card; `name` is the link in it. */
export function todoTitle(todo: Todo, people: People): { lead: string; name: string; tail: string } {
  const { type, nodeType, taskContent, taskExecutor, starterId, approvalName, approvalConfigName } = todo
  // After the sign-in the names are still loading.
  const isKnown = Object.keys(people.colleagues).length > 0
  const nickname = (id: Code | undefined, missing: string) =>
    people.colleagues[String(id)]?.nickname || (isKnown ? missing : '')

  if (type === 'TASK') return { lead: '', name: withBreaks(taskContent) || '没有内容', tail: '' }
  if (type === 'COMPONENT')
    return { lead: '需要您发起的', name: approvalName || approvalConfigName || DELETED, tail: '' }
  if (type === 'APPROVAL_FLOW') {
    const submitter = submitterOf(todo, people) || '(发起人已被删除)'
    return { lead: `${submitter}提交的`, name: approvalName || DELETED, tail: DECIDE }
  }
  return nodeType === 'TASK'
    ? {
        lead: `${nickname(taskExecutor, '(任务执行者已被删除)')}执行的`,
        name: withBreaks(taskContent) || '(未填写任务内容)',
        tail: DECIDE,
      }
    : {
        lead: `${nickname(starterId, '(发起人已被删除)')}发起的`,
        name: approvalConfigName || approvalName || DELETED,
        tail: DECIDE,
      }
}

/** "2026-06-21 18:00 (周日)" */
export function dueText(due?: ServerTime) {
  const day = momentOf(due)
  return formatTimeStr(due) + (day.isValid() ? ` (周${'日一二三四五六'[day.day()]})` : '')
}

/** Returns the state of a task. */
export function todoState({ nodeState, alarmState }: Todo): { text: string; tone: Tone } | undefined {
  if (nodeState === 'WAITING') return { text: '待开始', tone: 'idle' }
  if (nodeState !== 'DOING') return
  return alarmState === 'ALARM'
    ? { text: '预警', tone: 'warn' }
    : alarmState === 'OVERTIME'
      ? { text: '超期', tone: 'danger' }
      : { text: '正常', tone: 'good' }
}

/** The server's number of to-dos of each kind. */
export type ToDoStatistical = Partial<
  Record<(typeof COUNTERS)[number]['key'] | 'allTodoNum' | 'projectTaskComponentNum', number>
>

const runs = ({ type, nodeState }: Todo) => type === 'TASK' && nodeState === 'DOING'

/** The counters that filter the cards. Approval points have none. */
export const COUNTERS = [
  { key: 'doingTaskNum', text: '进行中的任务', tone: 'good', holds: runs },
  {
    key: 'taskAlarmNum',
    text: '预警的任务',
    tone: 'warn',
    holds: (todo: Todo) => runs(todo) && todo.alarmState === 'ALARM',
  },
  {
    key: 'taskOvertimeNum',
    text: '超期的任务',
    tone: 'danger',
    holds: (todo: Todo) => runs(todo) && todo.alarmState === 'OVERTIME',
  },
  {
    key: 'notBeginTaskNum',
    text: '待开始的任务',
    tone: undefined,
    holds: ({ type, nodeState }: Todo) => type === 'TASK' && (nodeState === 'WAITING' || nodeState === 'SUSPEND'),
  },
  { key: 'componentNum', text: '待发起的审批', tone: undefined, holds: ({ type }: Todo) => type === 'COMPONENT' },
  { key: 'stayApprovalNum', text: '待审批', tone: undefined, holds: ({ type }: Todo) => type === 'APPROVAL_FLOW' },
] as const

/** The nodes of a project's plan as they travel: tasks, and approvals that somebody is to launch. */
import { attachmentsOf, type BizAttachment } from './attachments'
import { same, type Code, type NodeId, type ProjectId, type TaskId, type WorkflowId } from './codes'
import { isBlank } from './text'

/** `DOING` can be finished, `WAITING` can be started; only the server suspends. */
export const NODE_STATES = {
  NOTBEGIN: '未开始',
  WAITING: '待开始',
  DOING: '进行中',
  SUSPEND: '暂停中',
  FINISH: '已完成',
}
export type NodeState = keyof typeof NODE_STATES

/** The field of a project's form that holds the project's name. */
export const PROJECT_NAME = 'workflowTitleName'

/** The states of a project: late ones go on all the same. */
export const PROJECT_STATE = {
  notStarted: '-1',
  ongoing: '05',
  warned: '02',
  overdue: '03',
  paused: '01',
  archived: '10',
} as const
export type ProjectState = (typeof PROJECT_STATE)[keyof typeof PROJECT_STATE]

/** What a user is in a project: the `participatorType` of its members, and the `power` of the one who asks. */
export const MEMBER_TYPE = { member: '1', subOwner: '5', owner: '9' } as const
export type MemberType = (typeof MEMBER_TYPE)[keyof typeof MEMBER_TYPE]

/** The `taskState` of a task. It follows from the node's state. */
export const TASK_STATE = { open: '0', ongoing: '1', done: '2' } as const
/** The `participatorRole` of those who take part in a task. */
export const TASK_ROLE = { executor: 1, participant: 2 } as const
export const isOngoing = (workflowState: unknown) =>
  [PROJECT_STATE.ongoing, PROJECT_STATE.warned, PROJECT_STATE.overdue].some((state) => same(state, workflowState))

/** What some people decide about a node's result. */
export interface WorkflowPoint {
  id: Code
  pointName?: string
  /** A `DECISION`. */
  pointState?: Code
  /** "AND": all of them decide, "OR": any one of them. */
  approvalWay?: string
  /** `status` is a `DECISION`, and so is `resultCode`: users who have handed on their decision do not count. */
  pointUsers?: { userId: Code; status?: Code; isTurned?: Code; resultCode?: Code }[]
  /** What may be done there with each field of the project's form: "W" fill in, "R" read, "H" nothing. */
  authorities?: { fieldId: Code; authority?: string }[]
  isMilestone?: Code
  startDate?: string
  commentList?: object[]
  /** What the point's discussion is filed under. */
  businessId: Code
  workflowLinkNodeId: NodeId
}

interface Planned {
  id: NodeId
  workflowId: WorkflowId
  workflowRelId: ProjectId
  /** Its stage. */
  workflowLinkId: Code
  linkName?: string
  nodeState?: NodeState
  /** Only what is to be done now can be late. */
  alarmState?: 'NORMAL' | 'ALARM' | 'OVERTIME'
  isMilestone?: Code
  createUser?: Code
  /** What is planned, and what has happened. */
  previewStartDate?: string
  previewOvertimeDate?: string
  startDate?: string
  endDate?: string
  timeConsumingStr?: string
  points?: WorkflowPoint[]
}

/** A task in its place in the plan. */
export interface PlannedTask extends Planned {
  nodeType: 'TASK'
  businessId: TaskId
  taskContent?: string
  taskExecutor?: Code
  /** "******" when the current user may not see the task. */
  labelColor?: Code
  /** 1: it can only be finished with a picture, or with a file. */
  taskPictureType?: Code
  taskAttachmentType?: Code
  authorities?: TaskFieldAuthority[]
  task?: ProjectTask
}

/** An approval that is launched when the project reaches it. */
export interface PlannedLaunch extends Planned {
  nodeType?: 'COMPONENT'
  nodeName?: string
  starterId?: Code
  /** Nothing when the template is gone. */
  approvalConfig?: { id: Code; approvalName?: string }
  /** Nothing until it is launched. `status`: 1 to 5; any other means the same. */
  approvalInfo?: { id: Code; status?: Code }
}

export type WorkflowNode = PlannedTask | PlannedLaunch

/** A task that is loaded by itself: it tells of its project as well. */
export interface TaskNode extends PlannedTask, WorkTimeSetting {
  workflowName?: string
  workflowState?: string
  /** Nothing until the project has begun. */
  workflowActualBeginDate?: string
  /** The project's template. */
  workflowConfigId: Code
  workflowConfigName?: string
  /** What the person is in the project: a `MEMBER_TYPE`; nothing for a stranger. */
  power?: Code
  /** 1 when the template laid the task down. */
  fromConfig?: Code
  /** 1: it stands in a chain of nodes, of which only the first has a start of its own. */
  isInRela?: Code
  isFirstNode?: Code
  /** When the project was archived. */
  fileTime?: string
  /** The records related to the task, by module. */
  relativeData?: Record<string, BizRelative[] | undefined>
}

/** A record related to a task, with the title field of its module. */
export interface BizRelative {
  id: Code
  createUser?: Code
  createTime?: string
  /** When the two were related. */
  relationTime?: string
  /** Who is in charge of a demand. */
  initiator?: Code
  [title: string]: unknown
}

/** A project's working days and hours; what is missing is as in most firms. */
export interface WorkTimeSetting {
  /** "0": only Sundays are free, "1": Saturdays, too. */
  restDayType?: Code
  /** "HH:mm" */
  workStartTime?: string
  workEndTime?: string
  /** The lunch break. */
  restStartTime?: string
  restEndTime?: string
}

/** Firms add fields of their own: their values stand under the fields' codes. */
export interface ProjectTask {
  id: TaskId
  projectId: ProjectId
  taskContent?: string
  /** A `TASK_STATE`. */
  taskState?: Code
  taskExecutor?: Code
  taskPriority?: Code
  labelTag?: Code
  labelColor?: Code
  taskRemark?: string
  /** 1: only those who take part may see it. */
  ifHide?: Code
  createTime?: string
  bizAttachmentList?: BizAttachment[]
  commentCnt?: number
  commentList?: object[]
  [ownField: string]: unknown
}

/** What a project asks of a task's field: the `authority` of a `TaskFieldAuthority`. */
export const TASK_FIELD = { free: '', required: '0', hidden: '1' } as const
export type TaskFieldSetting = (typeof TASK_FIELD)[keyof typeof TASK_FIELD]

/** Whether a task's field has to be filled in or is left out. */
export interface TaskFieldAuthority {
  fieldCode?: string
  authority?: Code
  workflowId?: ProjectId
}

type Finishable = Pick<PlannedTask, 'taskPictureType' | 'taskAttachmentType' | 'authorities'> & {
  task?: Partial<ProjectTask>
}

/** What a task still lacks before it can be finished, as people are told; empty when nothing does. */
export function checkTaskFinishable(node: Finishable) {
  const { task = {}, taskPictureType, taskAttachmentType, authorities } = node
  const lacksFile = (fieldCode: string) => !attachmentsOf(task.bizAttachmentList, fieldCode).length
  const missing = [
    ...(same(taskPictureType, 1) && lacksFile('taskImage') ? ['图片'] : []),
    ...(same(taskAttachmentType, 1) && lacksFile('taskAttachment') ? ['附件'] : []),
  ]
  if (missing.length) return `请上传${missing.join('与')}后才能完成任务`

  const isEmpty = (code = '') => {
    if (code === 'taskImage' || code === 'taskAttachment') return lacksFile(code)
    const value = [valueOf(node, code), task[code]].find((given) => !isBlank(given))
    // The first of the colours stands for none.
    return value === undefined || (code === 'labelColor' && same(value, 0))
  }
  return authorities?.some(
    ({ fieldCode, authority }) => same(authority, TASK_FIELD.required) && !!fieldCode && isEmpty(fieldCode),
  )
    ? '请完善带*项'
    : ''
}

/** The task's values stand on its node as well. */
const valueOf = (node: object, code: string): unknown => (node as Record<string, unknown>)[code]

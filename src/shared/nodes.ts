/** The nodes of a project's plan, as the server sends them: tasks, and approvals to be launched. */
import { attachmentsOf, type BizAttachment } from './attachments'
import { same, type Code, type NodeId, type ProjectId, type TaskId, type WorkflowId } from './codes'
import { isBlank } from './text'
import type { ServerTime } from './dates'

/** `DOING` can be finished, `WAITING` can be started. Only the server sets `SUSPEND`. */
export const NODE_STATES = {
  NOTBEGIN: '未开始',
  WAITING: '待开始',
  DOING: '进行中',
  SUSPEND: '暂停中',
  FINISH: '已完成',
}
export type NodeState = keyof typeof NODE_STATES

/** The field of a project's form that holds its name. */
export const PROJECT_NAME = 'workflowTitleName'

/** The `workflowState` of a project. Overdue projects continue. */
export const PROJECT_STATE = {
  notStarted: '-1',
  ongoing: '05',
  warned: '02',
  overdue: '03',
  paused: '01',
  archived: '10',
} as const
export type ProjectState = (typeof PROJECT_STATE)[keyof typeof PROJECT_STATE]

/** A user's role in a project: the `participatorType` of its members, and the `power` of the current user. */
export const MEMBER_TYPE = { member: '1', subOwner: '5', owner: '9' } as const
export type MemberType = (typeof MEMBER_TYPE)[keyof typeof MEMBER_TYPE]

/** The `taskState` of a task. It follows from the state of its node. */
export const TASK_STATE = { open: '0', ongoing: '1', done: '2' } as const
/** The `participatorRole` of the members of a task. */
export const TASK_ROLE = { executor: 1, participant: 2 } as const
export const isOngoing = (workflowState: unknown) =>
  [PROJECT_STATE.ongoing, PROJECT_STATE.warned, PROJECT_STATE.overdue].some((state) => same(state, workflowState))

/** An approval point: a decision on a node's result. */
export interface WorkflowPoint {
  id: Code
  pointName?: string
  /** A `DECISION`. */
  pointState?: Code
  /** "AND": all users must approve, "OR": one is enough. */
  approvalWay?: string
  /** `status` and `resultCode` are `DECISION`s. Users who have passed on their decision are ignored. */
  pointUsers?: { userId: Code; status?: Code; isTurned?: Code; resultCode?: Code }[]
  /** The rights to the fields of the project's form at this point: "W" write, "R" read, "H" hidden. */
  authorities?: { fieldId: Code; authority?: string }[]
  isMilestone?: Code
  startDate?: ServerTime
  commentList?: object[]
  /** The id under which the point's discussion is stored. */
  businessId: Code
  workflowLinkNodeId: NodeId
}

interface Planned {
  id: NodeId
  workflowId: WorkflowId
  workflowRelId: ProjectId
  /** The id of its stage. */
  workflowLinkId: Code
  linkName?: string
  nodeState?: NodeState
  /** Only set for nodes that can be started or are in progress. */
  alarmState?: 'NORMAL' | 'ALARM' | 'OVERTIME'
  isMilestone?: Code
  createUser?: Code
  /** Planned dates, followed by actual dates. */
  previewStartDate?: ServerTime
  previewOvertimeDate?: ServerTime
  startDate?: ServerTime
  endDate?: ServerTime
  timeConsumingStr?: string
  points?: WorkflowPoint[]
}

/** A task as a node of the plan. */
export interface PlannedTask extends Planned {
  nodeType: 'TASK'
  businessId: TaskId
  taskContent?: string
  taskExecutor?: Code
  /** "******" if the current user may not see the task. */
  labelColor?: Code
  /** 1: a picture or a file is required to finish the task. */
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
  /** Missing if the template has been deleted. */
  approvalConfig?: { id: Code; approvalName?: string }
  /** Missing until it is launched. Values of `status` other than 1 to 5 count as missing. */
  approvalInfo?: { id: Code; status?: Code }
}

export type WorkflowNode = PlannedTask | PlannedLaunch

/** A single task, with details of its project. */
export interface TaskNode extends PlannedTask, WorkTimeSetting {
  workflowName?: string
  workflowState?: string
  /** Missing until the project has started. */
  workflowActualBeginDate?: ServerTime
  /** The id of the project's template. */
  workflowConfigId: Code
  workflowConfigName?: string
  /** The current user's `MEMBER_TYPE` in the project. Missing if they are not a member. */
  power?: Code
  /** 1: the task comes from the template. */
  fromConfig?: Code
  /** 1: the task is in a chain of nodes. Only the first of them has its own start date. */
  isInRela?: Code
  isFirstNode?: Code
  /** The time at which the project was archived. */
  fileTime?: ServerTime
  /** The records related to the task, by module. */
  relativeData?: Record<string, BizRelative[] | undefined>
}

/** A record related to a task, with its title under the module's title field. */
export interface BizRelative {
  id: Code
  createUser?: Code
  createTime?: ServerTime
  /** The time at which the relation was created. */
  relationTime?: ServerTime
  /** The owner, for demands. */
  initiator?: Code
  [title: string]: unknown
}

/** A project's working days and hours. Missing values have the usual defaults. */
export interface WorkTimeSetting {
  /** "0": Sundays are free, "1": Saturdays and Sundays. */
  restDayType?: Code
  /** "HH:mm" */
  workStartTime?: string
  workEndTime?: string
  /** The lunch break. */
  restStartTime?: string
  restEndTime?: string
}

/** A task. The values of the firm's own fields are stored under the fields' codes. */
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
  /** 1: only its members can see the task. */
  ifHide?: Code
  createTime?: ServerTime
  bizAttachmentList?: BizAttachment[]
  commentCnt?: number
  commentList?: object[]
  [ownField: string]: unknown
}

/** The `authority` of a `TaskFieldAuthority`: optional, required or hidden. */
export const TASK_FIELD = { free: '', required: '0', hidden: '1' } as const
export type TaskFieldSetting = (typeof TASK_FIELD)[keyof typeof TASK_FIELD]

/** A project's setting for a field of its tasks. */
export interface TaskFieldAuthority {
  fieldCode?: string
  authority?: Code
  workflowId?: ProjectId
}

type Finishable = Pick<PlannedTask, 'taskPictureType' | 'taskAttachmentType' | 'authorities'> & {
  task?: Partial<ProjectTask>
}

/** Returns the message about what is missing before a task can be finished, or an empty text. */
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
    // The first colour means "no colour".
    return value === undefined || (code === 'labelColor' && same(value, 0))
  }
  return authorities?.some(
    ({ fieldCode, authority }) => same(authority, TASK_FIELD.required) && !!fieldCode && isEmpty(fieldCode),
  )
    ? '请完善带*项'
    : ''
}

/** Nodes repeat the values of their tasks. */
const valueOf = (node: object, code: string): unknown => (node as Record<string, unknown>)[code]

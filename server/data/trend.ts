import { DECISION } from '@/shared/approvals'
import { PROJECT_STATE } from '@/shared/nodes'
import { ACTIVITY_TYPE } from '@/shared/recordTypes'
import type { New, Stored } from '../store/table'
import { defineTable, type World } from '../store/world'
import { isTask, nodesOf } from './planNodes'
import { projects, type Project } from './project'

const { point: POINT, project: PROJECT, task: TASK } = ACTIVITY_TYPE

/**
 * The events in a project's activity log: type, title and text. The braces are replaced with the name of the task or
 * approval point.
 */
export const EVENTS = {
  created: [PROJECT, '新建项目', '新建了项目'],
  begun: [PROJECT, '项目开始', '开始了项目'],
  archived: [PROJECT, '项目归档', '完成了最后一项工作，项目已归档'],
  filledIn: [PROJECT, '项目信息变更', '修改了'],
  regrouped: [PROJECT, '项目成员变更', ''],
  extended: [PROJECT, '新增环节', '新增了环节'],
  launched: [PROJECT, '发起审批', '发起了'],
  taskAdded: [TASK, '新增任务', '新增了任务{taskName}'],
  taskStarted: [TASK, '任务开始', '开始了任务{taskName}'],
  taskFinished: [TASK, '任务完成', '完成了任务{taskName}'],
  taskDeleted: [TASK, '删除任务', '删除了任务{taskName}'],
  agreed: [POINT, '审批通过', '同意了{pointName}'],
  refused: [POINT, '审批拒绝', '拒绝了{pointName}，工作退回'],
  handedOn: [POINT, '审批转交', '把{pointName}转交给'],
} as const
export type TrendEvent = keyof typeof EVENTS

/** An entry in a project's activity log. The user who caused it is its `createUser`. */
export interface Trend extends Stored {
  workflowId: number
  event: TrendEvent
  taskId?: number
  /** The task's name at the time. */
  taskName?: string
  /** 1: only users who can see the task can see the entry. */
  ifHide?: number
  pointName?: string
  approvalOpinions?: string
  /** Appended to the text of the event. */
  detail?: string
}

export const trends = defineTable<Trend>({
  code: 'trend',
  sample: (world) =>
    world
      .table(projects)
      .all()
      .flatMap((project) => historyOf(world, project)),
})

/** Returns the events that led to a sample project's current state. */
function historyOf(world: World, project: Project): New<Trend>[] {
  const {
    id: workflowId,
    accKey,
    createUser,
    createTime,
    chargeUser,
    actualBeginDate,
    workflowState,
    fileTime,
  } = project
  const events: New<Trend>[] = []
  const addEvent = (event: TrendEvent, by: number, time: string, more: Partial<Trend> = {}) =>
    void events.push({ accKey, workflowId, event, createUser: by, createTime: time, ...more })

  addEvent('created', createUser, createTime)
  if (workflowState !== PROJECT_STATE.notStarted) addEvent('begun', chargeUser, actualBeginDate)
  for (const node of nodesOf(world, project)) {
    if (isTask(node)) {
      const task = { taskId: node.id, taskName: node.taskContent, ifHide: node.ifHide }
      if (node.startDate) addEvent('taskStarted', node.taskExecutor, node.startDate, task)
      if (node.endDate) addEvent('taskFinished', node.taskExecutor, node.endDate, task)
    } else if (node.startDate) addEvent('launched', node.starterId, node.startDate, { detail: node.nodeName })
    for (const { pointName, pointUsers } of node.points) {
      for (const { userId, status } of pointUsers)
        if (status === DECISION.agreed)
          addEvent('agreed', userId, node.endDate, { pointName, approvalOpinions: '同意' })
    }
  }
  if (workflowState === PROJECT_STATE.archived) addEvent('archived', chargeUser, fileTime)
  return events
}

import { dealWithTime, type DateKind } from '@/business/nodes/workTime'
import type { TaskNode, WorkTimeSetting } from '@/shared/nodes'

/** Where a picked date ends up, and what the person is told; no time when it does not count. */
export interface PlannedDate {
  time?: string
  message: string
}

const ORDER = { start: '任务开始时间不能晚于任务结束时间', end: '任务结束时间不能早于任务开始时间' }

type Planned = Pick<TaskNode, 'workflowActualBeginDate' | 'previewStartDate'> & WorkTimeSetting

/** Of a task that is there already. Before its project has begun, any date is as good as another. */
export function movedDate(kind: DateKind, picked: string, node: Planned): PlannedDate {
  const { workflowActualBeginDate: begin, previewStartDate: start } = node
  if (!begin) return { time: picked, message: '' }
  if (picked < begin) return { message: '任务时间不能早于项目开始时间' }
  const moved = dealWithTime(kind, picked, node)
  return kind === 'end' && start && moved.time < start ? { message: ORDER.end } : moved
}

export interface ProjectTime extends WorkTimeSetting {
  plannedBeginDate?: string
}

/** Of a task that is being created; `other` is its other date, if there is one. */
export function newDate(kind: DateKind, picked: string, other: string | undefined, project: ProjectTime): PlannedDate {
  if (other && (kind === 'start' ? picked > other : picked < other)) return { message: ORDER[kind] }
  const { plannedBeginDate: begin, workEndTime } = project
  if (!begin || picked >= begin) return dealWithTime(kind, picked, project)
  return kind === 'start'
    ? { time: begin, message: '任务开始时间不能早于项目开始时间' }
    : { time: `${begin.slice(0, 10)} ${workEndTime || '18:00'}:00`, message: '任务结束时间不能早于项目开始时间' }
}

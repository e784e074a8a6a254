import { dealWithTime, inSeconds, type DateKind } from '@/business/nodes/workTime'
import type { TaskNode, WorkTimeSetting } from '@/shared/nodes'
import { dateText, localTime, type ServerTime } from '@/shared/dates'

/** A chosen date after adjustment, with a message for the user. `time` is missing if the date is not allowed. */
interface PlannedDate {
  time?: string
  message: string
}

const ORDER = { start: '任务开始时间不能晚于任务结束时间', end: '任务结束时间不能早于任务开始时间' }

type Planned = Pick<TaskNode, 'workflowActualBeginDate' | 'previewStartDate'> & WorkTimeSetting

/** Adjusts a date of an existing task. Before the project has started, any date is allowed. */
export function movedDate(kind: DateKind, picked: string, node: Planned): PlannedDate {
  const begin = localTime(node.workflowActualBeginDate)
  if (!begin) return { time: picked, message: '' }
  if (picked < begin) return { message: '任务时间不能早于项目开始时间' }
  const moved = dealWithTime(kind, picked, node)
  return kind === 'end' && moved.time < localTime(node.previewStartDate) ? { message: ORDER.end } : moved
}

export interface ProjectTime extends WorkTimeSetting {
  plannedBeginDate?: ServerTime
}

/** Adjusts a date of a new task; `other` is its other date, if set. */
export function newDate(kind: DateKind, picked: string, other: string | undefined, project: ProjectTime): PlannedDate {
  if (other && (kind === 'start' ? picked > other : picked < other)) return { message: ORDER[kind] }
  const begin = dateText(project.plannedBeginDate, 'yyyy-MM-dd HH:mm:ss')
  if (picked >= begin) return dealWithTime(kind, picked, project)
  return kind === 'start'
    ? { time: begin, message: '任务开始时间不能早于项目开始时间' }
    : {
        time: `${begin.slice(0, 10)} ${inSeconds(project.workEndTime || '18:00')}`,
        message: '任务结束时间不能早于项目开始时间',
      }
}

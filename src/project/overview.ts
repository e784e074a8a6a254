import { DECISION } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import type { PlannedLaunch, WorkflowNode, WorkflowPoint } from '@/shared/nodes'
import { withBreaks } from '@/shared/markup'
import type { Workflow, WorkflowLink } from './project'
import { momentOf, type ServerTime } from '@/shared/dates'

export interface OverviewMember {
  userName?: string
  participation?: string
  taskNumber?: Code
  allTaskNumber?: Code
  estimateDays?: Code
  actualDays?: Code
}

/** The figures of a project, counted by the server. */
export interface Overview extends Partial<Record<Counter, Code>> {
  workflow?: Workflow
  allMember?: OverviewMember[]
  taskWaitingList?: Entry[]
}

export type Counter =
  | 'taskNormalNumber'
  | 'taskAlarmNumber'
  | 'taskOvertimeNumber'
  | 'taskToBeginNumber'
  | 'taskNotBeginNumber'
  | 'taskDoingNumber'
  | 'taskDoneNumber'
  | 'pointNoneNumber'
  | 'pointApprovineNumber'
  | 'pointApprovedNumber'

/** An item that is overdue or waiting to start: a task, an approval to launch, or an approval point. */
export interface Entry extends Pick<PlannedLaunch, 'nodeName' | 'approvalConfig'>, Pick<WorkflowPoint, 'pointName'> {
  id?: Code
  taskExecutor?: Code
  taskContent?: string
  linkName?: string
  timeConsumingStr?: string
  startDate?: ServerTime
  previewStartDate?: ServerTime
  previewOvertimeDate?: ServerTime
}

export const titleOf = ({ taskContent, nodeName, approvalConfig, pointName }: Entry) =>
  withBreaks(taskContent) || nodeName || approvalConfig?.approvalName || pointName

/** Nodes and their approval points, in the order of the plan. */
type Element = (WorkflowNode | WorkflowPoint) & { alarmState?: string }
export const elementsOf = (links: WorkflowLink[] = []): Element[] =>
  links.flatMap(({ nodes }) => nodes ?? []).flatMap((node) => [node, ...(node.points ?? [])])

const isPoint = (element: Element): element is WorkflowPoint => 'pointState' in element
const isDone = (element: Element) =>
  isPoint(element) ? same(element.pointState, DECISION.agreed) : element.nodeState === 'FINISH'
const alarmOf = (element: Element) =>
  !isPoint(element) && element.nodeState === 'DOING' ? element.alarmState : undefined

/**
 * Returns the share of completed milestones, or of all items if there are none. For active projects it includes whether
 * they are late.
 */
export function overallProgress(elements: Element[]) {
  const milestones = elements.filter(({ isMilestone }) => same(isMilestone, 1))
  const counted = milestones.length ? milestones : elements
  const alarms = counted.map(alarmOf)
  const state = alarms.includes('OVERTIME') ? 'overtime' : alarms.includes('ALARM') ? 'alarm' : 'normal'
  const [done, total] = [counted.filter(isDone).length, counted.length]
  return { done, total, state: done === total ? 'normal' : state, share: total ? done / total : 1 } as const
}

/** Groups consecutive entries with the same executor. */
export function groupByExecutor(entries: Entry[]) {
  const runs: { executor: Code; count: number }[] = []
  for (const { taskExecutor: executor } of entries) {
    if (!executor) continue
    const last = runs.at(-1)
    if (last && same(last.executor, executor)) last.count++
    else runs.push({ executor, count: 1 })
  }
  return runs
}

/** Formats a duration as "2d1h" in whole days and hours. Returns an empty text for an hour or less. */
export function durationText(from?: ServerTime, to?: ServerTime) {
  const minutes = momentOf(to).diff(momentOf(from), 'minute')
  if (!(minutes > 60)) return ''
  const hours = Math.floor(minutes / 60)
  const days = hours > 24 ? Math.floor(hours / 24) : 0
  return [days && `${days}d`, hours - days * 24 && `${hours - days * 24}h`].filter(Boolean).join('')
}

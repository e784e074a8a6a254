/** Codes of work reports, shared by app and server. */
import { entryOf, type Code } from './codes'

/** The `reportType`: the period that a report covers. */
export const REPORT_TYPE = { daily: '1', weekly: '2', monthly: '3' } as const
type ReportType = (typeof REPORT_TYPE)[keyof typeof REPORT_TYPE]
export const REPORT_TYPE_NAMES: Record<ReportType, string> = {
  [REPORT_TYPE.daily]: '日报',
  [REPORT_TYPE.weekly]: '周报',
  [REPORT_TYPE.monthly]: '月报',
}
export const reportTypeName = (reportType: Code) => entryOf(REPORT_TYPE_NAMES, reportType) ?? ''

/** The `reportContentState` of a report's item. */
export const ITEM_STATE = { open: '1', done: '2', dropped: '3' } as const
export type ItemState = (typeof ITEM_STATE)[keyof typeof ITEM_STATE]

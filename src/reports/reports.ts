import type { Discussion } from '@/business/comments/comments'
import { dateFilter, modulePanel, optionFilter, recordFilter, type PanelSetup } from '@/business/filter/panelSetups'
import { periodNames } from '@/business/filter/filterFields'
import type { RecordList } from '@/business/list/recordLists'
import type { Linked } from '@/fields/field'
import type { Page } from '@/kit/page'
import { api } from '@/kit/http'
import { same, type Code } from '@/shared/codes'
import { PERIOD, type ServerTime } from '@/shared/dates'
import { WORK_REPORTS } from '@/shared/modules'
import type { UserInfo } from '@/shared/people'
import { ITEM_STATE, REPORT_TYPE_NAMES, reportTypeName, type ItemState } from '@/shared/reports'
import { withBreaks } from '@/shared/markup'

/** A report in a list. */
export interface ReportRow {
  id: Code
  reportType?: Code
  /** 1: reviewed. */
  reportState?: Code
  createUser?: Code
  createUserName?: string
  createUserPortrait?: string
  createTime?: ServerTime
}

export interface WorkReport extends ReportRow, Partial<Discussion> {
  /** A day, or the text of a longer period. */
  reportDate?: ServerTime
  workSummary?: string
  /** 1: the current user is a reviewer. */
  reviewType?: Code
  /** 1 reviews the report, 2 has received a copy. */
  workReportUserList?: { userId: Code; userType?: Code; userName?: string }[]
  workReportContentList?: ReportItem[]
}

/** An item of a report: the work on one record. */
export interface ReportItem {
  businessCode?: Code
  /** The project's own id, or the task's (not its node's). */
  businessId?: Code
  /** A project's workflow id. */
  businessIdStr?: Code
  workReportContent?: string
  /** The name of a newly chosen record. */
  taskContent?: string
  projectName?: string
  title?: string
  /** The name in a saved report. */
  associateName?: string
  reportContentId?: Code
  reportContentState?: Code
  reportExplain?: string
}

/** A week or month from the server's list, or a day, which has only a name. */
export interface ReportPeriod extends Linked {
  startDate?: ServerTime
  endDate?: ServerTime
  thWeek?: string
}

export interface Named {
  id: Code
  name: string
}
export interface Copied {
  users: Named[]
  depts: Named[]
}

/** Loads a report; a deleted one is reported as such. */
export const findReport = (page: Page, id: Code) => page.find<WorkReport>(api`Api/workReport/${id}/findWorkReport`)

export const isReviewed = ({ reportState }: ReportRow) => same(reportState, 1)

export const reportTitle = ({ createUserName, reportType }: ReportRow) =>
  (createUserName ? `${createUserName}的` : '') + reportTypeName(reportType ?? '')

export const itemName = ({ associateName, taskContent, projectName, title }: ReportItem) =>
  withBreaks(associateName || [taskContent, projectName].filter(Boolean).join(' | ') || title)

/** The names of an item's states. */
export const ITEM_STATES: Record<ItemState, string> = {
  [ITEM_STATE.open]: '未完成',
  [ITEM_STATE.done]: '已完成',
  [ITEM_STATE.dropped]: '已取消',
}

export const REPORT_TYPES = Object.entries(REPORT_TYPE_NAMES).map(([dicKey, dicValue]) => ({ dicKey, dicValue }))

export const reportList = (): RecordList => ({
  code: WORK_REPORTS,
  apiName: 'workReport',
  kinds: [{ name: '提交给我的报告' }, { name: '我提交的报告' }],
  filterPanel: 'report_filter_list',
  onlyFilters: true,
  add: (page) => page.openAdd(WORK_REPORTS),
})

export const reportPanel: PanelSetup = {
  ...modulePanel,
  load: async () => [
    optionFilter('reportType', '报告类型', REPORT_TYPES),
    optionFilter('reportState', '报告状态', [
      { dicKey: '1', dicValue: '已批阅' },
      { dicKey: '0', dicValue: '未批阅' },
    ]),
    recordFilter('submitUser', '提交报告人', 'Api/user/queryAll'),
    dateFilter('submitTime', '提交时间'),
    dateFilter('reportDateScreen', '报告时间'),
  ],
  fields: (fields) => fields,
  options: (users) => (users as UserInfo[]).map(({ id, nickname }) => ({ key: id, value: nickname })),
  periods: () => periodNames(PERIOD.thisWeek, PERIOD.thisYear),
}

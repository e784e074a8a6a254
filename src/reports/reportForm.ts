import type { Field, Linked, Values } from '@/fields/field'
import type { UserInfo } from '@/shared/people'
import CopyField from './CopyField.vue'
import ItemsField from './ItemsField.vue'
import PeriodField from './PeriodField.vue'
import { REPORT_TYPES, type Copied, type Period, type ReportItem } from './reports'

/** What the writer can change afterwards, too. */
export const workFields = (label: string): Field[] => [
  { key: 'items', kind: 'relation', label, control: ItemsField },
  { key: 'workSummary', kind: 'lines', label: '工作总结', hint: '暂未填写' },
]

export const reportFields = (users: Pick<UserInfo, 'id' | 'nickname'>[]): Field[] => [
  { key: 'reportType', kind: 'relation', label: '报告类型', required: true, options: REPORT_TYPES },
  { key: 'period', kind: 'relation', label: '报告日期', required: true, control: PeriodField, within: { key: 'reportType', query: (reportType) => ({ reportType }) } },
  { key: 'reviewUser', kind: 'relation', label: '批阅人', required: true, options: users.map(({ id, nickname }) => ({ dicKey: String(id), dicValue: nickname })) },
  { key: 'copied', kind: 'relation', label: '抄送人', control: CopyField, raw: users },
  ...workFields('内容'),
]

export interface ReportValues extends Values {
  reportType: Linked
  period: Period
  reviewUser: Linked
  copied?: Copied
  items?: ReportItem[]
  workSummary?: string
}

export const bodyOf = ({ reportType, period, reviewUser, copied, items = [], workSummary = '' }: ReportValues) => ({
  reportType: reportType.id,
  reportTypeVal: reportType.text,
  reportDate: period.text,
  reportStartDate: period.startDate ?? '',
  reportEndDate: period.endDate ?? '',
  thWeek: period.thWeek ?? '',
  reviewUser: reviewUser.id,
  reviewUserVal: reviewUser.text,
  workReportUserList: (copied?.users ?? []).map(({ id: userId }) => ({ userId })),
  workSummary,
  workReportContentList: items,
  deptId: (copied?.depts ?? []).map(({ id }) => id),
})

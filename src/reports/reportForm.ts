/*
 * Defines the fields of the report forms and turns their values into request bodies. Items travel
 * as form rows: `itemRow` wraps one for editing, and `itemsIn` unwraps the rows again when a body
 * is built. The current and the older form share the fields about the report itself and differ in
 * what follows them. The field keys are also the property names that `reportBody` reads, so both
 * sides must be renamed together.
 */
import type { Field, FormRow, Linked, Values } from '@/fields/field'
import type { DropDownItem } from '@/fields/options'
import { getUserId } from '@/kit/prefs'
import { same, type Code } from '@/shared/codes'
import type { UserInfo } from '@/shared/people'
import { REPORT_TYPE } from '@/shared/reports'
import CopyField from './CopyField.vue'
import ItemsField from './ItemsField.vue'
import PeriodField from './PeriodField.vue'
import RelatedField from './RelatedField.vue'
import { REPORT_TYPES, type Copied, type ReportItem, type ReportPeriod } from './reports'

/** The fields of an item: the record and the text. */
const ITEM_FIELDS: Field[] = [
  { key: 'businessCode', kind: 'option', label: '' },
  { key: 'businessId', kind: 'option', label: '' },
  { key: 'workReportContent', kind: 'lines', label: '工作内容' },
]
/**
 * A stored item keeps its own id; a newly chosen one is identified by its record, so code "A" and
 * id 7 give "A 7", and choosing that record twice gives the same id. The values are a shallow
 * copy, so replacing one in the row leaves the item as it was.
 */
export const itemRow = (item: ReportItem): FormRow => ({
  id: item.reportContentId ?? `${item.businessCode} ${item.businessId}`,
  values: { ...item },
})
/**
 * Drops the row's id, which serves the form alone; a stored item still carries `reportContentId`
 * among its values. Missing rows become an empty list.
 */
const itemsIn = (rows: FormRow[] = []) => rows.map(({ values }) => values as ReportItem)

/** The fields that the author can still edit later. */
export const workFields = (label: string): Field[] => [
  { key: 'items', kind: 'rows', label, control: ItemsField, fields: ITEM_FIELDS },
  { key: 'workSummary', kind: 'lines', label: '工作总结', hint: '暂未填写' },
]

type People = Pick<UserInfo, 'id' | 'nickname'>[]

/**
 * The period depends on the chosen type, which is handed to its query. Reviewers and copy
 * recipients both come from `users`, so filtering that list narrows both fields.
 */
const aboutReport = (users: People, types = REPORT_TYPES): Field[] => [
  { key: 'reportType', kind: 'relation', label: '报告类型', required: true, options: types },
  {
    key: 'period',
    kind: 'relation',
    label: '报告日期',
    required: true,
    control: PeriodField,
    dependsOn: { key: 'reportType', query: (reportType) => ({ reportType }) },
  },
  {
    key: 'reviewUser',
    kind: 'relation',
    label: '批阅人',
    required: true,
    options: users.map(({ id, nickname }) => ({ dicKey: id, dicValue: nickname })),
  },
  { key: 'copied', kind: 'relation', label: '抄送人', control: CopyField, raw: users },
]
export const reportFields = (users: People) => [...aboutReport(users), ...workFields('内容')]

/** The fields of the older form: a week or month summarised for a colleague, with related projects and demands. */
export const olderReportFields = (users: People): Field[] => [
  ...aboutReport(
    users.filter(({ id }) => !same(id, getUserId())),
    REPORT_TYPES.filter(({ dicKey }) => dicKey !== REPORT_TYPE.daily),
  ),
  { key: 'workSummary', kind: 'lines', label: '工作总结', hint: '暂未填写', required: true },
  { key: 'projects', kind: 'relation', label: '关联项目', control: RelatedField, raw: 'project' },
  { key: 'demands', kind: 'relation', label: '关联需求', control: RelatedField, raw: 'demand' },
]

export interface ReportValues extends Values {
  reportType: Linked
  period: ReportPeriod
  reviewUser: Linked
  copied?: Copied
  items?: FormRow[]
  workSummary?: string
  projects?: DropDownItem[]
  demands?: DropDownItem[]
}

/**
 * A period with only a name, such as a day, sends empty texts for its dates and week. Users are
 * sent as objects, departments as bare ids: users 5 and 6 become [{ userId: 5 }, { userId: 6 }],
 * departments 5 and 6 become [5, 6]. Without projects or demands those lists stay undefined,
 * whereas items, users and departments fall back to empty lists.
 */
export const reportBody = ({
  reportType,
  period,
  reviewUser,
  copied,
  items,
  workSummary = '',
  projects,
  demands,
}: ReportValues) => ({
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
  workReportContentList: itemsIn(items),
  deptId: (copied?.depts ?? []).map(({ id }) => id),
  workReportProjectList: projects?.map(({ key: projectId }) => ({ projectId })),
  workReportDemandList: demands?.map(({ key: demandId }) => ({ demandId })),
})

/** Builds the request for an edited report. */
export const editBody = (id: Code, { items, workSummary = '' }: Pick<ReportValues, 'items' | 'workSummary'>) => ({
  id,
  workSummary,
  workReportContentList: itemsIn(items),
})

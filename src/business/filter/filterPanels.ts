import type { DropDownItem } from '@/fields/options'
import { filterFieldsForJur } from '@/kit/fieldRights'
import type { Page } from '@/kit/page'
import { sort, type FieldConf } from '@/shared/fieldConf'
import { same, type Code } from '@/shared/codes'
import { RANGE_TYPE } from '@/shared/dates'
import { TASK_STATE } from '@/shared/nodes'
import { isInPanel, PERIOD_NAMES, PERIOD_TYPES } from './filterSheet'
import { ownPath } from './optionSources'

/** What a panel is opened with: the word for the list's module in the server's paths. */
export interface PanelParam {
  word: string
}

/** What sets a filter panel apart that a list's window opens once, and then shows and hides. */
export interface FilterPanel {
  /** Where the fields come from, when they are not those that the module is configured with. */
  load?: (page: Page) => Promise<FieldConf[] | undefined>
  /** Which of the module's fields are offered, in which order. */
  fields: (fields: FieldConf[], word: string) => FieldConf[]
  /** Where a relation's options are asked for. */
  optionsPath: (field: FieldConf, word: string) => string
  /** What the reply holds, when that is not the options themselves. */
  options?: (data: unknown) => DropDownItem[]
  /** A relation takes a list of records in place of one. */
  several: boolean
  /** How a chosen option is sent, when that is not by its key. */
  choice?: (key: Code) => unknown
  /** What dates can be asked for, by the server's keys. */
  periods: (field: FieldConf) => Record<string, string>
  period: (key: Code) => unknown
  range: (start: string, end: string) => unknown
  /** The event that tells what was confirmed, when there is an own one for it. */
  event?: 'setFilterChartDetailOptionEvent'
  /** By a field's `formCode`, the field that a choice there brings below it: with a template, its projects. */
  below?: Record<
    string,
    { code: string; load: (page: Page, chosen: Record<string, unknown>) => Promise<FieldConf | undefined> } | undefined
  >
}

const isOn = (flag: unknown) => same(flag, 1)

/** Here the rights alone decide, also about fields that lists do not show. */
const offered = (fields: FieldConf[]) =>
  filterFieldsForJur(fields.map((field) => ({ ...field, isShowField: '1' }))).filter(
    (field) => isOn(field.ifEnabled) && isOn(field.isFilterField) && isOn(field.ifFilter) && isInPanel(field),
  )

const TASK_STATES = [
  { dicKey: TASK_STATE.ongoing, dicValue: '进行中' },
  { dicKey: TASK_STATE.done, dicValue: '已完成' },
]

export const modulePanel: FilterPanel = {
  fields: (fields, word) =>
    offered(fields)
      .sort(sort)
      .map((field) =>
        word === 'projectTask' && field.formCode === 'taskState' ? { ...field, dictionaryList: TASK_STATES } : field,
      ),
  optionsPath: ({ apiRest }) => ownPath(apiRest) ?? '',
  several: false,
  periods: () => PERIOD_NAMES,
  period: Number,
  range: (start, end) => `${start}#_#${end}`,
}

/** The follow-up records' own fields, in their order; some go by another name than in the records. */
const RECORD_FIELDS: Record<string, string | undefined> = {
  initiator: '发起人',
  followUpMethod: undefined,
  createTime: undefined,
  projectId: '关联项目',
  customerId: '涉及客户',
}

export const recordPanel: FilterPanel = {
  fields: (fields) =>
    Object.entries(RECORD_FIELDS).flatMap(([code, fieldName]) =>
      offered(fields)
        .filter(({ formCode }) => formCode === code)
        .map((field) => ({ ...field, fieldName: fieldName ?? field.fieldName })),
    ),
  optionsPath: ({ formCode }, word) => `Api/${word}/queryDropDownList?fieldCode=${formCode}`,
  several: true,
  periods: () => ({ ...PERIOD_TYPES, [RANGE_TYPE.noDate]: '空' }),
  period: (type) => ({ type }),
  range: (start, end) => ({ type: RANGE_TYPE.own, beginTime: `${start} 00:00:00`, endTime: `${end} 23:59:59` }),
}

/** For fields that an area names itself. Everything was created at some time. */
export const ownPanel: FilterPanel = {
  ...recordPanel,
  fields: (fields) => fields,
  optionsPath: ({ apiRest }) => apiRest ?? '',
  several: false,
  choice: (key) => [key],
  periods: (field) => (field.formCode === 'createTime' ? PERIOD_TYPES : recordPanel.periods(field)),
}

import type { DropDownItem } from '@/fields/options'
import { fieldRights } from '@/kit/fieldRights'
import type { Page } from '@/kit/page'
import { createFields, FIELD_TYPE, sort, type DictionaryItem, type FieldConf } from '@/shared/fieldConf'
import { same, type Code } from '@/shared/codes'
import { RANGE_TYPE } from '@/shared/dates'
import { TASK_STATE } from '@/shared/nodes'
import { isInPanel, PERIOD_NAMES, PERIOD_TYPES } from './filterFields'
import { ownPath } from './optionSources'

/** The parameter of a filter panel: the list's module, as named in operation paths. */
export interface PanelParam {
  apiName: string
}

/** The configuration of a filter panel that a list's window opens once and then shows and hides. */
export interface PanelSetup {
  /** Loads the fields, if they are not the module's configured fields. */
  load?: (page: Page) => Promise<FieldConf[] | undefined>
  /** Selects and sorts the fields to offer. */
  fields: (fields: FieldConf[], apiName: string) => FieldConf[]
  /** Returns the values that are set at first, by `formCode`. */
  initial?: (fields: FieldConf[]) => Record<string, unknown>
  /** The path for a relation field's options. */
  optionsPath: (field: FieldConf, apiName: string) => string
  /** Extracts the options from the reply, if it contains more than the options. */
  options?: (data: unknown) => DropDownItem[]
  /** Whether relation fields accept several records. */
  several: boolean
  /** Converts a chosen key for the request. */
  choice?: (key: Code) => unknown
  /** The periods offered for date fields, by the server's keys. */
  periods: (field: FieldConf) => Record<string, string>
  period: (key: Code) => unknown
  range: (start: string, end: string) => unknown
  /** The older panel: date fields accept a single day, colours are shown by their names, and the window closes it. */
  isOlder?: true
  /** The event sent on confirming, if it is not the common one. */
  event?: 'setFilterChartDetailOptionEvent'
  /**
   * Dependent fields, by the `formCode` of the field they depend on. For example, choosing a template adds the field
   * for its projects.
   */
  below?: Record<
    string,
    { code: string; load: (page: Page, chosen: Record<string, unknown>) => Promise<FieldConf | undefined> } | undefined
  >
}

/** Fields of panels whose area defines them itself. */
export const dateFilter = (fieldCode: string, fieldName: string, more?: Partial<FieldConf>) =>
  createFields({ fieldCode, fieldName, fieldType: FIELD_TYPE.date }, more)
export const optionFilter = (fieldCode: string, fieldName: string, dictionaryList: DictionaryItem[]) =>
  createFields({ fieldCode, fieldName, fieldType: FIELD_TYPE.option, dictionaryList })
/** `apiRest` is the path for the records to choose from. */
export const recordFilter = (fieldCode: string, fieldName: string, apiRest: string, more?: Partial<FieldConf>) =>
  createFields({ fieldCode, fieldName, fieldType: FIELD_TYPE.relation, apiRest }, more)

const isOn = (flag: unknown) => same(flag, 1)

/** Depends only on the user's rights: a field that lists hide can still be filtered by. */
const offered = (fields: FieldConf[]) =>
  fields.filter(
    (field) =>
      fieldRights(field).isVisible &&
      isOn(field.ifEnabled) &&
      isOn(field.isFilterField) &&
      isOn(field.ifFilter) &&
      isInPanel(field),
  )

const TASK_STATES = [
  { dicKey: TASK_STATE.ongoing, dicValue: '进行中' },
  { dicKey: TASK_STATE.done, dicValue: '已完成' },
]

/** Fields that a module's panel leaves out, because another field filters by the same records. */
const LEFT_OUT: Record<string, string[] | undefined> = {
  routineFollowUpRecord: ['projectName', 'reportCustomerName'],
}

export const modulePanel: PanelSetup = {
  fields: (fields, apiName) =>
    offered(fields)
      .filter(({ formCode }) => !LEFT_OUT[apiName]?.includes(formCode))
      .sort(sort)
      .map((field) =>
        apiName === 'projectTask' && field.formCode === 'taskState' ? { ...field, dictionaryList: TASK_STATES } : field,
      ),
  initial: (fields) =>
    fields.some(({ dictionaryList }) => dictionaryList === TASK_STATES) ? { taskState: TASK_STATE.ongoing } : {},
  optionsPath: ({ apiRest }) => ownPath(apiRest) ?? '',
  several: false,
  periods: () => PERIOD_NAMES,
  period: Number,
  range: (start, end) => `${start}#_#${end}`,
}

/** The fields of follow-up records, in display order, with their name in the filter where it differs. */
const RECORD_FIELDS: Record<string, string | undefined> = {
  initiator: '发起人',
  followUpMethod: undefined,
  createTime: undefined,
  projectId: '关联项目',
  customerId: '涉及客户',
}

export const recordPanel: PanelSetup = {
  fields: (fields) =>
    Object.entries(RECORD_FIELDS).flatMap(([code, fieldName]) =>
      offered(fields)
        .filter(({ formCode }) => formCode === code)
        .map((field) => ({ ...field, fieldName: fieldName ?? field.fieldName })),
    ),
  optionsPath: ({ formCode }, apiName) => `Api/${apiName}/queryDropDownList?fieldCode=${formCode}`,
  several: true,
  periods: () => ({ ...PERIOD_TYPES, [RANGE_TYPE.noDate]: '空' }),
  period: (type) => ({ type }),
  range: (start, end) => ({ type: RANGE_TYPE.custom, beginTime: `${start} 00:00:00`, endTime: `${end} 23:59:59` }),
}

/** For lists whose area defines the fields itself. All of them have a creation date. */
export const areaPanel: PanelSetup = {
  ...recordPanel,
  fields: (fields) => fields,
  optionsPath: ({ apiRest }) => apiRest ?? '',
  several: false,
  choice: (key) => [key],
  periods: (field) => (field.formCode === 'createTime' ? PERIOD_TYPES : recordPanel.periods(field)),
}

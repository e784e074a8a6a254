/** Statistics: series of points that the server calculates from the firm's records. */
import { modulePanel, type PanelSetup } from '@/business/filter/panelSetups'
import { isInPanel } from '@/business/filter/filterFields'
import type { ListRow } from '@/business/list/pagedList'
import type { ModuleRecord } from '@/business/record'
import { listOf } from '@/kit/reply'
import { same, type Code } from '@/shared/codes'
import { createFields, FIELD_TYPE, sort, type DictionaryItem, type FieldConf } from '@/shared/fieldConf'

export interface StatisDefinition extends ListRow {
  statisticalTableTitle?: string
  abscissaName?: string
  abscissaShowName?: string
  ordinateName?: string
  ordinateShowName?: string
  isFollow?: Code
  sort?: number
}

export interface StatisData {
  /** In display order. */
  statisData?: { x?: Code; y?: Code }[]
  /** 2: bars, otherwise a line. */
  chartStyle?: Code
  /** 1: show the value at each point. */
  ifShowRecord?: Code
  abscissaShowName?: string
  ordinateShowName?: string
}

/** Dates begin with a year, or consist of a month and a day. */
const DATE = /^\d{4}[-/年]\d|^\d{1,2}[-/月]\d{1,2}日?$/
/** Shortens the names below a chart, except dates. */
export const labelOf = (x: string) => (x.length <= 4 || DATE.test(x) ? x : `${x.slice(0, 4)}...`)

/** Returns where the visible part of the series starts, in percent: long series show their last points. */
export const zoomStart = (count: number) => (count < 10 ? 0 : 100 - Math.floor(900 / count))

// ---- the filter of a statistic
export interface StatisCondition {
  /** 0: the user chooses the value. */
  conditionType?: Code
  fieldType?: Code
  formCode?: string
  tableCode?: string
  showName?: string
  sort?: number
  apiRest?: string
  dictionaryList?: DictionaryItem[]
}

const fieldsFrom = (conditions: StatisCondition[]): FieldConf[] =>
  conditions
    .flatMap(({ fieldType, formCode, showName = formCode, ...condition }) =>
      // Fields without a code cannot be sent.
      formCode && showName
        ? createFields({
            ...condition,
            fieldCode: formCode,
            fieldName: showName,
            fieldType: same(fieldType, FIELD_TYPE.link) ? FIELD_TYPE.relation : String(fieldType),
          })
        : [],
    )
    .filter(isInPanel)

/** The fields that may contain a record's name; the first with a value is used. */
const TITLES = [
  'demandTitle',
  'customerName',
  'bugTitle',
  'nickname',
  'wikiTitle',
  'linkmanName',
  'companyName',
  'productModel',
]
const asOption = (record: ModuleRecord) => ({
  key: record.id,
  value: String(TITLES.map((field) => record[field]).find(Boolean) ?? ''),
})

export const chartPanel: PanelSetup = {
  ...modulePanel,
  async load({ pageParam, ajaxPostJson }) {
    const { id } = pageParam as { id: Code }
    const found = await listOf(
      ajaxPostJson<StatisCondition[]>('Api/statis/queryStatisCondition', { statisId: id, conditionMap: {} }),
    )
    return found && fieldsFrom(found.filter(({ conditionType }) => same(conditionType, 0))).sort(sort)
  },
  fields: (fields) => fields,
  period: String,
  options: (data) => (Array.isArray(data) ? data : ((data as { list?: ModuleRecord[] })?.list ?? []).map(asOption)),
  event: 'setFilterChartDetailOptionEvent',
}

/** A panel whose opener passes the conditions. It offers no linked records. */
export const olderChartPanel: PanelSetup = {
  ...chartPanel,
  async load({ pageParam }) {
    const { conditionData = [] } = pageParam as { conditionData?: StatisCondition[] }
    const offered = conditionData.filter(({ fieldType }) => !same(fieldType, FIELD_TYPE.link))
    return fieldsFrom(offered.map((condition) => ({ ...condition, tableCode: condition.formCode })))
  },
  periods: () => ({}),
  isOlder: true,
  event: undefined,
}

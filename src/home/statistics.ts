/** Statistics: series of points that the server works out from the firm's records. */
import { modulePanel, type FilterPanel } from '@/business/filter/filterPanels'
import { isInPanel } from '@/business/filter/filterSheet'
import type { ListRow } from '@/business/list/pagedList'
import type { ModuleRecord } from '@/business/record'
import { listOf } from '@/kit/requests'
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
  /** In the order in which they are drawn. */
  statisData?: { x?: Code; y?: Code }[]
  /** 2: bars, anything else a line. */
  chartStyle?: Code
  /** 1: each point bears its value. */
  ifShowRecord?: Code
  abscissaShowName?: string
  ordinateShowName?: string
}

/** Names below a chart are short; a date says nothing in parts. */
export const labelOf = (x: string) => (x.length <= 4 || /^\d{4}[-/]\d/.test(x) ? x : `${x.slice(0, 4)}...`)

/** Where the part of the series begins that is seen first, in percent: long ones begin with their last points. */
export const zoomStart = (count: number) => (count < 10 ? 0 : 100 - Math.floor(900 / count))

// ---- what narrows a statistic down
export interface StatisCondition {
  /** 0: people choose it. */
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
      // Without its code, nothing could be sent for the field.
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

/** The fields that may name a record: the first that says something does. */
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

export const chartPanel: FilterPanel = {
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

/** Is told the conditions by whoever opens it. */
export const olderChartPanel: FilterPanel = {
  ...chartPanel,
  load: async ({ pageParam }) => fieldsFrom((pageParam as { conditionData?: StatisCondition[] }).conditionData ?? []),
  event: undefined,
}

import type { ListRow } from '@/business/list/pagedList'
import type { ListOf } from '@/business/list/recordLists'
import { createFields, FIELD_TYPE, kindOf, type FieldConf } from '@/shared/fieldConf'
import { getPrefs } from '@/kit/prefs'
import { same } from '@/shared/codes'
import {
  BUSINESS_FORECASTS,
  SUMMARY_FORECASTS,
  YEARLY_BUSINESS_FORECASTS,
  YEARLY_SUMMARY_FORECASTS,
} from '@/shared/modules'
import type { AccountMenu } from '@/shared/rights'
import { findTerms, type ForecastKind } from './forecastTerms'

const KINDS: ForecastKind[] = [
  { name: 'Froecast业务月度', code: BUSINESS_FORECASTS, word: 'businessForecast', byMonth: true, byUser: true },
  { name: 'Froecast业务年度', code: YEARLY_BUSINESS_FORECASTS, word: 'businessForecastYear', byUser: true },
  { name: 'Froecast汇总月度', code: SUMMARY_FORECASTS, word: 'summaryForecast', byMonth: true },
  { name: 'Froecast汇总年度', code: YEARLY_SUMMARY_FORECASTS, word: 'summaryForecastYear' },
]

/** The modules that enable forecasts by user, and those that enable the firm's summaries. */
const BUSINESS = [BUSINESS_FORECASTS]
const SUMMARY = [YEARLY_BUSINESS_FORECASTS, SUMMARY_FORECASTS, YEARLY_SUMMARY_FORECASTS]

/** The kinds of forecasts that are switched on and allowed for the current user. */
export function offeredKinds(menus: AccountMenu[]) {
  const isOn = (codes: string[]) =>
    menus.some(({ appIfEnabled, businessCode }) => same(appIfEnabled, 1) && codes.includes(String(businessCode)))
  const isClosed = (code: string) =>
    menus.some(({ businessCode, menuFunList }) => same(businessCode, code) && !menuFunList?.length)
  return KINDS.filter(({ code, byUser }) => isOn(byUser ? BUSINESS : SUMMARY) && !isClosed(code))
}

export const forecastList: ListOf<{ showName?: string }> = ({ showName }) => {
  const kinds = offeredKinds(getPrefs('userPer') || [])
  return {
    ...KINDS[0],
    title: kinds.length ? undefined : showName,
    hasColumns: true,
    kinds: kinds.map((kind) => ({
      ...kind,
      rows: `Api/${kind.word}/getList`,
      show: kind.byMonth ? withTotals : undefined,
    })),
    shape: withGroups,
    findTerms: (page) => findTerms(page, kinds),
  }
}

// ---- quantities and amounts

type Numbers = Record<string, number | undefined>
const MONTHS = [1, 2, 3, 4, 5, 6]

/** Adds the totals of its months to a row. */
export function withTotals(row: ListRow): ListRow {
  const sum = (code: string) =>
    MONTHS.reduce((total, month) => total + (Number((row as unknown as Numbers)[`r${month}${code}`]) || 0), 0)
  return Object.assign(row, {
    totalForecastAmount: sum('ForecastAmount'),
    totalForecastTotalCash: sum('ForecastTotalCash'),
  })
}

const number = (fieldCode: string, fieldName: string, more: Partial<FieldConf> = {}) =>
  createFields({ fieldCode, fieldName, fieldType: FIELD_TYPE.number, ifMicrometer: '1' }, more)
const partsOf = ({ fieldCode, sonFields }: FieldConf) =>
  [
    number(`${fieldCode}ForecastAmount`, '数量', { decimalPointNum: 0, ifSystem: '0' }),
    number(`${fieldCode}ForecastPrice`, '单价', { decimalPointNum: 4, ifSystem: '0' }),
    number(`${fieldCode}ForecastTotalCash`, '金额'),
  ].map((part, i) => ({ ...part, ...sonFields?.[i] }))

const LARGE = ['productPrice', 'currentMonthAmount', 'currentMonthShip', 'currentMonthRemain']

/** Adds the columns below each period and below the total. */
export const withGroups = (fields: FieldConf[]): FieldConf[] =>
  fields.map((field) => {
    const { fieldCode } = field
    if (LARGE.includes(fieldCode)) return { ...field, ifMicrometer: '1' }
    if (kindOf(field) === 'options') return { ...field, sonFields: partsOf(field) }
    if (kindOf(field) !== 'number' || fieldCode !== 'statistics') return field
    return {
      ...field,
      fieldType: FIELD_TYPE.options,
      formCode: 'total',
      sonFields: [
        number('totalForecastAmount', '总数量', { decimalPointNum: 0 }),
        number('totalForecastTotalCash', '总金额'),
      ],
    }
  })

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
  { name: 'Froecast业务月度', code: BUSINESS_FORECASTS, word: 'businessForecast', byMonth: true, byPerson: true },
  { name: 'Froecast业务年度', code: YEARLY_BUSINESS_FORECASTS, word: 'businessForecastYear', byPerson: true },
  { name: 'Froecast汇总月度', code: SUMMARY_FORECASTS, word: 'summaryForecast', byMonth: true },
  { name: 'Froecast汇总年度', code: YEARLY_SUMMARY_FORECASTS, word: 'summaryForecastYear' },
]

/** The modules of which any brings up the lists of a person's forecasts, and those of the firm's. */
const BUSINESS = [BUSINESS_FORECASTS]
const SUMMARY = [YEARLY_BUSINESS_FORECASTS, SUMMARY_FORECASTS, YEARLY_SUMMARY_FORECASTS]

/** What the firm has switched on, as far as the person's rights do not close it. */
export function offeredKinds(menus: AccountMenu[]) {
  const isOn = (codes: string[]) =>
    menus.some(({ appIfEnabled, businessCode }) => same(appIfEnabled, 1) && codes.includes(String(businessCode)))
  const isClosed = (code: string) =>
    menus.some(({ businessCode, menuFunList }) => same(businessCode, code) && !menuFunList?.length)
  return KINDS.filter(({ code, byPerson }) => isOn(byPerson ? BUSINESS : SUMMARY) && !isClosed(code))
}

export const forecastList: ListOf<{ showName?: string }> = ({ showName }) => {
  const kinds = offeredKinds(getPrefs('userPer') || [])
  return {
    ...KINDS[0],
    title: kinds.length ? undefined : showName,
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

/** A row with what its months add up to. */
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

/** The columns with those that stand below a period, and below the total. */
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

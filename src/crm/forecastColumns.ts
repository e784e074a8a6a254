/*
 * Prepares rows and fields of a forecast list so that months and totals appear as groups of
 * columns. `withTotals` writes the sums into a row under the codes that `withGroups` gives to the
 * total's columns, so the codes in both must stay equal.
 */
import type { ListRow } from '@/business/list/pagedList'
import { createFields, FIELD_TYPE, kindOf, type FieldConf } from '@/shared/fieldConf'

type Numbers = Record<string, number | undefined>
const MONTHS = [1, 2, 3, 4, 5, 6]

/** Adds the totals of its months to a row. */
export function withTotals(row: ListRow): ListRow {
  // Missing, null and non-numeric months count as 0: 5, null and 7 add up to 12.
  const sum = (code: string) =>
    MONTHS.reduce((total, month) => total + (Number((row as unknown as Numbers)[`r${month}${code}`]) || 0), 0)
  // This changes the given row itself and returns the same object.
  return Object.assign(row, {
    totalForecastAmount: sum('ForecastAmount'),
    totalForecastTotalCash: sum('ForecastTotalCash'),
  })
}

const number = (fieldCode: string, fieldName: string, more: Partial<FieldConf> = {}) =>
  createFields({ fieldCode, fieldName, fieldType: FIELD_TYPE.number, ifMicrometer: '1' }, more)
/**
 * The server's sons are matched by position, not by code: the first one overrides the amount, and
 * missing ones leave the defaults.
 */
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
    // The total arrives as a plain number field; it becomes an options field below because
    // `columnsOf` splits fields of that type into sons.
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

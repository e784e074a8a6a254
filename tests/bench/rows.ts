/*
 * Makes customer rows from row numbers in two forms, objects for the app's list and table markup
 * for comparison. Both take their cells from valuesOf, so equal arguments give equal values in the
 * same column order. Nothing is random, so a row number gives the same row on each run.
 */
import type { FieldConf } from '../../src/shared/fieldConf'

/** A list with twenty columns of all kinds, and any number of rows. */
const options = ['潜在', '意向', '成交', '流失'].map((dicValue, i) => ({ dicKey: `10030002000${i + 1}`, dicValue }))

/** Returns the value of the n-th row by the kind of its field. */
const VALUES: Record<string, (n: number) => string | number> = {
  1: (n) => `深圳市第${n}电子科技有限公司`,
  2: (n) => `<p>第${n}次拜访，客户对样品的温漂表现满意，</p><p>希望下周给出批量报价和交期</p>`,
  3: (n) => options[n % 4].dicKey,
  4: () => '广东省深圳市南山区',
  // The remainders keep the month within 1 to 9 and the day within 10 to 19, so the date is valid
  // for any row: n = 12 gives 2026-04-12.
  5: (n) => `2026-0${1 + (n % 9)}-1${n % 10} 09:30:00`,
  8: (n) => n * 1234.5,
  9: (n) => `联系人${n}`,
}

export const fields = [...'13581429835124298153'].map(
  (fieldType, i) =>
    ({
      fieldId: i,
      fieldType,
      fieldName: `第${i + 1}列`,
      fieldCode: `c${i}`,
      formCode: `c${i}`,
      tableCode: i ? `c${i}` : 'customerName',
      appShowSort: i,
      appFieldWidth: i ? 100 : 140,
      isShowField: '1',
      ifShow: '1',
      dictionaryList: fieldType === '3' ? options : undefined,
    }) satisfies FieldConf,
)

/**
 * Adding the column's index to the row makes columns of the same kind differ within a row: in row
 * 0, columns 0 and 4 name companies 0 and 4.
 */
const valuesOf = (row: number) =>
  fields.map(({ fieldType, tableCode }, i) => [tableCode, VALUES[fieldType](row + i)] as const)
const rows = <T>(from: number, count: number, row: (n: number) => T) =>
  Array.from({ length: count }, (_, i) => row(from + i))

export const records = (from: number, count: number) =>
  rows(from, count, (n) => ({ id: n + 1, ...Object.fromEntries(valuesOf(n)) }))

export const plainRows = (from: number, count: number) =>
  rows(
    from,
    count,
    (n) =>
      `<tr>${valuesOf(n)
        .map(([, value]) => `<td>${value}</td>`)
        .join('')}</tr>`,
  ).join('')

/*
 * Checks how fields become positioned table columns and which part of a scrolled table gets
 * rendered. One shared list of fields, sorted first, goes through `columnsOf` and `withWidth`, and
 * the expected offsets are the running sums of the widths before them. The last test feeds scroll
 * positions to `rowsToDraw` and `columnsToDraw`.
 */
import { expect, test } from 'vitest'
import { createFields, type FieldConf } from '@/shared/fieldConf'
import { completeField } from '@/kit/fieldConfs'
import { columnsOf, inOwnOrder, withWidth } from './columns'
import { columnsToDraw, rowsToDraw } from './viewport'

const field = (fieldCode: string, given: Partial<FieldConf> = {}) =>
  createFields({ fieldCode, fieldName: fieldCode }, given)
const son = (fieldName: string, fieldId: string) => ({ fieldName, fieldId }) as FieldConf

const fields = inOwnOrder([
  field('stayTime', { appShowSort: 9, fieldId: '105711011', fieldName: '停留' }),
  field('site', {
    appShowSort: 2,
    fieldType: '66',
    sonFields: [son('到达', '1'), son('', '105711011'), son('', '105711012')],
  }),
  field('name', { appShowSort: 1, appFieldWidth: 150 }),
  field('hidden', { appShowSort: 3, ifShow: '0' }),
  field('last', { appShowSort: 4 }),
])
const laidOut = (list: FieldConf[]) => columnsOf(list).map(({ name, left, width }) => [name, left, width])

test('columns have the order and widths that the user has set', () => {
  // `stayTime` and `hidden` yield no column, yet `stayTime` still lends its name to the second son
  // through their equal `fieldId`. The third son's id matches no field, so its heading stays
  // empty.
  expect(laidOut(fields)).toEqual([
    ['name', 0, 150],
    ['到达', 150, 72],
    ['停留（天）', 222, 72],
    ['', 294, 72],
    ['last', 366, 72],
  ])
  // Without a set width each son gets 72, so the group's heading spans 3 × 72 = 216.
  expect(columnsOf(fields).map(({ group }) => group)).toEqual([
    undefined,
    { name: 'site', width: 216 },
    undefined,
    undefined,
    undefined,
  ])
})

test("columns without a code show the group's site, those with a code their own value", () => {
  const stay = { fieldId: '105711011', formCode: 'stayTime' }
  const site = field('site', { fieldType: '66' })
  // Both sons have the same `formCode`; the `tableCode` alone decides whether the site's 3 or the
  // row's total of 9 is shown.
  const columns = columnsOf([completeField({ ...site, sonFields: [stay, { ...stay, tableCode: 'total' }] })])
  const row = { id: 1, total: 9, stayTime: 5, fabSiteDetailList: [{ siteNameTableCode: 'site', stayTime: 3 }] }
  expect(columns.map(({ text }) => text(row))).toEqual(['3', '9'])
})

test('a new width applies to all columns of a group', () => {
  // `withWidth` finds the field by identity, so the object must come from this very list. 100.4 is
  // rounded to 100 and stored as 3 × 100 = 300, which `columnsOf` divides by three again.
  const resized = withWidth(fields, fields[1], 100.4)
  expect(laidOut(resized).map(([, , width]) => width)).toEqual([150, 100, 100, 100, 72])
  expect(resized.map(({ appFieldWidth }) => appFieldWidth)).toEqual([150, 300, undefined, undefined, undefined])
})

test('only visible rows and columns are rendered', () => {
  const viewport = { top: 0, left: 0, width: 390, height: 560, up: false }
  expect(rowsToDraw(viewport, 3)).toEqual([0, 1, 2])
  // 56,000 / 56 puts row 1000 at the top. Scrolling down draws one row before it and eight past
  // the ten in view: 999 to 1017.
  const rows = rowsToDraw({ ...viewport, top: 56_000 }, 5000)
  expect([rows[0] <= 1000, rows.at(-1)! >= 1010, rows.length < 25]).toEqual([true, true, true])
  // A scroll position beyond the last row gives an empty range, not a negative length.
  expect(rowsToDraw({ ...viewport, top: 56_000 }, 10)).toEqual([])

  const many = columnsOf(
    Array.from({ length: 20 }, (_, i) => field(`c${i}`)),
    'c0',
  )
  // The drawn span runs from 840 - 60 = 780 to 1410 px. c13 starts at 936, c5 ends at 432, and c0
  // stays because it is the title.
  const columns = columnsToDraw({ ...viewport, left: 900 }, many).map(({ name }) => name)
  expect(columns).toContain('c0')
  expect(columns).toContain('c13')
  expect(columns).not.toContain('c5')
})

// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { createFields, type FieldConf } from '@/shared/fieldConf'
import { labelDot, valueShow, valueSonShow, type TableRow } from './cells'

/**
 * Without a `fieldType` the value is treated as text. The empty `format` makes dates fall back to
 * year, month and day.
 */
const field = (given: Partial<FieldConf>) => createFields({ fieldCode: 'v', fieldName: '字段', format: '' }, given)
/**
 * `row` is spread last, so it can add values stored under other codes, such as a title or a mask.
 */
const shown = (value: unknown, given: Partial<FieldConf> = {}, row: object = {}) =>
  valueShow({ id: 1, v: value, ...row } as TableRow, field(given))

const states = [
  { dicKey: '10020001', dicValue: '跟进中' },
  { dicKey: '10020002', dicValue: '已完成' },
]

// Each row holds the expected text, the stored value and the field's settings. Shares are cut, not
// rounded: 0.2468 becomes 24.68, and its first four characters give 24.6. For 1.2345 they are
// "123.", which gives 123. Amounts are rounded without their sign, so -1.005 becomes -1.01. A
// numeric string stays untouched, which keeps the leading zero of 02161234567.
test.each<[string, unknown, Partial<FieldConf>]>([
  // Numbers
  ['9876.54321', 9876.54321, { fieldType: '8' }],
  ['9,876.54', 9876.54321, { ifMicrometer: '1' }],
  ['9,876.5432', 9876.54321, { ifMicrometer: '1', fieldName: '单价' }],
  ['-1.01', -1.005, { ifMicrometer: '1' }],
  ['0', 0, { fieldType: '8' }],
  ['02161234567', '02161234567', { fieldType: '8' }],
  // Shares
  ['50%', 0.5, { formCode: 'deliveredProportion' }],
  ['24.6%', 0.2468, { formCode: 'deliveredProportion' }],
  ['7%', 0.07, { formCode: 'deliveredProportion' }],
  ['123%', 1.2345, { formCode: 'deliveredProportion' }],
  ['0%', '', { fieldId: '105711007' }],
  // Dates
  ['2021-03-04', '2021-03-04 10:20:30', { fieldType: '5' }],
  ['03-04', '2021-03-04 10:20:30', { fieldType: '5', format: 'MM-dd' }],
  ['21/3/4 10:20 第1季度', '2021-03-04 10:20:30', { fieldType: '5', format: 'yy/M/d HH:mm 第q季度' }],
  ['待定', '待定', { fieldType: '5' }],
  // Choices, records, regions
  ['已完成', '10020002', { fieldType: '3', dictionaryList: states }],
  ['已完成', 10020002, { fieldType: '3', dictionaryList: states }],
  ['别的', '别的', { fieldType: '3', dictionaryList: states }],
  [
    '2;3',
    '2;3',
    { fieldType: '11', dictionaryList: ['2', '3', '4'].map((dicValue, dicKey) => ({ dicKey, dicValue })) },
  ],
  ['ab', 'a,b,c', { fieldType: '4' }],
  ['广东省深圳市', '广东省深圳市', { fieldType: '4' }],
  ['已发送', 1, { formCode: 'showType' }],
  // Texts
  ['A&B', '<p>A&amp;B</p>', { fieldType: '2' }],
  ['x y', '<div>x</div>\n<div>y</div>', { fieldType: '2' }],
  ["it's <b>", '<style><!-- p {} --></style>it&#39;s &lt;b&gt;', { fieldType: '1' }],
  ['x < 5, y > 3', 'x < 5, y > 3', { fieldType: '1' }],
  ['', null, {}],
])('shows %s', (text, value, given) => expect(shown(value, given)).toBe(text))

// The title is read from the `tableCode` followed by `Name`. Without it the value itself is shown.
test('a linked record shows its title if the row contains it', () => {
  expect(shown(7, { fieldType: '9' }, { vName: '微尔科技' })).toBe('微尔科技')
  expect(shown('微尔科技', { fieldType: '9' })).toBe('微尔科技')
})

test('a single attachment is named, several are counted', () => {
  // The empty `showName` makes the cell fall back to `dicValue`.
  const file = { fieldCode: 'v', showName: '', dicValue: '合同.pdf', dicKey: 'a' }
  const other = { ...file, fieldCode: 'w' }
  expect(shown(undefined, { fieldType: '6' }, { bizAttachmentList: [file, other] })).toBe('合同.pdf')
  expect(shown(undefined, { fieldType: '6' }, { bizAttachmentList: [file, file, other] })).toBe('共2个附件')
  // File cells skip the check for blank values, so a row without attachments still shows a count
  // of zero.
  expect(shown(undefined, { fieldType: '7' })).toBe('共0张图片')
})

test('a task that the user may not see shows no values', () => {
  const masked = { labelColor: '******' }
  // The first two values arrive unmasked or blank, so the mask comes from the row's `labelColor`.
  // In the third the value itself is the mask, which must be checked before the progress format
  // adds a percent sign.
  expect([
    shown(3, { tableCode: 'alarmNum' }, { ...masked, alarmNum: 3 }),
    shown('', { fieldType: '6' }, masked),
    shown('******', { fieldId: '105711007' }),
  ]).toEqual(['******', '******', '******'])
  // A masked row has no dot at all, whereas a missing colour falls back to the first one in the
  // list.
  expect([labelDot({ id: 1, ...masked }), labelDot({ id: 1, labelColor: 4 }), labelDot({ id: 1 })]).toEqual([
    undefined,
    '#a869e2',
    '#ccc',
  ])
})

test('a batch shows its arrival, stay and departure at a site', () => {
  const row = { id: 1, fabSiteDetailList: [{ siteNameTableCode: 'site1', startTime: '2026-01-02', stayTime: 3 }] }
  // The three ids select the start, the stay and the finish, in this order.
  const times = (tableCode: string) =>
    ['105711010', '105711011', '105711012'].map((fieldId) =>
      valueSonShow(row, field({ tableCode }), field({ fieldId })),
    )
  expect(times('site1')).toEqual(['2026-01-02', '3', ''])
  // A site that the batch has no entry for shows a stay of 0, but its times stay empty.
  expect(times('site2')).toEqual(['', '0', ''])
})

test('text with many unclosed tags does not block the table', () => {
  const start = performance.now()
  // Each part opens something that is never closed. Searching to the end of the text again for
  // each of the 50,000 openings would take quadratic time. Only the duration is checked, for all
  // four texts together.
  for (const part of ['<a<br <div ', '<style>', '<!--[if x]>', '<style><!']) shown(part.repeat(50_000))
  // Without the limit it would take minutes on any machine.
  expect(performance.now() - start).toBeLessThan(10_000)
})

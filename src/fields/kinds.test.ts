// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import type { Field, FieldKind } from './field'
import { firstError, isSameValue, normalize, textOf, errorOf } from './kinds'

/**
 * The key equals the kind, so values can be given under the name of the kind. Fields are required
 * unless `more`, which is applied last, says otherwise.
 */
const field = (kind: FieldKind, more: Partial<Field> = {}): Field => ({
  key: kind,
  kind,
  label: '项',
  required: true,
  ...more,
})

test('a required field accepts only values that are not empty', () => {
  const street = { street: { label: '', hint: '' } }
  const cases: [FieldKind, unknown, boolean, Partial<Field>?][] = [
    ['text', ' \n', false],
    ['text', '0', true],
    ['number', '0', true],
    ['number', undefined, false],
    ['option', '', false],
    ['options', [], false],
    ['files', [], false],
    ['images', [{ dicKey: 'a.jpg' }], true],
    ['images', [{ dicKey: 'fs://1/a.jpg' }], false],
    ['address', { code: '1005' }, true],
    ['address', { code: '', detail: '科技园路 1 号' }, false, street],
    ['address', { code: '1005', detail: ' ' }, false, street],
    ['link', { id: 0, text: '' }, false],
    ['link', { id: 7, text: '微尔' }, true],
    ['switch', undefined, true],
    ['text', '', true, { readOnly: true }],
    ['relation', { id: 0, text: '' }, false],
    ['relation', { id: 0, text: '总部' }, true],
  ]
  // Kind and value are part of the comparison so that a failure shows which case it was.
  for (const [kind, value, filled, more] of cases)
    expect([kind, value, !errorOf(field(kind, more), value)]).toEqual([kind, value, filled])
})

test('numbers are normalised when the field loses focus, and invalid text is kept but not saved', () => {
  const normalized = (typed: string, more: Partial<Field> = {}) => normalize(field('number', more), typed)
  // Separators, full-width digits and a trailing point are cleaned up. Text with other characters
  // stays whole: 约200人 must not shrink to 200, or the user would not notice the change.
  expect([
    normalized('1,200'),
    normalized('１２．５'),
    normalized('12.'),
    normalized('三万'),
    normalized('约200人'),
    normalized(''),
  ]).toEqual(['1200', '12.5', '12', '三万', '约200人', ''])
  // Rounding has to follow the decimal digits. The binary number for 1.005 lies slightly below it,
  // so a plain `toFixed(2)` would give 1.00 instead of 1.01.
  expect([
    normalized('3', { places: 2, padded: true }),
    normalized('3', { places: 2 }),
    normalized('1.005', { places: 2 }),
    normalized('2.5', { places: 0 }),
  ]).toEqual(['3.00', '3', '1.01', '3'])
  const price = field('number', { places: 4, padded: true })
  // Padding applies to numbers and numeric texts alike, but an empty value must not become 0.0000,
  // and asterisks are shown unchanged.
  expect([0.42, '0.4200', '', '******'].map((value) => textOf(price, value))).toEqual([
    '0.4200',
    '0.4200',
    '',
    '******',
  ])
  // Digits must survive even where padding is asked for: a leading zero is kept, and 18 digits
  // exceed what a JavaScript number holds exactly (about 9 × 10^15), so a conversion would change
  // the last ones.
  expect([normalized('02161234567', { places: 2, padded: true }), normalized('123456789012345678')]).toEqual([
    '02161234567',
    '123456789012345678',
  ])

  const errorFor = (typed: string, more: Partial<Field> = {}) =>
    errorOf(field('number', { required: false, ...more }), typed)
  const amount = { amount: true, places: 2 }
  // Zero is refused like a negative amount. The limit counts the digits before the point:
  // 12345678901 has eleven, while 9999999999.50 has ten and passes. Empty input is no error here
  // because the field is optional.
  expect(['0.0', '-5', '0.123', '12345678901', '9999999999.50', ''].map((typed) => errorFor(typed, amount))).toEqual([
    '请输入数字，须大于0',
    '请输入数字，须大于0',
    '最多2位小数',
    '不能大于十位数',
    '',
    '',
  ])
  // Unlike other numbers, an amount is not rounded to its places. 0.123 stays as typed, so that
  // the check can report it. Without `places`, an amount must be whole.
  expect([normalized('0.123', amount), normalized('1,200', amount), errorFor('0.5', { amount: true })]).toEqual([
    '0.123',
    '1200',
    '请输入整数',
  ])
  // 5万 is an error although it starts with a digit; reading it as 5 would change its meaning.
  expect([
    errorFor('三万'),
    errorFor('5万'),
    errorFor('-5'),
    errorFor('-5', { signed: true }),
    errorFor(''),
    errorFor('0'),
  ]).toEqual(['请输入数字', '请输入数字', '不能小于0', '', '', ''])
})

test('fields below a question are only checked after a yes, those of rows in each row', () => {
  const below = { fields: [field('text', { key: 'below', label: '数量' })] }
  const fields = [field('answer', { required: false, ...below }), field('rows', { required: false, ...below })]
  const row = (below?: string) => ({ id: below ?? '', values: { below } })
  const errorFor = (answer: string, rows?: unknown) => firstError(fields, { answer, rows })?.error
  // The field below the question is read from the form's own values, which never hold it here, so
  // a "1" always gives an error. The other errors come from rows: the second row is empty in the
  // third case, and in the last one the untouched field counts as one empty row.
  expect([
    errorFor('0', [row('3')]),
    errorFor('1', [row('3')]),
    errorFor('0', [row('3'), row()]),
    errorFor('0'),
  ]).toEqual([undefined, '请填写数量', '请填写数量', '请填写数量'])
})

// Each pair is compared in both directions, as the order must not matter. An unanswered question
// differs from a "no", whereas an untouched switch equals "0". Numbers ignore trailing decimal
// zeros but not leading zeros. Records are compared by id, not by text, and a relation without an
// id by its content. Rows and records apply the rules of their fields, so 3 equals "3" within
// them, too.
test.each<[FieldKind, unknown, unknown, boolean, Partial<Field>?]>([
  ['text', undefined, '', true],
  ['text', 'VCC', 'VCC ', false],
  ['number', '1', '1.00', true],
  ['number', '7', '007', false],
  ['number', '三万', '三', false],
  ['option', 3, '3', true],
  ['options', ['a', 'b'], ['b', 'a'], true],
  ['options', ['a', 'b'], ['a'], false],
  ['options', undefined, [], true],
  ['switch', undefined, '0', true],
  ['switch', '1', 1, true],
  ['answer', undefined, '0', false],
  ['address', { code: '1005', area: '广东省 深圳市' }, { code: '1005', area: '广东省深圳市', detail: '' }, true],
  ['address', { code: '1005' }, { code: '1005', detail: '1 号' }, false],
  ['relation', { id: 7, text: '微尔' }, { id: '7', text: '微尔科技' }, true],
  ['link', { id: 7, text: '微尔' }, { id: 8, text: '微尔' }, false],
  ['link', { id: 0, text: '' }, undefined, true],
  ['relation', { users: [1] }, { users: [2] }, false],
  ['files', [{ id: 1, dicKey: 'a?1' }], [{ id: 1, dicKey: 'a?2' }], true],
  ['rows', undefined, [{ id: 1, values: { option: '' } }], true, { fields: [field('option')] }],
  [
    'rows',
    [{ id: 1, values: { option: 3 } }],
    [{ id: 1, values: { option: '3' } }],
    true,
    { fields: [field('option')] },
  ],
  ['record', { link: { id: 7, text: 'a' } }, { link: { id: '7', text: 'b' } }, true, { fields: [field('link')] }],
])('%s: %j and %j are the same value: %s', (kind, a, b, isSame, more) =>
  expect([isSameValue(a, b, field(kind, more)), isSameValue(b, a, field(kind, more))]).toEqual([isSame, isSame]),
)

// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { createFields, type FieldConf } from '@/shared/fieldConf'
import { completeField } from '@/kit/fieldConfs'
import { setPrefs } from '@/kit/prefs'
import { provinces } from '@/kit/regions'
import type { ModuleRecord } from './record'
import { detailRows } from './recordFields'

// Rights depend on the current user and region names on the loaded provinces, so both are set
// before each test. Only 0020 has a name here, which the region cases below rely on.
beforeEach(() => {
  setPrefs('userInfo', { id: 415 })
  provinces.value = [{ regionCode: '0020', regionName: '广东省' }]
})

/**
 * The code doubles as the name. A field is optional unless `more` overrides it, because `more` is
 * spread last.
 */
const field = (fieldCode: string, fieldType: string, more: Partial<FieldConf> = {}) =>
  createFields({ fieldCode, fieldName: fieldCode, fieldType }, { ifRequired: '0', ...more })

/**
 * `hasKeys` keeps its default of false here, so option values are read as the texts that lists
 * contain.
 */
const rows = (code: string, fields: FieldConf[], record: object = {}) =>
  detailRows(code, fields, { id: 1, ...record } as ModuleRecord)
const order = (code: string, fields: FieldConf[]) =>
  rows(code, fields)
    .map((row) => row.field.fieldCode)
    .join(' ')

test('each module has its own order and omits list-only fields', () => {
  // The entry names id 9 while the current user is 415, so the field `secret` that carries it must
  // be missing from every order below.
  const named = { visibleState: 2, correlationType: 2, correlationId: 9, operationType: 1 }
  const fields = [
    field('photo', '7', { sort: 1 }),
    field('paper', '6', { sort: 2 }),
    field('late', '1', { sort: 5, ifRequired: '1' }),
    field('plain', '1', { sort: 2 }),
    field('frequent', '1', { sort: 2, ifFrequentlyUsed: '1' }),
    field('noFollowUpDayNum', '8', { sort: 9 }),
    field('off', '1', { ifEnabled: '0' }),
    field('listed', '1', { isDetailField: '0' }),
    field('secret', '1', { confAccountFieldAuthorityList: [named] }),
    field('forNobody', '1', { visibleState: '2', confAccountFieldAuthorityList: [] }),
  ]
  // Required and frequent fields are moved to the front first, then sorted by position. At
  // position 2 `frequent` therefore beats `plain`, while the required `late` still follows at 5.
  // Files run backwards: 2, then 1.
  expect(order('1003', fields)).toBe('frequent plain late paper photo')
  // Without the preference for frequent fields, equal positions keep the given order, so `plain`
  // comes first.
  expect(order('1007', fields)).toBe('plain frequent late noFollowUpDayNum paper photo')
  // Configured positions are ignored here: the required field leads, the others stay as given, and
  // files are dropped.
  expect(order('1013', fields)).toBe('late plain frequent noFollowUpDayNum')
})

const options = { dictionaryList: [{ dicKey: '10', dicValue: '成交' }] }
/**
 * The name of the first option equals the key of the second, so a value of 2 fits both.
 */
const levels = {
  dictionaryList: [
    { dicKey: 1, dicValue: '2' },
    { dicKey: 2, dicValue: '3' },
  ],
}
const price = field('f', '8')
// Each row holds the title, the module code, the field, the stored value and the expected text.
// The module matters: 1003 cuts times to days and 1007 pads decimals, while other codes leave both
// as they are.
test.each([
  ['a missing value', '1003', field('f', '1'), null, '无'],
  ['zero', '1003', field('f', '8'), 0, '0'],
  ['a time, by the day', '1003', field('f', '5'), '2026-05-01 09:30:00', '2026-05-01'],
  ['a time, as it is kept', '1013', field('f', '5'), '2026-05-01 09:30:00', '2026-05-01 09:30:00'],
  ['an option by its key', '1007', field('f', '3', options), 10, '成交'],
  ['an option by its name', '1003', field('f', '3', options), '成交', '成交'],
  ['a name that is the key of another option', '1003', field('f', '3', levels), '2', '2'],
  ['a switch by its key', '1007', field('f', '10'), 0, '否'],
  ['a switch by its name', '1003', field('f', '10'), '是', '是'],
  ['a region by its code', '1007', field('f', '4'), '0020', '广东省'],
  ['all decimals', '1007', field('f', '8', { decimalPointNum: 2 }), 1.5, '1.50'],
  ['decimals that are configured as text', '1007', completeField({ ...price, decimalPointNum: '4' }), 1.5, '1.5000'],
  ['no configured decimals', '1007', completeField({ ...price, decimalPointNum: '' }), 1.5, '1.5'],
  ['a number as it is kept', '1006', field('f', '8', { decimalPointNum: 2 }), 1.5, '1.5'],
  ['markup as text', '1003', field('f', '2'), '<b>x</b>\ny', '<b>x</b>\ny'],
])('%s', (_, code, configured, value, text) => {
  expect(rows(code, [configured], { f: value })[0].text).toBe(text)
})

test('a key may be the name of another option', () => {
  // With keys in the record, 2 is looked up as a key and gives the second option's name.
  expect(detailRows('1007', [field('f', '3', levels)], { id: 1, f: 2 }, true)[0].text).toBe('3')
  // A separate `tableCode` means that the record holds the text beside the key. The value is then
  // read from `fName` and matched as a name, even though `hasKeys` is true.
  const withText = { ...field('f', '3', levels), tableCode: 'fName' }
  expect(detailRows('1007', [withText], { id: 1, f: 1, fName: '2' }, true)[0].text).toBe('2')
})

test.each([
  ['13800000001', true, true],
  ['0755-8234 5678', true, true],
  ['400 800 1234', true, true],
  ['+86 138-0000-0001', true, false],
  ['82345678', true, false],
  ['5000000', true, false],
  ['2200', false, false],
  ['3.1415926', false, false],
  ['13800000001 / 13900000002', false, false],
  ['', false, false],
  ['******', false, false],
])(
  '%j in a field for phones and in one for numbers: only what can be a phone number is called',
  (value, phone, amount) => {
    // The same value goes into both fields, since the `phone` field accepts more formats than a
    // number field does. The result is the pair of `dials` flags in that order.
    const called = (code: string) =>
      rows(code, [field('phone', '1'), field('amount', '8')], { phone: value, amount: value }).map(({ dials }) => dials)
    // Module 1004 never dials, whatever the value is.
    expect([called('1013'), called('1004')]).toEqual([
      [phone, amount],
      [false, false],
    ])
  },
)

test('files are shown in their own field', () => {
  const bizAttachmentList = ['paper', 'gone', 'paper'].map((fieldCode, id) => ({
    id,
    fieldCode,
    dicKey: `${id}`,
    dicValue: '',
  }))
  // The file of `gone` belongs to no configured field, so it must not slip into the row of
  // `paper`.
  const [row] = rows('1003', [field('paper', '6')], { bizAttachmentList })
  expect(row.files?.map(({ id }) => id)).toEqual([0, 2])
})

test('a region with an unknown name is left to the server', () => {
  // A code is handed on only if it is filled in and has no known name: 0020 is already resolved
  // and the blank one has nothing to load.
  const regions = ['0020', '0099', ''].map((code) => rows('1002', [field('place', '4')], { place: code })[0].regionCode)
  expect(regions).toEqual([undefined, '0099', undefined])
})

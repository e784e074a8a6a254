// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { createFields, type FieldConf } from '@/shared/fieldConf'
import { setPrefs } from '@/kit/prefs'
import { provinces } from '@/kit/regions'
import { areaText } from './address'
import { ownersOf } from './field'
import { moduleField, moduleFields, readFields, writeField, type KindOverrides } from './moduleFields'

// Assigned once at module level: the region names and codes in the first and last tests are
// resolved against this one province and city.
provinces.value = [
  { regionCode: '1005', regionName: '广东省', subordinates: [{ regionCode: '10050006', regionName: '深圳市' }] },
]

/**
 * The tests read values back by `fieldCode`, so they rely on `formCode` being the same unless
 * `more` sets another.
 */
const conf = (fieldCode: string, fieldType: string, more: Partial<FieldConf> = {}) =>
  createFields({ fieldCode, fieldName: fieldCode, fieldType }, more)
const dictionaryList = [
  { dicKey: 'k3', dicValue: '成交' },
  { dicKey: 'k4', dicValue: '流失' },
]

test('the values of a record are sent unchanged, and older texts are converted to keys', () => {
  const photo = { id: 3, dicKey: 'a.jpg', dicValue: '图片', fieldCode: 'photo' }
  const confs = [
    conf('amount', '8'),
    conf('state', '3', { dictionaryList }),
    conf('uses', '11', { dictionaryList }),
    conf('area', '4'),
    conf('photo', '7'),
    conf('note', '2'),
    conf('ownerName', '9', { formCode: 'owner' }),
    conf('place', '4'),
    conf('seat', '4'),
  ]
  // `amount` survives because only `undefined`, `null` and an empty text count as empty, so 0
  // becomes '0', while `note` is dropped. In `uses`, 'k4' is found by key and '成交' by text. For
  // `seat`, the code in `addressMap` wins over the stored name.
  const values = readFields(confs, {
    amount: 0,
    state: '成交',
    uses: 'k4;成交',
    area: '广东省 深圳市',
    place: '1005',
    seat: '广东深圳',
    addressMap: { seat: '10050006' },
    owner: 31,
    ownerName: '李工',
    note: null,
    bizAttachmentList: [photo],
  })
  expect(values).toEqual({
    amount: '0',
    state: 'k3',
    uses: ['k4', 'k3'],
    area: { code: '10050006' },
    place: { code: '1005' },
    seat: { code: '10050006' },
    owner: { id: 31, text: '李工' },
    photo: [photo],
  })
  const posted = Object.fromEntries(
    moduleFields(confs).map((field) => [field.key, writeField(field, values[field.key])]),
  )
  // `note` was dropped on reading, yet `writeField` turns its `undefined` into an empty text.
  // `uses` keeps the order in which it was stored.
  expect(posted).toMatchObject({ amount: '0', state: 'k3', uses: 'k4;k3', area: '10050006', owner: 31, note: '' })
})

const padded: KindOverrides = { number: { padded: true } }
const numeric: KindOverrides = { number: { numeric: true } }
// Each row holds a title, field type, value, expected result, overrides and configuration. Padding
// turns '3' into '3.00' at two places, but '007' stays a text even for a numeric field, because
// its leading zeros would be lost.
test.each<[string, string, unknown, unknown, KindOverrides?, Partial<FieldConf>?]>([
  ['as it was typed', '8', '3', '3'],
  ['with all its decimals', '8', '3', '3.00', padded],
  ['without decimals', '8', '3', '3', padded, { decimalPointNum: 0 }],
  ['as it was typed, where its field says nothing', '8', '0.4', '0.4', padded, { decimalPointNum: undefined }],
  ['as a number', '8', '3.50', 3.5, numeric],
  ['as a number, though nothing was entered', '8', '', '', numeric],
  ['to its last digit', '8', '007', '007', numeric],
  ['as a number', '9', { id: 458, text: '王工' }, 458],
  ['as a text', '9', { id: '458', text: '王工' }, '458'],
  ['as the server wrote its key', '3', 2, 2],
])('%s: a value of kind %s is sent', (_, fieldType, value, posted, overrides, more) => {
  // `more` is spread last, so an explicit `undefined` removes the default of 2. Without `places`,
  // `normalizeNumber` returns before it pads, and '0.4' stays.
  const field = moduleField(conf('f', fieldType, { decimalPointNum: 2, ...more }), overrides)!
  // `toBe` tells 458 from '458': an id must keep the type it was stored with.
  expect(writeField(field, value)).toBe(posted)
})

test('only the contacts of the chosen customers are offered', () => {
  // `moduleFields` recognises customers and contacts by the segment after `/Api/` in the path, not
  // by their field codes.
  const relation = (apiName: string, formCode = `${apiName}Id`) =>
    conf(`${apiName}Name`, '9', { formCode, apiRest: `/Api/${apiName}/queryDropDownList` })
  const [, contact] = moduleFields([relation('customer'), relation('linkman')])
  expect([contact.dependsOn?.key, contact.dependsOn?.query(7)]).toEqual([
    'customerId',
    { businessCode: '1003', businessId: 7 },
  ])
  expect(moduleFields([relation('linkman')])[0].dependsOn).toBeUndefined()
  // The contact comes first on purpose: customers are collected before any field is linked, so
  // order doesn't matter. The first customer becomes `key`, the second goes into `otherKeys`.
  const [several] = moduleFields([relation('linkman'), relation('customer'), relation('customer', 'buyer')])
  expect(ownersOf(several)).toEqual(['customerId', 'buyer'])
})

test('companies are looked up by name, products by the whole range of one firm, and dates ask for a time if configured', () => {
  const field = (...given: Parameters<typeof conf>) => moduleField(conf(...given))!
  expect(['customerName', 'companyName', 'title'].map((code) => field(code, '1').picker)).toEqual([
    'company',
    'company',
    undefined,
  ])
  // The pattern `/h:m/i` finds 'H:m' within 'HH:mm'; the first format has no hours.
  expect(['yyyy-MM-dd', 'yyyy-MM-dd HH:mm'].map((format) => field('due', '5', { format }).withTime)).toEqual([
    false,
    true,
  ])
  // Both settings must precede the calls below, since `query` is computed while the field is
  // built.
  vi.stubEnv('VITE_CORVALEN_KEY', 'corvalen')
  setPrefs('userInfo', { accKey: 'corvalen' } as never)
  expect(['productModel', 'linkmanName'].map((code) => field(code, '9').source!.query)).toEqual([{ isAll: 1 }, {}])
})

test('a region is shown by its name, or by a code that is unknown', () => {
  expect(['10050006', '007'].map((code) => areaText({ code }))).toEqual(['广东省深圳市', '007'])
})

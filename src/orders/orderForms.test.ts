// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { setPrefs } from '@/kit/prefs'
import { createFields, type FieldConf } from '@/shared/fieldConf'
import { attachmentOf } from '@/fields/attachments'
import { orderForms, tradeFields } from './orderForms'

/**
 * Builds a field configuration whose code doubles as its label. The defaults make a field enabled
 * and required, so the tests pass in `more` only what deviates.
 */
const conf = (formCode: string, fieldType: string, more: Partial<FieldConf> = {}) =>
  createFields({ fieldCode: formCode, fieldName: formCode, fieldType }, more)
/**
 * Names user 9, whereas the test signs in as user 1, so a field with this list is not one that the
 * current user may fill in.
 */
const forAnotherUser = [{ visibleState: 2, correlationType: 2, correlationId: 9, operationType: 2 }]

test('an order contains the fields that the user may edit, required ones first, and complete rows', () => {
  setPrefs('userInfo', { id: 1 })
  // The input order is deliberately unlike the expected one. `closed` fails on its authority list
  // and `off` is disabled, so neither reaches the sort.
  const fields = tradeFields(orderForms.order, [
    conf('file', '6', { ifRequired: '0' }),
    conf('remark', '2', { ifRequired: '0' }),
    conf('closed', '1', { confAccountFieldAuthorityList: forAnotherUser }),
    conf('off', '1', { ifEnabled: '0' }),
    conf('orderDetailed', '88'),
    conf('number', '8', { ifRequired: '0' }),
    conf('price', '8', { decimalPointNum: 4 }),
    conf('supplierName', '9'),
  ])
  // The ranks are 0 for the required supplier, 1 for the rows, 2 for the optional remark and 4 for
  // the file.
  expect(fields.map(({ key }) => key)).toEqual(['supplierName', 'orderDetailed', 'remark', 'file'])
  // `number` was configured as optional, but `wholeRows` makes every field of an order's row
  // required.
  expect(fields[1].fields).toMatchObject([
    { key: 'number', required: true, amount: true },
    { key: 'price', required: true, places: 4 },
  ])
})

test("users without a price field order at the supplier's price", () => {
  const fields = tradeFields(orderForms.order, [
    conf('orderDetailed', '88'),
    conf('number', '8'),
    conf('price', '8', { confAccountFieldAuthorityList: forAnotherUser }),
  ])
  expect(fields[0].fields).toMatchObject([{ key: 'number' }])
  // The price is in the row's values although the user has no field for it, as when the supplier's
  // list has filled it in.
  const rows = [{ id: 1, values: { number: '5', price: '0.35' } }]
  // `body` names `price` as a known value, so it is sent even without a field.
  expect(orderForms.order.body({ orderDetailed: rows }, fields)).toMatchObject({
    infoDetailedList: [{ number: '5', price: '0.35' }],
  })
})

test.each([
  [['customerName', 'orderId'], '请先选择客户'],
  [['orderId'], undefined],
])('a shipment with the fields %j offers the orders of its customer, if it has one', (codes, hint) => {
  // Both fields are required and the sort is stable, so `orderId` stays last.
  const fields = tradeFields(
    orderForms.shipment,
    codes.map((code) => conf(code, '9')),
  )
  expect(fields.at(-1)!.dependsOn?.hint).toBe(hint)
})

test('special prices are sent row by row, without empty values', () => {
  const { specialPrice, discount } = orderForms
  const fields = tradeFields(specialPrice, [
    conf('customerName', '9'),
    conf('specialCasePrice', '88'),
    conf('price', '8'),
    conf('requirement', '1'),
    conf('validityTerm', '5'),
  ])
  const validityTerm = { startDate: '2027-01-01 00:00:00', endDate: '2027-06-30 00:00:00' }
  // Row 1 loses its empty requirement, row 2 has nothing left and is dropped, and row 3 has its
  // period split into two times.
  const rows = [
    { id: 1, values: { price: '3', requirement: '' } },
    { id: 2, values: { price: '' } },
    { id: 3, values: { price: '2', requirement: 'a\nb', validityTerm } },
  ]
  // The relation is sent as its id, 7. `toEqual` ignores undefined properties, so the first price
  // passes without its start and end times.
  expect(specialPrice.body({ customerName: { id: 7, text: '' }, specialCasePrice: rows }, fields)).toEqual({
    customerName: 7,
    bizAttachmentVoList: [],
    priceList: [
      { price: '3' },
      { price: '2', requirement: 'a\nb', startTime: validityTerm.startDate, endTime: validityTerm.endDate },
    ],
  })

  // A discount has no detail fields, so `price` becomes a field of the form itself instead of a
  // row's.
  const single = tradeFields(discount, [conf('price', '8', { isAllowCustom: '0', decimalPointNum: 2 })])
  expect(single).toMatchObject([{ label: '优惠价格', amount: true }])
  // The same price is sent twice: at the top level and as the only entry of the list.
  expect(discount.body({ price: '0.35' }, single)).toEqual({
    price: '0.35',
    bizAttachmentVoList: [],
    priceList: [{ price: '0.35' }],
  })
})

/**
 * Files of prices carry the business code of shipments too, which is why both cases share this
 * description.
 */
const onServer = { dicValue: '合同.pdf', showName: '合同.pdf', fileSize: 2048, fileType: '1', businessCode: '1026' }
test.each([
  ['an order', orderForms.order, { dicValue: '合同.pdf(2.0Kb)' }],
  ['a shipment', orderForms.shipment, onServer],
  ['a special price', orderForms.specialPrice, onServer],
])('a file of %s is described as its server expects', (_, form, description) => {
  // `shows` is replaced because a special price's own filter would drop the `file` field. `adapt`
  // still runs, and it decides between the two descriptions.
  const [field] = tradeFields({ ...form, shows: () => true }, [conf('file', '6')])
  expect(attachmentOf({ name: '合同.pdf', size: 2048, url: 'a/b.pdf' }, field)).toEqual({
    fieldCode: 'file',
    dicKey: 'a/b.pdf',
    ...description,
  })
})

/*
 * Checks how one filled-in approval form is turned into three results: the answers that are
 * posted, the values that the flow is asked for with, and the summary lines shown to a node's
 * people. Small builders make template fields and records, and the tests share one set of fields
 * and values built from them. The tests only read that set, so changing a value there shifts the
 * expectations of several tests at once.
 */
import { expect, test } from 'vitest'
import type { Field, Values } from '@/fields/field'
import { templateField } from '@/fields/templateFields'
import { createFields } from '@/shared/fieldConf'
import { answersOf, newTitles, recordBody } from './body'
import { CHOSEN, COMPANY } from './carried'
import { conditionValues } from './conditions'
import type { ApprovalField } from './records'
import { linesOf, summaryFor } from './summary'

/**
 * Types above 999 become components, except 1000, which stays a plain field: 1003 and 2000 are
 * components, 1 and 1000 are not.
 */
const raw = (id: string, type: number, more: Partial<ApprovalField> = {}): ApprovalField => ({
  id,
  type,
  label: id,
  category: type > 999 && type !== 1000 ? 'COMPONENT' : 'FIELD',
  ...more,
})
const own = (...of: Parameters<typeof raw>): Field => templateField(raw(...of))!
const conf = (fieldId: number, formCode: string, kind: Field['kind']): Field => ({
  key: formCode,
  kind,
  label: formCode,
  raw: createFields({ fieldId, fieldCode: formCode, fieldName: formCode }),
})
/**
 * The record's key is its id as a string, so the shared values must hold the record's answers
 * under that same id.
 */
const record = (of: ApprovalField, ...fields: Field[]): Field => ({
  key: String(of.id),
  kind: 'record',
  label: of.label ?? '',
  raw: of,
  fields,
})

const customer = record(
  raw('customer', 1003, { mode: 'ADD', addCondition: '1' }),
  conf(1, 'customerName', 'text'),
  conf(2, 'chargeUser', 'relation'),
  conf(3, 'papers', 'files'),
)
/**
 * `mail` has no value in the shared values, and the posted data is expected without it. `toEqual`
 * also accepts a key whose value is undefined.
 */
const contact = record(
  raw('contact', 1000, { businessCode: '1013' }),
  { key: CHOSEN, kind: 'relation', label: '' },
  conf(4, 'phone', 'text'),
  conf(5, 'mail', 'text'),
)
const items: Field = { ...own('items', 2000), fields: [own('count', 8, { isRelCondition: 1 })] }
const fields = [own('reason', 1), own('photos', 7), customer, contact, items]
const file = { dicKey: 'a.pdf', dicValue: 'a' }
/**
 * The second row brings its own field, `count_2`, whose `oldId` points to `count`. Distinct ids
 * keep the rows apart when their answers are merged into one object.
 */
const values: Values = {
  reason: '急单',
  photos: [],
  customer: { customerName: '华强电子', chargeUser: { id: 5, text: '李工' }, papers: [file] },
  contact: { [COMPANY]: { id: 7, text: '华强' }, [CHOSEN]: { id: 9, text: '王工' }, phone: '138' },
  items: [
    { id: 1, values: { count: '0' } },
    { id: 'r2', fields: [own('count_2', 8, { oldId: 'count' })], values: { count_2: '3' } },
  ],
}

test('answers are posted by field, what stands in added rows twice, records one by one', () => {
  const { condition, conditionObj, businessData } = answersOf(fields, values, recordBody)
  expect(condition).toEqual({
    reason: '急单',
    photos: '',
    customer: '',
    contact: 9,
    items: '',
    count: '0',
    count_2: '3',
  })
  // `count` is missing here because the first row belongs to the template; only the added row's
  // '3' is repeated.
  expect(conditionObj).toEqual({ count_2: '3' })
  expect(businessData).toEqual([
    {
      fieldId: 'customer',
      businessCode: '1003',
      addCondition: 1,
      businessFields: { chargeUser: 5 },
      data: { customerName: '华强电子', chargeUser: 5, chargeUserName: '李工', bizAttachmentVoList: [file] },
    },
    {
      fieldId: 'contact',
      businessCode: '1000',
      businessId: 9,
      data: { contact: 9, contactName: '王工', 1013: 7, phone: '138', bizAttachmentVoList: [] },
    },
  ])
  // The contact yields no title, as its mode is not 'ADD'.
  expect(newTitles(fields, values)).toEqual([{ businessCode: '1003', titleKey: '华强电子' }])
})

test('the flow is asked for with the fields on which it depends; of rows the first counts', () => {
  // `count` is expected although the set does not name it, with '0' from the first row, not '3'
  // from the second.
  expect(conditionValues(fields, values, new Set(['reason', 'customer,2']))).toEqual([
    { configFieldId: 'reason', value: '急单' },
    { configFieldId: 'customer,2', value: 5 },
    { configFieldId: 'count', value: '0' },
  ])
})

test("a node's people are shown the first lines that they may see", () => {
  const lines = linesOf(fields, values)
  // The entry for `x` matches no field, so the list of authorities is never empty, even when
  // nothing is hidden.
  const shown = (type: string, ...hidden: string[]) =>
    summaryFor(
      {
        id: 1,
        type,
        columeAuthorities: [
          { fieldId: 'x', authority: 'R' },
          ...hidden.map((fieldId) => ({ fieldId, authority: 'H' as const })),
        ],
      },
      lines,
    )?.map(({ value }) => value)
  expect(shown('SPR')).toEqual(['急单', '华强电子', '李工'])
  // `2customer` joins field id 2 to the record's id and hides 李工. With `reason` hidden too, later
  // lines move up and there are still three.
  expect(shown('CSR', 'reason', '2customer')).toEqual(['华强电子', '王工', '138'])
  expect(summaryFor({ id: 1, type: 'SPR' }, lines)).toBeUndefined()
})

/*
 * Checks the conversion between stored template values and form values, first for single fields
 * and then for whole forms. `templateField` picks the kind and its properties from the raw record,
 * and `readTemplate` and `writeTemplate` use that kind to convert. `templateFields` nests grouped
 * fields, and `readForm` follows that nesting through answers and rows.
 */
import { expect, test } from 'vitest'
import {
  readForm,
  readTemplate,
  templateField,
  templateFields,
  writeTemplate,
  type TemplateField,
} from './templateFields'

const raw = (type: number, more?: Partial<TemplateField>): TemplateField => ({ id: type, type, label: '', ...more })

// The columns are the raw field, the stored value, the form value and what is written back, which
// defaults to the form value. A plain comma within the address detail comes back full-width, since
// plain commas separate the parts.
test.each<[string, TemplateField, unknown, unknown, unknown?]>([
  ['a text with markup', raw(1), '<p>x &lt; 5</p>', '<p>x &lt; 5</p>'],
  ['several choices', raw(11), 'A;B', ['A', 'B'], 'A;B'],
  [
    'an address',
    raw(4),
    '广东省深圳市,00200003,科技园,1 号',
    { area: '广东省深圳市', code: '00200003', detail: '科技园，1 号' },
    '广东省深圳市,00200003,科技园，1 号',
  ],
  ['zero', raw(8), 0, '0', '0'],
  ['nothing', raw(8), null, undefined, ''],
  ['no files', raw(6), undefined, undefined, []],
])('%s: the stored value is converted for the form and back', (_, of, stored, value, again = value) => {
  const field = templateField(of)!
  expect(readTemplate(field, stored)).toEqual(value)
  expect(writeTemplate(field, value)).toEqual(again)
})

test('empty fields say what to choose', () => {
  const fields = [
    raw(5),
    raw(5, { placeholder: '交货日期' }),
    raw(1000, { businessCode: 1003 }),
    raw(1, { fieldCode: 'companyName' }),
  ]
  // Properties specific to a kind are spread last and replace the general hint, so the date kind
  // has to consider the placeholder itself.
  expect(fields.map((field) => templateField(field)!.hint)).toEqual(['请选择日期', '交货日期', '请选择客户', '请选择'])
})

test('types that templates do not support are omitted', () => {
  expect([9, 10, 13, 99].map((type) => templateField(raw(type)))).toEqual([undefined, undefined, undefined, undefined])
})
// `precision` is tried before `decimals`, and blanks and the number 0 are passed over: 0 and 4
// give 4, while the text "0" gives 0.
test.each<[Partial<TemplateField>, number?]>([
  [{ precision: '0' }, 0],
  [{ precision: '2', decimals: '4' }, 2],
  [{ precision: 0, decimals: 4 }, 4],
  [{ precision: 0, decimals: 0 }, undefined],
  [{ precision: '' }, undefined],
  [{}, undefined],
])('%j allows %s decimals', (more, places) => expect(templateField(raw(8, more))!.places).toBe(places))

test('groups contain their fields in both forms of templates, without those that are hidden', () => {
  // Parent ids appear as number and as text, and both must find group 2000.
  const flat = [raw(2000), raw(1, { parentId: 2000 }), raw(8, { parentId: '2000' }), raw(12), raw(2, { parentId: 12 })]
  const stored = [raw(2000, { detailFields: [raw(1), raw(8)] }), raw(12, { detailFields: [raw(2)] })]
  for (const raws of [flat, stored]) {
    const fields = templateFields(raws, (each) => (each.id === 8 ? undefined : templateField(each)))
    expect(fields.map(({ kind, fields: below }) => [kind, below?.map(({ key }) => key)])).toEqual([
      ['rows', ['1']],
      ['answer', ['2']],
    ])
  }
})

test('the values of a whole form include those below questions and in rows', () => {
  const fields = templateFields([
    raw(12, { id: 'more' }),
    raw(1, { id: 'why', parentId: 'more' }),
    raw(2000, { id: 'items' }),
    raw(1000, { id: 'product', parentId: 'items' }),
    raw(1000, { id: 'customer' }),
  ])
  const stored = {
    more: '1',
    why: '急单',
    items: [{ product: 'VM-100, 卷带,77' }, { product: '' }],
    customer: '华强电子',
  }
  const values = readForm(fields, stored, { customer: 1203 })
  // The title is split at its last comma, so "VM-100, 卷带,77" keeps its inner comma and yields the
  // id "77". Rows are numbered from 1, and `customer` takes its id from the separate list.
  expect(values).toEqual({
    more: '1',
    why: '急单',
    items: [
      { id: 1, values: { product: { id: '77', text: 'VM-100, 卷带' } } },
      { id: 2, values: { product: undefined } },
    ],
    customer: { id: 1203, text: '华强电子' },
  })
})

test('a linked record without a title, which has been deleted, keeps its id', () => {
  const fields = templateFields([
    raw(1000, { id: 'customer' }),
    raw(2000, { id: 'items' }),
    raw(1000, { id: 'product', parentId: 'items' }),
  ])
  expect(readForm(fields, { customer: '', items: [{ product: ',77' }] }, { customer: 1203 })).toEqual({
    customer: { id: 1203, text: '' },
    items: [{ id: 1, values: { product: { id: '77', text: '' } } }],
  })
  // An id of "0" stands for no record, so a blank title then leaves the field empty.
  expect(readForm(fields, { customer: '' }, { customer: '0' }).customer).toBeUndefined()
})

/*
 * Checks how a form edited by two users at once is put together. Each test passes mergeForms the
 * values both started from, the stored ones and the user's own, then compares the result and,
 * where a listener is given, what it was told. Several tests share one set of fields and one
 * starting state; the others build small fields of their own. Nothing is mocked, so the comparison
 * rules of each kind affect the results.
 */
import { expect, test } from 'vitest'
import type { Field, Values } from './field'
import { mergeForms } from './mergeForms'

const text = (key: string): Field => ({ key, kind: 'text', label: key })
/**
 * The value of until lies beside asks, not nested like those of product and items. It still
 * depends on asks, because it is among the fields of that question.
 */
const fields: Field[] = [
  text('reason'),
  { key: 'product', kind: 'record', label: '', fields: [text('model'), text('price')] },
  { key: 'items', kind: 'rows', label: '', fields: [text('name'), text('count')] },
  { key: 'asks', kind: 'answer', label: '', fields: [text('until')] },
]
const before: Values = {
  reason: '急',
  product: { model: 'A1', price: '1' },
  items: [
    { id: 1, values: { name: '样品', count: '1' } },
    { id: 4, values: { name: '标签' } },
  ],
  asks: '1',
  until: '周一',
}

test('changes of two users to different fields and rows are both kept, and a removed row does not return', () => {
  const theirs = {
    ...before,
    product: { model: 'A2', price: '1' },
    items: [
      { id: 1, values: { name: '样品', count: '9' } },
      { id: 4, values: { name: '标签' } },
      { id: 2, values: { name: '夹具' } },
    ],
  }
  const mine = {
    ...before,
    reason: '不急',
    product: { model: 'A1', price: '2' },
    items: [
      { id: 1, values: { name: '小样', count: '1' } },
      { id: 3, values: { name: '线缆' } },
    ],
  }
  const both: string[] = []
  // Row 4 is in before but not in mine, so it counts as removed, while row 2 is unknown to before
  // and kept as new. The user's own new row 3 is appended last.
  expect(mergeForms(fields, before, theirs, mine, { conflict: ({ key }) => both.push(key) })).toEqual({
    reason: '不急',
    product: { model: 'A2', price: '2' },
    asks: '1',
    until: '周一',
    items: [
      { id: 1, values: { name: '小样', count: '9' } },
      { id: 2, values: { name: '夹具' } },
      { id: 3, values: { name: '线缆' } },
    ],
  })
  // No single field was changed by both: in row 1, one user changed the name and the other the
  // count.
  expect(both).toEqual([])
})

test("if two users change the same field, the user's own value is kept and the other one is reported", () => {
  const both: unknown[] = []
  const listener = ({ key }: Field, theirs: unknown) => both.push([key, theirs])
  const result = mergeForms(
    fields,
    before,
    { ...before, until: '周三', product: { model: 'A1', price: '3' } },
    { ...before, until: '周二', product: { model: 'A1', price: '4' } },
    { conflict: listener },
  )
  expect(result).toMatchObject({ until: '周二', product: { price: '4' } })
  expect(both).toEqual([
    ['price', '3'],
    ['until', '周三'],
  ])
})

test('added and removed files are merged one by one, even if their URLs have changed', () => {
  const files = (...of: [id: number | undefined, dicKey: string][]) => ({
    papers: of.map(([id, dicKey]) => ({ id, dicKey, dicValue: '' })),
  })
  const papers: Field = { key: 'papers', kind: 'files', label: '' }
  // File 1 goes because the user removed it, and 3 stays because it was not there before. File 2
  // is taken from the stored list, so the result has its current URL b?2 and not b?1.
  const result = mergeForms(
    [papers],
    files([1, 'a?1'], [2, 'b?1']),
    files([1, 'a?2'], [2, 'b?2'], [3, 'c?2']),
    files([2, 'b?1'], [undefined, 'd']),
  )
  expect(result).toEqual(files([2, 'b?2'], [3, 'c?2'], [undefined, 'd']))
})

test('a lost reply does not store a file twice', () => {
  const field: Field = { key: 'papers', kind: 'files', label: '' }
  const stored = { papers: [{ id: 4, dicKey: 'https://store.example/velmor_a.pdf?today' }] }
  // The file is missing in before, so both sides seem to have added it. The user's entry has no id
  // yet, so the two can only be matched by the name within the URL.
  expect(mergeForms([field], {}, stored, { papers: [{ dicKey: 'velmor_a.pdf' }] })).toEqual(stored)
})

test('multiple choices are merged one by one', () => {
  const uses = (...keys: string[]) => ({ uses: keys })
  const field: Field = { key: 'uses', kind: 'options', label: '' }
  expect(mergeForms([field], uses('样品', '小批量'), uses('样品', '小批量', '售后'), uses('小批量', '量产'))).toEqual(
    uses('小批量', '售后', '量产'),
  )
})

test('rows that the server stores without ids are matched by their content', () => {
  const items: Field = {
    key: 'items',
    kind: 'rows',
    label: '',
    hasNoRowIds: true,
    fields: [text('name'), text('count')],
  }
  // Ids are mere positions here, so after a removal the same number may stand for another row.
  const rows = (...names: string[]) => ({
    items: names.map((name, i) => ({ id: i + 1, values: { name: name[0], count: name[1] } })),
  })
  // In the first case the other user's D arrives with id 4, which the user's own F has too. D is
  // renumbered to 5, above all ids in use, so both stay. E2 joins the user's name with the other
  // user's count.
  const result = (theirs: Values, mine: Values) =>
    (mergeForms([items], rows('A1', 'B1', 'C1'), theirs, mine).items as { id: number; values: Values }[]).map(
      ({ values }) => `${values.name}${values.count}`,
    )
  // Both users add a row, and each changes a different field of B.
  expect(result(rows('A1', 'B2', 'C1', 'D1'), rows('A1', 'E1', 'C1', 'F1'))).toEqual(['A1', 'E2', 'C1', 'D1', 'F1'])
  // One user removes A, the other changes C and removes B.
  const mine = { items: rows('A1', 'B1', 'C3').items.filter(({ id }) => id !== 2) }
  // B1 and C1 arrive as 1 and 2 and regain their ids 2 and 3. B is then dropped as removed by this
  // user, C gets the user's 3, and A is not restored because the user left it unchanged.
  expect(result(rows('B1', 'C1'), mine)).toEqual(['C3'])
  // One user removes A and changes B, the other renames B.
  expect(result(rows('B2', 'C1'), rows('A1', 'X1', 'C1'))).toEqual(['X2', 'C1'])
  // One user removes the row that the other is changing: the change is kept.
  expect(result(rows('A1', 'C1'), rows('A1', 'B4', 'C1'))).toEqual(['A1', 'C1', 'B4'])
})

test('a contact is only kept with its customer, and a field that has become read-only keeps its stored value', () => {
  const lost: string[] = []
  const listener = { discarded: ({ key }: Field, mine: unknown) => lost.push(`${key} ${String(mine)}`) }
  const customer = text('customer')
  const contact: Field = { ...text('contact'), dependsOn: { key: 'customer', query: () => ({}) } }
  const start = { customer: '微尔', contact: '季舟' }
  // The contact is listed before its customer, but values without owners are merged first, since
  // the contact is judged by the resulting customer.
  const result = (theirs: Values, mine: Values) =>
    mergeForms([contact, customer], start, theirs, { ...start, ...mine }, listener)

  expect(result({ customer: '华强' }, { contact: '许安' })).toEqual({ customer: '华强' })
  expect(lost.splice(0)).toEqual(['contact 许安'])
  // The user's new customer wins, and the cleared contact goes with it. The other user's 许安 is
  // dropped without a call, as only the user's own losses are reported. toEqual ignores the
  // undefined contact.
  expect(result({ ...start, contact: '许安' }, { customer: '华强', contact: undefined })).toEqual({ customer: '华强' })
  expect(lost).toEqual([])

  const closed = { ...text('reason'), readOnly: true }
  expect(mergeForms([closed], { reason: '急' }, { reason: '不急' }, { reason: '很急' }, listener)).toEqual({
    reason: '不急',
  })
  expect(lost).toEqual(['reason 很急'])
})

test('what stands below a question is only kept with its answer', () => {
  const lost: unknown[] = []
  const merged = (theirs: Values, mine: Values) =>
    mergeForms(
      fields,
      before,
      { ...before, ...theirs },
      { ...before, ...mine },
      {
        discarded: ({ key }, value) => lost.push([key, value]),
      },
    )
  // The stored answer is now 0, so the user's text below the answer 1 cannot be kept and is
  // reported.
  expect(merged({ asks: '0', until: '' }, { until: '周二' })).toMatchObject({ asks: '0', until: '' })
  expect(lost).toEqual([['until', '周二']])
  expect(merged({ until: '周二' }, { asks: '0', until: '' })).toMatchObject({ asks: '0', until: '' })
  expect(merged({ reason: '' }, { until: '周二' })).toMatchObject({ asks: '1', until: '周二' })
  expect(lost).toHaveLength(1)
})

test('the fields of a chosen record are only kept together with it', () => {
  // The presence of autofill marks the field that chooses the record; mergeRecord does not call
  // it.
  const chooser: Field = { ...text('chosen'), autofill: async () => ({}) }
  const product: Field = { key: 'product', kind: 'record', label: '', fields: [chooser, text('price')] }
  const held = (chosen: string, price: string) => ({ product: { chosen, price } })
  const lost: unknown[] = []
  const result = (theirs: Values, mine: Values) =>
    mergeForms([product], held('A', '1'), theirs, mine, { discarded: (_, value) => lost.push(value) })
  // A new choice brings its whole record: the price 9 belongs to B, so the other user's 2 for A is
  // not mixed in.
  expect(result(held('A', '2'), held('B', '9'))).toEqual(held('B', '9'))
  expect(result(held('B', '9'), held('A', '2'))).toEqual(held('B', '9'))
  // Only the second merge reports a loss: there the other user chose B, so the user's price for A
  // has no place.
  expect(lost).toEqual(['2'])
})

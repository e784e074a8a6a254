/*
 * Checks a merge of form values from three sides: the state both people started from, the other's
 * version and one's own. In the first two tests both versions are spread from one shared state, so
 * fields not written out again count as unchanged. The function passed last gets the field and the
 * other's value when both have changed it.
 */
import { expect, test } from 'vitest'
import type { Field, Values } from './field'
import { merged } from './merged'

const text = (key: string): Field => ({ key, kind: 'text', label: key })
const fields: Field[] = [
  text('reason'),
  { key: 'product', kind: 'record', label: '', fields: [text('model'), text('price')] },
  { key: 'items', kind: 'rows', label: '', fields: [text('name'), text('count')] },
  { key: 'asks', kind: 'answer', label: '', fields: [text('until')] },
]
const before: Values = {
  reason: '急',
  product: { model: 'A1', price: '1' },
  items: [{ id: 1, values: { name: '样品', count: '1' } }],
  asks: '1',
  until: '周一',
}

test('what two people write into different fields stays, also within one record or row', () => {
  const theirs = {
    ...before,
    product: { model: 'A2', price: '1' },
    items: [
      { id: 1, values: { name: '样品', count: '9' } },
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
  // Row 2 is the other's addition and row 3 one's own, so both stay. Row 1 takes its name from one
  // side and its count from the other.
  expect(merged(fields, before, theirs, mine, ({ key }) => both.push(key))).toEqual({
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
  expect(both).toEqual([])
})

test("of the same field one's own counts, and one hears what the other has written", () => {
  const both: unknown[] = []
  const hear = ({ key }: Field, theirs: unknown) => both.push([key, theirs])
  const result = merged(
    fields,
    before,
    { ...before, until: '周三', product: { model: 'A1', price: '3' } },
    { ...before, until: '周二', product: { model: 'A1', price: '4' } },
    hear,
  )
  expect(result).toMatchObject({ until: '周二', product: { price: '4' } })
  // The nested field is reported under its own key price, not as product.
  expect(both).toEqual([
    ['price', '3'],
    ['until', '周三'],
  ])
})

test('files are added and taken away one by one, whatever their addresses are today', () => {
  const files = (...of: [id: number | undefined, dicKey: string][]) => ({
    papers: of.map(([id, dicKey]) => ({ id, dicKey, dicValue: '' })),
  })
  const papers: Field = { key: 'papers', kind: 'files', label: '' }
  const result = merged(
    [papers],
    files([1, 'a?1'], [2, 'b?1']),
    files([1, 'a?2'], [2, 'b?2'], [3, 'c?2']),
    files([2, 'b?1'], [undefined, 'd']),
  )
  // File 1 was there at the start and is gone from one's own list, so it is taken away. File 2 has
  // the other version's key b?2, and d is added without an id.
  expect(result).toEqual(files([2, 'b?2'], [3, 'c?2'], [undefined, 'd']))
})

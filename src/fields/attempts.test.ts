/*
 * Checks that input after a request without a reply is merged as the user meant it. `merged` runs
 * both steps: `withSent` moves the starting state, and the ids in the user's input, to what the
 * server has of the attempts, and `mergeForms` then compares the three versions. The cases differ
 * in what was sent, what the server has and what the user has entered since.
 */
import { expect, test } from 'vitest'
import { withSent, type Attempt } from './attempts'
import type { Field, Values } from './field'
import { mergeForms } from './mergeForms'

const text = (key: string): Field => ({ key, kind: 'text', label: key })
const rows: Field = { key: 'items', kind: 'rows', label: '', fields: [text('name'), text('count')] }
/**
 * The kinds cover the different ways in which `valueAfter` works: a text counts as a whole,
 * options and files item by item, and records and rows field by field.
 */
const fields: Field[] = [
  text('title'),
  { key: 'uses', kind: 'options', label: '' },
  { key: 'papers', kind: 'files', label: '' },
  { key: 'product', kind: 'record', label: '', fields: [text('model'), text('price')] },
  rows,
]
const row = (id: number, name: string, count = '1') => ({ id, values: { name, count } })
/**
 * A paper without an id is one that the form has added and the server has not returned yet.
 */
const paper = (dicKey: string, id?: number) => ({ dicKey, id, dicValue: '' })

/** Merges after `sent` may have been stored. Returns the merged values, and which conflicts the user is told of. */
function merged(given: { before: Values; sent: Attempt[]; theirs: Values; mine: Values }, some = fields) {
  const conflicts: string[] = []
  const { before, theirs, mine } = withSent(some, given.sent, given)
  const result = mergeForms(some, before, theirs, mine, { conflict: ({ key }) => conflicts.push(key) })
  return { result, conflicts }
}

const UNCHANGED = {
  title: '样品',
  uses: ['1'],
  papers: [paper('a', 1)],
  product: { model: 'A1' },
  items: [row(1, '电阻')],
}

// Each case lists just the keys that differ from `UNCHANGED`, so an empty `mine` means that the
// user has returned to the original. In the first case, the stored `b` joins the state before the
// input, and its absence from `mine` then counts as a removal. The blank after the sent title must
// not matter, because servers trim texts. A new row has id 2 in the form and 71 on the server: it
// is found by its content, and the user's correction must then reach row 71 instead of adding
// another row.
test.each<{ what: string; sent: Values; theirs: Values; mine: Values; result: Values }>([
  {
    what: 'changed back to the original',
    sent: { title: '样本 ', uses: ['1', '2'], papers: [paper('a', 1), paper('b')], product: { model: 'A2' } },
    theirs: { title: '样本', uses: ['1', '2'], papers: [paper('a?2', 1), paper('b?2', 2)], product: { model: 'A2' } },
    mine: {},
    result: { title: '样品', uses: ['1'], papers: [paper('a?2', 1)], product: { model: 'A1' } },
  },
  {
    what: 'corrected',
    sent: { title: '样本', uses: [], papers: [], product: { model: 'A2' } },
    theirs: { title: '样本', uses: [], papers: [], product: { model: 'A2' } },
    mine: { title: '样机', uses: ['3'], papers: [paper('c')], product: { model: 'A3' } },
    result: { title: '样机', uses: ['3'], papers: [paper('c')], product: { model: 'A3' } },
  },
  {
    what: 'chosen again after it was removed',
    sent: { uses: [], items: [] },
    theirs: { uses: [], items: [] },
    mine: {},
    result: { uses: ['1'], items: [row(1, '电阻')] },
  },
  {
    what: 'a new row that was corrected',
    sent: { items: [row(1, '电阻'), row(2, '电容 ')] },
    theirs: { items: [row(1, '电阻'), row(71, '电容')] },
    mine: { items: [row(1, '电阻'), row(2, '电感')] },
    result: { items: [row(1, '电阻'), row(71, '电感')] },
  },
  {
    what: 'a new row that was removed again',
    sent: { items: [row(1, '电阻'), row(2, '电容')] },
    theirs: { items: [row(1, '电阻'), row(71, '电容')] },
    mine: {},
    result: { items: [row(1, '电阻')] },
  },
  {
    what: 'a row that was changed and changed back, while a colleague has added one',
    sent: { items: [row(1, '电阻', '5')] },
    theirs: { items: [row(1, '电阻', '5'), row(72, '电容')] },
    mine: {},
    result: { items: [row(1, '电阻'), row(72, '电容')] },
  },
])('after a change that was stored without a reply, the next input counts: $what', ({ sent, theirs, mine, result }) => {
  const stored = { ...UNCHANGED, ...theirs }
  // All three versions of a title may differ, as with 样品, 样本 and 样机. That is no conflict here,
  // because 样本 is this user's own earlier input.
  expect(
    merged({
      before: UNCHANGED,
      sent: [{ base: UNCHANGED, values: { ...UNCHANGED, ...sent } }],
      theirs: stored,
      mine: { ...UNCHANGED, ...mine },
    }),
  ).toEqual({
    result: { ...UNCHANGED, ...result },
    conflicts: [],
  })
})

test('rows that the server stores without ids are recognised, too', () => {
  // `as const` keeps the literal type `true`, which `Field` demands; a plain `boolean` would not
  // fit.
  const items = { ...rows, hasNoRowIds: true as const }
  const before = { items: [row(1, '电阻'), row(2, '电容')] }
  const sent = [{ base: before, values: { items: [row(1, '电阻'), row(3, '电感')] } }]
  // Ids are just positions here. Id 2 was 电容 before and is 电感 now, the row that the form knows as
  // 3, so matching by id would mix up two rows.
  const theirs = { items: [row(1, '电阻'), row(2, '电感')] }
  const names = (mine: Values) =>
    (merged({ before, sent, theirs, mine }, [items]).result.items as (typeof before)['items']).map(
      ({ values }) => values.name,
    )
  // The sent row is left alone, then corrected, then removed. Names are compared without ids,
  // since the numbering may differ between form and server.
  expect(names({ items: [row(1, '电阻'), row(3, '电感')] })).toEqual(['电阻', '电感'])
  expect(names({ items: [row(1, '电阻'), row(3, '电池')] })).toEqual(['电阻', '电池'])
  expect(names({ items: [row(1, '电阻')] })).toEqual(['电阻'])
})

test('a row that a colleague has added after the attempt, and removed since, stays removed', () => {
  // Row 72 is in neither version of the attempt, so the attempt cannot explain why the server
  // lacks it. It has to stay in `before`: otherwise it would look like a new row of this user and
  // come back.
  const known = { items: [row(1, '电阻', '5'), row(72, '电容')] }
  const sent = [{ base: { items: [row(1, '电阻')] }, values: { items: [row(1, '电阻', '5')] } }]
  const theirs = { items: [row(1, '电阻', '5')] }
  expect(merged({ before: known, sent, theirs, mine: known }).result).toEqual(theirs)
})

test('every attempt counts, but what a colleague has entered is still a conflict', () => {
  const before = { title: '样品' }
  // Neither attempt got a reply, so both have the same base.
  const sent = ['样本', '样机'].map((title) => ({ base: before, values: { title } }))
  // The server has stored the first attempt but not the second. 样本 becomes the state before, and
  // the second attempt, which does not match, leaves that as it is.
  expect(merged({ before, sent, theirs: { title: '样本' }, mine: { title: '样件' } }).conflicts).toEqual([])
  // 量产 matches neither attempt, so it must come from someone else.
  expect(merged({ before, sent, theirs: { title: '量产' }, mine: { title: '样件' } }).conflicts).toEqual(['title'])
})

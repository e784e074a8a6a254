// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import type { Page } from '@/kit/page'
import { endPage, startPage } from '@/host/openPages'
import type { Opener } from '@/kit/payloads'
import type { FieldConf } from '@/shared/fieldConf'
import { inOwnOrder } from '../table/columns'
import type { Choice, ListPicker } from './choices'
import { inGivenOrder, isMovable, numbered, withMoved } from './columnOrder'
import { colour, optionChoice, severalOptions, singleOption } from './options'
import { lockedIds } from './participants'
import { company, linkedRecord, lookUp, mention, record } from './records'

/**
 * The events that the pickers in the table below can send. An event that is not listed here has no
 * listener in the test forms, so a new case with another event must add it.
 */
const EVENTS = [
  'selectInput_change',
  'selectMultipleInput_change',
  'commonSelectBsnis',
  'commonSelectCompany',
  'approvalRelateSelectEvent',
  'selectAtUser',
]
/**
 * Functions of a field are registered as its id, a dot and the function name. In "f12-3.updateVal"
 * the id "f1" is followed directly by the `idx` "2-3".
 */
const FUNCTIONS = ['f1.updateValSearch', 'f1.setNewVal', 'f12-3.updateVal', 'updateSelectVal', 'selectColor']

/** Returns what each of two open forms receives when the first one's picker answers. */
async function receivedByForms<P extends Opener>(picker: ListPicker<P>, param: object, chosen: Choice[]) {
  // Both forms show the same frame page and differ only in their window name, so an answer that is
  // addressed by the frame name alone would reach the wrong one too.
  const forms = ['form_a', 'form_b'].map((winName) => {
    const form = startPage({ winName, frameName: 'form_frm', page: 'form_frm', pageParam: {}, reload: () => {} })
    const received: unknown[] = []
    for (const event of EVENTS) form.listeners.set(event, new Set([(payload) => received.push([event, payload])]))
    for (const name of FUNCTIONS) form.functions.set(name, (...args) => received.push([name, ...args]))
    return { form, received }
  })
  // The param names `form_a` as the opener. The page is an empty object, so these cases suit only
  // pickers whose `answer` does not use it.
  picker.answer({ winName: 'form_a', frameName: 'form_frm', ...param } as unknown as P, chosen, {} as Page<P>)
  // Events arrive later than direct calls: in the module form case `updateSelectVal` is recorded
  // first, although `singleOption` sends `selectInput_change` before it. This wait lets the events
  // arrive before the forms are closed.
  await Promise.resolve()
  forms.forEach(({ form }) => endPage(form))
  // Checked here, so that each case of the table also proves that the second form got nothing.
  expect(forms[1].received).toEqual([])
  return forms[0].received
}

/**
 * Quotes and a line break show whether a text survives the way to the opener. Options return it
 * unchanged, while `record` replaces the line break with a space.
 */
const chip = { key: 7, text: '芯片 "A"\n\'B\'' }
const none = { dicKey: '', dicValue: '' }
const selected = { dicKey: 7, dicValue: chip.text }

// Each row holds a name, the picker, its parameters, the chosen rows and the calls expected in the
// form, in the order of their arrival. `never` lets pickers with different parameter types share
// one table.
test.each<[string, ListPicker<never>, object, Choice[], unknown[]]>([
  [
    'an option, to a field',
    singleOption,
    { type: 'component', refsId: 'f1' },
    [chip],
    [['f1.updateValSearch', selected]],
  ],
  ['no option, to a field', singleOption, { type: 'component', refsId: 'f1' }, [], [['f1.updateValSearch', none]]],
  [
    'an option, to a page',
    singleOption,
    { type: 'frame', itemType: 'x' },
    [chip],
    [['selectInput_change', { selected, itemType: 'x' }]],
  ],
  [
    'an option, to the field of a module form',
    singleOption,
    { type: 'frame', targetFormCode: 'f1' },
    [chip],
    [
      ['updateSelectVal', 'f1', 7, chip.text],
      ['selectInput_change', { selected, itemType: null }],
    ],
  ],
  [
    'the first position',
    singleOption,
    { type: 'frame', itemType: 'uintType' },
    [{ key: 0, text: 'W1' }],
    [['selectInput_change', { selected: { dicKey: '0--', dicValue: 'W1' }, itemType: 'uintType' }]],
  ],
  [
    'no position',
    singleOption,
    { type: 'frame', itemType: 'uintType' },
    [],
    [['selectInput_change', { selected: { dicKey: 'null--', dicValue: '' }, itemType: 'uintType' }]],
  ],
  [
    'several options, in the order of choice',
    severalOptions,
    { type: 'component', refsId: 'f1' },
    [chip, { key: 1, text: 'A' }],
    [['f1.updateValSearch', [selected, { dicKey: 1, dicValue: 'A' }]]],
  ],
  ['a colour', colour, {}, [{ key: 0, text: '' }], [['selectColor', 0]]],
  ['a record, on one line', record, { refsId: 'f1' }, [chip], [['f1.setNewVal', { id: 7, name: '芯片 "A" \'B\'' }]]],
  [
    'a record, to a page',
    record,
    { businessCode: '1007' },
    [{ key: 7, text: 'A' }],
    [['commonSelectBsnis', { selected: { id: 7, name: 'A' }, businessCode: '1007' }]],
  ],
  ['nothing looked up', lookUp, { refsId: 'f1' }, [], [['f1.setNewVal', { id: 0, name: '' }]]],
  [
    'a linked record',
    linkedRecord,
    { data: { id: 'f1' } },
    [{ key: 7, text: 'A' }],
    [
      ['f1.setNewVal', { id: 7, name: 'A' }],
      [
        'approvalRelateSelectEvent',
        { selected: { id: 7, name: 'A' }, data: { id: 'f1', businessId: 7, businessName: 'A' } },
      ],
    ],
  ],
  [
    'a company, to one of several fields of one id',
    company,
    { data: { id: 'f1' }, idx: '2-3', type: 'approvl_add' },
    [{ key: 7, text: 'A' }],
    [['f12-3.updateVal', 'A']],
  ],
  [
    'a colleague to mention',
    mention,
    {},
    [{ key: 101, text: 'A' }],
    [['selectAtUser', { selected: { id: 101, nickname: 'A' } }]],
  ],
])('%s: only the opener receives the answer', async (_what, picker, param, chosen, received) => {
  expect(await receivedByForms(picker, param, chosen)).toEqual(received)
})

test('options can be dictionary items, records, colleagues or periods', () => {
  const options = [
    { dateRange: 'W1' },
    { dicKey: 'k', dicValue: 'K' },
    { key: 0, value: 'zero' },
    { id: 9, nickname: '白蘅' },
  ]
  // A period has no key of its own and takes its position, here 0. The record in third place has
  // key 0 as well, so keys are unique only within options of one kind.
  expect(options.map(optionChoice).map(({ key, text }) => [key, text])).toEqual([
    [0, 'W1'],
    ['k', 'K'],
    [0, 'zero'],
    [9, '白蘅'],
  ])

  const choices = options.map(optionChoice)
  // The stored key is text while the colleague's id is the number 9; `same` treats them as equal.
  expect(singleOption.chosen!({ selectedKey: '9' }, choices)).toEqual([choices[3]])
  // The suffix is cut off before the search, so "0--" becomes "0" and finds the first row with key
  // 0.
  expect(singleOption.chosen!({ selectedKey: '0--', itemType: 'uintType' }, choices)).toEqual([choices[0]])
  // Cutting the suffix from "--" leaves an empty key, which must select nothing, not even a row
  // with key 0.
  expect(singleOption.chosen!({ selectedKey: '--', itemType: 'uintType' }, choices)).toEqual([])
  // The initial choices follow the order of the options, not that of `selectedKeys`. Only later
  // taps are added in the order in which they are made.
  expect(severalOptions.chosen!({ selectedKeys: ['9', 'k'] }, choices)).toEqual([choices[1], choices[3]])
})

test('records are loaded from all sources, and the selected one stays, even if it is not offered', async () => {
  const page = {
    pageParam: { source: { path: 'Api/linkman', query: { id: 3 }, otherQueries: [{ id: 4 }] } },
    // Answers each query with one record that carries the id of the query, so the result shows
    // which requests were made and in which order their rows are joined.
    ajaxGet: async (_path: string, { id }: { id: number }) => ({ data: [{ key: id, value: `联系人${id}` }] }),
  } as unknown as Page<Opener>
  const offered = (await singleOption.rows(page, ''))!
  expect(offered.map(({ text }) => text)).toEqual(['联系人3', '联系人4'])
  const selected = { selectedKey: 9, selectedText: '安晓' }
  // Key 9 is in neither list, so the choice is built from `selectedKey` and `selectedText`.
  for (const rows of [[], offered]) expect(singleOption.chosen!(selected, rows)).toEqual([{ key: 9, text: '安晓' }])
})

test('a sub-owner cannot remove the owner, other sub-owners or members with tasks', () => {
  const member = (participator: number) => ({ participator, participatorName: String(participator) })
  // Member 1 is the owner, 2 a sub-owner, and 3 and 4 are ordinary members, of whom 3 has tasks.
  // The `undefined` stands for a required role without a person and must not appear among the
  // locked ids.
  const param = {
    li_participatorType_9: member(1),
    ul_participatorType_5: [member(2)],
    ul_participatorType_1: [member(3), member(4)],
    dontRemoveUserMaps: [3],
    fromConfig_1_Maps: [undefined],
  }
  // The role as the text "5" must count as sub-owner too. Only then is member 2 locked; for the
  // owner, in the next line, that member can be removed. Member 4 is free in both cases.
  expect(lockedIds({ ...param, power: '5' }).toSorted()).toEqual([1, 2, 3])
  expect(lockedIds({ ...param, power: 9 }).toSorted()).toEqual([1, 3])
})

test('moving columns keeps the hidden ones in place, and a reset puts system columns last', () => {
  const column = (formCode: string, appShowSort: number, sort: number, more = {}) =>
    ({ formCode, appShowSort, sort, ifShow: '1', ...more }) as FieldConf
  // The 10 of column c shows that positions are compared as numbers: compared as text, "10" would
  // come before "2".
  const fields = inOwnOrder([
    column('c', 10, 1),
    column('a', 1, 3),
    column('hidden', 2, 2, { ifShow: '0' }),
    column('b', 3, 0, { ifSystem: '1' }),
  ])
  const codes = (list: FieldConf[]) => list.map(({ formCode }) => formCode).join()
  expect(codes(fields)).toBe('a,hidden,b,c')

  // Only a, b and c are movable. Reversed to c, b, a, they fill the first, third and fourth
  // places, and the hidden column keeps the second.
  const moved = withMoved(fields, fields.filter(isMovable).toReversed())
  expect(codes(moved)).toBe('c,hidden,b,a')
  expect(numbered(moved).map(({ appShowSort }) => appShowSort)).toEqual([1, 2, 3, 4])
  // By `sort`, c has 1, hidden 2 and a 3. Column b has 0 but is a system column, so 99,999 is
  // added and it comes last.
  expect(codes(inGivenOrder(fields))).toBe('c,hidden,a,b')
})

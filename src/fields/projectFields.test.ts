/*
 * Takes project forms along their whole path: `projectFields` builds fields from raw records,
 * `readProject` turns stored data into form values, and `writeProject`, `changesIn` or
 * `allAnswers` turn those values back into request data. Rights and masking are settled while the
 * fields are built, so tests pass them there and the later steps only follow the marks on each
 * field. The rule sets in `FORMS` are compared where they differ, in required fields, file data
 * and omitted blanks. Fixtures are shared between tests, which spread them into copies to vary
 * them.
 */
import { expect, test } from 'vitest'
import { flatFields } from './field'
import { textOf, valueOf } from './kinds'
import {
  allAnswers,
  changesIn,
  FORMS,
  projectFields,
  readProject,
  rightByField,
  writeProject,
  type WorkflowField,
} from './projectFields'

/**
 * The id doubles as `configFieldId`, which `projectFields` prefers as the field's key, so a value
 * has the same name as its field unless `more` overrides it.
 */
const raw = (id: string, type: number, more: Partial<WorkflowField> = {}): WorkflowField => ({
  id,
  configFieldId: id,
  type,
  label: id,
  ...more,
})
const owner = { id: 6, configId: 1, workflowConfigName: '样品申请', workflowName: '新样品' }
const information = { rules: FORMS.information, owner }

/**
 * `cost` is masked by its private flag alone, although `formData` holds the real 3.2, and `costs`
 * has no stored rows, so it must start as an empty list.
 */
const form = {
  fields: [
    raw('price', 8, { isPrivate: '1', value1: '******', decimals: 2 }),
    raw('product', 1000, { businessCode: '1007', value1: 'YLY1', value2: 12 }),
    raw('board', 12, { value1: '0', detailFields: [raw('boardNum', 8)] }),
    raw('rivals', 2000, { detailFields: [raw('model', 1), raw('cost', 8, { isPrivate: '1' })] }),
    raw('costs', 2000, { detailFields: [raw('item', 1, { required: 1 })] }),
  ],
  formData: {
    data: { price: '******', product: 'YLY1', board: '0', boardNum: 3, rivals: [{ model: 'A', cost: 3.2 }] },
  },
}

test('masked values are shown but never sent, even within rows', () => {
  const fields = projectFields(form.fields, FORMS.information)
  const values = readProject(fields, form)
  expect(values).toMatchObject({
    price: '******',
    product: { id: 12, text: 'YLY1' },
    boardNum: '3',
    rivals: [{ values: { model: 'A', cost: '******' } }],
    costs: [],
  })
  // Type 8 makes a number field, but a masked one becomes read-only text, since the mask is no
  // number.
  expect(fields[0]).toMatchObject({ kind: 'text', readOnly: true })
  // `product` becomes the text "12" because the information form sets `textIds`, while `boardNum`,
  // which has no configured decimals, goes back from "3" to the number 3.
  expect(writeProject(fields, values, information)).toEqual({
    product: '12',
    board: '0',
    boardNum: 3,
    rivals: [{ model: 'A' }],
    costs: [],
  })
  expect(changesIn(fields, values, values, information)).toEqual({})
  const changed = { ...values, boardNum: '', product: { id: 13, text: 'YLY2' } }
  expect(changesIn(fields, values, changed, information)).toEqual({ boardNum: '', product: '13' })
  // A cleared link is sent as an empty text here, whereas `writeProject` leaves out a blank link
  // on the form itself; without this the server would not learn of the clearing.
  expect(changesIn(fields, values, { ...values, product: undefined }, information)).toEqual({ product: '' })
})

test('a project needs a name, which is plain text', () => {
  const raws = [raw('77', 1, { configFieldId: 'workflowTitleName' })]
  const project = { workflowName: 'A&B', fields: raws, formData: { data: { workflowTitleName: 'an earlier name' } } }
  const [name] = projectFields(raws, FORMS.information)
  const values = readProject([name], project)
  // The name is required by its key alone, as the raw field has no flag, and `workflowName` takes
  // precedence over the older copy in `formData`.
  expect([name.required, values]).toEqual([true, { workflowTitleName: 'A&B' }])
  expect(valueOf(name, 'A<B')).toBe('A<B')
})

test('a decision keeps the markup of unchanged texts', () => {
  const raws = [raw('target', 2), raw('reason', 2)]
  const formData = { data: { target: '<div>低功耗</div><div>小封装</div>', reason: '<b>急</b>' } }
  const fields = projectFields(raws, FORMS.decision)
  const before = readProject(fields, { fields: raws, formData })
  expect(fields.map((field) => textOf(field, before[field.key]))).toEqual(['低功耗\n小封装', '<b>急</b>'])
  // Form values keep the stored markup, and `textOf` converts it only for display, so the
  // untouched `target` goes back exactly as it was stored.
  expect(allAnswers(fields, before, { ...before, reason: '不<急>' }, owner)).toEqual({
    target: formData.data.target,
    reason: '不<急>',
  })
})

test('hidden fields are not shown, but sent back as they are, even within rows', () => {
  const raws = [
    raw('stage', 1),
    raw('ask', 12, { detailFields: [raw('reason', 1)] }),
    raw('unknown', 1),
    raw('items', 2000, { detailFields: [raw('part', 1), raw('cost', 8)] }),
  ]
  const data = { stage: '试产', ask: '1', reason: '急', items: [{ part: 'A', cost: 3 }] }
  const fields = projectFields(raws, FORMS.decision, {
    rightOn: ({ id }) => (id === 'items' || id === 'part' ? 'W' : 'H'),
  })
  // `flatFields` includes `reason`, which lies below a question, but no fields of rows; those are
  // checked through `items` itself.
  expect(flatFields(fields).map(({ key, hidden }) => !hidden && key)).toEqual([false, false, false, false, 'items'])
  expect(fields.at(-1)!.fields!.map(({ hidden }) => !!hidden)).toEqual([false, true])
  const project = { ...owner, fields: raws, formData: { data } }
  const values = readProject(fields, project)
  // `unknown` has no stored value, and a field that is both hidden and blank is omitted, so the
  // result equals the stored data without an extra key.
  expect(allAnswers(fields, values, values, project)).toEqual(data)
})

test('owners of a project can see and change private values', () => {
  // The mask text has to be replaced by a real value, because a `value1` that equals the mask
  // keeps the field masked even for a leader.
  const [price] = projectFields([{ ...form.fields[0], value1: '1.20' }], FORMS.information, { isLeader: true })
  expect(price).toMatchObject({ kind: 'number', readOnly: false })
})

test.each([
  ['creation', [false, true, true]],
  ['information', [true, false, true]],
  ['decision', [true, false, false]],
] as const)('the required fields depend on the form: %s', (page, required) => {
  const condition = raw('condition', 1, { isRelCondition: 1 })
  // The rows get a copy of `condition` because `projectFields` finds repeated fields by object
  // identity; sharing one object would make the field on the form count as repeated too.
  const fields = projectFields(
    [raw('several', 11, { required: 1 }), condition, raw('rows', 2000, { detailFields: [{ ...condition }] })],
    FORMS[page],
  )
  expect([fields[0].required, fields[1].required, fields[2].fields![0].required]).toEqual(required)
})

test('a hidden field is only visible to the users it names, and only editors can change it', () => {
  const named = (correlationId: number, operationType: number) => ({
    visibleState: 1,
    correlationType: 2,
    correlationId,
    operationType,
  })
  const field = raw('a', 1, { visibleState: '2', fieldExpandAuthorityList: [named(1, 1), named(2, 2)] })
  // The field's own state "2" replaces the state 1 of each entry before rights are worked out, so
  // user 3, who is not listed, gets "H".
  expect([1, 2, 3].map((userId) => rightByField(field, userId, false))).toEqual(['R', 'W', 'H'])
  // `mayEdit` raises a visible field to "W" but cannot reveal a hidden one.
  expect([rightByField(raw('a', 1, { visibleState: 2 }), 1, true), rightByField(raw('a', 1), 1, false)]).toEqual([
    'H',
    'R',
  ])
})

test('each form sends the project data of files and the empty fields that its operation expects', () => {
  const below = () => [raw('photo', 7), raw('from', 1000)]
  const raws = [
    raw('paper', 6),
    raw('none', 6),
    raw('customer', 1000),
    raw('ask', 12, { detailFields: [raw('proof', 6)] }),
    raw('items', 2000, { detailFields: below() }),
  ]
  const uploaded = (fieldCode: string) => ({ fieldCode, dicKey: 'a', dicValue: '图片', showName: 'a', fileSize: 5 })
  // Having an id marks a file as already stored, so it gets no `pIndex` in any form.
  const stored = { id: 9, dicKey: 'b', dicValue: 'b.pdf(1.0Kb)' }
  const values = {
    paper: [stored],
    ask: '1',
    proof: [uploaded('proof')],
    items: [{ id: 3, values: { photo: [uploaded('photo')] } }],
  }
  /** Summarises each file by its project, row and upload mode. */
  const summaries = (rules: (typeof FORMS)[keyof typeof FORMS]) =>
    JSON.parse(JSON.stringify(writeProject(projectFields(raws, rules), values, { rules, owner })), (_, value) =>
      value?.dicKey ? [value.data3, value.pIndex, value.uploadMode].join() : value,
    )
  // Each summary reads project id, row, upload mode: ",3," is a new file in row 3 without project
  // data, and "6,no,项目字段" a new one outside rows with it. The blank `customer` is left out
  // everywhere, but the blank link `from` is sent, since only links on the form itself are
  // omitted.
  expect([FORMS.creation, FORMS.information, FORMS.decision].map(summaries)).toEqual([
    { paper: ['6,,附件'], none: [], ask: '1', proof: ['6,,附件'], items: [{ photo: [',3,'], from: '' }] },
    { paper: ['6,,附件'], none: [], ask: '1', proof: [',no,'], items: [{ photo: [',3,'], from: '' }] },
    { paper: ['6,,项目字段'], ask: '1', proof: ['6,no,项目字段'], items: [{ photo: ['6,3,项目字段'], from: '' }] },
  ])
  const fields = projectFields(raws, FORMS.decision)
  // `allAnswers` lays the changes over the written values, so a list that was emptied is still
  // sent although this form omits blank ones.
  expect(allAnswers(fields, values, { ...values, paper: [] }, owner).paper).toEqual([])
})

import { expect, test } from 'vitest'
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

const raw = (id: string, type: number, more: Partial<WorkflowField> = {}): WorkflowField => ({
  id,
  configFieldId: id,
  type,
  label: id,
  ...more,
})
const owner = { id: 6, configId: 1, workflowConfigName: '样品申请', workflowName: '新样品' }

const form = {
  fields: [
    raw('price', 8, { isPrivate: '1', value1: '******', decimals: 2 }),
    raw('product', 1000, { businessCode: '1007', value1: 'YLY1', value2: 12 }),
    raw('board', 12, { value1: '0', detailFields: [raw('boardNum', 8)] }),
    raw('rivals', 2000, { detailFields: [raw('model', 1), raw('cost', 8, { isPrivate: '1' })] }),
    raw('costs', 2000, { detailFields: [raw('item', 1, { required: 1 })] }),
  ],
  formData: {
    data: { price: '******', product: 'YLY1', board: '0', boardNum: 3, rivals: [{ model: 'A', cost: '******' }] },
  },
}

test('what is masked is shown and never sent, in rows neither', () => {
  const fields = projectFields(form.fields, FORMS.information, { owner })
  const values = readProject(fields, form)
  expect(values).toMatchObject({ price: '******', product: { id: 12, text: 'YLY1' }, boardNum: '3', costs: [] })
  expect(fields[0]).toMatchObject({ kind: 'text', fixed: true })
  expect(writeProject(fields, values)).toEqual({
    product: 12,
    board: '0',
    boardNum: '3',
    rivals: [{ model: 'A' }],
    costs: [],
  })
  expect(changesIn(fields, values, values)).toEqual({})
  expect(changesIn(fields, values, { ...values, boardNum: '', product: { id: 13, text: 'YLY2' } })).toEqual({
    boardNum: '',
    product: 13,
  })
})

test('a decision leaves the markup of texts in place that it does not change', () => {
  const raws = [raw('target', 2), raw('reason', 2)]
  const formData = { data: { target: '<div>低功耗</div><div>小封装</div>', reason: '<b>急</b>' } }
  const fields = projectFields(raws, FORMS.decision, { owner })
  const before = readProject(fields, { fields: raws, formData })
  expect(before).toEqual({ target: '低功耗\n小封装', reason: '急' })
  expect(allAnswers(fields, before, { ...before, reason: '不急' }, { formData })).toEqual({
    target: formData.data.target,
    reason: '不急',
  })
})

test('whoever leads the project reads and writes what is private', () => {
  const [price] = projectFields([{ ...form.fields[0], value1: '1.20' }], FORMS.information, { owner, leads: true })
  expect(price).toMatchObject({ kind: 'number', fixed: false })
})

test.each([
  ['creation', [false, true, true]],
  ['information', [true, false, true]],
  ['decision', [true, false, false]],
] as const)('%s asks for what it should', (page, asked) => {
  const condition = raw('condition', 1, { isRelCondition: 1 })
  const fields = projectFields(
    [raw('several', 11, { required: 1 }), condition, raw('rows', 2000, { detailFields: [{ ...condition }] })],
    FORMS[page],
    { owner },
  )
  expect([fields[0].required, fields[1].required, fields[2].fields![0].required]).toEqual(asked)
})

test('a hidden field is there for those whom it names, and some of them fill it in', () => {
  const named = (correlationId: number, operationType: number) => ({
    visibleState: 1,
    correlationType: 2,
    correlationId,
    operationType,
  })
  const field = raw('a', 1, { visibleState: '2', fieldExpandAuthorityList: [named(1, 1), named(2, 2)] })
  expect([1, 2, 3].map((userId) => rightByField(field, userId, false))).toEqual(['R', 'W', 'H'])
  expect([rightByField(raw('a', 1, { visibleState: 2 }), 1, true), rightByField(raw('a', 1), 1, false)]).toEqual([
    'H',
    'R',
  ])
})

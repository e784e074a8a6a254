/*
 * Builds small forms with answers and compares what is derived from them: the bodies of launches
 * and decisions, the values on which the flow depends, the summaries of the nodes and the titles
 * that have to be free. The fixtures at the top are shared, and tests vary them by spreading them
 * into copies, so an id, an order or an answer changed there moves expectations further down.
 * Launches go through `launched`. Tests of active approvals call `decisionBody` with the approval
 * as the server told it, the form, the values now and those stored before, since some results
 * depend on what has changed.
 */
import { expect, test } from 'vitest'
import { LOADED, type Field, type Values } from '@/fields/field'
import { templateField } from '@/fields/templateFields'
import { createFields } from '@/shared/fieldConf'
import type { ApprovalDetail, ApprovalField, FlowNode } from './approval'
import { decisionBody } from './decision/decisionBody'
import { conditionValues } from './flow/conditions'
import { linesOf, summaryFor, updatedSummaries } from './flow/summaries'
import { CHOSEN, COMPANY } from './form/recordValues'
import { newTitles } from './form/uniqueTitles'
import { launchBody } from './launch/launchBody'

/**
 * The category follows from the type: 1003 and 1022 become suites, while 1000, the link, stays a
 * "FIELD". Groups of rows (2000) get "COMPONENT" as well, which does no harm because `isSuite`
 * excludes them by their type. A category in `more` wins over the derived one.
 */
const raw = (id: string, type: number, more: Partial<ApprovalField> = {}): ApprovalField => ({
  id,
  type,
  label: id,
  category: type > 999 && type !== 1000 ? 'COMPONENT' : 'FIELD',
  ...more,
})
const formField = (...of: Parameters<typeof raw>): Field => templateField(raw(...of))!
/**
 * A field of a record has two names. Its values are sent under the form code, but conditions,
 * rights and summaries use the number: `chargeUser` below `customer` is "customer,2" in a
 * condition, "2customer" in a right and "customer-2" in a summary.
 */
const conf = (fieldId: number, formCode: string, kind: Field['kind'], more?: Partial<Field>): Field => ({
  key: formCode,
  kind,
  label: formCode,
  raw: createFields({ fieldId, fieldCode: formCode, fieldName: formCode }),
  ...more,
})
/**
 * The key is the id of the raw field, so the answers of a record are found under that id in the
 * values.
 */
const record = (of: ApprovalField, ...fields: Field[]): Field => ({
  key: String(of.id),
  kind: 'record',
  label: of.label ?? '',
  raw: of,
  fields,
})
const chooser: Field = { key: CHOSEN, kind: 'relation', label: '', autofill: async () => ({}) }
/**
 * Hidden fields still belong to the request: `costs` is expected as an empty condition and
 * `product` as an entry without a record.
 */
const hidden = (field: Field): Field => ({ ...field, hidden: true, readOnly: true })

/**
 * "ADD" with `addCondition` "1" makes `isCreatedAtLaunch` true, so a launch has to send
 * `addCondition: 1` and no `businessId`.
 */
const customer = record(
  raw('customer', 1003, { mode: 'ADD', addCondition: '1' }),
  conf(1, 'customerName', 'text'),
  conf(2, 'chargeUser', 'relation'),
  conf(3, 'papers', 'files'),
  conf(6, 'employeeNum', 'number', { places: 2 }),
)
/**
 * A link to module 1013 is the special case of a contact: it is sent with its own id and with the
 * id of the company under the key 1013.
 */
const contact = record(
  raw('contact', 1000, { businessCode: '1013' }),
  { key: COMPANY, kind: 'relation', label: '' },
  chooser,
  conf(4, 'phone', 'text'),
  conf(5, 'mail', 'text'),
)
const items: Field = { ...formField('items', 2000), fields: [formField('count', 8, { isRelCondition: 1 })] }
/**
 * The answer to `why` lies next to the one to `isUrgent` in the values, not inside it. It counts
 * as long as the question is answered with "1".
 */
const question: Field = { ...formField('isUrgent', 12), fields: [formField('why', 1)] }
/**
 * The order matters: entries in `businessData` and lines of a summary follow it, and a summary
 * ends after three lines.
 */
const fields = [
  formField('reason', 1),
  formField('photos', 7),
  formField('papers', 6),
  hidden(formField('costs', 8)),
  hidden(record(raw('product', 1000, { businessCode: '1007' }))),
  formField('price', 8, { precision: 2 }),
  customer,
  contact,
  items,
  question,
]
/**
 * Without an id this is a new upload. Tests that need a file already stored add one, such as `id:
 * 7`.
 */
const file = { dicKey: 'a.pdf', dicValue: 'a' }
/**
 * The first row uses the fields of the group. The added row brings its own, whose `oldId` names
 * the field that they repeat; that is why its answer has the key `count_2`.
 */
const values: Values = {
  reason: '急单',
  photos: [],
  papers: [file],
  price: '3.00',
  customer: { customerName: '华强电子', chargeUser: { id: 5, text: '李工' }, papers: [file], employeeNum: '12' },
  contact: { [COMPANY]: { id: 7, text: '华强' }, [CHOSEN]: { id: 9, text: '王工' }, phone: '138' },
  items: [
    { id: 1, values: { count: '0' } },
    { id: 'r2', fields: [formField('count_2', 8, { oldId: 'count' })], values: { count_2: '3' } },
  ],
  isUrgent: '1',
  why: '停线',
}

const launched = (fields: Field[], values: Values, ...flows: FlowNode[]) =>
  launchBody(fields, values, { configId: 1, flows, launcher: 3 })

test('a new approval sends every field, added rows twice, and each record separately', () => {
  const body = launched(fields, values)
  // A field with files only says "123" here and an empty one "", as the files travel in
  // `bizAttachmentVoList`. A group is empty itself, and the answers of its rows stand beside it.
  expect(body.condition).toEqual({
    reason: '急单',
    photos: '',
    papers: '123',
    costs: '',
    price: '3.00',
    customer: '',
    contact: '9',
    items: '',
    count: 0,
    count_2: 3,
    isUrgent: '1',
    why: '停线',
  })
  // Of the two rows only the added one is repeated here: `count` from the first row is missing.
  expect(body.conditionObj).toEqual({ count_2: 3 })
  expect(body.bizAttachmentVoList).toEqual([{ ...file, pIndex: 'no' }])
  // The customer's file is listed within its own `data` and not under `papers`. `businessFields`
  // takes just the relations that have a value. The contact's empty `mail` is left out, since
  // links send only filled fields, whereas the unchosen product keeps its keys with a `businessId`
  // of null.
  expect(body.businessData).toEqual([
    {
      fieldId: 'product',
      businessCode: '1000',
      businessId: null,
      data: { product: '', productName: '', bizAttachmentVoList: [] },
    },
    {
      fieldId: 'customer',
      businessCode: '1003',
      addCondition: 1,
      businessFields: { chargeUser: '5' },
      data: {
        customerName: '华强电子',
        chargeUser: '5',
        chargeUserName: '李工',
        employeeNum: 12,
        bizAttachmentVoList: [file],
      },
    },
    {
      fieldId: 'contact',
      businessCode: '1000',
      businessId: '9',
      data: { contact: '9', contactName: '', 1013: '7', phone: '138', bizAttachmentVoList: [] },
    },
  ])
})

// The last column lists the keys of the titles to be checked. `configFieldId` marks an approval
// under way: with `addCondition` "1" the record exists by then and would collide with itself, with
// "0" it is still to come. An earlier title equal to the present one belongs to a record that is
// used again.
test.each<[what: string, more: Partial<ApprovalField>, titles: unknown[]]>([
  ['a record that is still to be created', {}, ['华强电子']],
  ['one that was created at the launch', { configFieldId: 'customer' }, []],
  ['one that is created when the approval has passed', { configFieldId: 'customer', addCondition: '0' }, ['华强电子']],
  ['one that a failed approval has left behind', { earlier: { data: {}, title: '华强电子' } }, []],
  ['a contact', { type: 1013 }, []],
])('of %s, the title has to be free unless it is its own', (_, more, titles) => {
  // Only the type and the key of the title vary. The id stays `customer`, so the answers are found
  // in the same place in each case.
  const titleField = conf(1, more.type ? 'linkmanName' : 'customerName', 'text')
  const field = record({ ...(customer.raw as ApprovalField), ...more }, titleField)
  const found = newTitles([field], { customer: { [titleField.key]: '华强电子' } })
  expect(found.map(({ titleKey }) => titleKey)).toEqual(titles)
})

/**
 * What the user has taken back leaves traces: "138" is still the phone of the contact that is no
 * longer chosen, and "停线" still stands below a question now answered with "0".
 */
const left: Values = { ...values, isUrgent: '0', contact: { ...(values.contact as Values), [CHOSEN]: undefined } }

test('when an approval is launched again, unchanged numbers are sent as they were stored', () => {
  const again = {
    ...customer,
    raw: { ...(customer.raw as ApprovalField), earlier: { data: { employeeNum: '9.0000' } } },
  }
  const sent = (employeeNum: string) =>
    launched([again], { customer: { employeeNum } }).businessData[0].data?.employeeNum
  // The comparison is by number: "9" equals the stored "9.0000", which is sent as it was, while
  // "8" differs and is sent as the number 8.
  expect([sent('9'), sent('8')]).toEqual(['9.0000', 8])
})

// 0 is falsy, so a check for a chosen record has to look at the choice and not at the truth of its
// id. Otherwise this person would be lost.
test('a linked record may have the id 0', () => {
  const { businessData } = launched([customer], { customer: { chargeUser: { id: 0, text: '李工' } } })
  expect(businessData[0].data).toMatchObject({ chargeUser: '0', chargeUserName: '李工' })
})

test('a contact in the first row is sent like those of added rows', () => {
  const group = { ...formField('people', 2000), fields: [{ ...contact, raw: { ...(contact.raw as ApprovalField) } }] }
  const { condition, conditionObj } = launched([group], {
    people: [{ id: 1, values: { contact: values.contact } }],
  })
  // Unlike `count`, whose first row appears in `condition` alone, a contact is expected in both
  // objects from the first row on.
  expect([condition, conditionObj]).toEqual([{ people: '', contact: '9' }, { contact: '9' }])
})

test('removed values are not sent, and affect neither the flow nor a summary', () => {
  const { condition, businessData } = launched(fields, left)
  expect(condition).toMatchObject({ isUrgent: '0', why: '' })
  // The two kinds of removal differ: an answer below a question is sent as "", but the key of a
  // link without a record is missing altogether.
  expect(condition).not.toHaveProperty('contact')
  // Passing through JSON drops keys that are undefined, as in the request itself: here
  // `businessId` and `data.contact`. The company was not removed, so 1013 remains.
  expect(JSON.parse(JSON.stringify(businessData.at(-1)))).toEqual({
    fieldId: 'contact',
    businessCode: '1000',
    data: { contactName: '', 1013: '7', bizAttachmentVoList: [] },
  })
  // A condition that was asked for is still answered after its value has gone, with "", so the
  // flow can be determined without it.
  expect(conditionValues(fields, left, new Set(['why', 'contact,4']), true)).toContainEqual({
    configFieldId: 'contact,4',
    value: '',
  })
  expect(linesOf(fields, left).map(({ value }) => value)).not.toEqual(expect.arrayContaining(['138']))
  expect(linesOf(fields, left).map(({ label }) => label)).not.toContain('why')
})

test('the flow is requested with the fields on which it depends; of rows the first counts', () => {
  // For a relation the id counts ("5"), not the name. `count` is not in the set but has
  // `isRelCondition`, and its value is the 0 of the first row, not the 3 of the added one.
  expect(conditionValues(fields, values, new Set(['reason', 'costs', 'customer,2']), true)).toEqual([
    { configFieldId: 'reason', value: '急单' },
    { configFieldId: 'costs', value: '' },
    { configFieldId: 'customer,2', value: '5' },
    { configFieldId: 'count', value: 0 },
  ])
})

// Projects

const project = {
  id: 77,
  configId: 1,
  workflowName: '新项目',
  fields: [
    { id: 'board', type: '12' },
    { id: 'area', type: '4' },
  ],
}
/**
 * Just `board` and `area` also occur in the form that `project` describes. The title, `boards` and
 * `volume` can therefore be expected in the answers alone, not among the form's filled fields.
 */
const projectFields = [
  formField('workflowTitleName', 1),
  { ...formField('board', 12), fields: [formField('boards', 8)] },
  formField('area', 4),
  formField('volume', 8),
]
/**
 * Each call creates a new record with its own array of fields, so a test may replace that array
 * without affecting others.
 */
const suite = (mode: 'ADD' | 'EDIT') =>
  record(
    raw('project', 1022, { mode, workflowConfigId: 1, templateName: '导入', project }),
    ...(mode === 'EDIT' ? [chooser] : []),
    ...projectFields,
  )

test("a new project is sent in the server's form, a changed one by its id", () => {
  const answers = { board: '1', boards: '2', volume: '0' }
  const [added] = launched([suite('ADD')], { project: { workflowTitleName: '车载', ...answers } }).businessData
  // `area` is not answered and becomes ",,", the mark for an empty address. The "0" of `volume` is
  // an answer and must survive as 0. A question also sends the text of its answer, as in
  // `boardName`.
  const data = {
    workflowName: '车载',
    workflowTitleName: '车载',
    board: '1',
    boardName: '是',
    boards: 2,
    area: ',,',
    volume: 0,
    bizAttachmentVoList: [],
  }
  // The filled form is sent twice. The copy under `fields` keeps the name from the template,
  // "新项目", while the one in `data` gets the name that was entered, "车载".
  expect(JSON.parse(JSON.stringify(added))).toEqual({
    fieldId: 'project',
    businessCode: '1022',
    businessName: '导入',
    fields: {
      ...project,
      fields: [
        { ...project.fields[0], value: '1' },
        { ...project.fields[1], value: ',,' },
      ],
    },
    data: {
      ...project,
      workflowName: '车载',
      workflowTitleName: '车载',
      fields: [
        { ...project.fields[0], value: '1' },
        { ...project.fields[1], value: ',,' },
      ],
      data,
    },
  })

  const chosen = { [CHOSEN]: { id: 8, text: '旧项目' }, ...answers, workflowTitleName: undefined }
  const changed = suite('EDIT')
  // Without a field for the name, `nameIn` finds nothing, and the title of the chosen project has
  // to take its place.
  changed.fields = changed.fields!.filter(({ key }) => key !== 'workflowTitleName')
  const [edited] = launched([changed], { project: chosen }).businessData
  // Two ids must not be mixed up: `businessId` is the `workflowConfigId` of the field, 1, and
  // `data.id` is the chosen project, 8.
  expect(JSON.parse(JSON.stringify(edited))).toEqual({
    fieldId: 'project',
    businessCode: '1022',
    businessName: '导入',
    mode: 'EDIT',
    businessId: '1',
    businessFields: {},
    data: {
      id: '8',
      configId: 1,
      workflowName: '旧项目',
      workflowTitleName: '旧项目',
      data: { ...data, workflowName: '旧项目', workflowTitleName: '旧项目' },
    },
  })
})

// Summaries

const node = (type: string, ...hidden: string[]) => ({
  id: 1,
  type,
  columeAuthorities: [
    { fieldId: 'x', authority: 'R' as const },
    ...hidden.map((fieldId) => ({ fieldId, authority: 'H' as const })),
  ],
})

test('the summary for a node contains the first lines that its users may see', () => {
  const lines = linesOf(fields, values)
  const shown = (...of: Parameters<typeof node>) => summaryFor(node(...of), lines)?.map(({ value }) => value)
  expect(shown('SPR', 'costs', 'product', 'price')).toEqual(['急单', '华强电子', '李工'])
  // Hiding "2customer" removes only the person in charge. The lines behind move up, so the
  // employee number and the contact fill the three places.
  expect(shown('CSR', 'costs', 'product', 'price', 'reason', '2customer')).toEqual(['华强电子', '12', '王工'])
  // A node without rights gets no summary at all, rather than one that shows everything.
  expect(summaryFor({ id: 1, type: 'SPR' }, lines)).toBeUndefined()

  const next = node('SPR', 'reason', 'costs', 'product', 'price', '1customer')
  // The empty objects check the number of lines: `toMatchObject` accepts further keys, but not a
  // different length of an array.
  expect(launched(fields, values, next).flows[0]).toMatchObject({
    id: '1',
    users: [],
    showFields: [{ fieldCode: 'chargeUser', id: 'customer-2', value: '李工', value2: '5' }, {}, {}],
    showFieldsAll: expect.stringMatching(/^\[\{"label":"chargeUser","value":"李工","fieldId":"customer-2"\}/),
  })
})

test('after a change, the next node gets a summary, and existing ones are updated', () => {
  const old = JSON.stringify([{ id: 'reason', label: 'reason', value: '不急' }])
  // The first node is in progress and has a summary, the second comes next, and the third is
  // neither, so it must not get one yet.
  const flows = [
    { ...node('SPR'), status: '2', showNewFields: old },
    { ...node('SPR', 'reason'), id: 2 },
    { ...node('SPR'), id: 3 },
  ]
  const summaries = updatedSummaries(flows, linesOf(fields, values))
  expect(Object.keys(summaries)).toEqual(['1', '2'])
  // An update keeps the selection of lines made before: one line was stored, so one comes back
  // with its new value, although three would fit.
  expect(JSON.parse(summaries[1])).toEqual([{ id: 'reason', label: 'reason', value: '急单', value2: '急单' }])
})

// Active approvals

test('an approver sends the editable fields, all rows and questions, and the hidden records', () => {
  const entry = (fieldId: string, data: Values, more = {}) => ({
    fieldId,
    configFieldId: `t-${fieldId}`,
    businessCode: '1003',
    businessId: '4',
    data,
    ...more,
  })
  // No field of the form belongs to this entry, as with a record that the approver may not see. It
  // has to come back unchanged, or the decision would drop it.
  const other = entry('gone', { a: 1 })
  // `remark` is found only in the old data and in no field of the form. It shows that stored
  // values are the base and the entered ones are laid over them.
  const approval: ApprovalDetail = {
    id: 12,
    approvalConfigId: 1,
    approvalCode: 'khbb',
    fields: [],
    flows: [],
    businessData: [
      entry('customer', { customerName: '华强' }, { businessName: '华强', reportCustomerId: 6 }),
      entry('link', { 't-link': '旧名' }),
    ],
    oldBusinessData: [entry('customer', { customerName: '华强', remark: '老客户' }), other],
  }
  const fixed = (field: Field): Field => ({ ...field, readOnly: true })
  const under = [
    fixed(formField('reason', 1)),
    formField('price', 8),
    record(
      raw('customer', 1003, { mode: 'ADD', configFieldId: 't-customer' }),
      conf(1, 'customerName', 'text'),
      conf(3, 'papers', 'files'),
    ),
    fixed(
      record(
        raw('link', 1000, { businessCode: '1003', configFieldId: 't-link', value: '华强' }),
        conf(4, 'phone', 'text'),
      ),
    ),
    fixed(items),
    { ...fixed(question), fields: [fixed(formField('why', 1))] },
  ]
  const now = { ...values, price: '5', customer: { customerName: '华强电子', papers: [file] }, link: { phone: '138' } }
  // `reason` is read-only and therefore missing, while the read-only rows and the question are
  // still sent. `papers` contains its own code, with the file listed beside it. `businessName`
  // stays "华强" as the entry has it, even though the customer's name was changed.
  expect(JSON.parse(JSON.stringify(decisionBody(approval, under, now, {})))).toEqual({
    modelId: '12',
    condition: { price: 5, customer: '', count: 0, count_2: 3, isUrgent: '1', why: '停线' },
    conditionObj: { count_2: 3 },
    bizAttachmentVoList: [],
    businessData: [
      {
        approvalId: '12',
        fieldId: 'customer',
        configFieldId: 't-customer',
        businessCode: '1003',
        businessId: '4',
        businessName: '华强',
        reportCustomerId: 6,
        data: { customerName: '华强电子', remark: '老客户', papers: 'papers', bizAttachmentVoList: [file] },
      },
      {
        approvalId: '12',
        fieldId: 'link',
        configFieldId: 't-link',
        businessCode: '1000',
        businessId: '4',
        data: { 't-link': '旧名', 't-linkName': '华强', phone: '138', bizAttachmentVoList: [] },
      },
      other,
    ],
  })
})

// Only the step from another answer to "no" clears what is below. With "0" before and after, or
// without an answer, the stored text and file must stay, because the approver has not touched
// them.
test.each<[what: string, before: string | undefined, now: string, isKept: boolean]>([
  ['an unchanged "no" keeps', '0', '0', true],
  ['a missing answer keeps', undefined, '', true],
  ['a new "no" empties', '1', '0', false],
])('%s what is stored below the question', (_, before, now, isKept) => {
  const approval: ApprovalDetail = { id: 12, approvalConfigId: 1, fields: [], flows: [] }
  const asked = { ...formField('asked', 12), fields: [formField('why', 1), formField('proof', 6)] }
  const stored = { asked: before, why: '停线', proof: [file] }
  // The values below are the same before and after, so whatever is emptied can only be due to the
  // question.
  const entered = { ...stored, asked: now }
  const below = isKept ? { why: '停线', proof: [file] } : { why: '', proof: [] }

  const own = decisionBody(approval, [asked], entered, stored)
  expect([own.condition, own.bizAttachmentVoList]).toEqual([{ asked: now, ...below }, below.proof])
  const group = { ...formField('group', 2000), fields: [asked] }
  // The first element holds the rows as stored and the second as entered, hence the reversed order
  // in the call.
  const rows = [stored, entered].map((values) => ({ group: [{ id: 2, values }] }))
  expect(decisionBody(approval, [group], rows[1], rows[0]).condition).toMatchObject(below)

  const project = record(raw('p', 1022, { mode: 'EDIT', configFieldId: 't' }), chooser, asked)
  // For a record, the earlier answers come with its values under `LOADED`; the stored values
  // passed to `decisionBody` are empty here.
  const chosen = { [CHOSEN]: { id: 8, text: '车载' }, ...entered, [LOADED]: stored }
  for (const { businessData } of [
    decisionBody(approval, [project], { p: chosen }, {}),
    launched([project], { p: chosen }),
  ])
    expect(businessData[0].data).toMatchObject({ data: { why: below.why } })
})

test('a project created at the launch keeps hidden values, and its rows and files contain its id', () => {
  const kept = { hiddenAnswer: '保密', lines: [{ part: 'A' }] }
  const stored = { fieldId: 'p', configFieldId: 't', businessCode: '1022', businessId: '8' }
  // The entry names 8 and its form data 9. For a project created at the launch the id of the form
  // data wins, so 9 is expected in every row and file.
  const approval: ApprovalDetail = {
    id: 12,
    approvalConfigId: 1,
    fields: [],
    flows: [],
    businessData: [{ ...stored, data: { workflowName: '车载', formData: { id: '9' } } }],
    oldBusinessData: [{ ...stored, data: { data: { ...kept, secret: '******' } } }],
  }
  // The files stand below a question because only such files get the further ids and a `showName`,
  // which falls back to `dicValue`, here "a".
  const board = { ...formField('board', 12), fields: [formField('plans', 6)] }
  const form = [
    record(raw('p', 1022, { mode: 'ADD', addCondition: '1', configFieldId: 't' }), board, {
      ...formField('lines', 2000),
    }),
  ]
  const named = { data3: '9', businessId: '9', newBusinessId: '9' }
  const [entry] = decisionBody(approval, form, { p: { board: '1', plans: [file] } }, {}).businessData
  expect(entry.data).toMatchObject({ id: '9', data: { hiddenAnswer: '保密', lines: [{ part: 'A', ...named }] } })
  expect(entry.data).toMatchObject({ data: { plans: [{ ...named, showName: 'a', fieldCode: 'plans' }] } })
  // A value that arrived as asterisks must not travel back, or they would be sent as the answer.
  expect(JSON.stringify(entry)).not.toContain('secret')
})

test("records in rows are sent with the row's values: added rows are new, removed files are listed", () => {
  const suiteIn = (id: string, more = {}) =>
    record(
      raw(id, 1003, { mode: 'ADD', addCondition: '1', configFieldId: 't', ...more }),
      conf(1, 'customerName', 'text'),
      conf(3, 'papers', 'files'),
    )
  const approval: ApprovalDetail = {
    id: 12,
    approvalConfigId: 1,
    fields: [],
    flows: [],
    businessData: [{ fieldId: 'first', configFieldId: 't', businessCode: '1003', businessId: '4', data: {} }],
  }
  const group: Field = { ...formField('group', 2000), fields: [suiteIn('first')] }
  // Both suites come from the same template field "t". `oldId` tells the added one apart, so it
  // must not take over record 4 of the first row.
  const added = {
    id: 'r2',
    fields: [suiteIn('second', { oldId: 'first' })],
    values: { second: { customerName: '立创' } },
  }
  const stored = { ...file, id: 7 }
  // The file was loaded but is no longer among the papers. `changedFiles` then lists it with its
  // id 7, which means its removal.
  const first = { customerName: '华强', papers: [], [LOADED]: { papers: [stored] } }
  const { businessData } = decisionBody(approval, [group], { group: [{ id: 1, values: { first } }, added] }, {})
  expect(businessData).toMatchObject([
    { fieldId: 'first', businessId: '4', data: { customerName: '华强', bizAttachmentVoList: [stored] } },
    { fieldId: 'second', businessId: '', data: { customerName: '立创', bizAttachmentVoList: [] } },
  ])
})

test('the record of a removed row is not sent again', () => {
  const suiteIn = (id: string, more = {}) =>
    record(raw(id, 1003, { mode: 'EDIT', configFieldId: 't', ...more }), conf(1, 'customerName', 'text'))
  const entries = ['first', 'second'].map((fieldId) => ({
    fieldId,
    configFieldId: 't',
    businessCode: '1003',
    data: {},
  }))
  // `parentId` connects each record with its row. Without it the entry of a removed row would look
  // like a hidden record, and those are sent back.
  const approval: ApprovalDetail = {
    id: 12,
    approvalConfigId: 1,
    fields: [raw('first', 1003, { parentId: 'group' }), raw('second', 1003, { parentId: 'group_2' })],
    flows: [],
    businessData: entries,
    oldBusinessData: entries,
  }
  const rows = ['first', 'second'].map((id, i) => ({ id: i ? 'group_2' : 'group', fields: [suiteIn(id)], values: {} }))
  const sent = (left: object[]) =>
    decisionBody(approval, [formField('group', 2000)], { group: left }, { group: rows }).businessData.map(
      ({ fieldId }) => fieldId,
    )
  expect([sent(rows), sent(rows.slice(0, 1))]).toEqual([['first', 'second'], ['first']])
})

test('a project that an approver has chosen is sent with its rows, which the approval does not contain yet', () => {
  const lines = { ...formField('lines', 2000), fields: [formField('part', 1)] }
  const chosen = record(raw('p', 1022, { mode: 'EDIT', configFieldId: 't', oldId: 'first' }), chooser, lines)
  // There is no entry for the project, hence no stored rows, and the entered ones are used. With
  // stored rows, those would take precedence.
  const approval: ApprovalDetail = { id: 12, approvalConfigId: 1, fields: [], flows: [] }
  const project = { [CHOSEN]: { id: 8, text: '车载' }, lines: [{ id: 1, values: { part: 'A' } }] }
  const rows = [{ id: 'g2', fields: [chosen], values: { p: project } }]
  const [{ data }] = decisionBody(approval, [formField('group', 2000)], { group: rows }, {}).businessData
  expect(data).toMatchObject({ id: '8', workflowName: '车载', data: { lines: [{ part: 'A' }] } })
})

test("a linked project is sent with its stored rows, and new files are marked as a project's", () => {
  const entry = { fieldId: 'link', configFieldId: 't', businessCode: '1000', businessId: '8' }
  const stored = [{ part: 'A', price: '3' }]
  const approval: ApprovalDetail = {
    id: 12,
    approvalConfigId: 1,
    fields: [],
    flows: [],
    businessData: [{ ...entry, data: { lines: [{ part: 'A' }] } }],
    oldBusinessData: [{ ...entry, data: { lines: stored } }],
  }
  // The form shows only `part`, but the rows are taken from the old data, so `price` is not lost.
  const link = record(
    raw('link', 1000, { businessCode: '1022', configFieldId: 't', value: '车载', workflowConfigId: 3 }),
    { ...formField('lines', 2000), fields: [formField('part', 1)] },
    formField('papers', 6),
  )
  const old = { ...file, id: 7 }
  const [{ data }] = decisionBody(approval, [link], { link: { papers: [old, file] } }, {}).businessData
  // `data1` is the `workflowConfigId`, and `data4` is empty because a change passes no title,
  // unlike a launch.
  const added = { ...file, businessCode: '1022', fileSource: '字段', uploadMode: '项目字段', data1: 3, data4: '' }
  expect(data).toMatchObject({ lines: stored, papers: [old, added], bizAttachmentVoList: [old, added] })
  // `toMatchObject` would overlook additional keys, so this checks separately that a stored file
  // gets no marks.
  expect((data!.papers as object[])[0]).toEqual(old)
})

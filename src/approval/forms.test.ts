// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import type { FormStart } from '@/business/form/useForm'
import { LOADED, type Field, type FormRow, type Values } from '@/fields/field'
import { firstError, textOf } from '@/fields/kinds'
import { moduleFields } from '@/fields/moduleFields'
import { readTemplate, templateField } from '@/fields/templateFields'
import { detailParams } from '@/kit/detailParams'
import type { Page } from '@/kit/page'
import { APPROVAL_LIST, HAS_FILES } from '@/shared/approvals'
import { createFields, FIELD_TYPE, type FieldRight } from '@/shared/fieldConf'
import { MASK } from '@/shared/masks'
import { APPROVALS, CUSTOMERS, DEMANDS } from '@/shared/modules'
import type { ApprovalDetail, ApprovalField, ApprovalTemplate, FlowNode } from './approval'
import { decisionBody } from './decision/decisionBody'
import { flowError } from './flow/flowNodes'
import { linesOf } from './flow/summaries'
import { loadForm, removedRows } from './form/loadForm'
import { CHOSEN, valuesInEntry } from './form/recordValues'
import { launchRights, mustDecide, viewRights, type Rights } from './form/rights'
import { launchBody } from './launch/launchBody'
import { olderAnswers, olderFields } from './launch/olderForm'

/**
 * The index becomes the key as a string: '电源' gets '0' and 'LED' gets '1'. The customer test
 * relies on this order, because it picks the second option and expects '1' to be sent.
 */
const INDUSTRIES = ['电源', 'LED'].map((dicValue, dicKey) => ({ dicKey: String(dicKey), dicValue }))
/**
 * The order here differs from the one expected on the form: 所属行业 has no `sort` and comes first,
 * then 公司名称 with 2 and 人员规模 with 3. `createTime` has `isAllowCustom: '0'` and must not appear
 * among the editable fields.
 */
const customerFields = [
  createFields({ fieldCode: 'customerName', fieldName: '公司名称', sort: 2 }),
  createFields({ fieldCode: 'customerIndustry', fieldName: '所属行业', fieldType: '3', dictionaryList: INDUSTRIES }),
  createFields({ fieldCode: 'employeeNum', fieldName: '人员规模', fieldType: '8', sort: 3 }),
  createFields({ fieldCode: 'createTime', fieldName: '创建时间', fieldType: '5', isAllowCustom: '0' }),
]
/**
 * Answers only the request for the customers' fields; any other path resolves to `undefined`,
 * which counts as a failed request. Other methods of `Page` don't exist here, and the cast hides
 * that from the type checker, so a test whose form needs them has to bring its own page.
 */
const page = {
  ajaxGet: async (path: string) =>
    path === 'Api/customer/queryFieldConf' ? { code: 200, data: customerFields } : undefined,
} as unknown as Page
/**
 * Puts read-only labels in parentheses, so that comparing one array checks the order and the
 * editability together. Expecting '附件' without parentheses also states that the field can be
 * edited.
 */
const labels = (fields: Field[]) => fields.map(({ label, readOnly }) => (readOnly ? `(${label})` : label))

/** Servers send `null` for what a field does not have. */
const NOTHING = Object.fromEntries(
  'placeholder options select editFields format withAdded addedLabel precision mode parentId businessCode'
    .split(' ')
    .map((key) => [key, null]),
)
/**
 * The label doubles as the id, so labels must be unique within a form, and the keys of a sent
 * `condition` are the labels. `more` is spread last and can thus replace the nulls as well as the
 * category, as `newCustomer` does with 'COMPONENT'.
 */
const answer = (type: string, label: string, value: string | null, more: object = {}): ApprovalField => ({
  ...NOTHING,
  id: label,
  category: 'FIELD',
  type,
  label,
  value,
  ...more,
})
const OPTIONS = { required: '1', select: '选项1,选项2,选项3' }
/**
 * Each stored value has the format of its kind. The address has three parts separated by commas,
 * of which only the first and the last are shown. The two file fields hold just a marker; their
 * files are in the approval's `bizAttachmentList`, matched by `fieldCode`.
 */
const everyKind = [
  answer('1', '单行输入框', 'A2A2A2A2'),
  answer('2', '多行输入框', 'A2A2A2A2'),
  answer('3', '下拉', '选项1', OPTIONS),
  answer('4', '地址', '天津市天津市蓟州区,100200160001,2288', { format: 'prov-city-dist', withAdded: '1' }),
  answer('5', '日期', '06-05', { format: 'MM-dd' }),
  answer('8', '数字', '1', { precision: 0 }),
  answer('6', '附件', HAS_FILES),
  answer('7', '图片', HAS_FILES),
  answer('1000', '关联业务', '启明照明', { businessCode: CUSTOMERS }),
]
/**
 * The id is derived from the status, so two nodes of one approval need different statuses to have
 * different ids. The node gives the same right to every field of `everyKind`, and its users all
 * take over the node's status.
 */
const node = (type: string, status: string, authority: FieldRight, ...users: number[]): FlowNode => ({
  id: Number(status),
  type,
  status,
  columeAuthorities: everyKind.map(({ id }) => ({ fieldId: id, authority })),
  userAuthorityList: users.map((userId) => ({ userId, status })),
})
/**
 * Users 147 and 154 share the node with status '2', which may write; 163 stands in the last one,
 * with status '1' and the right 'R'. The `fieldCode` of each file must equal the id of its field.
 * The encoded '%3D' in the addresses has to survive the round trip as it is, since the test
 * compares the lists exactly.
 */
const approval: ApprovalDetail = {
  id: 7,
  approvalConfigId: '',
  fields: everyKind,
  flows: [node('FQR', '3', 'W', 265), node('SPR', '2', 'W', 147, 154), node('SPR', '1', 'R', 163)],
  bizAttachmentList: [
    { id: 2342, fieldCode: '附件', dicKey: 'https://files.example/a.xls?Signature=c2%3D', dicValue: 'BUG.xls (14 kb)' },
    { id: 2343, fieldCode: '图片', dicKey: 'https://files.example/1.png?Signature=c3%3D', dicValue: '' },
  ],
  businessData: [],
}
/**
 * Opens the approval as this user would from the list of waiting ones, so the rights follow from
 * the flow and not from the test. `loadForm` returns `undefined` when it fails, in which case
 * destructuring its result fails the test at once.
 */
async function read(me: number) {
  const rights = viewRights(APPROVAL_LIST.waiting, approval, me, mustDecide(approval.flows, me))
  const { fields, values = {} } = (await loadForm(page, approval.fields, {
    rights,
    owner: { approvalId: approval.id },
    approval,
  }))!
  return { fields, values }
}

test('every kind of field shows the stored value and sends it back unchanged', async () => {
  const { fields, values } = await read(147)
  // Nine fields give seven lines, because files are not part of this summary.
  expect(linesOf(fields, values).map(({ label, value }) => `${label} ${value}`)).toEqual([
    '单行输入框 A2A2A2A2',
    '多行输入框 A2A2A2A2',
    '下拉 选项1',
    '地址 天津市天津市蓟州区 2288',
    '日期 06-05',
    '数字 1',
    '关联业务 启明照明',
  ])
  // The third argument holds the current values, the fourth those that were loaded. Passing the
  // same object twice describes a user who decides without having changed anything.
  const { condition, bizAttachmentVoList } = decisionBody(approval, fields, values, values)
  // Values are compared as texts, because a field may hold something other than the stored string:
  // the number 1 and '1' count as equal here.
  const texts = Object.entries(condition).map(([id, value]) => [id, String(value)])
  expect(Object.fromEntries(texts)).toEqual(Object.fromEntries(approval.fields.map(({ id, value }) => [id, value])))
  expect(bizAttachmentVoList).toEqual(approval.bizAttachmentList)
})

test('a stored row is removed on saving, an added one at once', async () => {
  const requests: object[] = []
  // Records the arguments of each request. `push` returns the new length, so the reply is a number
  // above zero and passes as a success.
  const server = { ajaxGet: async (...request: object[]) => requests.push(request) } as unknown as Page
  const rights: Rights = { on: () => 'W', within: () => 'W' }
  const raw = (id: string, type: string, parentId?: string) => ({ id, type, parentId, category: 'FIELD' as const })
  // The group 'items' is itself the first row. A further row is a group whose parent is the first
  // one, with its own copies of the fields: 'items_2' contains 'item_2'.
  const raws = [
    raw('items', '2000'),
    raw('item', '1', 'items'),
    raw('items_2', '2000', 'items'),
    raw('item_2', '1', 'items_2'),
  ]
  const source = { rights, owner: { approvalId: 7 }, approval: { ...approval, fields: raws } }
  const { fields, values = {} } = (await loadForm(server, raws, source))!
  const [first, second] = values.items as FormRow[]
  expect(await fields[0].removeRow!(second)).toBe(true)
  // This must be checked before the next removal, which does send a request. `removedRows` takes
  // the loaded values before the current ones, the reverse of `decisionBody`. The row that is in
  // the first but not in the second is reported by its id.
  expect([requests, removedRows(fields, values, { items: [first] })]).toEqual([[], ['items_2']])
  // No row with this id was loaded, so it counts as added since then. Nothing would report it on
  // saving, which is why its removal has to reach the server immediately.
  expect(await fields[0].removeRow!({ id: 'items_3', values: {} })).toBe(true)
  expect(requests).toMatchObject([['Api/approval/deleteFields', { approvalId: 7, fieldId: 'items_3' }, {}]])
})

test('only current approvers can edit the form', async () => {
  const { fields } = await read(163)
  expect(fields.every(({ readOnly }) => readOnly)).toBe(true)
})

type Template = Pick<ApprovalTemplate, 'fields' | 'flows'>
/** A template with these fields, which the creator may fill in. */
const template = (...fields: ApprovalField[]): Template => ({
  fields,
  flows: [
    { id: 1, type: 'FQR', columeAuthorities: fields.map(({ id }) => ({ fieldId: id, authority: 'W' })) },
    { id: 2, type: 'SPR', approvalType: 'AP290004' },
  ],
})
const [file, photo] = [answer('6', '附件', null), answer('7', '图片', null)]
/**
 * For a record, `type` is the code of its module instead of a kind of field. The empty
 * `editFields` does not restrict anything: the test below still expects all three editable fields
 * of a customer.
 */
const newCustomer = answer(CUSTOMERS, '客户', null, { category: 'COMPONENT', mode: 'ADD', editFields: [] })

/**
 * Loads the form as for a launch: the owner is a template and there is no approval. The rights
 * come from the first node, so the creator's node has to be at index 0. The flows are passed on
 * because `flowError` and `launchBody` need them too.
 */
async function begin({ fields, flows }: Template) {
  const form = await loadForm(page, fields!, { rights: launchRights(flows![0]), owner: { approvalConfigId: 1 } })
  return { ...form!, flows: flows! }
}

test('a record that the user may not read can be linked, but not changed', async () => {
  const rights: Rights = { on: () => 'W', within: () => 'W' }
  const customer = { businessCode: CUSTOMERS, showFields: ['employeeNum'] }
  const raws: ApprovalField[] = [
    { ...customer, id: 'link', category: 'FIELD', type: FIELD_TYPE.link },
    { ...customer, id: 'suite', category: 'COMPONENT', type: CUSTOMERS, mode: 'EDIT' },
  ]
  const { fields } = (await loadForm(page, raws, { rights, owner: { approvalConfigId: 1 } }))!
  // The first field inside a linked record is the one that chooses it, and its `autofill` fetches
  // the rest. `page` returns nothing for the record itself. The link still yields an object, with
  // an empty `employeeNum`, whereas the record to be edited yields `undefined`, which refuses the
  // choice.
  const [link, suite] = fields.map((field) => field.fields![0].autofill!({ id: 7, text: '启明照明' }))
  expect(await link).toMatchObject({ employeeNum: undefined })
  expect(await suite).toBeUndefined()
})

/**
 * Keeps the template and the launcher fixed, so that tests differ only in fields, values and
 * flows. The launcher 270 turns up again as the user of the first node.
 */
const launched = (fields: Field[], values: Values, flows: FlowNode[] = []) =>
  launchBody(fields, values, { configId: 1, flows, launcher: 270 })

test('a template can contain files and informed users', async () => {
  const { fields, flows } = await begin(template(file, photo))
  expect(labels(fields)).toEqual(['附件', '图片'])
  expect(launched(fields, {}).condition).toEqual(Object.fromEntries(fields.map(({ key }) => [key, ''])))
  // The second node has no users yet, and the launch must not go on without them. `flowError`
  // reports success as an empty string, unlike `firstError`, which returns `undefined`.
  expect(flowError(flows)).toBe('请确认提交的人员不能为空')
  // Index 0 is the creator's node and stays as it is; `launchBody` puts the launcher there. Ids
  // leave as strings: the number 154 chosen here is sent as '154'.
  const chosen = flows.map((node, i) =>
    i ? { ...node, users: [154], userList: [{ id: 154, nickname: '梁栖' }] } : node,
  )
  expect(flowError(chosen)).toBe('')
  expect(launched(fields, {}, chosen).flows.map(({ users }) => users)).toEqual([['270'], ['154']])
})

test('fields of unsupported types are sent empty and do not block the launch', async () => {
  const types = ['9', '10', '13', '77']
  // Every field is required and has no value, which would normally stop the launch. Being hidden
  // exempts it, yet its id must still be in `condition` with an empty text.
  const { fields } = await begin(template(...types.map((type) => answer(type, type, null, { required: '1' }))))
  expect(fields.every(({ hidden }) => hidden)).toBe(true)
  const { condition } = launched(fields, {})
  expect([firstError(fields, {}), condition]).toEqual([undefined, { 9: '', 10: '', 13: '', 77: '' }])
})

test('a required choice of several options may stay empty, and a record below a question is not part of the form', async () => {
  // 'who' is required and below 'ask', which makes it a hidden field within the question. It
  // therefore neither causes an error nor adds an entry to `businessData`, but `condition` still
  // contains it as ''. The answer '1' of the question itself is sent unchanged.
  const raws = [
    { id: 'uses', type: '11', required: '1' },
    { id: 'ask', type: '12', category: 'COMPONENT' as const },
    { id: 'who', type: '1000', businessCode: '1003', required: '1', parentId: 'ask' },
  ]
  const rights: Rights = { on: () => 'W', within: () => 'W' }
  const { fields } = (await loadForm(page, raws, { rights, owner: { approvalConfigId: 1 } }))!
  const { condition, businessData } = launched(fields, { ask: '1' })
  expect([firstError(fields, { ask: '1' }), fields[1].fields![0].hidden]).toEqual([undefined, true])
  expect([condition, businessData]).toEqual([{ uses: '', ask: '1', who: '' }, []])
})

test("a linked project's fields stand in the order in which the template names them", async () => {
  const project = { fields: ['a', 'b', 'c'].map((id) => ({ id, type: '1', label: id })) }
  const server = {
    ajaxPostForm: async () => ({ code: 200, data: project }),
    ajaxGet: async () => ({ code: 200, data: [] }),
  } as unknown as Page
  // The project has the fields a, b and c, and the template names c and a. The expected result is
  // the chooser, then c, then a: b is dropped, and the project's own order doesn't count.
  const link = { id: 'p', type: '1000', businessCode: '1022', showFields: ['c', 'a'] }
  const rights: Rights = { on: () => 'W', within: () => 'W' }
  const { fields } = (await loadForm(server, [link], { rights, owner: { approvalConfigId: 1 } }))!
  expect(fields[0].fields!.map(({ key }) => key)).toEqual([CHOSEN, 'c', 'a'])
})

test("a template that creates a customer shows the customer's editable fields", async () => {
  const {
    fields: [customer],
  } = await begin(template(newCustomer))
  expect(labels(customer.fields!)).toEqual(['所属行业', '公司名称', '人员规模'])
  const [industry] = customer.fields!
  const record: Values = { customerName: '启明照明', customerIndustry: industry.options![1].dicKey }
  expect(textOf(industry, record.customerIndustry)).toBe('LED')
  // The record has no `employeeNum`, and it is sent as '' instead of being left out. The industry
  // is sent as its key '1', not as the text 'LED' that the user sees.
  expect(launched([customer], { [customer.key]: record }).businessData[0]).toMatchObject({
    businessCode: '1003',
    data: { customerName: '启明照明', customerIndustry: '1', employeeNum: '' },
  })
})

test.each([
  ['gets more rows in its groups', { mode: 'ADD' }, '新增'],
  ['gets none where a template lets it be changed as it is', { mode: 'EDIT' }, undefined],
  ['gets them where a template names the group', { mode: 'EDIT', editFields: ['who', 'items'] }, '新增'],
] as const)('a project %s, and none after the launch', async (_, more, addLabel) => {
  const skeleton = {
    id: 1,
    fields: [
      { id: 'who', type: '1000', businessCode: '1013' },
      { id: 'items', type: '2000', label: '明细' },
      { id: 'item', type: '1', parentId: 'items' },
    ],
  }
  const server = {
    ajaxPostForm: async () => ({ code: 200, data: skeleton }),
    ajaxGet: async () => ({ code: 200, data: [] }),
  } as unknown as Page
  const suite = { id: 'p', type: '1022', category: 'COMPONENT', workflowConfigId: 1, ...more } as ApprovalField
  // Without a node and an approval, this is the form before the launch. The group is the last of
  // the project's fields, hence `at(-1)`. Its `addLabel` shows whether rows can be added: the mode
  // 'EDIT' needs `editFields` that name 'items'.
  const { fields } = (await loadForm(server, [suite], { rights: launchRights(), owner: { approvalConfigId: 1 } }))!
  expect(fields[0].fields!.at(-1)).toMatchObject({ kind: 'rows', addLabel })

  const rights: Rights = { on: () => 'W', within: () => 'W' }
  // Hides the helper of the same name within this test. The rights are 'W' throughout, so it is
  // the launch alone that makes the group and its fields read-only.
  const launched = (await loadForm(server, [suite], { rights, owner: { approvalId: 7 }, approval }))!
  const group = launched.fields[0].fields!.at(-1)!
  expect([group, ...group.fields!].every(({ readOnly }) => readOnly)).toBe(true)
  // Looks up the request from which the contact's records are listed. There is none before the
  // launch; afterwards it is the contacts' own list.
  const pathIn = ({ fields: [project] }: FormStart) => project.fields!.find(({ key }) => key === 'who')?.source?.path
  expect([pathIn({ fields }), pathIn(launched)]).toEqual([undefined, 'Api/linkman/queryPage'])
})

test("an older form sends the values from the record's own page", () => {
  // An older form doesn't split a record into fields. It has a single field, 业务编辑, whose value is
  // everything that the record's own page returned. `olderAnswers` has to unwrap that level, so
  // that `data` contains `customerName` directly.
  const [customer, photos] = olderFields([newCustomer, photo])
  expect([customer.label, labels(customer.fields!), photos.uploads]).toEqual(['客户', ['业务编辑'], 'store'])
  const record = { [customer.fields![0].key]: { customerName: '启明照明' } }
  expect(olderAnswers([customer], { [customer.key]: record }).businessData).toEqual([
    { fieldId: customer.key, businessCode: '1003', data: { customerName: '启明照明' } },
  ])
})

test('a list opens an approval with the data of its row', async () => {
  const row = { approvalId: 'a', userName: '温岚', approvalName: '请假' }
  // The id comes from `approvalId`, the title joins the user's name and the approval's name with
  // 提交的, and the whole row goes along as `data`.
  const param = { id: 'a', data: row, pageTitle: '温岚提交的请假', type: APPROVAL_LIST.waiting }
  expect(await detailParams.approval(page, row, APPROVALS)).toEqual(param)
})

test('an empty address, a province and a number are shown as they are stored', () => {
  // ',,' has three empty parts and must not leave separators behind. '天津市,1002,' shows the
  // province without its code. The number has no precision set (`null`), so 2.9999 must not be
  // rounded to 3.
  const texts = [
    answer('4', '地址', ',,', { format: 'prov-city', withAdded: '1' }),
    answer('4', '目的地', '天津市,1002,', { format: 'prov', withAdded: '0' }),
    answer('8', '金额', '2.9999'),
  ].map((raw) => {
    const field = templateField(raw)!
    return textOf(field, readTemplate(field, raw.value))
  })
  expect(texts).toEqual(['', '天津市', '2.9999'])
})

test('a row added to an approval is empty, regardless of the first one, and its record can be chosen', async () => {
  const rights: Rights = { on: () => 'W', within: () => 'W' }
  const group = { id: 'group', type: '2000', category: 'COMPONENT' as const }
  const who = { id: 'who', type: '1000', parentId: 'group', businessCode: '1017', showFields: ['phone'], value: '王工' }
  // The server's reply for a new row: copies with new ids, each naming its model in `oldId`. The
  // copied 'who_2' even brings along the value of the first row, which must not show up in the new
  // one.
  const row = [
    { ...group, id: 'group_2', oldId: 'group' },
    { ...who, id: 'who_2', oldId: 'who' },
  ]
  const server = {
    ajaxGet: async () => ({ code: 200, data: { fields: row } }),
    busy: (work: unknown) => work,
  } as unknown as Page
  const businessData = [{ fieldId: 'who', businessCode: '1000', businessId: '5', data: { phone: '138' } }]
  const source = { rights, owner: { approvalId: 7 }, approval: { ...approval, businessData } }
  const { fields, values = {} } = (await loadForm(server, [group, who], source))!
  // Collects what the linked records of a row contain. `LOADED` is bookkeeping and not a value of
  // the record, so it is blanked out; otherwise a new row might not look empty.
  const heldBy = ({ values }: FormRow) =>
    Object.values(values).flatMap((record) => Object.values({ ...(record as Values), [LOADED]: undefined }))
  expect(heldBy((values.group as FormRow[])[0])).toEqual(expect.arrayContaining(['138']))
  const added = (await fields[0].newRow!())!
  expect(heldBy(added).filter(Boolean)).toEqual([])
  const chooserIn = ([link]: Field[]) => link.fields![0]
  // The fields of a row may be on the group or on the row itself, so both places are tried. The
  // stored row's record is fixed after the launch, but the one in the added row can still be
  // chosen.
  expect([
    chooserIn(fields[0].fields ?? (values.group as FormRow[])[0].fields!),
    chooserIn(added.fields!),
  ]).toMatchObject([{ readOnly: true }, { autofill: expect.anything() }])
  const chosen = { ...added, values: { who_2: { [CHOSEN]: { id: 6, text: '李工' }, phone: '139' } } }
  const rows = [...(values.group as FormRow[]), chosen]
  // The entry for the new row must carry the new id 'who_2', not 'who', or it would be taken for
  // the first row. The chosen id 6 is sent as the string '6'.
  expect(decisionBody(source.approval, fields, { group: rows }, values).businessData.at(-1)).toMatchObject({
    fieldId: 'who_2',
    businessId: '6',
    data: { phone: '139' },
  })
})

/** A page with a server that returns these data. It may also throw, instead of a reply. */
function serverWith(dataBy: (path: string) => unknown) {
  // Records can be read through the global `fetch` as well as through the page, so both get the
  // same data. The replacement is global: each call of `serverWith` takes over from the one
  // before, even for pages created earlier.
  vi.stubGlobal('fetch', async (url: string) => Response.json({ code: 200, data: dataBy(url) }))
  return {
    ajaxGet: async (path: string) => ({ code: 200, data: dataBy(path) }),
    showFailure: () => {},
  } as unknown as Page
}

test('a changed record shows the values of the approval, even if they were emptied, and its own for the others', async () => {
  const confs = ['customerName', 'remark', 'leadTime'].map((fieldCode, i) =>
    createFields({ fieldId: i + 1, fieldCode, fieldName: fieldCode, isAllowCustom: '1' }),
  )
  const stored = { customerName: '旧名', remark: '老客户', leadTime: '7' }
  const server = serverWith((path) => (path.endsWith('queryFieldConf') ? confs : stored))
  const suite = { id: 'old', category: 'COMPONENT' as const, type: '1003', mode: 'EDIT' as const }
  const businessData = [
    { fieldId: 'old', businessCode: '1003', businessId: '4', data: { customerName: '新名', remark: '' } },
  ]
  const source = { rights: { on: () => 'W', within: () => 'W' } satisfies Rights, owner: { approvalId: 7 } }
  const launched = { ...source, approval: { ...approval, businessData }, reload: () => {} }
  const { values } = (await loadForm(server, [suite], launched))!
  // Three cases in one record: 新名 replaces the stored name; the remark was emptied in the
  // approval, so 老客户 must not come back; `leadTime` is not in the approval and keeps the stored
  // '7'.
  expect(values!.old).toMatchObject({ customerName: '新名', remark: undefined, leadTime: '7' })

  const reading: Rights = { on: () => 'R', within: () => 'W' }
  // With the right 'R' and no entry in `businessData`, there is no record to show, and only the
  // chooser remains.
  const without = await loadForm(server, [suite], { rights: reading, owner: { approvalId: 7 }, approval })
  expect(without!.fields[0].fields!.map(({ key }) => key)).toEqual([CHOSEN])

  // The configuration still loads and just the record's request throws. Because `launched` has a
  // `reload`, the form is returned anyway and names the record in `missing`.
  const offline = serverWith((path) => {
    if (path.endsWith('queryFieldConf')) return confs
    throw new TypeError('Failed to fetch')
  })
  expect((await loadForm(offline, [suite], launched))!.missing).toEqual(['old'])
})

test('a customer that the form does not show still limits the contacts, unless it is hidden from the user', async () => {
  const relation = (fieldId: number, fieldCode: string, apiName: string) =>
    createFields({
      fieldId,
      fieldCode,
      fieldName: fieldCode,
      fieldType: '9',
      apiRest: `Api/${apiName}/queryDropDownList`,
    })
  const confs = [relation(1, 'customerId', 'customer'), relation(2, 'linkmanId', 'linkman')]
  const stored = { customerId: 5, customerName: '启明照明', linkmanId: 6, linkmanName: '王工' }
  const server = serverWith((path) => (path.endsWith('queryFieldConf') ? confs : stored))
  // `editFields` names only the contact, field 2. The customer, field 1, is needed all the same,
  // because it limits which contacts can be chosen.
  const suite = { id: 's', category: 'COMPONENT' as const, type: DEMANDS, mode: 'EDIT' as const, editFields: [2] }
  const entry = { fieldId: 's', businessCode: DEMANDS, businessId: '4', data: { linkmanId: 6 } }
  const shown = async (right: FieldRight, approval?: ApprovalDetail) => {
    // Only the customer's right varies; the contact can always be written. The parameter
    // `approval` hides the constant, and leaving it out gives the form of a template.
    const rights: Rights = { on: () => 'W', within: (_, id) => (id === 1 ? right : 'W') }
    return (await loadForm(server, [suite], { rights, owner: { approvalId: 7 }, approval }))!
  }
  const launched = { ...approval, businessData: [entry] }
  const chosen = async (right: FieldRight) => (await shown(right)).fields[0].fields![0].autofill!({ id: 4, text: '' })
  // Both ways in which a record gets into the form, choosing it and loading it from the approval,
  // each with the customer readable and hidden. A readable one gives the id 5, a hidden one
  // `MASK`, so that its value isn't revealed.
  const limits = [
    await chosen('R'),
    await chosen('H'),
    (await shown('R', launched)).values.s,
    (await shown('H', launched)).values.s,
  ]
  expect(limits.map((record) => (record as Values).customerId)).toMatchObject([{ id: 5 }, MASK, { id: 5 }, MASK])
  const { fields } = await shown('R', launched)
  expect(fields[0].fields!.map(({ key }) => key)).toEqual([CHOSEN, 'linkmanId'])
  expect(fields[0].fields![1].dependsOn!.key).toBe('customerId')

  // The approver may not read the demand.
  serverWith(() => undefined)
  // `server` still supplies the configuration; only `fetch` has changed. The contact 6 comes from
  // the approval's own entry, while the customer is known only from the record and is therefore
  // masked.
  expect((await shown('R', launched)).values.s).toMatchObject({ customerId: MASK, linkmanId: { id: 6 } })
})

test("files of a record created at the launch have the record's ids", async () => {
  const papers = createFields({
    fieldId: 1,
    fieldCode: 'papers',
    fieldName: '资料',
    fieldType: '6',
    isAllowCustom: '1',
  })
  const file = { dicKey: 'a.pdf', fieldCode: 'papers' }
  const server = serverWith((path) =>
    path.endsWith('queryFieldConf') ? [papers] : { id: 4, bizAttachmentList: [{ ...file, id: 7 }] },
  )
  const suite = { id: 'new', category: 'COMPONENT' as const, type: '1003', mode: 'ADD' as const, addCondition: '1' }
  // The approval has its own copy of the file, with the id 99, whereas the created record lists it
  // with 7. The form has to use 7.
  const data = { bizAttachmentVoList: [{ ...file, id: 99 }] }
  const businessData = [{ fieldId: 'new', businessCode: '1003', businessId: '4', data }]
  const source = { rights: { on: () => 'W', within: () => 'W' } satisfies Rights, owner: { approvalId: 7 } }
  const { values } = (await loadForm(server, [suite], { ...source, approval: { ...approval, businessData } }))!
  expect(values!.new).toMatchObject({ papers: [{ id: 7 }] })
})

test('a record that fails to load is replaced by a button that loads the form again', async () => {
  const link = { id: 'who', type: '1000', label: '联系人', businessCode: '1013', showFields: ['phone'] }
  const rights: Rights = { on: () => 'R', within: () => 'R' }
  const server = { ajaxGet: async () => undefined } as unknown as Page
  const source = { rights, owner: { approvalId: 7 }, approval }
  // Without `reload` there is no way to try again, so one failed record makes the whole form fail.
  // With it, the form loads and a control takes the place of the record.
  expect(await loadForm(server, [link], source)).toBe(undefined)
  let reloads = 0
  const { fields, missing } = (await loadForm(server, [link], { ...source, reload: () => ++reloads }))!
  expect(missing).toEqual(['who'])
  const row = document.createElement('div')
  // The control gets its field without `control` itself. Its text is the label, the message and
  // the caption of the button, run together.
  const { control, ...field } = fields[0]
  createApp(control!, { field }).mount(row)
  expect(row.textContent).toBe('联系人加载失败重新加载')
  row.querySelector('button')!.click()
  expect(reloads).toBe(1)
})

test('a record without display texts keeps the records that it refers to', () => {
  const [company] = moduleFields([
    createFields({ fieldId: 1, fieldCode: 'companyId', fieldName: '公司', fieldType: '9' }),
  ])
  const keys = { fieldId: 'new', businessCode: '1013', data: { companyId: '4' } }
  const suite = { id: 'new', category: 'COMPONENT' as const, type: '1013' }
  // `undefined` means that the record itself was not loaded. The entry then provides just the id
  // '4', which is kept with an empty text instead of being lost.
  expect(valuesInEntry(suite, [company], undefined, keys)[company.key]).toEqual({ id: '4', text: '' })
})

test('a reported customer and their contacts are shown as the approval contains them', async () => {
  const conf = (fieldCode: string, i: number) =>
    createFields({ fieldId: i + 1, fieldCode, fieldName: fieldCode, isAllowCustom: '1' })
  // Any other path returns the stored record, whose remark must not appear: for this approval,
  // only what `businessData` contains is shown.
  const server = serverWith((path) => {
    if (path === 'Api/customer/queryFieldConf') return ['customerName', 'remark'].map(conf)
    if (path === 'Api/linkman/queryFieldConf') return ['linkmanName', 'companyId', 'companyType'].map(conf)
    return { remark: '别人的' }
  })
  const suite = { category: 'COMPONENT' as const, mode: 'ADD' as const }
  const raws = [
    { ...suite, id: 'customer', type: CUSTOMERS, addCondition: '1' },
    { ...suite, id: 'group', type: '2000' },
    { ...suite, id: 'who', type: '1013', parentId: 'group' },
  ]
  const businessData = [
    { fieldId: 'customer', businessCode: CUSTOMERS, businessId: '4', data: { customerName: '启明照明' } },
  ]
  const report = { ...approval, approvalCode: 'khbb', fields: raws, businessData }
  const source = { rights: { on: () => 'W', within: () => 'W' } satisfies Rights, owner: { approvalId: 7 } }
  const { values } = (await loadForm(server, raws, { ...source, approval: report }))!
  expect(values!.customer).toMatchObject({ customerName: '启明照明', remark: undefined })
  const [row] = values!.group as FormRow[]
  // The contact's company fields, `companyId` and `companyType`, are left out of the row, although
  // the configuration contains them.
  expect(row.fields![0].fields!.map(({ key }) => key)).toEqual(['linkmanName'])
})

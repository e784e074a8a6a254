/*
 * Runs approvals whose forms create, link or change records, from the launch to the last decision,
 * and then checks what has become of the records. Users post forms and decide through their
 * signed-in pages, and the results are read back from the modules' own endpoints or directly from
 * the tables. Several tests add a small template first, to get a form with exactly the rights or
 * fields they need. The order of the awaited calls matters throughout, since a decision moves the
 * approval on and later calls depend on the step it has reached.
 */
import { expect, test } from 'vitest'
import { BUGS, CUSTOMERS, DEMANDS, WORKFLOWS } from '@/shared/modules'
import { address, changedRecord, named, newRecord, rows } from '../data/approvalForms'
import { demands } from '../data/demand'
import { postOf } from '../data/approvalPosts'
import { products } from '../data/product'
import { projects } from '../data/project'
import { fieldId } from '../data/templateParts'
import { dayFromNow, signedIn, type ReplyData } from '../testing'
import { addTemplate, answers, approvalUsers, templateOf, fieldOf, chosenFor, now, LEAVE } from '../testing/approvals'

/**
 * `launched` gives the id of the new approval, while `post` gives the whole reply, for launches
 * whose code or message is checked. `decide` returns the reply code and agrees unless it is passed
 * 'flowRefuse'.
 */
const { app, pages, post, launched, change, details, decide } = approvalUsers()

test('a record created at the launch gets the changes of approvers, and required answers stay filled in', async () => {
  const complaint = {
    bugTitle: '来料测试失效',
    severity: '一般',
    bizAttachmentVoList: [
      { dicKey: 'velmor_sample-measurements-1.csv', dicValue: '波形.csv(1.0Kb)', fieldCode: 'bugFile' },
    ],
  }
  const engineer = templateOf('客诉处理单').steps.find(({ approvalType }) => approvalType === 'AP290004')!
  const id = await launched(
    'suning',
    '客诉处理单',
    { 客诉: { data: complaint }, 处理方式: '技术说明' },
    { flows: [chosenFor(engineer, 103)] },
  )
  const [suite] = (await details('engineer', id)).businessData
  // Reads the stored record, not the approval's copy of it. It can be found before anybody has
  // decided, which shows that the launch itself creates it.
  const bug = async () => (await pages.engineer.get(`Api/bugList/${suite.businessId}/findBugList`)).data
  const [file] = (await bug()).bizAttachmentList
  expect(file).toMatchObject({ fieldCode: 'bugFile', businessId: Number(suite.businessId) })

  // The entry from the details is posted back with other data, because `checkChange` requires its
  // `fieldId`, `configFieldId` and `businessCode`.
  const write = (data: object) => change('engineer', id, { businessData: [{ ...suite, data }] })
  // Posts more than this step may write. The forbidden values are expected to be ignored while the
  // permitted one is saved, so the request as a whole must not fail.
  await write({
    solution: '更换批次',
    bugTitle: '改不了',
    bizAttachmentVoList: [
      file,
      { dicKey: 'velmor_sample-measurements-2.csv', dicValue: '报告.csv(1.0Kb)', fieldCode: 'bugFile' },
    ],
  })
  const { data: changes } = await pages.engineer.json('Api/dynamic/getFieldChangeDynamic', {
    businessCode: BUGS,
    businessId: suite.businessId,
  })
  expect(changes[0]).toMatchObject({ formCode: 'solution', createUser: 103 })
  // This step may change the solution, but neither the title nor the files.
  expect(await bug()).toMatchObject({
    bugTitle: '来料测试失效',
    solution: '更换批次',
    bizAttachmentList: [{ id: file.id }],
  })

  // Answers are posted under the id of the field followed by its row; a field outside added rows
  // has row 0.
  const days = `${fieldOf('请假申请', '天数')}_0`
  const leave = await launched('sales', '请假申请', { ...LEAVE, 请假事由: '搬家' }, { initiatorDeptId: '11' })
  await change('chengyue', leave, { condition: { [days]: '' } })
  // Both decisions go to the same approval, one after the other. The empty answer blocks the
  // agreement with 400 but leaves the step open, so the refusal that follows still succeeds.
  expect([await decide('chengyue', leave), await decide('chengyue', leave, 'flowRefuse')]).toEqual([400, 200])
})

test('a customer and its contact are created together', async () => {
  const customer = { customerName: '澄芯屿储能科技有限公司', customerIndustry: '电源', cooperationState: '初访' }
  // The contact is posted without a customer id, since the customer does not exist yet. The link
  // between the two can only be made when they are created.
  const contact = { linkmanName: '叶知秋', phone: '14200000001' }
  const id = await launched('sales', '客户报备', {
    客户: { data: customer },
    客户联系人: [{ 联系人: { data: contact } }],
    合作意向: '替换现有方案',
  })
  expect([await decide('chengyue', id), await decide('admin', id)]).toEqual([200, 200])
  const [{ key }] = (await pages.sales.get('Api/customer/queryDropDownList', { customerName: customer.customerName }))
    .data
  // `toMatchObject` also compares the length of arrays, so the customer must have this one contact
  // and no other.
  expect(
    (await pages.sales.get('Api/linkman/queryPage', { businessCode: '1003', businessId: String(key) })).data.list,
  ).toMatchObject([contact])
})

test('two users who report the same customer create it once', async () => {
  const report = (account: string) =>
    launched(account, '客户报备', {
      客户: { data: { customerName: '同名储能有限公司', customerIndustry: '电源', cooperationState: '初访' } },
      客户联系人: [{ 联系人: { data: { linkmanName: '叶知秋', phone: '14200000002' } } }],
      合作意向: '替换现有方案',
    })
  // Both launches pass because the customer is not created until the last approval. The clash
  // therefore shows only when the second request reaches its final step.
  const [first, second] = [await report('sales'), await report('baiheng')]
  for (const id of [first, second]) expect(await decide('chengyue', id)).toBe(200)
  // The first agreement creates the customer, so the second finds the name taken and gets 400.
  // Swapping the two calls would swap the codes.
  expect([await decide('admin', first), await decide('admin', second)]).toEqual([200, 400])
  const named = { customerName: '同名储能有限公司' }
  expect((await pages.admin.get('Api/customer/queryDropDownList', named)).data).toHaveLength(1)
  // The failed agreement must not close the request: it can still be refused.
  expect(await decide('admin', second, 'flowRefuse')).toBe(200)
})

test('a failed approval that is launched again uses the record that it has created', async () => {
  const engineer = templateOf('客诉处理单').steps.find(({ approvalType }) => approvalType === 'AP290004')!
  const launch = (data: object) =>
    post('suning', '客诉处理单', { 客诉: { data }, 处理方式: '技术说明' }, { flows: [chosenFor(engineer, 103)] })
  const file = (key: string) => ({
    dicKey: `velmor_sample-${key}.csv`,
    dicValue: `${key}.csv(1.0Kb)`,
    fieldCode: 'bugFile',
  })
  const complaint = { bugTitle: '上电后无输出', severity: '一般', bugDetail: '偶发' }
  const { data: first } = await launch({ ...complaint, bizAttachmentVoList: [file('measurements-1')] })
  // Takes the copy with keys, `oldBusinessData`, because its `id` is posted again with the next
  // launch.
  const record = async (id: string) => (await details('suning', id)).oldBusinessData[0].data
  const { id } = await record(first)
  // While the approval is under way, no other one can use its record.
  expect(await launch({ ...complaint, id, bizAttachmentVoList: [] })).toMatchObject({ code: 500 })

  expect(await decide('engineer', first, 'flowRefuse')).toBe(200)
  // Differs from the first launch in three ways: another severity, an emptied detail and another
  // file. With the `id` included, the existing record has to be updated instead of a new one being
  // created.
  const again = { ...complaint, severity: '严重', bugDetail: '', id, bizAttachmentVoList: [file('measurements-2')] }
  const { data: second } = await launch(again)
  expect(await record(second)).toMatchObject({ id, bugTitle: '上电后无输出' })
  const { data: bug } = await pages.engineer.get(`Api/bugList/${id}/findBugList`)
  const names = bug.bizAttachmentList.map(({ dicValue }: ReplyData) => dicValue)
  // The emptied detail overwrites 偶发, and the new file replaces the first one instead of joining
  // it.
  expect([bug.bugDetail, names]).toEqual(['', ['measurements-2.csv(1.0Kb)']])
  // Without the `id`, the same title counts as a new record and is refused as a duplicate.
  expect((await launch({ ...complaint, bizAttachmentVoList: [] })).msg).toContain('已在列表中存在')
})

test('a refused approval that is launched again keeps the project that it has created, but not its files', async () => {
  const form = [newRecord('项目', WORKFLOWS, { workflowConfigId: 4, addCondition: 1 })]
  addTemplate('方案预研', form, [named('审核', [101])])
  const [product] = (await pages.engineer.get('Api/product/queryDropDownList')).data
  const data = { workflowTitleName: '磁吸充电预研', [fieldId('product')]: product.key, [fieldId('goal')]: '量产' }
  const datasheet = { dicKey: 'velmor_sample-datasheet-1.pdf', dicValue: '规格书.pdf(2.0Kb)' }
  const first = await launched('engineer', '方案预研', {
    项目: { data: { ...data, [fieldId('datasheet')]: [datasheet] } },
  })
  // `entryReplies` adds `fields` with the project's id only once the entry has a record, so
  // reading it here relies on the project having been created at the launch.
  const { fields } = (await details('engineer', first)).businessData[0]
  const created = () => app().world.table(projects).where('workflowName', data.workflowTitleName)
  expect(created()).toMatchObject([{ id: fields.id, data: { [fieldId('datasheet')]: [datasheet] } }])
  expect(await decide('admin', first, 'flowRefuse')).toBe(200)
  const entered = { 项目: { data } }
  const [posted] = postOf(templateOf('方案预研'), entered).businessData as object[]
  // The id of the earlier project goes on the entry itself, beside `data`, not among the answers.
  // The entry is built by `postOf` first so that its other keys stay complete.
  await launched('engineer', '方案预研', entered, { businessData: [{ ...posted, usedWrokflowId: fields.id }] })
  // One match for the name shows that no second project was created. The second launch posted no
  // datasheet, so the list of files is now empty.
  expect(created()).toMatchObject([{ id: fields.id, data: { [fieldId('datasheet')]: [] } }])
})

test('an approval that changes a project adds files to those that its form does not show', async () => {
  const drawings = ['应用电路']
  addTemplate('图纸更新', [changedRecord('项目', WORKFLOWS, drawings, { workflowConfigId: 4 })], [named('审核', [101])])
  const project = app().world.table(projects).where('configId', 4)[0]
  // Evaluated anew at each call, as the files are expected to change on the project object fetched
  // above.
  const names = () => (project.data[fieldId('drawing')] as { dicKey: string }[]).map(({ dicKey }) => dicKey)
  const update = async (drawing: string) => {
    const data = {
      workflowTitleName: project.workflowName,
      [fieldId('drawing')]: [{ dicKey: drawing, dicValue: '图' }],
    }
    const id = await launched('admin', '图纸更新', { 项目: { id: project.id, data } })
    expect(await decide('admin', id)).toBe(200)
  }
  await update('velmor_sample-board-1.svg')
  await update('velmor_sample-board-2.svg')
  // Each update posted a single drawing, yet both are there at the end, in the order of approval.
  // Only the last two are compared because the project may have had drawings before.
  expect(names().slice(-2)).toEqual(['velmor_sample-board-1.svg', 'velmor_sample-board-2.svg'])
})

test('an approved request creates a project with its plan, or changes one', async () => {
  const [product] = (await pages.engineer.get('Api/product/queryDropDownList')).data
  const answers = {
    workflowTitleName: '车载充电方案导入',
    [fieldId('product')]: product.key,
    [fieldId('application')]: '汽车电子',
  }
  const begun = await launched('engineer', '项目启动', {
    项目: { data: { data: answers } },
    项目经理: { id: 103 },
    项目目标: '量产',
  })
  const found = async () =>
    (await pages.engineer.get('Api/workBench/searchMainNavigation', { searchKey: '车载充电方案导入' })).data
  // The product was posted by its key, but `businessData` holds texts for display, so its name is
  // expected.
  expect(
    (await details('yelan', begun)).businessData.find(({ businessCode }: ReplyData) => businessCode === '1022').data,
  ).toMatchObject({ workflowName: '车载充电方案导入', data: { [fieldId('product')]: product.value } })
  // The search runs between the two decisions: after the first the project must not exist yet,
  // after the second it must.
  expect([await decide('yelan', begun), await found(), await decide('admin', begun)]).toEqual([200, [], 200])
  const [{ workflowId }] = await found()
  const project = async () => (await pages.engineer.json('Api/workflow/get', { id: workflowId, taskParam: null })).data
  expect(await project()).toMatchObject({
    chargeUser: 103,
    workflowState: '-1',
    formData: { data: { [fieldId('application')]: '汽车电子' } },
  })
  expect((await project()).links.flatMap(({ nodes }: ReplyData) => nodes).length).toBeGreaterThan(3)

  // Posts two changes, but the form contains only one of the fields. The application, 医疗, must be
  // dropped, and the last check of this test finds 汽车电子 unchanged.
  const change = postOf(templateOf('项目变更申请'), {
    项目: { id: workflowId, data: { [fieldId('massProduction')]: dayFromNow(60), [fieldId('application')]: '医疗' } },
    变更说明: '推迟',
  })
  const { data: id } = await pages.engineer.json('Api/approval/saveApproval', change)
  // Approvers need not be members of the project to post its form with their decision.
  const stored = app().world.table(projects).find(workflowId)!
  stored.participators = stored.participators.filter(({ participator }) => participator !== 109)
  const form = async () => pages.yelan.json('Api/workflow/get', { id: workflowId, conditionValue: 3, taskParam: null })
  const { data: shown } = await form()
  expect(shown).toMatchObject({ workflowName: '车载充电方案导入', formData: { data: expect.anything() } })
  expect(Object.keys(shown)).not.toContain('links')
  expect(shown.fields.map(({ id }: ReplyData) => id)).not.toContain(fieldId('application'))
  expect(await decide('yelan', id)).toBe(200)
  // Access to the project's form lasts only as long as the decision is pending: the same request
  // that worked before the agreement now fails.
  expect((await form()).code).toBe(500)
  expect((await project()).formData.data).toMatchObject({
    [fieldId('massProduction')]: dayFromNow(60),
    [fieldId('application')]: '汽车电子',
  })
})

test('a project can be approved although its product was deleted meanwhile', async () => {
  const table = app().world.table(products)
  const product = table.all().at(-1)!
  const data = { workflowTitleName: '停产替代', [fieldId('product')]: product.id, [fieldId('application')]: '医疗' }
  const id = await launched('engineer', '项目启动', {
    项目: { data: { data } },
    项目经理: { id: 103 },
    项目目标: '量产',
  })
  // Removed after the launch on purpose, so that the answer was valid when posted and points to
  // nothing by the time the project is created.
  table.remove(product)
  expect([await decide('yelan', id), await decide('admin', id)]).toEqual([200, 200])
  const { list } = (await pages.engineer.json('Api/workflow/link/node/', { rows: 20 })).data
  const names = list
    .filter((task: ReplyData) => task.workflowName === '停产替代')
    .map((task: ReplyData) => task.taskContent)
  // Finding a task shows that the project was created with its plan, not merely that the decisions
  // returned 200.
  expect(names).toContain('客户整机调试')
})

test('rows can be added and removed, and files keep their field', async () => {
  const group = fieldOf('采购申请', '采购明细')
  // The server hands out the ids for an added row. Its answers are then posted in `conditionObj`
  // under these ids, apart from the first row, which `postOf` puts into the body.
  const { fields } = (await pages.engineer.get('Api/approval/newFields', { approvalConfigId: '10211', fieldId: group }))
    .data
  const added = (label: string) => fields.find((field: ReplyData) => field.label === label).id
  const body = postOf(templateOf('采购申请'), {
    采购明细: [{ 物品: '示波器', 数量: 1 }],
    '预估总额（元）': 900,
    需要日期: dayFromNow(14),
    采购用途: '测试',
  })
  const buyer = templateOf('采购申请').steps.find(({ approvalType }) => approvalType === 'AP290004')!
  const { data: id } = await pages.engineer.json('Api/approval/saveApproval', {
    ...body,
    conditionObj: { [added('物品')]: '探头', [added('数量')]: '4' },
    flows: [chosenFor(buyer, 111)],
    bizAttachmentVoList: [
      {
        dicKey: 'velmor_sample-datasheet-1.pdf',
        dicValue: '报价.pdf(2.0Kb)',
        fieldCode: fieldOf('采购申请', '报价单'),
      },
    ],
  })
  const approval = await details('engineer', id)
  const rows = approval.fields.filter(({ type }: ReplyData) => type === '2000')
  expect(rows).toMatchObject([
    { label: '采购明细', parentId: null },
    { label: '采购明细(2)', parentId: rows[0].id },
  ])
  // Fields of the added row that were not answered are still listed, with an empty text, in the
  // order of the form.
  expect(
    approval.fields.filter(({ parentId }: ReplyData) => parentId === rows[1].id).map(({ value }: ReplyData) => value),
  ).toEqual(['探头', '', '4', ''])
  // The file was posted under the id of the template's field but comes back under the id of the
  // answer, which is what `approvalReply` compares when it filters attachments.
  expect(approval.bizAttachmentList).toMatchObject([
    { businessCode: '1021', fieldCode: approval.fields.find(({ label }: ReplyData) => label === '报价单').id },
  ])

  const removeRow = (account: string) =>
    pages[account].get('Api/approval/deleteFields', { approvalId: id, fieldId: rows[1].id })
  const head = await signedIn(app(), 'hanmo')
  // `approval` was read before this call, so `now` gives the node that was open then. Agreeing
  // moves the approval on to the step whose user may remove rows; the launcher may not.
  await head.json('Api/approval/flowAgree', { approvalId: id, flowId: now(approval).id })
  expect([(await removeRow('engineer')).code, (await removeRow('suning')).code]).toEqual([500, 200])
  expect((await details('engineer', id)).fields.filter(({ type }: ReplyData) => type === '2000')).toHaveLength(1)
})

test('a form keeps a street without a region, and the record to change in a group that its launcher can only read', async () => {
  addTemplate(
    '客户走访',
    [address('地点'), rows('客户明细', [changedRecord('客户', CUSTOMERS, ['employeeNum'])])],
    [named('审核', [101])],
    { reads: ['客户明细'] },
  )
  const [{ key, value }] = (await pages.sales.get('Api/customer/queryDropDownList')).data
  // The launcher can only read the group but still posts the chosen customer's id. The address
  // consists of parts separated by commas, and its two empty ones must survive, or the street
  // would move to the place of the region.
  const id = await launched('sales', '客户走访', { 地点: ',,创新路', 客户明细: [{ 客户: { id: key } }] })
  const approval = await details('sales', id)
  expect([answers(approval).地点, approval.businessData[0].businessName]).toEqual([',,创新路', value])
})

test('a contact of another customer is refused at once, not when the approval has passed', async () => {
  addTemplate('更换联系人', [changedRecord('需求', DEMANDS, ['linkmanId'])], [named('审核', [101])])
  const all = app().world.table(demands).where('createUser', 102)
  // Needs two demands of the same user with different customers. The contact of the second is a
  // real one, so the refusal can only come from its not matching the first demand's customer.
  const other = all.find(({ customerId }) => customerId !== all[0].customerId)!
  const change = (linkmanId: unknown) => post('sales', '更换联系人', { 需求: { id: all[0].id, data: { linkmanId } } })
  expect((await change(other.linkmanId)).msg).toBe('联系人不属于所选的客户，请重新选择')
  expect((await change(all[0].linkmanId)).code).toBe(200)
})

test('a refused approval can be launched again with values that only its approver may enter', async () => {
  addTemplate(
    '客户授信',
    [changedRecord('客户', CUSTOMERS, ['creditLimit'])],
    [named('审核', [104], { writes: ['客户'] })],
  )
  const [{ key }] = (await pages.admin.get('Api/customer/queryDropDownList')).data
  const launch = (data: object) => launched('admin', '客户授信', { 客户: { id: key, data } })
  const first = await launch({})
  const [suite] = (await details('chengyue', first)).businessData
  // The limit is entered by the approver, whose step has the right to write; the launcher left it
  // out.
  await change('chengyue', first, { businessData: [{ ...suite, data: { ...suite.data, creditLimit: 77 } }] })
  const limitIn = async (id: string) => (await details('chengyue', id)).businessData[0].data.creditLimit
  const limit = await limitIn(first)
  expect([limit, await decide('chengyue', first, 'flowRefuse')]).toEqual(['77', 200])
  // The launcher posts the limit of 77 again, as an app would that refills the form. The launch
  // succeeds, but the value is not taken over, since the launcher has no right to it.
  expect(await limitIn(await launch({ creditLimit: limit }))).not.toBe(limit)
})

test('an approval stays open if its record cannot be written, and changes nothing', async () => {
  const product = app().world.table(products).all()[0]
  const price = { 变更原因: '增加供应商', 影响范围: '封装' }
  const review = templateOf('产品变更通知').steps.find(({ approvalType }) => approvalType === 'AP290004')!
  const id = await launched(
    'tangqi',
    '产品变更通知',
    { 产品: { id: product.id, data: { leadTime: 77 } }, ...price },
    { flows: [chosenFor(review, 103)] },
  )
  expect(await decide('engineer', id)).toBe(200)
  // Removed between the two decisions, so the first one passes and the last, which has to write
  // the record, gets 400.
  app().world.table(products).remove(product)
  expect(await decide('yelan', id)).toBe(400)
  expect(await details('tangqi', id)).toMatchObject({
    status: '2',
    businessData: [{ businessName: product.productModel }],
  })
  // `product` is the object fetched at the start, so a change written to it despite the failure
  // would show here.
  expect(product.leadTime).not.toBe(77)
  const again = await post('tangqi', '产品变更通知', { 产品: { id: product.id, data: {} }, ...price })
  expect(again.msg).toBe('产品已不存在，请重新选择')
})

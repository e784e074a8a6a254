/*
 * Runs the approval operations of the server from launch to decision through signed-in users, and
 * checks the records, lists, messages and counters that result. A typical test launches a request
 * with `launched`, reads its state with `details`, and takes the id of the current node from `now`
 * for operations that need a `flowId`. It then acts as one user after another and compares the
 * reply codes. Refusals are tested as closely as successes, since the order of the steps decides
 * who may act.
 */
import { expect, test } from 'vitest'
import { approvals } from '../data/approval'
import { dayFromNow, signedIn, type ReplyData } from '../testing'
import { approvalUsers, templateOf, fieldOf, chosenFor, answers, now, LEAVE, BARGAIN } from '../testing/approvals'

/**
 * `app` is a function that the tests call in their bodies, not while this module loads. `pages`
 * holds one client for each account.
 */
const { app, pages, post, launched, change, list, details, decide, sampleRecords } = approvalUsers()

test('a refused request can be launched again and creates its record once it is approved', async () => {
  const wiki = { wikiTitle: '反激变压器绕制', wikiCategory: '应用笔记', wikiContent: '先绕一半初级，再绕次级。' }
  const first = await launched('engineer', '资料发布审批', { 资料: { data: wiki }, 公开范围: '内部' })
  // The search uses only the part of the title that the correction below leaves alone, so it would
  // find the record under the old title as well as the new one.
  const published = async (): Promise<ReplyData[]> =>
    (await pages.engineer.json('Api/wiki/queryList', { wikiTitle: '反激变压器' })).data.list
  expect(await published()).toEqual([])

  // One of two approvers corrects the request and transfers it; then they can no longer decide.
  const [suite] = (await details('yelan', first)).oldBusinessData
  // The suite goes back whole, with one value replaced. The spreads keep the rest of the record as
  // the server sent it.
  const corrected = { ...suite, data: { ...suite.data, wikiTitle: '反激变压器绕制要点' } }
  expect((await change('yelan', first, { businessData: [corrected] })).code).toBe(200)
  // Both calls of `transfer` use this one node id. The second is refused because the first has
  // already taken the decision away from this user.
  const { id: flowId } = now(await details('yelan', first))
  const transfer = () =>
    pages.yelan.form('Api/approval/approvalOperation', { type: '0', flowId, approvalId: first, userId: '101' })
  // The awaits in the array run one after the other, so the codes belong to a fixed sequence: the
  // transfer works, its repetition fails, and so does a decision by the former approver.
  expect([(await transfer()).code, (await transfer()).code, await decide('yelan', first)]).toEqual([200, 500, 500])
  // List 0 holds the approvals that wait for the user. The new approver finds the request there,
  // with the corrected title in its summary.
  expect((await list('admin', 0))[0]).toMatchObject({
    approvalId: first,
    approvalFlows: expect.arrayContaining([
      expect.objectContaining({ showFieldsAll: expect.stringContaining('绕制要点') }),
    ]),
  })
  expect(await decide('admin', first, 'flowRefuse')).toBe(200)
  // List 2 holds what the user has launched. Status 4 marks the refused request here, and the
  // message to the launcher repeats it as text.
  expect((await list('engineer', 2))[0]).toMatchObject({ approvalId: first, status: '4' })
  expect((await pages.engineer.json('Api/workBench/queryMessagePage', { type: '17' })).data.list[0]).toMatchObject({
    approvalId: first,
    approvalType: '4',
    approvalState: '4',
  })

  const again = await details('engineer', first)
  // The second request takes its data from the refused one, so the title corrected by the approver
  // must survive the refusal.
  const second = await launched('engineer', '资料发布审批', {
    资料: { data: again.oldBusinessData[0].data },
    公开范围: '内部',
  })
  expect(await published()).toEqual([])
  // One agreement is enough, although the step has two approvers: the record exists right after
  // it.
  expect(await decide('tangqi', second)).toBe(200)
  expect(await published()).toMatchObject([{ wikiTitle: '反激变压器绕制要点', createUserName: '顾听澜' }])
  expect((await details('engineer', second)).businessData[0]).toMatchObject({
    businessName: '反激变压器绕制要点',
    businessId: String((await published())[0].id),
  })
})

test('if two users decide at the same time, one decision counts and the other is refused', async () => {
  const id = await launched('engineer', '资料发布审批', {
    资料: { data: { wikiTitle: '并发', wikiCategory: '常见问题', wikiContent: '—' } },
    公开范围: '内部',
  })
  // Both users send the id of the same node, so they compete for one decision instead of deciding
  // two steps.
  const { id: flowId } = now(await details('yelan', id))
  const both = await Promise.all(
    [pages.yelan, pages.tangqi].map((page) => page.json('Api/approval/flowAgree', { approvalId: id, flowId })),
  )
  // Either user may win. Sorting the codes makes the result independent of the order in which the
  // server handles the requests.
  expect(both.map(({ code }) => code).sort()).toEqual([200, 500])
  // A second record with this title would mean that both agreements had taken effect.
  expect((await pages.engineer.json('Api/wiki/queryList', { wikiTitle: '并发' })).data.list).toHaveLength(1)
})

test('users can neither read nor change what their step hides', async () => {
  const cost = fieldOf('特价申请', '成本核算')
  // The launcher sends a cost that their own step hides. The value 0.01 must be dropped, which
  // shows further down, where a user who may see the field finds it empty.
  const id = await launched('sales', '特价申请', { ...(await sampleRecords('sales')), ...BARGAIN, 成本核算: 0.01 })
  for (const account of ['sales', 'chengyue'])
    expect(answers(await details(account, id))).not.toHaveProperty('成本核算')

  // Sends the hidden field under its plain id and under the id with row 0, so that neither
  // notation gets past the rights. The unit price of 9 is a second value that the tested steps
  // must not change.
  const write = (account: string, value: unknown) =>
    change(account, id, {
      condition: { [`${cost}_0`]: value, [cost]: value, [`${fieldOf('特价申请', '申请单价')}_0`]: '9' },
    })
  expect((await write('sales', 1)).code).toBe(500)
  // The change as a whole succeeds, but its forbidden values are ignored without an error. The
  // next step therefore still sees an empty cost and the price of 1.2.
  expect((await write('chengyue', 1)).code).toBe(200)
  expect(await decide('chengyue', id)).toBe(200)
  expect(answers(await details('suning', id))).toMatchObject({ 成本核算: '', 申请单价: '1.2' })
  expect((await write('suning', '0.85')).code).toBe(200)
  expect(answers(await details('suning', id))).toMatchObject({ 成本核算: '0.85', 申请单价: '1.2' })
  // A search must not reveal what the form hides: if the launcher could find the request by 0.85,
  // they could work out the cost by trying values.
  expect((await list('sales', 2, { queryCondition: '0.85' })).map(({ approvalId }) => approvalId)).not.toContain(id)
  expect((await pages.engineer.form('Api/approval/getApprovalDetails', { id })).code).toBe(500)

  // Comments belong to the `businessId` of the current node, not to the id of the approval, which
  // the list of users below takes.
  const { businessId } = now(await details('suning', id))
  const say = async (account: string) =>
    (
      await pages[account].json('Api/comment/save', {
        businessCode: '1021',
        businessId,
        commentContent: '成本偏高',
        commentType: 0,
      })
    ).code
  expect([await say('engineer'), await say('suning')]).toEqual([500, 200])
  expect(now(await details('sales', id)).commentList).toMatchObject([
    { createUserName: '苏柠', commentContent: '成本偏高' },
  ])
  const mentionable = async (account: string) =>
    (await pages[account].json('Api/user/queryUsers', { businessCode: '1021', businessId: id })).data.map(
      (user: ReplyData) => user.id,
    )
  // The engineer has the id 103 and takes no part in this request, so they are missing here and
  // are refused when they ask for the list themselves.
  expect(await mentionable('sales')).toEqual([102, 104, 111])
  expect((await pages.engineer.json('Api/user/queryUsers', { businessCode: '1021', businessId: id })).code).toBe(500)
})

test('approvers do not get the fields of a record that they may not see', async () => {
  const product = { productModel: 'YLY53999N', productCategory: '降压转换器', unitPrice: '1.5', costPrice: '0.7' }
  const id = await launched('yelan', '新品立项', {
    产品: { data: product },
    目标市场: '医疗',
    '预计年销量（K）': 100,
    '开发预算（万元）': 10,
    计划量产日期: dayFromNow(60),
  })
  const dataFor = async (account: string) => (await details(account, id)).oldBusinessData[0].data
  // The prices were sent as text and come back as numbers: '1.5' becomes 1.5.
  expect(await dataFor('suning')).toMatchObject({ unitPrice: 1.5, costPrice: 0.7 })
  const engineer = await signedIn(app(), 'hanmo')
  expect(
    (await engineer.form('Api/approval/getApprovalDetails', { id })).data.oldBusinessData[0].data,
  ).not.toHaveProperty('costPrice')
})

test('a changed answer changes the steps that follow', async () => {
  const days = fieldOf('请假申请', '天数')
  const incomplete = await post('sales', '请假申请', { ...LEAVE, 天数: '' })
  expect(incomplete.msg).toBe('请完善带*项')
  const id = await launched('sales', '请假申请', LEAVE, { initiatorDeptId: '11' })
  // Reads the steps from the server on each call, so that the same question can be asked before
  // and after the change.
  const approvers = async () => (await details('sales', id)).flows.map(({ userIds }: ReplyData) => userIds)
  expect(await approvers()).toEqual(['102', '104'])

  // Asks for the steps that would follow if the days were 5, without saving the answer. The list
  // of approvers must stay the same until `change` stores the value.
  const next = await pages.chengyue.json('Api/approval/getNextFlowsByConfigFlowId', {
    approvalId: id,
    configFlowId: '',
    fields: [{ configFieldId: days, value: '5' }],
  })
  expect(next.data.appendConfigFlowList).toMatchObject([{ users: [101], fieldsAuthorities: expect.anything() }])
  expect(await approvers()).toEqual(['102', '104'])
  await change('chengyue', id, { condition: { [`${days}_0`]: '5' } })
  expect(await approvers()).toEqual(['102', '104', '101'])
  // The second agreement by the same user fails because their step is over. User 104 is listed
  // among the steps, yet the request ends without a decision by them.
  expect([await decide('chengyue', id), await decide('chengyue', id), await decide('admin', id)]).toEqual([
    200, 500, 200,
  ])
  expect(await details('sales', id)).toMatchObject({ status: '3' })
})

test('approvers name the next approvers where the template leaves it to them', async () => {
  const demand = (await pages.sales.get('Api/demand/queryDropDownList')).data[0].key
  const id = await launched('sales', '需求立项评审', {
    需求: { id: demand, data: { productBatch: 321 } },
    优先级: '紧急',
  })
  // The step cannot be agreed to while the approvers of the later step are still unnamed. Once
  // they are named, the same call succeeds.
  expect(await decide('yelan', id)).toBe(400)
  const waiting = (await details('yelan', id)).flows.find(({ approvalType }: ReplyData) => approvalType === 'AP290006')
  const name = (account: string) =>
    pages[account].json('Api/approvalFlow/changeUsers', {
      approvalId: id,
      approvalFlowId: waiting.id,
      flowUserIdList: [103, 104],
    })
  // The launcher may not name approvers; only the attempt by the current approver counts.
  expect([(await name('sales')).code, (await name('yelan')).code]).toEqual([500, 200])
  expect(await decide('yelan', id)).toBe(200)
  // Only engineers can be named.
  expect(now(await details('engineer', id)).userIds).toBe('103')
  expect(await decide('engineer', id)).toBe(200)
  // The approved value reaches the demand itself, and its history shows the number 321 as text.
  const changed = (
    await pages.sales.json('Api/dynamic/getFieldChangeDynamic', { businessCode: '1002', businessId: demand })
  ).data[0]
  expect(changed).toMatchObject({ fieldName: '预计用量（K/年）', afterValue: '321', createUserName: '陆知遥' })
})

test('lists and counters show each user their approvals, and copies can be marked as read', async () => {
  for (const account of ['admin', 'sales', 'engineer']) {
    for (const type of [0, 2, 3]) expect(await list(account, type), `${account} ${type}`).not.toEqual([])
    expect((await pages[account].get('Api/approval/getApprovalNum')).data.approvalNum).toBe(
      (await list(account, 0)).length,
    )
  }
  const finished = await list('sales', 2, { approvalStatus: '3' })
  expect(new Set(finished.map(({ status }) => status))).not.toContain('2')
  // The filters 3 and 2 split the list into finished and ongoing approvals, so their lengths add
  // up to that of the whole list.
  expect(finished.length + (await list('sales', 2, { approvalStatus: '2' })).length).toBe(
    (await list('sales', 2)).length,
  )
  expect(
    (await pages.sales.form('Api/approval/approvalList', { type: '2', rows: '10', page: '99' })).data,
  ).toBeUndefined()

  // How many copies the engineer has not read yet depends on the day.
  const users = app()
    .world.table(approvals)
    .all()
    .flatMap(({ nodes }) => nodes.flatMap((node) => node.users))
  // Sets the copies of user 103 to unread directly in the stored data. For approvals, '1' means
  // unread and '0' read.
  for (const user of users) if (user.userId === 103) user.isRead = '1'
  const [opened, ...unread] = await list('engineer', 3, { isRead: '1' })
  // Without a remaining unread copy, the marking below would return 0 both times and prove
  // nothing.
  expect(unread.length).toBeGreaterThan(0)
  const mark = async () =>
    (
      await pages.engineer.json(
        'Api/approval/updateUserByIsRead',
        unread.map(({ approvalId }) => approvalId),
      )
    ).data
  // The reply counts only copies that were still unread, so repeating the call gives 0.
  expect([await mark(), await mark()]).toEqual([unread.length, 0])
  // Opening a copy marks it as read, too.
  await details('engineer', opened.approvalId)
  // Despite its name, `isReadNum` counts the unread copies.
  expect((await pages.engineer.get('Api/approval/getApprovalNum')).data.isReadNum).toBe(0)
})

test('a reminder reaches the approvers, and its sender sees how many have read it', async () => {
  const id = await launched('sales', '请假申请', { ...LEAVE, 请假事由: '体检' }, { initiatorDeptId: '11' })
  expect((await pages.sales.json('Api/projectTask/sendUrge', { approvalId: id })).code).toBe(200)
  const message = async (account: string, type: string) =>
    (await pages[account].json('Api/workBench/queryMessagePage', { type })).data.list[0]
  expect(await message('sales', '16')).toMatchObject({ approvalId: id, readNum: 0, allReadNum: 1 })
  const received = await message('chengyue', '23')
  // Messages use the flag the other way round from approvals: here '0' means that the message has
  // not been read.
  expect(received).toMatchObject({ approvalName: '请假申请', businessCode: '1021', isRead: '0' })
  await pages.chengyue.json('Api/workBench/updateIsRead', { id: received.id })
  expect(await message('sales', '16')).toMatchObject({ readNum: 1 })

  const revoke = () => pages.sales.form('Api/approval/approvalOperation', { type: '3', approvalId: id, flowId: '-1' })
  // After the first revocation nothing is left to revoke or to decide, so both later calls fail.
  expect([(await revoke()).code, (await revoke()).code, await decide('chengyue', id)]).toEqual([200, 500, 500])
})

test('a fixed approver decides unless another one is chosen', async () => {
  const step = templateOf('采购申请').steps.find(({ approvalType }) => approvalType === 'AP290004')!
  const request = { '预估总额（元）': 900, 需要日期: dayFromNow(14), 采购明细: [{ 物品: '支架', 数量: 1 }] }
  // Launches a purchase with the given choice and returns the users of its last step. An empty
  // choice leaves the fixed approver 112 in place, while [111] replaces them.
  const deciders = async (users: number[]) => {
    const id = await launched(
      'engineer',
      '采购申请',
      { ...request, 采购用途: `支架${users}` },
      { flows: [chosenFor(step, ...users)] },
    )
    return (await details('engineer', id)).flows.at(-1).userIds
  }
  expect([await deciders([]), await deciders([111])]).toEqual(['112', '111'])
})

test('launchers cannot approve their own requests where approvers are chosen', async () => {
  const [me, other] = [103, 107]
  const [{ key }] = (await pages.engineer.get('Api/product/queryDropDownList')).data
  // This `change` is the form's content and hides the function of the same name for the rest of
  // the test.
  const change = { 产品: { id: key, data: { leadTime: 12 } }, 变更原因: '缩短交期', 影响范围: '规格书' }
  const { id: step } = templateOf('产品变更通知').steps.find(({ approvalType }) => approvalType === 'AP290004')!
  const choose = (user: number) => post('engineer', '产品变更通知', change, { flows: [chosenFor({ id: step }, user)] })
  const msg = '发起人不能审批自己的申请'
  expect(await choose(me)).toMatchObject({ code: 500, msg })
  // In the second template, all engineers can be chosen.
  for (const name of ['产品变更通知', '客诉处理单']) {
    const { flows } = (await pages.engineer.form('Api/approval/addApproval', { id: templateOf(name).id })).data
    const { choseRange, userList } = flows.find(({ approvalType }: ReplyData) => approvalType === 'AP290004')
    expect(choseRange).toBe('APPOINT')
    // The form must already leave the launcher out of the choice, so that the refusal above is not
    // their first hint of the rule.
    expect(userList.map(({ id }: ReplyData) => id)).toContain(other)
    expect(userList.map(({ id }: ReplyData) => id)).not.toContain(me)
  }

  const { data: approvalId } = await choose(other)
  const { id: flowId } = now(await details('engineer', approvalId))
  // The rule also covers the detour: an approver cannot hand the request on to the person who
  // launched it.
  const handOn = { type: '0', flowId, approvalId, userId: String(me) }
  expect((await (await signedIn(app(), 'hanmo')).form('Api/approval/approvalOperation', handOn)).msg).toBe(msg)
})

test('a form gets all values of a colleague that the approval shows', async () => {
  expect((await pages.sales.get('Api/user/103/findUser')).data).toMatchObject({
    roleName: '应用工程师',
    deptNames: '应用工程部',
    phone: expect.any(String),
    email: expect.any(String),
  })
})

test('users are offered the templates whose records they can choose', async () => {
  // Joins the names from all groups into one list, as the test is about which templates are
  // offered and not how they are grouped.
  const offered = async (account: string) =>
    (await pages[account].json('Api/approval/config/queryWithGroup')).data.flatMap((group: ReplyData) =>
      group.approvalConfigList.map(({ approvalName }: ReplyData) => approvalName),
    )
  expect(await offered('engineer')).toContain('返工申请')
  expect(await offered('sales')).not.toContain('返工申请')
  expect(await offered('sales')).toContain('样品申请')
})

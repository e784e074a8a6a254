/*
 * Takes approvals through their life on the pages: launching, handing on, agreeing, refusing,
 * revoking and linking to a project. `launch`, `open` and `decide` tap through the app as a user
 * would, while the tests reach into the server's world to arrange a state or to check what was
 * stored. Several tests hold back or lose a request or reply at a chosen moment, so the order of
 * setting that up, tapping and releasing is part of what they test. The `app` page belongs to
 * `sales`; other approvers get phones of their own through `signedIn`, and all of them share the
 * server of the test.
 */
import type { Page } from '@playwright/test'
import { APPROVAL_STATE, DECISION } from '@/shared/approvals'
import { same } from '@/shared/codes'
import { approvals, currentNode } from '../server/data/approval'
import { projects } from '../server/data/project'
import { fieldId } from '../server/data/templateParts'
import { comments } from '../server/store/comments'
import type { World } from '../server/store/world'
import { choose, expect, field, filterBy, openWin, sample, test, window } from './app.ts'
import { answerRepeat, hold, holdReply, loseReply, loseRequest, NO_REPLY } from './connection.ts'
import { waitingLaunch } from './tasks.ts'

const form = (page: Page) => window(page, 'approval_add_win')

async function launch(page: Page, template: string) {
  await page.getByRole('button', { name: '审批', exact: true }).click()
  await page.getByRole('button', { name: template }).click()
  // Callers fill in fields right away, so this waits until the form shows its flow.
  await expect(form(page).getByText('审批流程')).toBeVisible()
}

/** Opens a newly launched approval from one of the lists. */
async function open(page: Page, entry: string, title: string) {
  // The path starts at the 审批 button of the home window, so callers must first leave or close
  // whatever covers it.
  await page.getByRole('button', { name: '审批', exact: true }).click()
  await page.getByRole('button', { name: new RegExp(entry) }).click()
  // Titles name the launcher and the template and can occur more than once; the first match in the
  // list is taken.
  await page.getByRole('button', { name: title }).first().click()
  return window(page, 'approval_detail_win')
}

/**
 * Expects the detail window to be open already. The decision also names the text box and the last
 * button, so 同意 leads to 确认同意.
 */
async function decide(page: Page, decision: '同意' | '拒绝', opinion: string) {
  await window(page, 'approval_detail_win').getByRole('button', { name: decision }).click()
  await page.getByRole('textbox', { name: `确认${decision}` }).fill(opinion)
  await page.getByRole('button', { name: `确认${decision}` }).click()
  // The window closes once the decision has gone through and stays open if the request is lost.
  // Waiting for this lets the next user act on the result.
  await expect(window(page, 'approval_detail_win')).toHaveCount(0)
}

test.use({ account: 'sales' })

test('the flow of an approval depends on its form', async ({ app: page }) => {
  await launch(page, '样品申请')
  const flow = form(page).locator('.flow-preview')
  const total = field(form(page), '样品总数').getByRole('textbox')
  // A total of 150 brings the product manager into the flow and 50 takes them out again, so the
  // preview has to drop steps as well as add them. Each check comes after the field has lost the
  // focus.
  await total.fill('150')
  await total.blur()
  await expect(flow.getByText('产品经理')).toBeVisible()
  await total.fill('50')
  await total.blur()
  await expect(flow.getByText('产品经理')).toHaveCount(0)

  const items = form(page).locator('.rows-field')
  await items.getByRole('button', { name: '新增样品明细' }).click()
  // Playwright refuses to click when several elements match, so this also shows that a single 删除
  // is on offer after a row was added.
  await items.getByRole('button', { name: '删除' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
  await expect(items.getByRole('heading')).toHaveCount(1)
})

test('an approval is handed on, refused, launched again and agreed to, and then creates its record', async ({
  app: sales,
  signedIn,
}) => {
  test.setTimeout(180_000)
  const title = '陆知遥提交的客户报备'

  await launch(sales, '客户报备')
  await field(form(sales), '公司名称').getByRole('button').first().click()
  await sales.getByPlaceholder('请输入公司名称').fill('云栖试制有限公司')
  await sales.getByRole('button', { name: '云栖试制有限公司' }).click()
  // The form below has a 提交 button too; the last one on the page belongs to the window on top.
  await sales.getByRole('button', { name: '提交' }).last().click()
  await choose(field(form(sales), '所属行业').getByRole('button').first())
  await choose(field(form(sales), '合作状态').getByRole('button').first())
  await field(form(sales), '姓名').getByRole('textbox').fill('安晓')
  await field(form(sales), '手机').getByRole('textbox').fill('14200005678')
  const submit = form(sales).getByRole('button', { name: '提交' })
  // 合作意向 is still empty, so the first attempt must be turned down and leave the form open. The
  // locator looks its button up anew at each use and therefore also serves the form that is opened
  // after the refusal.
  await submit.click()
  await expect(sales.getByText('请完善带*项')).toBeVisible()
  await field(form(sales), '合作意向').getByRole('textbox').fill('试产电源方案')
  await submit.click()
  await expect(form(sales)).toHaveCount(0)

  const head = await signedIn('chengyue')
  // This approver does not decide but hands the step to a colleague, after which the approval
  // turns up in the list of `admin`.
  await (await open(head, '待我审批', title)).getByRole('button', { name: '转交' }).click()
  await head.getByRole('button', { name: '沈砚秋' }).click()
  await head.getByRole('button', { name: '提交' }).click()
  await expect(window(head, 'approval_detail_win')).toHaveCount(0)

  const admin = await signedIn('admin')
  // Another discussion is still open below.
  await openWin(admin, 'approval_discuss_win', { type: '3', id: 1, approvalId: 1 })
  await openWin(admin, 'approval_index_win')
  await window(admin, 'approval_index_win').getByRole('button', { name: '待我审批' }).click()
  await window(admin, 'approval_list_win').getByRole('button', { name: title }).first().click()
  await decide(admin, '拒绝', '请补充预计用量')
  // An `inert` element takes no taps. The list must be usable again after the detail has closed,
  // even though a discussion is still open further down.
  await expect(window(admin, 'approval_list_win')).not.toHaveAttribute('inert')

  const refused = await open(sales, '我发起的', title)
  await expect(refused.getByText('审批拒绝')).toBeVisible()
  await expect(refused.getByRole('listitem').filter({ hasText: '添加了审批意见' }).last()).toContainText(
    '请补充预计用量',
  )
  await refused.getByRole('button', { name: '重新发起' }).click()
  // The company comes from the refused approval and is not chosen again, which shows that the new
  // form starts from the old answers.
  await expect(field(form(sales), '公司名称')).toContainText('云栖试制有限公司')
  await field(form(sales), '合作意向').getByRole('textbox').fill('试产电源方案，每月 2 万片')
  await field(form(sales), '姓名').getByRole('textbox').fill('安晓')
  await field(form(sales), '手机').getByRole('textbox').fill('14200005678')
  await submit.click()
  await expect(form(sales)).toHaveCount(0)

  // The refusal ended the first round, so both decide on the new approval, one after the other.
  // Loading the app again clears the windows left from before, which `open` needs.
  for (const page of [head, admin]) {
    await page.goto('/')
    await open(page, '待我审批', title)
    await decide(page, '同意', '同意报备')
  }
  await openWin(sales, 'customer_list_win', {})
  // No step of the test adds this customer by hand, so the row must come from the approval that
  // has passed.
  await expect(window(sales, 'customer_list_win').getByRole('cell', { name: '云栖试制有限公司' })).toBeVisible()
})

test('approvers see what others have done in the meantime', async ({ signedIn, server }) => {
  test.setTimeout(180_000)
  const [first, second] = [await signedIn('engineer'), await signedIn('hanmo')]
  // Both approvers open the approval and fill in 技术评估 before either decides. The second phone is
  // thus left with a form that is out of date once the first has agreed.
  for (const [page, text] of [
    [first, '交期可以满足'],
    [second, '封装需要更换'],
  ] as const) {
    const detail = await open(page, '待我审批', '白蘅提交的需求立项评审')
    await detail.locator('.form-field').filter({ hasText: '技术评估' }).getByRole('textbox').fill(text)
  }
  await decide(first, '同意', '')
  await window(second, 'approval_detail_win').getByRole('button', { name: '同意' }).click()
  await second.getByRole('button', { name: '确认同意' }).click()
  // Confirming on the outdated form shows the value of the first approver for the same field
  // instead of closing the window. Cancelling leaves the confirmation open, with the second
  // approver's text still unsent.
  await expect(second.getByText('技术评估：交期可以满足')).toBeVisible()
  await second.getByRole('button', { name: '取消' }).click()

  // Revokes the approvals behind the back of the phone, which still offers to agree. The app then
  // has to show the text that was not saved before it says that the approval has been dealt with
  // and closes it.
  for (const approval of server.world.table(approvals).all()) approval.status = APPROVAL_STATE.revoked
  await second.getByRole('button', { name: '确认同意' }).click()
  await expect(second.getByText('您填写的以下内容未保存：\n技术评估：封装需要更换')).toBeVisible()
  await second.getByRole('button', { name: '关闭' }).click()
  await expect(second.getByText('该审批已被处理')).toBeVisible()
  await expect(window(second, 'approval_detail_win')).toHaveCount(0)
})

test('a project changes when its approval has passed', async ({ signedIn, server }) => {
  const sales = await signedIn('sales')
  await launch(sales, '项目变更申请')
  await choose(field(form(sales), '项目').getByRole('button').first())
  await field(form(sales), '预计年用量（K）').getByRole('textbox').fill('777')
  // Only owners of the project may see its price.
  await expect(field(form(sales), '目标价格')).toContainText('******')
  await field(form(sales), '变更说明').getByRole('textbox').fill('客户追加订单')
  await form(sales).getByRole('button', { name: '提交' }).click()
  await expect(form(sales)).toHaveCount(0)
  const changed = () =>
    server.world
      .table(projects)
      .all()
      .filter(({ data }) => Number(data[fieldId('yearlyNeed')]) === 777)
  // 777 marks the change: no project has that value while the approval is waiting, and exactly one
  // has it once the leader agrees. Launching alone must not touch the project.
  expect(changed()).toEqual([])
  // `sales` sees the price as `******`, and that mask must not end up in the project along with
  // the change. Each call builds a new array, so `before` keeps the prices from before the
  // approval passed.
  const prices = () =>
    server.world
      .table(projects)
      .all()
      .map(({ data }) => data[fieldId('targetPrice')])
  const before = prices()

  const leader = await signedIn('yelan')
  const detail = await open(leader, '待我审批', '陆知遥提交的项目变更申请')
  await expect(field(detail, '预计年用量（K）')).toContainText('777')
  await detail.getByRole('button', { name: '同意' }).click()
  // The wait has to start before the tap that opens the file chooser, or the event could be
  // missed. It is therefore awaited after the tap.
  const chooser = leader.waitForEvent('filechooser')
  await leader.getByRole('button', { name: '附件' }).click()
  await (await chooser).setFiles({ name: '订单.csv', mimeType: 'text/csv', buffer: Buffer.from('1') })
  await leader.getByRole('button', { name: '确认同意' }).click()
  await expect(detail).toHaveCount(0)
  expect(changed()).toHaveLength(1)
  expect(prices()).toEqual(before)

  const done = await open(sales, '我发起的', '陆知遥提交的项目变更申请')
  await done.getByRole('button', { name: '1 条意见' }).click()
  // The file holds one byte, and 1 / 1024 rounds to 0.0.
  await expect(done.getByRole('button', { name: '订单.csv 0.0Kb' })).toBeVisible()
})

test('an approver adds a step, chooses its approver, and chooses another one after a lost reply', async ({
  signedIn,
  server: { world },
}) => {
  const page = await signedIn('chengyue')
  const detail = await open(page, '待我审批', '提交的样品申请')
  // The flow for the new total stays unknown until `answerFlow` is called, which keeps the page in
  // the state between typing and knowing who comes next.
  const answerFlow = await hold(page.context(), 'Api/approval/getNextFlowsByConfigFlowId')
  await field(detail, '样品总数').getByRole('textbox').fill('600')
  // Until the flow is known, the user can change their mind.
  const agree = detail.getByRole('button', { name: '同意' })
  await agree.click()
  await expect(agree).toHaveAttribute('aria-busy', 'true')
  // Opening the discussion while the button is busy gives up the early agreement. When the answer
  // arrives later, no confirmation may stand in the way of choosing an approver.
  await detail.getByRole('button', { name: '讨论' }).click()
  await expect(page.getByRole('textbox', { name: '添加讨论' })).toBeVisible()
  answerFlow()
  await page.goBack()
  await choose(detail.getByRole('button', { name: '添加' }), '苏柠')
  await agree.click()
  // The agreement that names 苏柠 gets no answer. The user goes back, puts 韩墨 in their place and
  // agrees again, and the stored step must end up with 韩墨 alone.
  await loseRequest(page.context(), 'Api/approval/flowAgree')
  await page.getByRole('button', { name: '确认同意' }).click()
  await expect(page.getByRole('status')).toHaveText(NO_REPLY)
  await page.goBack()
  await detail.getByRole('button', { name: '移除苏柠' }).click()
  await choose(detail.getByRole('button', { name: '添加' }), '韩墨')
  const cards = page.locator('.approval')
  const waiting = await cards.count()
  // The list is released after the cards have been counted, so the decided card has to disappear
  // without waiting for a fresh list.
  const showList = await hold(page.context(), 'Api/approval/approvalList')
  await decide(page, '同意', '请复核数量')
  await expect(cards).toHaveCount(waiting - 1)
  showList()
  // The approval was opened by its title, so its record is found by the total of 600 that was
  // typed in above.
  const approval = sample(
    world,
    approvals,
    ({ answers, status }) => status === APPROVAL_STATE.ongoing && answers.some(({ value }) => value === '600'),
  )
  expect(currentNode(approval)!.users.map(({ userId }) => world.nameOf(userId))).toEqual(['韩墨'])
})

const SALES = 102
const SECOND = 105
test.describe('two approvers who share a step decide at once:', () => {
  // Turns an ongoing approval into one whose current step has two approvers. With `AND` both
  // decide, with `OR` the first decision is enough. The following step loses its approvers, so
  // that they have to be chosen on the page. The world is changed before the phones open the
  // approval and load it.
  const openShared = async (signedIn: (account: string) => Promise<Page>, world: World, approvalWay: 'AND' | 'OR') => {
    const approval = world
      .table(approvals)
      .all()
      .findLast(({ approvalName, status }) => approvalName === '样品申请' && status === APPROVAL_STATE.ongoing)!
    const [launcher, shared, next, ...others] = approval.nodes
    const [user] = shared.users
    // The second approver is a copy of the first with another user, and needs an id of its own for
    // the two entries to stay apart.
    const users = [user, { ...user, id: world.nextId(), userId: SECOND }]
    approval.nodes = [
      launcher,
      { ...shared, users, step: { ...shared.step, approvalWay } },
      { ...next, users: [] },
      ...others,
    ]
    // The flow depends on this total, as the first test shows with 150 and 50, so it is set along
    // with the steps.
    approval.answers.find(({ field }) => field.label === '样品总数')!.value = '600'
    const pages = [await signedIn('chengyue'), await signedIn(world.user(SECOND)!.account)]
    for (const page of pages) await open(page, '待我审批', approval.title)
    return { approval, pages }
  }
  // Both confirmations are filled in beforehand and just the last taps run together, which brings
  // the two decisions as close as possible. The window must close on both phones, also for the one
  // that comes second.
  const decideAtOnce = async (pages: Page[]) => {
    for (const page of pages) {
      await window(page, 'approval_detail_win').getByRole('button', { name: '同意' }).click()
      await page.getByRole('textbox', { name: '确认同意' }).fill('同意')
    }
    await Promise.all(pages.map((page) => page.getByRole('button', { name: '确认同意' }).click()))
    for (const page of pages) await expect(window(page, 'approval_detail_win')).toHaveCount(0)
  }

  test('both choose approvers of the next one', async ({ signedIn, server: { world } }) => {
    const { approval, pages } = await openShared(signedIn, world, 'AND')
    // Reads the emptied step when it is called, after the decisions. Either of them may arrive
    // first, so the names are sorted on both sides.
    const next = () => approval.nodes[2].users.map(({ userId }) => world.nameOf(userId)).sort()
    for (const [i, name] of ['苏柠', '韩墨'].entries())
      await choose(window(pages[i], 'approval_detail_win').getByRole('button', { name: '添加' }), name)
    await decideAtOnce(pages)
    expect(next()).toEqual(['苏柠', '韩墨'].sort())
  })

  test('the first decision counts, with its opinion', async ({ signedIn, server: { world } }) => {
    const { approval, pages } = await openShared(signedIn, world, 'OR')
    for (const page of pages)
      await choose(window(page, 'approval_detail_win').getByRole('button', { name: '添加' }), '苏柠')
    await decideAtOnce(pages)
    const [, { id, users }] = approval.nodes
    // Which of the two comes first is left to chance, so the states are compared in sorted order.
    // The expected list is not sorted here and relies on `ahead` sorting before `agreed`.
    expect(users.map(({ status }) => status).sort()).toEqual([DECISION.ahead, DECISION.agreed])
    const opinions = () =>
      world
        .table(comments)
        .all()
        .filter(({ businessIdStr }) => same(businessIdStr, id))
    // Both approvers typed an opinion, but one comment may belong to the step. The check is
    // repeated until that holds or the time is up.
    await expect.poll(opinions).toHaveLength(1)
  })
})

test('the older form launches an approval from its template', async ({ app: page }) => {
  // The older form takes the template's data as its parameter, so the test fetches it first.
  // `page.request` shares the cookies of the page.
  const { data } = await (await page.request.post('/Api/approval/addApproval', { form: { id: 10023 } })).json()
  await openWin(page, 'approval_add_frm_bak', { data })
  const older = window(page, 'approval_add_frm_bak')
  await choose(field(older, '请选择需求').getByRole('button').first())
  await choose(field(older, '优先级').getByRole('button').first(), '紧急')
  await older.getByRole('button', { name: '提交' }).click()
  await expect(page.getByText('提交成功')).toBeVisible()
})

test('only the signature that was drawn last belongs to a decision, also if it is sent twice', async ({
  signedIn,
  server: { world },
}) => {
  const page = await signedIn('admin')
  const approval = sample(world, approvals, (each) => currentNode(each)?.step.needsSignature)
  // Takes the last user of the last step that has any, which is the signer as long as no approver
  // follows the signing step.
  const signature = () => approval.nodes.flatMap(({ users }) => users).at(-1)!.electronicSignatureUrl
  await openWin(page, 'approval_detail_win', { id: String(approval.id), pageTitle: '' })
  await page.getByRole('button', { name: '同意' }).click()
  const pad = page.getByLabel('手写区域')
  const confirm = page.getByRole('button', { name: '确定' })
  // Tries an empty pad first and expects to be asked for a signature, also on the second round,
  // when the earlier drawing must be gone. It leaves the new drawing unconfirmed for the caller.
  const sign = async () => {
    await page.getByRole('button', { name: '确认同意' }).click()
    await confirm.click()
    await expect(page.getByText('请手写签名')).toBeVisible()
    const { x, y } = (await pad.boundingBox())!
    await page.mouse.move(x + 40, y + 60)
    await page.mouse.down()
    await page.mouse.move(x + 180, y + 120, { steps: 8 })
    await page.mouse.up()
  }
  const upload = await holdReply(page.context(), 'Api/resourceInfo/upload')
  await sign()
  await confirm.click()
  // The user may leave only after the first upload has been requested; otherwise no reply would be
  // on its way for the second signature to compete with.
  await upload.asked
  await page.goBack()
  await expect(pad).toHaveCount(0)

  await sign()
  // The reply for the abandoned signature arrives when the second one has been drawn but not
  // confirmed. It must not be used in its place.
  upload.arrive()
  const second = page.waitForResponse(/resourceInfo\/upload/)
  await loseRequest(page.context(), 'Api/approval/flowAgree')
  await confirm.click()
  const { data } = await (await second).json()
  await expect(page.getByRole('status')).toHaveText(NO_REPLY)
  // The decision is sent again without another drawing, and must still carry the second signature.
  await page.getByRole('button', { name: '确认同意' }).click()
  await expect(window(page, 'approval_detail_win')).toHaveCount(0)
  expect(data).toContain(signature())
})

test('a user filters their own approvals by state and revokes one', async ({ app: page }) => {
  await page.getByRole('button', { name: '审批', exact: true }).click()
  await page.getByRole('button', { name: '抄送我的' }).click()
  const list = window(page, 'approval_list_win')
  await expect(list.getByRole('heading', { name: '抄送我的' })).toBeVisible()
  const cards = list.locator('.approval')
  const read = cards.filter({ hasNot: page.getByLabel('未读') })
  await expect(read.first()).toBeVisible()
  await filterBy(list, '查看状态', '未读')
  await expect(read).toHaveCount(0)
  // An empty list would also contain no read cards, so at least one unread card has to remain.
  await expect(cards.first()).toBeVisible()
  await list.getByRole('button', { name: '全部标记为已读' }).click()
  await expect(list.getByLabel('未读')).toHaveCount(0)
  await page.goBack()

  await page.getByRole('button', { name: '我发起的' }).click()
  // A card in another state must be there beforehand, or the check after filtering would prove
  // nothing.
  await expect(cards.filter({ hasNotText: '审批中' }).first()).toBeVisible()
  await filterBy(list, '审批状态', '审批中')
  await expect(cards.filter({ hasNotText: '审批中' })).toHaveCount(0)
  const before = await cards.count()
  await cards.first().click()
  await page.getByRole('button', { name: '催办' }).click()
  await expect(page.getByRole('status')).toHaveText('您已发送催办')
  await page.getByRole('button', { name: '撤销审批' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
  // The filter still applies after the detail has closed, so the revoked approval drops out and
  // one card fewer is left.
  await expect(cards).toHaveCount(before - 1)
  await page.goBack()

  const complaint = await open(page, '待我审批', '提交的客诉处理单')
  // Someone else launched this approval. The approver can send a reminder but is not offered to
  // revoke it. Seeing 催办 first makes sure that the buttons are there before one is found missing.
  await expect(complaint.getByRole('button', { name: '催办' })).toBeVisible()
  await expect(complaint.getByRole('button', { name: '撤销审批' })).toHaveCount(0)
  await field(complaint, '产品').getByRole('button').click()
  await expect(page.locator('[data-window^=product_detail_win]')).toBeVisible()
})

test('an approval that a project requires is linked to it, unless another one has been linked', async ({
  app: page,
  context,
  server: { world },
}) => {
  const node = waitingLaunch(world, SALES)
  const data = { id: 10023, approvalName: '需求立项评审' }
  // Hides the `open` helper of this file within the test. `businessId` tells the form which node
  // of the project is waiting for the approval.
  const open = () => openWin(page, 'approval_add_win', { data, businessId: node.nodeId })
  await open()
  await choose(field(form(page), '需求').getByRole('button').first())
  await choose(field(form(page), '优先级').getByRole('button').first(), '紧急')
  const submit = form(page).getByRole('button', { name: '提交' })
  // The phone does not learn whether the approval was saved. A second tap must therefore ask the
  // user before it submits again.
  await loseReply(context, 'Api/approval/saveApproval')
  await submit.click()
  await expect(page.getByRole('status')).toHaveText(NO_REPLY)
  await submit.click()
  // The link needs the id of the new approval.
  await expect(page.getByRole('alertdialog').getByRole('button')).toHaveText(['取消', '再次提交'])
  await loseRequest(context, 'Api/workflow/link/node/linkNodeWithApprovalInfo')
  await answerRepeat(page, '再次提交')
  await expect(form(page).getByText('审批已发起，但可能没有关联到项目')).toBeVisible()

  // The app does not launch it again after the form was left.
  await page.reload()
  await open()
  // The draft survives the reload, and with it the knowledge that the approval exists: the
  // restored form offers to link it to the project.
  await page.getByRole('alertdialog').getByRole('button', { name: '恢复' }).click()
  await expect(field(form(page), '优先级')).toContainText('紧急')

  // Finishing the node on the server makes the link impossible. The approval stays launched, so
  // the app reports the refusal and closes the form.
  node.nodeState = 'FINISH'
  await form(page).getByRole('button', { name: '关联项目' }).click()
  const refusal = page.getByRole('alertdialog', { name: '审批已发起，关联项目被拒绝' })
  await expect(refusal).toContainText('审批已经发起')
  await refusal.getByRole('button').click()
  await expect(form(page)).toHaveCount(0)
})

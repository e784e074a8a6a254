/*
 * Opens records in their detail windows and checks editing, the menu, sharing, deletion, access
 * and discussions. Several tests decide when a request or its reply gets through: the hold is set
 * up before the step that triggers the request, and calling the returned function releases it, so
 * that loading and user input overlap in a fixed order. Bodies recorded by posted() show what the
 * page sent, while the server's tables and direct requests supply or change records behind the
 * page's back.
 */
import type { Page } from '@playwright/test'
import { customers } from '../server/data/customer'
import { demands } from '../server/data/demand'
import { followUps } from '../server/data/followUp'
import { products } from '../server/data/product'
import { wikis } from '../server/data/wiki'
import type { Stored } from '../server/store/table'
import type { TableDefinition } from '../server/store/world'
import { same } from '../src/shared/codes'
import { expect, openWin, posted, rows, sample, signIn, test, window } from './app.ts'
import { answerRepeat, hold, holdReload, holdReply, loseRequest, NO_REPLY } from './connection.ts'

const DEMAND = '1002'
const BUG = '1005'
const WIKI = '1006'
const PRODUCT = '1007'

/**
 * Returns once the creator label is visible, which appears when the record has loaded. Tests that
 * need a record that is still loading or refused therefore call openWin themselves.
 */
async function openRecord(page: Page, pageBusinessCode: string, id: number) {
  await openWin(page, 'common_detail_win', { pageBusinessCode, row_from_list: { id } })
  const record = window(page, 'common_detail_win')
  await expect(record.getByText('创建人')).toBeVisible()
  return record
}

test('a save sends only changes; a refused field keeps its input and shows the reason', async ({
  app: page,
  context,
}) => {
  const record = await openRecord(page, BUG, 5)
  // The activity tab is visited before the first edit, so the entry expected at the end has to
  // turn up in a tab that was already opened.
  await record.getByRole('tab', { name: '动态' }).click()
  await record.getByRole('tab', { name: '基础信息' }).click()
  await record.getByLabel('编辑').click()
  await record.getByRole('textbox', { name: '标题' }).fill('上电过冲 <b>复测</b>')
  await record.getByRole('textbox', { name: '解决方案' }).fill('加大软启动电容')
  await page.goBack()
  await page.getByRole('button', { name: '取消' }).click()

  // Refuses only bodies with a solution and passes the others on to the server. As each changed
  // field travels in its own request, the title is stored while the solution is turned down.
  await context.route('**/Api/bugList/edit', (route) =>
    route.request().postDataJSON().solution
      ? route.fulfill({ json: { code: 500, msg: '方案正在审核' } })
      : route.fallback(),
  )
  const edits = posted(page, 'edit')
  await record.getByRole('button', { name: '确定' }).click()
  await expect(record.getByRole('alert')).toContainText('方案正在审核')
  await expect(record.getByRole('textbox', { name: '解决方案' })).toHaveValue('加大软启动电容')
  expect(edits).toEqual([
    { id: 5, bugTitle: '上电过冲 <b>复测</b>' },
    { id: 5, solution: '加大软启动电容' },
  ])

  await context.unroute('**/Api/bugList/edit')
  // The real route is back before the second save. The reload that follows it is held, so the
  // title typed next meets an older reply when arrive() is called.
  const arrive = await holdReload(context, 'Api/bugList/edit', 'findBugList')
  await record.getByRole('button', { name: '确定' }).click()
  await expect(record.getByRole('heading')).toHaveText('上电过冲 <b>复测</b>')
  // The record can be edited again before it has loaded.
  await record.getByLabel('编辑').click()
  await record.getByRole('textbox', { name: '标题' }).fill('上电过冲，已复测')
  arrive()
  await record.getByRole('button', { name: '确定' }).click()
  await expect(record.getByRole('heading')).toHaveText('上电过冲，已复测')
  // The array keeps growing, and the first two requests were checked above. The accepted title is
  // not sent again with the solution, and the last save carries just the newer title.
  expect(edits.slice(2)).toEqual([
    { id: 5, solution: '加大软启动电容' },
    { id: 5, bugTitle: '上电过冲，已复测' },
  ])

  await record.getByRole('tab', { name: '动态' }).click()
  // The tags match as plain text, which would fail if the page rendered them as markup.
  await expect(record.getByText('由“上电过冲 <b>复测</b>”变为')).toBeVisible()
})

test('the menu of a demand assigns a new owner and deletes the demand', async ({ app: page, context }) => {
  await openWin(page, 'need_list_win')
  const title = rows(window(page, 'need_list_win')).locator('.title').first()
  const name = (await title.textContent())!
  const arrive = await hold(context, 'findDemand')
  await title.click()
  const record = window(page, 'common_detail_win')
  const edits = posted(page, 'edit')
  // Choosing the same owner again changes nothing.
  for (let times = 0; times < 2; times++) {
    await record.getByLabel('更多').click()
    await record.getByRole('menuitem', { name: '转移负责人' }).click()
    // In the first round the choice of an owner waits for the record, so the load has to be
    // released here or the round would get stuck.
    if (!times) {
      await expect(record.getByRole('progressbar')).toBeVisible()
      arrive()
    }
    await window(page, 'com_select_win').getByText('季舟', { exact: true }).click()
    await page.getByRole('button', { name: '提交' }).click()
    await expect(record.getByText('季舟', { exact: true })).toBeVisible()
  }
  // Two rounds but one request: in the second, 108 is the owner already.
  expect(edits).toEqual([{ id: expect.any(Number), chargeUser: 108 }])

  await record.getByLabel('更多').click()
  // Without exact, this name would also match 取消关注, which contains it.
  await record.getByRole('menuitem', { name: '关注', exact: true }).click()
  await record.getByLabel('更多').click()
  await record.getByRole('menuitem', { name: '取消关注' }).click()
  await record.getByLabel('更多').click()
  await expect(record.getByRole('menuitem', { name: '关注', exact: true })).toBeVisible()
  await record.getByRole('menuitem', { name: '删除' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(record).toHaveCount(0)
  // The locator is evaluated anew, so it now finds the row that has moved up into first place.
  await expect(title).toBeVisible()
  await expect(title).not.toHaveText(name)
})

test('a demand that was handed over is closed to its previous owner', async ({ server, page }) => {
  await signIn(page, 'sales')
  const demand = server.world
    .table(demands)
    .all()
    .find(({ chargeUser }) => same(chargeUser, 102))!
  // Set before the record is opened: with 101 as creator, user 102 is tied to this demand as its
  // owner and not as its creator, so handing it over takes the access away.
  demand.createUser = 101
  const record = await openRecord(page, DEMAND, demand.id)
  await record.getByLabel('更多').click()
  await record.getByRole('menuitem', { name: '转移负责人' }).click()
  await window(page, 'com_select_win').getByText('季舟', { exact: true }).click()
  await page.getByRole('button', { name: '提交' }).click()
  await expect(page.getByRole('status')).toHaveText('修改成功')
  await expect(record.getByText('您没有查看此条数据的权限')).toBeVisible()
  // Checked again after the reload was refused, because the refusal must not replace the message
  // about the successful change.
  await expect(page.getByRole('status')).toHaveText('修改成功')
})

test('a related record opens over unsaved input, not in its place', async ({ app: page }) => {
  const name = 'common_detail_winNew'
  // The prefix matches each window whose name starts like this, including one opened on top.
  // Locators without first() or last() are used while a single one is open, since Playwright
  // rejects an action that matches several elements.
  const windows = page.locator(`[data-window^=${name}]`)
  await openWin(page, 'common_detail_win', { pageBusinessCode: WIKI, row_from_list: { id: 1 } }, name)
  await windows.getByLabel('编辑').click()
  const title = windows.first().getByRole('textbox', { name: '标题' })
  await title.fill('上电时序')
  await windows.getByRole('tab', { name: '关联' }).click()
  await windows.locator('.card').filter({ hasText: '需求' }).first().click()
  await expect(windows).toHaveCount(2)
  await windows.last().getByLabel('返回').click()
  await windows.getByRole('tab', { name: '基础信息' }).click()
  await expect(title).toHaveValue('上电时序')
  // Only a record with unsaved input opens in edit mode.
  const other = await openRecord(page, BUG, 2)
  await expect(other.getByLabel('编辑')).toBeVisible()
  // It can be open twice, and both windows show a change.
  await openWin(page, 'common_detail_win', { pageBusinessCode: BUG, row_from_list: { id: 2 } }, name)
  await windows.last().getByLabel('编辑').click()
  await windows.last().getByRole('textbox', { name: '标题' }).fill('掉电时序')
  await windows.last().getByRole('button', { name: '确定' }).click()
  await expect(page.getByRole('status')).toHaveText('修改成功')
  // Attached is enough here, because this window lies beneath the one that has saved.
  await expect(other.locator('.form-field').getByText('掉电时序')).toBeAttached()
})

test('the menu stays open while the record loads, and then shows its state', async ({ app: page, context }) => {
  const arrive = await hold(context, 'findBugList')
  // The list row claims that the record is followed, and the menu shows that until the reply says
  // otherwise: first 取消关注, then 关注.
  await openWin(page, 'common_detail_win', { pageBusinessCode: BUG, row_from_list: { id: 8, isFollow: '1' } })
  const record = window(page, 'common_detail_win')
  await record.getByLabel('更多').click()
  await expect(record.getByRole('menuitem', { name: '取消关注' })).toBeVisible()
  arrive()
  await expect(record.getByText('创建人')).toBeVisible()
  await expect(record.getByRole('menuitem', { name: '关注', exact: true })).toBeVisible()
})

test('a record that is deleted before it has loaded closes after its deletion', async ({ app: page, context }) => {
  const [load, deletion] = [await hold(context, 'findBugList'), await holdReply(context, 'Api/bugList/delete')]
  await openWin(page, 'common_detail_win', { pageBusinessCode: BUG, row_from_list: { id: 7 } })
  const record = window(page, 'common_detail_win')
  await record.getByLabel('更多').click()
  await record.getByRole('menuitem', { name: '删除' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  // The query is released only after the deletion was asked for, so it finds the record gone,
  // while the reply to the deletion is still outstanding. The window has to show the missing
  // record first and close when that reply arrives.
  await deletion.asked
  load()
  await expect(record.getByText('数据不存在或已被删除')).toBeVisible()
  deletion.arrive()
  await expect(page.getByRole('status')).toHaveText('删除成功')
  await expect(record).toHaveCount(0)
})

test('a record that is shared while it loads is shared with its title', async ({ app: page, context, server }) => {
  const shared = () => page.evaluate(() => (globalThis as { shared?: ShareData }).shared?.title)
  // Replaces the browser's share function with one that keeps its argument on globalThis, where
  // shared() reads the title back.
  await page.evaluate(() =>
    Object.assign(navigator, { share: async (shared: ShareData) => Object.assign(globalThis, { shared }) }),
  )
  const first = <R extends Stored>(table: TableDefinition<R>) => sample(server.world, table, () => true)
  const [product, entry, followUp] = [first(products), first(wikis), first(followUps)]
  for (const [name, id, operation, title] of [
    ['product_detail_win', product.id, 'findProduct', product.productModel],
    ['wiki_detail_win', entry.id, 'findWikiForApp', entry.wikiTitle],
    ['record_detail_win', followUp.id, 'findBizRoutineFollowUpRecord', followUp.followContent],
  ] as const) {
    const arrive = await hold(context, operation)
    await openWin(page, name, { id })
    await page.getByRole('button', { name: '分享' }).click()
    await expect(page.getByRole('progressbar')).toBeVisible()
    arrive()
    await page.getByRole('button', { name: '微信' }).click()
    // The value of the round before stays until the next share, so the check polls until the new
    // title has replaced it.
    await expect.poll(shared).toBe(title)
  }
})

test('a record stays followed when a reply from before arrives', async ({ app: page, context }) => {
  const late = await holdReply(context, 'findBugList')
  await openWin(page, 'common_detail_win', { pageBusinessCode: BUG, row_from_list: { id: 8 } })
  const record = window(page, 'common_detail_win')
  // Following must come after this point: the held reply then still describes the record as not
  // followed, and it must not undo the newer state.
  await late.asked
  await record.getByLabel('更多').click()
  await record.getByRole('menuitem', { name: '关注', exact: true }).click()
  await expect(page.getByRole('status')).toHaveText('关注成功')
  late.arrive()
  await expect(record.getByText('创建人')).toBeVisible()
  await record.getByLabel('更多').click()
  await expect(record.getByRole('menuitem', { name: '取消关注' })).toBeVisible()
})

for (const { name, apiName, list } of [
  { name: 'customer_detail_win', apiName: 'customer', list: 'customer_list_win' },
  { name: 'bug_detail_win', apiName: 'bugList', list: 'bug_list_win' },
] as const) {
  test(`${name} says when its record was deleted meanwhile, and leads back to the list without it`, async ({
    app: page,
  }) => {
    await openWin(page, list)
    const title = rows(window(page, list)).locator('.title').first()
    const deleted = (await title.textContent())!
    // Asks for a single row, which has to be the one shown first in the list, since its title is
    // compared at the end. Deleting by request keeps the open list unaware of it.
    const found = await page.request.post(`/Api/${apiName}/queryList`, { data: { page: 1, rows: 1, pageListType: 1 } })
    const { id } = (await found.json()).data.list[0]
    await page.request.post(`/Api/${apiName}/delete`, { form: { ids: id } })
    await openWin(page, name, { id })
    const record = window(page, name)
    await expect(record.getByText('数据不存在或已被删除')).toBeVisible()
    await expect(record.getByRole('tab')).toHaveCount(0)
    await expect(page.getByRole('status')).toHaveCount(0)
    await record.getByText('返回', { exact: true }).click()
    await expect(record).toHaveCount(0)
    await expect(title).not.toHaveText(deleted)
  })
}

test('a customer that was deleted during an edit keeps the input, and is gone below it', async ({
  app: page,
  server,
}) => {
  const { id } = sample(server.world, customers, () => true)
  await openWin(page, 'customer_detail_win', { id })
  const customer = window(page, 'customer_detail_win')
  await customer.getByRole('tab', { name: '公司信息' }).click()
  await customer.getByRole('button', { name: '编辑' }).click()
  const survey = customer.getByRole('textbox', { name: '背景调查' })
  await survey.fill('明年用量翻倍')
  await page.request.post('/Api/customer/delete', { form: { ids: id } })
  await customer.getByRole('button', { name: '提交' }).click()
  await expect(page.getByRole('status')).toHaveText('数据不存在或已被删除')
  await expect(survey).toHaveValue('明年用量翻倍')
  await page.goBack()
  // The failed submit has left the input unsaved, hence the question on leaving; confirming it
  // drops the input and reveals the state of the customer.
  await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
  await expect(customer.getByText('数据不存在或已被删除')).toBeVisible()
})

test('users without the right to edit see no pencil, users without the right to read see no record', async ({
  page,
}) => {
  await signIn(page, 'sales')
  const record = await openRecord(page, PRODUCT, 6)
  await expect(record.getByLabel('编辑')).toHaveCount(0)
  await record.getByLabel('更多').click()
  // An array compares the number of items too, so this also proves that neither deletion nor a
  // change of owner is offered.
  await expect(record.getByRole('menuitem')).toHaveText(['关注'])

  await openWin(page, 'common_detail_win', { pageBusinessCode: BUG, row_from_list: { id: 6 } }, 'other')
  await expect(window(page, 'other').getByText('您无查看权限，请联系贵司的管理员')).toBeVisible()
})

test('an unsent comment and its file stay with their record', async ({ app: page, context }) => {
  let record = await openRecord(page, BUG, 7)
  await record.getByRole('tab', { name: '讨论' }).click()
  const chooser = page.waitForEvent('filechooser')
  await record.getByLabel('上传附件').click()
  await (await chooser).setFiles({ name: '温升(二).csv', mimeType: 'text/csv', buffer: Buffer.from('1,2') })
  await expect(record.getByLabel('删除温升(二).csv')).toBeVisible()
  await record.getByLabel('讨论内容').fill('数据在这里 <img src=x onerror=alert(1)>')

  await loseRequest(context, 'Api/comment/save')
  await record.getByRole('button', { name: '发送' }).click()
  await expect(page.getByRole('status')).toHaveText(NO_REPLY)
  await page.goBack()
  await expect(record).toHaveCount(0)

  // Another record of the same kind shows an empty field, so the unsent input belongs to record 7
  // and not to the window.
  record = await openRecord(page, BUG, 8)
  await record.getByRole('tab', { name: '讨论' }).click()
  await expect(record.getByLabel('讨论内容')).toHaveValue('')
  await page.goBack()
  record = await openRecord(page, BUG, 7)
  await record.getByRole('tab', { name: '讨论' }).click()
  await expect(record.getByLabel('删除温升(二).csv')).toBeVisible()
  await record.getByRole('button', { name: '发送' }).click()
  // The first attempt ended without a reply, so sending again raises a question, which is answered
  // with the choice to submit once more.
  await answerRepeat(page, '再次提交')
  const comment = record.getByRole('listitem').filter({ hasText: '数据在这里 <img src=x onerror=alert(1)>' })
  await expect(comment).toBeInViewport()
  await expect(comment).toContainText('我自己')
  // The file has 3 bytes, and 3 / 1024 rounds to 0.0.
  await expect(record.getByText('0.0Kb')).toBeVisible()
  await expect(record.getByLabel('讨论内容')).toHaveValue('')

  // Another tap on the tab shows what has been written elsewhere since.
  await page.request.post('/Api/comment/save', { data: { businessCode: BUG, businessId: 7, commentContent: '已复测' } })
  await record.getByRole('tab', { name: '讨论' }).click()
  await expect(record.getByText('已复测')).toBeVisible()
})

test('a discussion stays where the user reads while it loads again', async ({ app: page }) => {
  const write = (commentContent: string) =>
    page.request.post('/Api/comment/save', { data: { businessCode: BUG, businessId: 7, commentContent } })
  // Awaited one by one so that the twelfth is the newest; the tab is expected to open at that end.
  for (let i = 1; i <= 12; i++) await write(`第${i}次复测`)
  const record = await openRecord(page, BUG, 7)
  const tab = record.getByRole('tab', { name: '讨论' })
  await tab.click()
  await expect(record.getByText('第12次复测')).toBeInViewport()
  const first = record.getByText('已经复现，只在冷机上电时出现。')
  await first.scrollIntoViewIfNeeded()
  await write('已结案')
  await tab.click()
  // The new comment may lie outside the viewport. Its presence proves that the reload is over, and
  // only then does the position of the first one mean anything.
  await expect(record.getByText('已结案')).toBeAttached()
  await expect(first).toBeInViewport()
})

test(`typing "@" inserts a colleague's name and notifies them`, async ({ app: page }) => {
  const messages = posted(page, 'sendMessage')
  await openWin(page, 'chat_comment_win', { param: { businessCode: DEMAND, businessId: 9, chatId: 9 } })
  const text = page.getByLabel('讨论内容')
  await text.fill('交期确认了吗？')
  // The caret goes to the start, which shows that the name is inserted there and not appended. The
  // sign is typed as a key press because fill() sets the value without any.
  await text.press('Home')
  await text.pressSequentially('@')
  await page.getByText('陆知遥', { exact: true }).click()
  await expect(text).toHaveValue('@陆知遥 交期确认了吗？')
  await expect(text).toBeFocused()
  await page.getByRole('button', { name: '发送' }).click()
  await expect(window(page, 'chat_comment_win')).toHaveCount(0)
  expect(messages).toEqual([
    { businessCode: DEMAND, businessIdStr: 9, commentContent: '@陆知遥 交期确认了吗？', ids: [102] },
  ])
})

/*
 * Opens records from outside the app, by notices, addresses and events of other apps, and checks
 * which windows exist afterwards. A link passes through the sign-in, the check of its user and the
 * rights to its module before a window opens, and the tests hold replies back to stop it halfway.
 * What the user does meanwhile decides whether the link still counts. The number of elements with
 * a data-window attribute serves as the measure: one means that only the home window is left.
 */
import type { Page } from '@playwright/test'
import { messages } from '../server/store/messages'
import { expect, logIn, openWin, signIn, test, wait, window } from './app.ts'
import { hold } from './connection.ts'

/**
 * Matches the beginning of the name, so windows with an addition to it count as well.
 */
const detail = (page: Page, name: string) => page.locator(`[data-window^="${name}"]`)

/** Follows a link as another app would. */
const follow = (page: Page, appParam: object) =>
  page.evaluate((appParam) => globalThis.window.host.sendEvent('appintent', { appParam }), appParam)
const DEMAND = { userId: 101, type: 2, businessCode: '1002', businessIdStr: 1 }

test('a notice reaches only its user and opens its record over the current page; none arrives after the sign-out', async ({
  app: admin,
  browser,
  server: { world },
}) => {
  const sales = await (await browser.newContext()).newPage()
  // The notice must not be sent before this reply has begun, since the page would not be listening
  // yet. The wait itself starts before the sign-in that causes the request.
  const listening = sales.waitForResponse('**/notices')
  await signIn(sales, 'sales')
  await listening
  // Sent with the cookies of the admin's page, thus in the admin's name, to user 102, who is the
  // sales user.
  const mention = (commentContent: string) =>
    admin.request.post('/Api/comment/sendMessage', {
      data: { businessCode: '1003', businessIdStr: '1', commentContent, ids: [102] },
    })

  const projects = sales.getByRole('button', { name: '项目', exact: true })
  await projects.click()
  await mention('第一条')
  // The id is split off so that the copy added below gets one of its own and counts as a separate,
  // newer message.
  const [{ id, ...mentioned }] = world.table(messages).all().slice(-1)
  // Another message has arrived since.
  const { id: newest } = world.table(messages).add({ ...mentioned, card: {} })
  await sales.getByText('第一条').click()
  await expect(detail(sales, 'customer_detail_win')).toBeVisible()
  const areRead = () => [id, newest].map((message) => world.table(messages).find(message)!.isRead)
  await expect.poll(areRead, 'only the notice that was followed counts as read').toEqual(['1', '0'])
  await sales.goBack()
  await expect(detail(sales, 'customer_detail_win')).toHaveCount(0)
  // The record lay over the page, so going back finds the same tab still chosen.
  await expect(projects).toHaveClass('on')
  await expect(admin.getByText('第一条')).toHaveCount(0)

  await sales.evaluate(() => globalThis.window.host.sendEvent('logOutEvent'))
  await expect(window(sales, 'login')).toBeVisible()
  await mention('第二条')
  // Absence proves something only after a notice would have had time to arrive.
  await wait(sales, 300)
  await expect(sales.getByText('第二条')).toHaveCount(0)
})

test('a form from the quick-access sheet stays open below the windows of a link, also after a save there', async ({
  app: page,
}) => {
  await page.getByRole('button', { name: '快捷入口' }).click()
  await page.getByRole('button', { name: '新增客户' }).click()
  const half = window(page, 'common_add_win').getByRole('textbox', { name: '人员规模' })
  await half.fill('120')

  await follow(page, { userId: 101, type: 2, businessCode: '1003', businessIdStr: 1 })
  const customer = detail(page, 'customer_detail_win')
  await customer.getByRole('tab', { name: '联系人' }).click()
  await customer.getByRole('button', { name: '添加联系人' }).click()
  // The half-filled customer form below has the same window name, so the contact form is the last
  // match.
  const contact = detail(page, 'common_add_win').last()
  await contact.getByRole('textbox', { name: '姓名' }).fill('林知远')
  await contact.getByRole('textbox', { name: '手机' }).fill('13800001234')
  await contact.getByRole('button', { name: '提交' }).click()
  await expect(customer.getByText('林知远')).toBeVisible()
  await page.goBack()
  await expect(half).toHaveValue('120')
})

test('going back from a notice or another app leads to the to-do board, but first to unsaved input', async ({
  app: page,
}) => {
  const board = page.getByRole('button', { name: '工作台', exact: true })
  await page.getByRole('button', { name: '项目', exact: true }).click()
  // The home window ignores further changes of its tab for 300 ms.
  await wait(page, 300)
  await openWin(page, 'need_list_win')
  await follow(page, DEMAND)
  await detail(page, 'need_detail_win').getByRole('button', { name: '返回' }).click()
  // The list from which the link was followed is closed as well, not just the record.
  await expect(page.locator('[data-window]')).toHaveCount(1)
  await expect(board).toHaveClass('on')

  await openWin(page, 'need_step_add_win', { demandId: 1 })
  const step = window(page, 'need_step_add_win').getByRole('textbox', { name: '进度' })
  await step.fill('样品已寄出')
  await follow(page, DEMAND)
  await expect(detail(page, 'need_detail_win')).toBeVisible()
  // This time a form with input lies below, and going back stops there instead of clearing the way
  // to the board.
  await page.goBack()
  await expect(detail(page, 'need_detail_win')).toHaveCount(0)
  await expect(step).toHaveValue('样品已寄出')
})

test('the back button works the same while the page of a link is still loading', async ({ page, context }) => {
  // A handler that neither answers nor aborts leaves the request open, so the page never finishes
  // loading.
  await context.route('**/crm-*.js', () => {})
  await signIn(page)
  await openWin(page, 'home_mine')
  await follow(page, DEMAND)
  await detail(page, 'need_detail_win').getByRole('button', { name: '返回' }).click()
  await expect(page.locator('[data-window]')).toHaveCount(1)
})

test('a shared link opens its record after the sign-in, if the user may see it', async ({ page }) => {
  await page.goto('/?type=need&id=1')
  await logIn(page)
  await expect(detail(page, 'need_detail_win')).toBeVisible()

  await page.goto('/?type=customer&id=100000')
  await expect(page.getByText('您没有查看此条数据的权限')).toBeVisible()

  await page.goto('/?type=task&id=1')
  await expect(detail(page, 'task_detail_win')).toBeVisible()

  // The session has ended while the app was closed.
  await page.request.post('/session/end')
  await page.goto('/?type=customer&id=1')
  await logIn(page)
  await expect(detail(page, 'customer_detail_win')).toBeVisible()
})

test("a link from another app waits for the sign-in and the user's rights, unless the user has moved on", async ({
  page,
  context,
}) => {
  for (const [account, userId] of [
    ['admin', 101],
    ['sales', 102],
  ] as const) {
    // The rights are held back from before the sign-in, so the link is caught waiting for them.
    const arrive = await hold(context, 'accountMenu/queryAll')
    await page.goto(`/?userId=${userId}&type=2&businessCode=1003&businessIdStr=1`)
    await logIn(page, account)
    // Looks at every frame, because the message stays for 2 s only.
    await page.waitForFunction(() => document.body.textContent?.includes('正在获取您的权限'))
    const isPatient = account === 'admin'
    // Opening another window means that the user has moved on, and the waiting link must be
    // dropped.
    if (!isPatient) await openWin(page, 'home_mine')
    arrive()
    await follow(page, { ...DEMAND, userId })
    // The second link has opened, so the rights have arrived by now. Only then does the count of
    // the first one mean anything: 1 for the patient user, 0 for the other.
    await expect(detail(page, 'need_detail_win')).toBeVisible()
    await expect(detail(page, 'customer_detail_win')).toHaveCount(isPatient ? 1 : 0)
    // The next round needs the sign-in page again, for the other account.
    await page.evaluate(() => globalThis.window.host.sendEvent('logOutEvent'))
    await expect(window(page, 'login')).toBeVisible()
  }
})

test('links show progress, and open windows of their own unless the user has turned to something else', async ({
  app: page,
  context,
}) => {
  await openWin(page, 'common_add_new_win', { type: 'bugList', pageBusinessCode: '1005' })
  const title = window(page, 'common_add_new_win').getByRole('textbox', { name: '标题' })
  await title.waitFor()
  const progress = page.getByRole('progressbar')
  // Pairs what the user does during the wait with the number of windows expected: typing or
  // opening a window cancels both links, doing nothing lets both open.
  for (const [meanwhile, opened] of [
    [() => title.fill('断电后重启'), 0],
    [() => openWin(page, 'home_mine'), 0],
    [() => {}, 2],
  ] as const) {
    const arrive = await hold(context, 'queryOrderDetail')
    const order = { userId: 101, type: 2, businessCode: '1025', businessIdStr: 1, orderNumber: '' }
    await follow(page, order)
    // The same link twice has to give two windows, not one that is reused.
    await follow(page, order)
    await expect(progress).toBeVisible()
    await meanwhile()
    arrive()
    // The progress ends when the links are settled, so a count of 0 below is not merely too early.
    await expect(progress).toHaveCount(0)
    await expect(detail(page, 'order_detail_win')).toHaveCount(opened)
  }
})

test('a link works only for its user, and only with the right to the module', async ({ app: page }) => {
  await follow(page, { userId: 102, type: 2, businessCode: '1003', businessIdStr: 1 })
  // Every plain object inherits a property of this name, so a look-up by type must not take it for
  // a known kind.
  await follow(page, { userId: 101, type: 'constructor' })
  await follow(page, { userId: 101, type: 2, businessCode: '1022', businessIdStr: 1 })

  await page.evaluate(() => globalThis.window.host.preferences.set('menuAuthority', '["1002"]'))
  await follow(page, { userId: 101, type: 2, businessCode: '1003', businessIdStr: 1 })
  await expect(page.getByText('您无查看权限，请联系贵司的管理员')).toBeVisible()
  // Covers the three links above too: none of them has left a window.
  await expect(page.locator('[data-window]')).toHaveCount(1)
  // Numbers and strings are swapped compared with the other links, and both spellings must work.
  await follow(page, { userId: '101', type: '2', businessCode: 1002, businessIdStr: '1' })
  await expect(detail(page, 'need_detail_win')).toBeVisible()

  // Pages store a link for the root window, which opens each link in a new window.
  await page.evaluate(() => {
    const { preferences, execScript } = globalThis.window.host
    preferences.set('linkAtParam', '{"userId":101,"type":"2","businessCode":"1002","businessIdStr":"1"}')
    execScript('root', '', 'appintentBack', null)
  })
  // One window is from the link before, the other from the stored link to the same record.
  await expect(detail(page, 'need_detail_win')).toHaveCount(2)

  // The right to orders alone is enough for a link to an order.
  await page.evaluate(() => globalThis.window.host.preferences.set('menuAuthority', '["1025"]'))
  await follow(page, { userId: 101, type: 2, businessCode: '1025', businessIdStr: 1, orderNumber: '' })
  await expect(detail(page, 'order_detail_win')).toBeVisible()
})

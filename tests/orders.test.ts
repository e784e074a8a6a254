/*
 * Drives the trade windows in a browser: placing, discussing and shipping an order, adding and
 * sending prices, and the order of the lists. Steps within a test build on each other, so the
 * order placed first is the one that is later opened, discussed and shipped. Some tests use the
 * interface alone, while the one about sending quotations also changes the stored rows of the test
 * server and reads them back. Replies are held back where a result must not depend on their
 * timing, and listeners are set up before the action that triggers them.
 */
import type { Locator } from '@playwright/test'
import { quotations } from '../server/data/orders'
import { OFFER_STATE } from '../src/shared/dictionaries'
import { QUOTATIONS } from '../src/shared/modules'
import { choose, expect, filterBy, openWin, posted, test, window } from './app.ts'
import { hold, holdReply } from './connection.ts'

/** The control of a field with a picker. */
const picked = (form: Locator, label: string) => form.getByRole('button', { name: new RegExp(`^${label}`) }).first()

test("an order is placed once at the supplier's prices, and appears in the list", async ({ app: page, context }) => {
  await openWin(page, 'order_list_win')
  const list = window(page, 'order_list_win')
  await list.getByRole('tab', { name: '待接收' }).click()
  await list.getByRole('button', { name: '新增' }).click()
  const form = window(page, 'common_order_add_win')
  // Set up before the first submission, since the same array is read twice: it is empty after the
  // refused attempt and has one entry after the double click.
  const inserts = posted(page, 'ordermanagementInfo/insert')

  // The price list arrives after the product has been chosen, and still fills in its price.
  const arrive = await hold(context, 'selectPriceProductBySupplierName*')
  await choose(picked(form, '供应商'), '禾岫云')
  await choose(picked(form, '产品型号'), 'YLY62079')
  const price = form.getByRole('textbox', { name: '单价' })
  // Still empty although supplier and product are chosen, because the reply with the prices is
  // held until `arrive`.
  await expect(price).toHaveValue('')
  arrive()
  await expect(price).toHaveValue(/^\d+\.\d+$/)
  // Replaces the supplier's price by one with an easy total: 0.1 times the quantity 3 is 0.3,
  // which the list has to contain and the detail shows as 0.30.
  await price.fill('0.1')

  // The quantity is still missing, so the form has to stay open with its message and send nothing.
  await form.getByRole('button', { name: '提交' }).click()
  await expect(form.getByText('请填写数量')).toBeVisible()
  expect(inserts).toEqual([])
  await form.getByRole('textbox', { name: '数量' }).fill('3')
  await choose(picked(form, '客户名称'), '禾岫云')
  // The second click comes right after the first, possibly before the reply, and must not place a
  // second order.
  await form.getByRole('button', { name: '提交' }).dblclick()
  // The window closes once the order is accepted, so the requests are counted after that.
  await expect(form).toHaveCount(0)
  expect(inserts).toHaveLength(1)

  const first = list.locator('.trade').first()
  await expect(first).toContainText('0.3')
  await first.click()
  const order = window(page, 'order_detail_win')
  await expect(order.getByRole('cell', { name: '0.30' })).toBeVisible()
  await order.getByRole('button', { name: '更多' }).click()
  // Going back closes the open menu and leaves the order window in place, which the next step uses
  // again.
  await page.goBack()
  await expect(order.getByRole('menu')).toHaveCount(0)
  await order.getByRole('button', { name: '更多' }).click()
  await order.getByRole('menuitem', { name: '讨论' }).click()
  const discussion = window(page, 'order_comment_win')
  // Mixes a complete pair of tags with lone angle brackets. The pair has to become formatting, and
  // everything else has to stay readable as typed.
  await discussion.getByLabel('讨论内容').fill('请<b>加急</b>，测试点<VCC 电压<5V<script>')
  await discussion.getByRole('button', { name: '发送' }).click()
  // An exact match needs an element with just this text, so the word must have been put into an
  // element of its own.
  await expect(discussion.getByText('加急', { exact: true })).toBeVisible()
  await expect(discussion.getByText('请加急，测试点<VCC 电压<5V<script>')).toBeVisible()

  await page.goBack()
  await order.getByRole('button', { name: '更多' }).click()
  await order.getByRole('menuitem', { name: '资料' }).click()
  await expect(window(page, 'file_management_order_dtls_win').getByText('没有相关内容')).toBeVisible()

  // The order is complete after the shipment to its customer.
  await openWin(page, 'common_shipment_add_win')
  const shipment = window(page, 'common_shipment_add_win')
  await choose(picked(shipment, '客户名称'), '禾岫云')
  // The list entry shows the order's own label in `small`, which is used to pick the same order
  // here.
  await choose(picked(shipment, '订单'), await first.locator('small').innerText())
  await choose(picked(shipment, '产品型号'), 'YLY62079')
  // Ships the whole ordered quantity, 3 of 3, so the order reaches 100% in the list.
  await shipment.getByRole('textbox', { name: '数量' }).fill('3')
  await shipment.getByRole('button', { name: '提交' }).click()
  await expect(shipment).toHaveCount(0)
  // The locator is resolved anew, so this reads the current state of the order list opened at the
  // beginning.
  await expect(first).toContainText('100%')

  // Orders from other firms have a list of their own.
  await openWin(page, 'order_list_receive_win')
  const received = window(page, 'order_list_receive_win')
  await received.getByRole('tab', { name: '待接收' }).click()
  await expect(received.getByText('没有相关内容')).toBeVisible()
})

test('a new price is sent after confirmation, and appears in the quotation', async ({ app: page }) => {
  await openWin(page, 'order_price_list_win')
  const list = window(page, 'order_price_list_win')
  await list.getByRole('button', { name: '新增' }).click()
  await page.getByRole('menuitem', { name: '特案价' }).click()
  const special = window(page, 'common_price_add_win')
  await choose(picked(special, '客户名称'), '禾岫云')
  await choose(picked(special, '产品型号'), 'YLY62079')
  await special.getByRole('textbox', { name: '价格' }).fill('0.0456')
  await picked(special, '有效期').click()
  for (const end of ['开始时间', '结束时间']) {
    await page.getByRole('button', { name: end }).click()
    // The date first, then the time.
    await page.getByRole('button', { name: '确认' }).click()
    await page.getByRole('button', { name: '确认' }).click()
  }
  // The period has a window of its own, which is submitted before the price form can be.
  await window(page, 'filter_time_win').getByRole('button', { name: '提交' }).click()
  await special.getByRole('button', { name: '提交' }).click()
  await expect(special).toHaveCount(0)

  await list.getByRole('button', { name: '新增' }).click()
  await page.getByRole('menuitem', { name: '优惠价' }).click()
  const form = window(page, 'common_price_simp_add_win')
  await choose(picked(form, '客户名称'), '禾岫云')
  await choose(picked(form, '产品型号'), 'YLY62079')
  await form.getByRole('textbox', { name: '优惠价格' }).fill('0.0123')
  await form.getByRole('button', { name: '提交' }).click()
  await expect(form).toHaveCount(0)

  // Both texts must occur in the same entry. The locator is evaluated at each use, so it still
  // finds the quotation after the list is sent, reloaded or filtered.
  const quotation = list.locator('.quotation').filter({ hasText: '禾岫云' }).filter({ hasText: 'YLY62079' })
  // What is cancelled is not sent with the next quotation.
  await list
    .getByRole('button', { name: /^发送给/ })
    .last()
    .click()
  // Declines the question for the last quotation, so that the next dialog must show the price of
  // the quotation clicked then.
  await page.getByRole('button', { name: '取消' }).click()
  await quotation.getByRole('button', { name: /^发送/ }).click()
  await expect(page.getByRole('dialog', { name: '是否发出该报价' })).toContainText('0.0123')
  await page.getByRole('button', { name: '确认' }).click()
  await expect(quotation).toContainText('0.0123')
  await filterBy(list, '发送状态', '已发送')
  await expect(list.getByRole('button', { name: /^发送给/ })).toHaveCount(0)
  // Works without a name because a single button is left in the entry; with the button for sending
  // still there, the click would fail as ambiguous.
  await quotation.getByRole('button').click()
  await page.getByRole('tab', { name: '优惠价' }).click()
  await expect(window(page, 'order_price_detail_win').getByRole('cell', { name: '0.0123' })).toBeVisible()
})

test('quotations are sent one after the other, at the current prices', async ({ app: page, context, server }) => {
  // These are the stored rows themselves, so changes made here reach the server, and what the
  // server changes can be read back from them.
  const unsent = server.world.table(quotations).all().slice(0, 3)
  for (const quotation of unsent)
    Object.assign(quotation, { offerState: OFFER_STATE.unsent, updateTime: '2099-01-01 09:00:00' })
  await openWin(page, 'order_price_list_win')
  const buttons = page.getByRole('button', { name: /^发送给/ })
  const question = page.getByRole('dialog', { name: '是否发出该报价' })
  // The third button proves that all three prepared quotations are on the page before the first is
  // sent.
  await expect(buttons.nth(2)).toBeVisible()
  // Of three unsent quotations, two are left after the first round and one after the second, which
  // the last part uses.
  for (const left of [2, 1]) {
    await buttons.first().click()
    await expect(question).toBeVisible()
    // Waiting starts before the click, since the reply could otherwise arrive unnoticed. The next
    // round needs the reloaded list, without the quotation just sent.
    const reloaded = page.waitForResponse('**/queryListForSupplier')
    await question.getByRole('button', { name: '确认' }).click()
    await reloaded
    expect(unsent.filter(({ offerState }) => offerState === OFFER_STATE.unsent)).toHaveLength(left)
  }

  // The list also loads its second page.
  await page.waitForLoadState('networkidle')

  // A colleague adds prices before the question, and again while it is loading.
  const { discountPriceList } = unsent.find(({ offerState }) => offerState === OFFER_STATE.unsent)!
  const change = (price: string) => discountPriceList.push({ price, updateTime: '2099-01-01 09:00:00' })
  change('0.0321')
  // Placed after the first price and before the click, so that the held reply belongs to the
  // request made by that click.
  const { asked, arrive } = await holdReply(context, 'queryListForSupplier')
  await buttons.first().click()
  // The second price must be added once the request is under way, so that 0.0654 is newer than the
  // question's own request.
  await asked
  change('0.0654')
  // Tells the app about the added price while the earlier reply is still held, so two loads of the
  // list can overlap.
  await page.evaluate(
    (businessCode) => globalThis.window.host.sendEvent('commonAddSuccessEvent', { businessCode }),
    QUOTATIONS,
  )
  arrive()
  await expect(question).toContainText('0.0654')
  await question.getByRole('button', { name: '取消' }).click()

  // Changes the rows without telling the app, so the button on the page is out of date and its
  // click has to end in a message, not in a question.
  for (const quotation of unsent) quotation.offerState = OFFER_STATE.sent
  await buttons.first().click()
  await expect(page.getByRole('status')).toHaveText('报价已有变化，请查看后再试')
  await expect(question).toHaveCount(0)
})

test('received orders are listed by their receipt, shipments by state', async ({ app: page }) => {
  const received = page.waitForResponse('**/ordermanagementInfo/queryCustomerList')
  await openWin(page, 'order_list_win')
  const orders = (await (await received).json()).data.list
  const times: string[] = orders.map(({ receiveTime }: Record<string, string>) => receiveTime)
  // Sorting and reversing work in place, so they get a copy; otherwise the list would be compared
  // with itself. The times are compared as text, latest first.
  expect(times).toEqual([...times].sort().reverse())

  await openWin(page, 'order_supplier_list_win')
  const shipments = window(page, 'order_supplier_list_win')
  // The first load has to be over, so that the replies awaited below belong to the tabs that are
  // clicked.
  await expect(shipments.locator('.trade').first()).toBeVisible()
  for (const [tab, isSent, isReceived] of [
    ['已接收', true, true],
    ['未发送', false, false],
    ['待接收', true, false],
  ] as const) {
    const answered = page.waitForResponse('**/ordermanagementOutstock/querySupplierList')
    await shipments.getByRole('tab', { name: tab }).click()
    const { list } = (await (await answered).json()).data
    // Reduces the two times to whether they are set, with null, undefined and an empty string all
    // counting as not set.
    const states = list.map(({ sendTime, receiveTime }: Record<string, string>) => [!!sendTime, !!receiveTime])
    // Two shipments under 待接收, for example, must give [true, false] twice. The tab name is printed
    // if they do not.
    expect(states, tab).toEqual(Array(list.length).fill([isSent, isReceived]))
    // An empty list would satisfy the comparison above without proving anything.
    expect(list.length).toBeGreaterThan(0)
  }
})

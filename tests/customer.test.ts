/*
 * Follows users of two accounts through the customer windows: finding a customer, adding a
 * contact, editing, paging and following for sales, and reading for the engineer. The tests start
 * from openCustomer with different rows of the list and work on the window it returns. Several of
 * them hold back, drop or fake replies, to check what the app shows while data are late or lost.
 * Requests are intercepted before the action that triggers them.
 */
import type { Page } from '@playwright/test'
import { expect, openWin, test, window } from './app.ts'
import { hold, holdReload, loseRequest, NO_REPLY } from './connection.ts'

/** Finds a customer in the list by the name in one of its rows, and opens it. */
async function openCustomer(page: Page, row: number) {
  // Takes the name from the given row, counted from 0, and searches for it. The search must leave
  // a single customer, otherwise the wait for the label with one record fails.
  await openWin(page, 'customer_list_win')
  const list = window(page, 'customer_list_win')
  const name = (await list.getByRole('row').nth(row).getByRole('cell').first().textContent())!.trim()
  await list.getByRole('textbox').fill(name)
  await expect(list.getByLabel('已加载1条，共1条')).toBeAttached()
  await list.getByRole('cell', { name }).click()
  const customer = window(page, 'customer_detail_win')
  await expect(customer.getByRole('heading')).toHaveText(name)
  return { customer, name }
}

test.describe('a sales user', () => {
  test.use({ account: 'sales' })

  test('finds a customer, sees its contacts and adds one', async ({ app: page }) => {
    const { customer, name: company } = await openCustomer(page, 3)
    // The button belongs to the contacts tab, so it must be absent before that tab is chosen.
    await expect(customer.getByRole('button', { name: '添加联系人' })).toHaveCount(0)
    await customer.getByRole('tab', { name: '联系人' }).click()
    const contacts = customer.getByRole('listitem')
    await expect(contacts.first()).toContainText(/142\d{8}/)
    // The name contains markup. The button is later looked up by this exact text, which would fail
    // if the tags were rendered instead of shown.
    const name = '<b>新来的</b>'

    await customer.getByRole('button', { name: '添加联系人' }).click()
    const form = window(page, 'common_add_win')
    await form.getByRole('textbox', { name: '姓名' }).fill(name)
    await form.getByRole('textbox', { name: '手机' }).fill('14200001234')
    await form.getByRole('button', { name: '提交' }).click()
    await customer.getByRole('button', { name }).click()
    const contact = window(page, 'linkman_detail_win')
    await expect(contact.getByRole('button', { name: '14200001234' })).toBeVisible()
    await expect(contact.getByText(company)).toBeVisible()
  })

  test('edits the company without losing input', async ({ app: page, context }) => {
    const { customer } = await openCustomer(page, 5)
    await customer.getByRole('tab', { name: '公司信息' }).click()
    await customer.getByRole('button', { name: '编辑' }).click()
    // The line break and the tags must survive saving and display unchanged.
    const typed = '新厂房 <b>年底</b> 投产\n明年用量翻倍'
    const survey = customer.getByRole('textbox', { name: '背景调查' })
    await survey.fill(typed)

    // Tries two ways out of the form, another tab and the back button. Both must ask first, and
    // cancelling must leave the form open.
    await customer.getByRole('tab', { name: '联系人' }).click()
    await page.getByRole('alertdialog').getByRole('button', { name: '取消' }).click()
    await page.goBack()
    await page.getByRole('alertdialog').getByRole('button', { name: '取消' }).click()
    // Only the next request is dropped, so the second submit below reaches the server.
    await loseRequest(context, 'Api/customer/edit')
    await customer.getByRole('button', { name: '提交' }).click()
    await expect(page.getByRole('status')).toHaveText(NO_REPLY)
    await expect(survey).toHaveValue(typed)
    // After the lost request the app cannot know whether the text was saved, so leaving has to ask
    // again, now with a different question.
    await page.goBack()
    const question = page.getByRole('alertdialog').filter({ hasText: '当前内容可能没有保存' })
    await question.getByRole('button', { name: '取消' }).click()

    // From the moment the change is sent, the reload of the customer is held until arrive is
    // called. What is shown in between cannot come from that reload.
    const arrive = await holdReload(context, 'Api/customer/edit', 'findCustomerForApp')
    // Catches the request to learn the customer's id, which the shared address must contain.
    const saved = page.waitForRequest('**/Api/customer/edit')
    await customer.getByRole('button', { name: '提交' }).click()
    const body = (await saved).postDataJSON()
    await expect(customer.getByRole('button', { name: '提交' })).toHaveCount(0)
    // The new data are shown before they have loaded, also in the list.
    await expect(customer.getByText(typed, { exact: true })).toBeVisible()
    await expect(window(page, 'customer_list_win').getByText('明年用量翻倍')).toHaveCount(1)
    arrive()
    await customer.getByRole('tab', { name: '最新动态' }).click()
    await expect(customer.getByText('更改字段 [背景调查]').first()).toBeVisible()

    // Replaces the browser's share function and yields the data passed to it. It is not awaited
    // here, because it resolves only after the buttons below have been tapped.
    const shared = page.evaluate(
      () =>
        new Promise<ShareData>((resolve) =>
          Object.assign(navigator, { share: async (data: ShareData) => resolve(data) }),
        ),
    )
    await customer.getByRole('button', { name: '分享' }).click()
    await page.getByRole('button', { name: '微信' }).click()
    // The id must be a whole parameter: 12 must not match an address with id=123.
    expect((await shared).url).toMatch(new RegExp(`[?&]id=${body.id}(&|$)`))
  })

  test('loads further pages, also after a failure', async ({ app: page, context }) => {
    const { customer } = await openCustomer(page, 4)
    let isDown = false
    // Answers in place of the server with three pages of twenty contacts. The ids are 100 to 119
    // on page 1 and 200 to 219 on page 2, so no two contacts share one. The flag is read at each
    // request, so changing it takes effect without a new route.
    await context.route('**/Api/linkman/queryPage?*', (route) => {
      const number = Number(new URL(route.request().url()).searchParams.get('page'))
      const list = Array.from({ length: 20 }, (_, i) => ({
        id: number * 100 + i,
        linkmanName: `第${number}页 ${i + 1}`,
      }))
      return isDown
        ? route.abort()
        : route.fulfill({ json: { code: 200, data: { list, totalResult: 60, totalPage: 3 } } })
    })
    await customer.getByRole('tab', { name: '联系人' }).click()
    const contacts = customer.getByRole('listitem')
    await expect(contacts).toHaveCount(20)
    isDown = true
    // Scrolling to the end makes the list ask for page 2, which now fails.
    await contacts.last().scrollIntoViewIfNeeded()
    await customer.getByRole('button', { name: '加载失败，点按重试' }).scrollIntoViewIfNeeded()
    isDown = false
    await customer.getByRole('button', { name: '加载失败，点按重试' }).click()
    // The retry adds page 2 below the contacts already there, so 20 becomes 40 without repeats or
    // gaps in the count.
    await expect(contacts).toHaveCount(40)
    await contacts.last().scrollIntoViewIfNeeded()
    await expect(contacts).toHaveCount(60)
    await expect(contacts.last()).toHaveText('第3页 20')
  })

  test('sees the activity before the customer has loaded, and follows them; the list of followed customers is updated', async ({
    app: page,
    context,
  }) => {
    // The phone knows the names of all customers soon after the sign-in.
    await page.waitForFunction(() => localStorage.customerQueryAll)
    // Must come before the window opens, or the customer's data could arrive before the checks.
    const arrive = await hold(context, 'findCustomerForApp')
    const { customer, name } = await openCustomer(page, 7)
    const star = customer.getByRole('button', { name: '关注' })
    await expect(customer.getByRole('listitem').first()).toBeVisible()
    // Whether the customer is followed is not known yet, so there must be no star to tap.
    await expect(star).toHaveCount(0)
    arrive()
    // Reading the attribute waits for the star to appear. It is tapped only if the customer is not
    // yet followed, so the test works from either state.
    if ((await star.getAttribute('aria-pressed')) === 'false') await star.click()
    await expect(star).toHaveAttribute('aria-pressed', 'true')

    await customer.getByRole('button', { name: '返回' }).click()
    const list = window(page, 'customer_list_win')
    await list.getByRole('button', { name: '全部客户' }).click()
    await page.getByText('我关注的客户').click()
    // Also finds the cell while the open customer hides the list from the accessibility tree.
    const row = list.getByRole('cell', { name, includeHidden: true })
    await row.click()
    // The first round unfollows and the row must vanish; the second follows again and it must
    // return. The customer stays open throughout, so the list has to update behind it.
    for (const isFollowed of [false, true]) {
      await star.click()
      await expect(star).toHaveAttribute('aria-pressed', String(isFollowed))
      await expect(row).toHaveCount(isFollowed ? 1 : 0)
    }
  })
})

test.describe('a user who may only read customers', () => {
  test.use({ account: 'engineer' })

  test('sees no other actions', async ({ app: page }) => {
    const { customer } = await openCustomer(page, 2)
    await customer.getByRole('tab', { name: '公司信息' }).click()
    // Waits for content first: a check for zero elements would pass at once on a window that is
    // still empty.
    await expect(customer.getByText('所属行业')).toBeVisible()
    await expect(customer.getByText('信用额度')).toHaveCount(0)
    await expect(customer.getByRole('button', { name: '编辑' })).toHaveCount(0)
    await customer.getByRole('tab', { name: '联系人' }).click()
    // As above, the contacts must be there before the missing button proves anything.
    await expect(customer.getByRole('listitem').first()).toBeVisible()
    await expect(customer.getByRole('button', { name: '添加联系人' })).toHaveCount(0)
  })
})

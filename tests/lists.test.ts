/*
 * Drives the list windows in a browser and checks both what the user sees and which requests the
 * lists send. A test opens a window with openWin, acts on it through locators, and compares the
 * rows or the collected requests with what it expects. The collected requests grow while the test
 * runs, so they are read anew or polled rather than copied early. Replies are held, lost or
 * aborted per test, and that has to be arranged before the action whose request it should hit.
 */
import type { Page } from '@playwright/test'
import { expect, openWin, posted, rows, search, test, window } from './app.ts'
import { holdReply, loseRequest } from './connection.ts'

const CUSTOMERS = 'Api/customer/queryList'

const rowsOf = (page: Page, list: string) => rows(window(page, list))

/** Collects the requests of a list, without those for further pages. */
function listRequests(page: Page, path = CUSTOMERS) {
  // Collecting starts with this call, so it belongs before the action whose requests count. The
  // returned function filters anew on every call and so includes requests sent in the meantime.
  const requests = posted(page, path)
  return () => requests.filter((request) => request.page === 1)
}

test('searching during typing sends one request per pause and shows only the last result', async ({
  app: page,
  context,
}) => {
  const requests = listRequests(page)
  await openWin(page, 'customer_list_win')
  await expect(rowsOf(page, 'customer_list_win').first()).toBeVisible()

  // The reply to the first search is held back so that it arrives after the reply to the second
  // one.
  const late = await holdReply(context, CUSTOMERS)
  await search(page).fill('有')
  // Without this wait, the next keys could fall into the same pause, and there would be one
  // request instead of two.
  await late.asked
  // Keys 30 ms apart cause no request of their own. The quote and the backslash must reach the
  // server unchanged.
  await search(page).pressSequentially('"\\没有这家', { delay: 30 })
  await expect(page.getByText('没有相关内容')).toBeVisible()
  // The wait is set up before the reply is released, as a response that comes earlier would be
  // missed.
  const answered = page.waitForResponse(`**/${CUSTOMERS}`)
  late.arrive()
  // Only when the late body is complete does the next check prove that it has not replaced the
  // newer, empty result.
  await (await answered).finished()
  await expect(page.getByText('没有相关内容')).toBeVisible()
  // The filter drops requests without a search text, such as the one sent when the window opens.
  expect(
    requests()
      .map(({ seachkey }) => seachkey)
      .filter(Boolean),
  ).toEqual(['有', '有"\\没有这家'])

  // Showing everything must also empty the search box. Two blanks then count as no input and bring
  // up a hint.
  await page.getByRole('button', { name: '显示全部' }).click()
  await expect(rowsOf(page, 'customer_list_win').first()).toBeVisible()
  await expect(search(page)).toHaveValue('')
  await search(page).fill('  ')
  await search(page).press('Enter')
  await expect(page.getByText('请输入搜索内容')).toBeVisible()
})

test('filter and search apply together; changing the kind of list clears both', async ({ app: page }) => {
  const requests = listRequests(page)
  await openWin(page, 'customer_list_win')
  await page.getByRole('button', { name: '筛选' }).click()
  await page.getByRole('button', { name: '汽车电子' }).click()
  await page.getByRole('button', { name: '负责人' }).click()
  await page.getByRole('button', { name: '顾听澜' }).click()
  // Several buttons can have this name, so the last one is taken. The click lands near the left
  // edge, not in the centre as by default.
  await page
    .getByRole('button', { name: '关闭', exact: true })
    .last()
    .click({ position: { x: 10, y: 300 } })
  // The chosen person must still be listed in the filter after the picker has closed.
  await expect(page.getByRole('button', { name: '移除顾听澜' })).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByRole('button', { name: '筛选（已启用）' })).toBeVisible()

  await search(page).fill('公司')
  await search(page).press('Enter')
  // Polled because the request follows the key press. Both the search text and the filter must be
  // in the same, latest request, and fields not named here are ignored.
  await expect
    .poll(() => requests().at(-1))
    .toMatchObject({ seachkey: '公司', chargeUser: [103], customerIndustry: [expect.any(String)], page: 1 })

  await page.getByRole('button', { name: '全部客户' }).click()
  await page.getByRole('menuitemradio', { name: '我关注的客户' }).click()
  await expect(page.getByRole('button', { name: '我关注的客户' })).toBeVisible()
  await expect(search(page)).toHaveValue('')
  await expect(page.getByRole('button', { name: '筛选', exact: true })).toBeVisible()
  // Unlike toMatchObject above, toEqual accepts no further values, so a leftover seachkey,
  // chargeUser or customerIndustry would fail here.
  expect(requests().at(-1)).toEqual({ pageListType: 3, page: 1, rows: 10 })
  await page.getByRole('button', { name: '我关注的客户' }).click()
  await page.getByRole('menuitemradio', { name: '我负责的客户' }).click()
  await expect.poll(() => requests().at(-1)?.pageListType).toBe(2)
})

test('a filter applies only to its own list, and only once confirmed', async ({ app: page }) => {
  // Collects from before the window opens, so that its first request is the one expected at the
  // end.
  const others = listRequests(page, 'Api/bugList/queryList')
  await openWin(page, 'bug_list_win')
  await expect(rowsOf(page, 'bug_list_win').first()).toBeVisible()
  await openWin(page, 'customer_list_win')
  const requests = listRequests(page)

  await page.getByRole('button', { name: '筛选' }).click()
  await page.getByRole('button', { name: '汽车电子' }).click()
  // Closes the panel without confirming. The choice must be gone when the panel opens again.
  await page.getByRole('button', { name: '关闭', exact: true }).click({ position: { x: 10, y: 300 } })
  // The exact name also proves that the button does not read 筛选（已启用） after the unconfirmed choice.
  await page.getByRole('button', { name: '筛选', exact: true }).click()
  await expect(page.getByRole('button', { name: '汽车电子' })).toHaveAttribute('aria-pressed', 'false')
  await page.getByRole('button', { name: '汽车电子' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  // The industry was tapped twice but confirmed once, so exactly one request may carry it.
  await expect.poll(() => requests().filter(({ customerIndustry }) => customerIndustry).length).toBe(1)
  expect(others()).toHaveLength(1)
})

test('a filter panel shows that its fields and choices are loading, or that this has failed', async ({
  app: page,
  context,
}) => {
  await openWin(page, 'record_list_win')
  await expect(window(page, 'record_list_win').locator('.card-list > .card').first()).toBeVisible()
  // Both replies are held before the panel opens. Promise.all keeps the order of the paths, so the
  // first hold belongs to the fields and the second to the choices.
  const [fields, choices] = await Promise.all(
    ['queryFieldConf', 'queryDropDownList?fieldCode=initiator'].map((path) =>
      holdReply(context, `Api/routineFollowUpRecord/${path}`),
    ),
  )
  await page.getByRole('button', { name: '筛选' }).click()
  const panel = page.locator('.filter-panel')
  await expect(panel.locator('[aria-busy=true]')).toBeVisible()
  // The choices are still held here, so the panel has its fields but must show that a choice list
  // is loading.
  fields.arrive()
  await expect(panel.getByText('正在加载')).toBeVisible()
  choices.arrive()
  await panel.getByRole('button', { name: '陆知遥' }).click()
  await expect(panel.getByText('正在加载')).toHaveCount(0)

  await openWin(page, 'report_list_win')
  // Arranged after the window has opened and before the field is tapped. The retry below gets its
  // answer.
  await loseRequest(context, 'Api/user/queryAll')
  const reports = window(page, 'report_list_win')
  await reports.getByRole('button', { name: '筛选' }).click()
  await reports.getByRole('button', { name: '提交报告人' }).click()
  await reports.getByRole('button', { name: '加载失败，点按重试' }).click()
  await expect(reports.getByRole('button', { name: '陆知遥', exact: true })).toBeVisible()
})

test('a failed page is loaded again, whether the first or a later one', async ({ app: page }) => {
  const requests = posted(page, CUSTOMERS)
  // The number of the page that is aborted. The route reads it on each request, so assigning it is
  // enough: 1 fails the first page, 2 the second, and 0 matches no page.
  let fails = 1
  await page.route(`**/${CUSTOMERS}`, (route) =>
    route.request().postDataJSON().page === fails ? route.abort() : route.continue(),
  )
  await openWin(page, 'customer_list_win')
  await expect(page.getByRole('button', { name: '重新加载' })).toBeVisible()
  fails = 2
  await page.getByRole('button', { name: '重新加载' }).click()
  // Attached rather than visible, as the button of a later page may lie below the visible part of
  // the list.
  await expect(page.getByRole('button', { name: '加载失败，点按重试' })).toBeAttached()
  fails = 0
  await page.getByRole('button', { name: '加载失败，点按重试' }).click()
  // Each page was asked for twice, once failing and once not. Only the first four requests count,
  // since the list may already have gone on to page 3.
  await expect.poll(() => requests.map((request) => request.page).slice(0, 4)).toEqual([1, 1, 2, 2])
  await expect(page.getByLabel(/已加载[23]0条，共200条/)).toBeAttached()
})

test('a row opens its record', async ({ app: page }) => {
  await openWin(page, 'need_list_win')
  const title = rowsOf(page, 'need_list_win').first().locator('.title')
  // Read before the tap, to be compared with the window that opens.
  const text = (await title.textContent())!
  await title.click()
  await expect(window(page, 'common_detail_win')).toContainText(text)
})

test.describe('a user who may only read', () => {
  test.use({ account: 'engineer' })
  test('cannot add records', async ({ app: page }) => {
    await openWin(page, 'bug_list_win')
    // This account does get the button in another list, so its absence below is due to the module.
    await expect(page.getByRole('button', { name: '新增' })).toBeVisible()
    await openWin(page, 'customer_list_win')
    // Counting zero buttons would also succeed in a window that is still empty, so the rows come
    // first.
    await expect(rowsOf(page, 'customer_list_win').first()).toBeVisible()
    await expect(window(page, 'customer_list_win').getByRole('button', { name: '新增' })).toHaveCount(0)
  })
})

test('a failed filter request is reported above the old rows', async ({ app: page }) => {
  await openWin(page, 'customer_list_win')
  const list = window(page, 'customer_list_win')
  await expect(rowsOf(page, 'customer_list_win').first()).toBeVisible()
  // Set only after the first rows are there, so that the filter request fails and old rows remain.
  await page.route(`**/${CUSTOMERS}`, (route) => route.abort())
  await page.getByRole('button', { name: '筛选' }).click()
  await page.getByRole('button', { name: '初访' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  const again = list.getByRole('button', { name: '加载失败，点按重试' }).first()
  // The message must be seen without scrolling.
  await expect(again).toBeInViewport()
  await page.unroute(`**/${CUSTOMERS}`)
  await again.click()
  // all() does not wait for rows, so the new result must have replaced the message before the rows
  // are read.
  await expect(again).toHaveCount(0)
  for (const row of await rowsOf(page, 'customer_list_win').all()) await expect(row).toContainText('初访')
})

test('editing a record updates its row and keeps the scroll position of the list', async ({ app: page }) => {
  await openWin(page, 'need_list_win')
  const body = window(page, 'need_list_win').locator('.body')
  // The second page must have loaded.
  const scroll = () =>
    body.evaluate((element) => {
      element.scrollTo(0, 400)
      return element.scrollTop
    })
  await expect.poll(scroll).toBe(400)
  await rowsOf(page, 'need_list_win').nth(12).locator('.title').click()

  const record = window(page, 'common_detail_win')
  await record.getByLabel('编辑').click()
  // The ampersand shows whether the title survives saving and display without being escaped twice.
  await record.getByRole('textbox', { name: '需求标题' }).fill('改过的标题 & 用量')
  await record.getByRole('textbox', { name: '预计用量' }).fill('4321')
  await record.getByRole('button', { name: '确定' }).click()
  await expect(record.getByRole('heading')).toHaveText('改过的标题 & 用量')
  await page.goBack()
  await expect(window(page, 'need_list_win').getByRole('cell', { name: '改过的标题 & 用量' })).toBeInViewport()
  // The row must be updated in place: a list that was built anew would start at 0.
  expect(await body.evaluate((element) => element.scrollTop)).toBe(400)
})

test.describe('a user without rights in a module', () => {
  test.use({ account: 'sales' })

  test('is notified without a request', async ({ app: page }) => {
    // Collects before the window opens. By the time the notice is visible, a request would have
    // been recorded.
    const requests = posted(page, 'Api/bugList/queryList')
    await openWin(page, 'bug_list_win')
    await expect(window(page, 'bug_list_win').getByText('您无查看权限，请联系贵司的管理员')).toBeVisible()
    expect(requests).toEqual([])
  })
})

test('a region is chosen level by level, each list starting at the top', async ({ app: page }) => {
  await openWin(page, 'customer_list_win')
  await page.getByRole('button', { name: '筛选' }).click()
  await page.getByRole('button', { name: '所在地址' }).click()
  await page.getByRole('button', { name: '四川省' }).click()
  // In view without scrolling, although the tapped province may have been far down its own list.
  await expect(page.getByRole('button', { name: '成都市' })).toBeInViewport()
  await page.locator('[data-page=api_select_address_modal]').getByRole('textbox').fill('没有这里')
  await expect(page.getByText('没有相关内容')).toBeVisible()
  // Leaving at the level of cities keeps the province alone as the choice.
  await page.getByRole('button', { name: '保留选择，返回筛选' }).click()
  await expect(page.getByRole('button', { name: '所在地址' })).toContainText('四川省')
})

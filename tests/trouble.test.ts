/*
 * Puts pages through trouble around a user's work: expired sessions, late or unusable replies, a
 * dead network, impatient key presses and awkward text. Several tests begin with a new bug whose
 * title is filled in, and that title later tells whether the input has survived. Each disturbance
 * has to be in place before the action that sends the request concerned. The last test opens a
 * long list of pages on replies stripped down to ids and codes, and expects each page to settle
 * without an error.
 */
import type { Page } from '@playwright/test'
import { choose, expect, openWin, rows, sample, signIn, test, window } from './app.ts'
import { hold, loseRequest } from './connection.ts'
import type { PageName } from '../src/kit/pages'
import { partners } from '../server/data/partner'
import { workReports } from '../server/data/workReport'

const NEW_BUG = { type: 'bugList', pageBusinessCode: '1005' }

/** Starts a new bug. */
async function begin(page: Page, title: string) {
  await openWin(page, 'common_add_new_win', NEW_BUG)
  const form = window(page, 'common_add_new_win')
  await form.getByRole('textbox', { name: '标题' }).fill(title)
  return form
}

test('a form survives an expired session; it closes for another user, and its input stays for the first', async ({
  app: page,
  context,
}) => {
  const form = await begin(page, '半小时的工作')
  const signInAgain = async (account: string) => {
    // The page does not notice that its cookies are gone until it next asks the server, which the
    // event below makes it do.
    await context.clearCookies()
    // A window that opens now may cover the sign-in page.
    await page.evaluate(() => globalThis.window.host.sendEvent('viewappear'))
    await page.getByLabel('账号', { exact: true }).fill(account)
    await page.getByLabel('密码', { exact: true }).fill('velmor1')
    await page.getByRole('button', { name: '登录' }).click()
    await expect(window(page, 'login')).toHaveCount(0)
  }
  await signInAgain('admin')
  // The same user finds the form still open and filled, without opening it again.
  await expect(form.getByRole('textbox', { name: '标题' })).toHaveValue('半小时的工作')
  await signInAgain('sales')
  await expect(form).toHaveCount(0)
  await signInAgain('admin')
  // The window was closed for the other user, so the title can only come from input that was kept
  // for the first one. The parameters are the same as at the start.
  await openWin(page, 'common_add_new_win', NEW_BUG)
  await expect(form.getByRole('textbox', { name: '标题' })).toHaveValue('半小时的工作')
})

test('a late refusal does not end the session of the next user', async ({ app: page, context }) => {
  // Playwright tries the route that was added last first, so `hold` has to follow this line to
  // catch the request before it is answered. The refusal is used once only, so later requests of
  // the next user are not refused by it.
  await context.route('**/queryAllUsersFull', (route) => route.fulfill({ json: { code: 403 } }), { times: 1 })
  const arrive = await hold(context, 'queryAllUsersFull')
  const asked = page.waitForRequest('**/queryAllUsersFull')
  await page.evaluate(() => globalThis.window.host.sendEvent('viewappear'))
  await asked
  // The session ends and a new one starts while the refusal for the old one is still on its way.
  await page.evaluate(() => globalThis.window.host.sendEvent('logOutEvent'))
  await page.getByRole('button', { name: '登录' }).click()
  await expect(window(page, 'login')).toHaveCount(0)
  await page.clock.install()
  const replied = page.waitForResponse('**/queryAllUsersFull')
  arrive()
  await replied
  // Lets two seconds of page timers run at once. A delayed reaction to the refusal would show by
  // then, whereas the checks for absence would otherwise pass immediately.
  await page.clock.runFor(2000)
  await expect(window(page, 'login')).toHaveCount(0)
  await expect(page.getByRole('status')).toHaveCount(0)
})

test('input is discarded only on purpose, and a save waits for its upload', async ({ app: page, context }) => {
  const form = await begin(page, '断电后重启')
  const answer = (name: string) =>
    page.getByRole('alertdialog', { name: '确认离开吗？' }).getByRole('button', { name }).click()
  await form.getByRole('button', { name: '返回' }).click()
  // Cancelling must keep the form open, since the upload below goes on in it.
  await answer('取消')

  const arrive = await hold(context, 'store/**')
  // The listener must exist before the click that opens the chooser. The file name contains tags,
  // to check further down that they are shown as plain characters.
  const chooser = page.waitForEvent('filechooser')
  await form.getByRole('button', { name: '上传附件' }).click()
  await (await chooser).setFiles({ name: '<b>log</b>.txt', mimeType: 'text/plain', buffer: Buffer.from('log') })
  const cover = form.locator('[data-page=mask_progress]')
  await expect(cover).toBeVisible()
  // Going back during the upload asks the same question. After a cancel the cover must still be
  // there, because the upload is not finished.
  await page.goBack()
  await answer('取消')
  await expect(cover).toBeVisible()
  arrive()
  await expect(form.getByRole('button', { name: '删除<b>log</b>.txt' })).toBeVisible()
  // The cover may go only after the held upload has been let through and the file is listed in the
  // form.
  await expect(cover).toHaveCount(0)

  await form.getByRole('button', { name: '返回' }).click()
  await answer('确定')
  await expect(form).toHaveCount(0)
})

test('presses of the back key while the app is busy do not leave it', async ({ app: page, context }) => {
  const form = await begin(page, '断电后重启')
  const session = await context.newCDPSession(page)
  const { currentIndex, entries } = await session.send('Page.getNavigationHistory')
  // Takes the entry that lies `times` steps before the current one: at index 5, `press(2)` goes to
  // entry 3. The history needs at least two earlier entries, or there is no id to read.
  const press = (times: number) =>
    session.send('Page.navigateToHistoryEntry', { entryId: entries[currentIndex - times].id })
  // Not awaited here, so that both presses are sent while the loop blocks the main thread of the
  // page for half a second. The page can react to them only afterwards, when both have already
  // happened.
  const busy = page.evaluate(() => {
    for (const end = Date.now() + 500; Date.now() < end;);
  })
  await Promise.all([press(1), press(2), busy])
  await expect(form.getByRole('textbox', { name: '标题' })).toHaveValue('断电后重启')
})

test('a second record of the same kind opens over the first', async ({ app: page }) => {
  const titles = page.locator('[data-window^=need_detail_win] h1')
  await openWin(page, 'need_detail_win', { id: 1 })
  // `textContent` does not wait for the record to load, so an empty heading would be remembered as
  // the first title.
  await expect(titles).not.toBeEmpty()
  const first = (await titles.textContent())!
  // A window of another kind lies between the two, so the second record cannot simply take the
  // place of the one on top.
  await openWin(page, 'customer_detail_win', { id: 1 })
  await openWin(page, 'need_detail_win', { id: 2 })
  await expect(titles).toHaveCount(2)
  await expect(titles.last()).not.toHaveText(first)
  await page.goBack()
  await page.goBack()
  // An array demands exactly as many headings as it has texts, so the second record must be gone
  // and the first unchanged.
  await expect(titles).toHaveText([first])
  // The first record must also be usable again and not only visible.
  await expect(window(page, 'need_detail_win')).not.toHaveAttribute('inert')
})

test('user text is shown as written and never executed', async ({ app: page }) => {
  // The `onerror` in the text below would open a dialog if the text were treated as markup, and
  // the error thrown here would then fail the test.
  page.on('dialog', () => {
    throw new Error('something ran')
  })
  const title = `"A" & 'B' \\n <VCC> 😀`
  // `\${x}` stays as these characters, while each `\n` is a real line break. The 10,000 characters
  // without a space test the wrapping.
  const text = `<img src=x onerror=alert(1)>&lt;i&gt; \${x} {{ 7*7 }}\n\n  5 < 6 ${'长'.repeat(10_000)}`
  const form = await begin(page, title)
  await form.getByRole('textbox', { name: '问题描述' }).fill(text)
  await choose(form.getByRole('button', { name: '严重程度' }), '严重')
  await form.getByRole('button', { name: '确定' }).click()
  await expect(form).toHaveCount(0)

  await openWin(page, 'bug_list_win')
  await window(page, 'bug_list_win').getByText(title).click()
  const record = window(page, 'common_detail_win')
  await expect(record.getByText(title).first()).toBeVisible()
  await expect(record.locator('.read').filter({ hasText: '5 < 6' })).toBeVisible()
  // Compares the entire text, so lost line breaks, merged spaces or decoded entities would be
  // noticed.
  expect(await record.locator('.read').allInnerTexts()).toContain(text)
  // `scrollWidth` grows with content that sticks out, so the long run of characters must have been
  // wrapped within 390 pixels.
  expect(await record.evaluate((element) => element.scrollWidth)).toBe(390)
})

// Each entry becomes a test named after its key. `path` is the request that fails once, `open`
// causes it, and `shown` is the text expected after the retry.
for (const [what, { path, open, shown, reply }] of Object.entries({
  'the business menu': {
    path: 'queryUserMenuAuthNew',
    open: (page: Page) => page.getByText('协同').click(),
    shown: '签到',
    reply: undefined,
  },
  'the shortcuts': {
    path: 'getQuickAccess',
    open: (page: Page) => page.getByLabel('快捷入口').click(),
    shown: '新增客户',
    reply: undefined,
  },
  'a form that gets an answer it cannot read': {
    path: 'bugList/queryFieldConf*',
    open: (page: Page) => openWin(page, 'common_add_new_win', NEW_BUG),
    shown: '严重程度',
    reply: { code: 200, data: 'none' },
  },
  'a record whose fields did not come': {
    path: 'product/queryFieldConf*',
    open: (page: Page) => openWin(page, 'product_detail_win', { id: 5 }),
    shown: '产品类别',
    reply: { code: 200, data: null },
  },
})) {
  test(`offline, ${what} shows an error and loads on a retry`, async ({ page, context }) => {
    await signIn(page)
    // With a `reply` the page gets data in a form it cannot use, without one the request is cut
    // off. The route serves a single request, so the retry reaches the server.
    await context.route(`**/${path}`, (route) => (reply ? route.fulfill({ json: reply }) : route.abort()), { times: 1 })
    await open(page)
    await page.getByRole('button', { name: '重新加载' }).click()
    await expect(page.getByText(shown, { exact: true })).toBeVisible()
  })
}

test('a record and a list that were opened offline load when the network returns', async ({ app: page, context }) => {
  await context.setOffline(true)
  await openWin(page, 'customer_list_win')
  await openWin(page, 'customer_detail_win', { id: 1 })
  const retry = page.getByRole('button', { name: /重新加载|重试/ })
  await expect(retry.first()).toBeVisible()
  // No retry button is pressed after this, so the record and the list under it have to load again
  // by themselves.
  await context.setOffline(false)
  await expect(window(page, 'customer_detail_win').getByRole('heading')).not.toBeEmpty()
  await expect(retry).toHaveCount(0)
  await page.goBack()
  await expect(rows(page).first()).toBeVisible()
})

test('choices are loaded when a picker opens, and again after a failure', async ({ app: page, context }) => {
  const form = await begin(page, '')
  // Set after the form has opened and still effective, because the choices are requested only when
  // the picker opens.
  await loseRequest(context, 'customer/queryDropDownList*')
  await form.getByRole('button', { name: '客户' }).click()
  await page.getByRole('button', { name: '重新加载' }).click()
  await expect(window(page, 'com_select_win').getByRole('button', { name: '有限公司' }).first()).toBeVisible()
})

test('the styles of a lazily loaded control do not affect the page', async ({ app: page }) => {
  const font = () => page.evaluate(() => getComputedStyle(document.body).fontFamily)
  const before = await font()
  await openWin(page, 'filter_time_win')
  await page.getByRole('button', { name: '开始时间' }).click()
  const confirm = page.getByRole('button', { name: '确认' })
  // This colour shows that the styles of the control have arrived. Comparing the fonts earlier
  // could miss their effect.
  await expect(confirm).toHaveCSS('color', 'rgb(34, 99, 230)')
  expect(await font()).toBe(before)
})

/** Swaps numbers and texts. */
const inOtherType = (code: unknown) =>
  typeof code === 'number' ? String(code) : /^[1-9]\d{0,8}$/.test(String(code)) ? Number(code) : code

/** Returns a record with only its ids and codes, as other servers may send it. */
function bare(value: unknown, key = ''): unknown {
  // Items are passed on without a key, so plain ones are kept and swapped: `[7, 'a']` becomes
  // `['7', 'a']`. An empty array turns into undefined, and JSON then omits the field that held it.
  if (Array.isArray(value)) return value.length ? value.map((item) => bare(item)) : undefined
  // Objects are walked whatever their key is, so ids deep inside a record survive. `null` is
  // excluded first, because its type is also "object".
  if (value && typeof value === 'object')
    return Object.fromEntries(Object.entries(value).map(([key, inner]) => [key, bare(inner, key)]))
  // `{ id: 3, code: '05', name: 'x' }` becomes `{ id: '3', code: '05' }`: the number turns into a
  // text, `'05'` stays because of its leading zero, and the name is left out of the JSON.
  return /^$|id$|type$|code$|key$/i.test(key) ? inOtherType(value) : undefined
}

test('pages can show records that contain only ids and codes', async ({ app: page, context, server: { world } }) => {
  // `page.request` shares the cookies of the page but does not pass through its routes, so these
  // replies stay complete and give real ids to open pages with.
  const ask = async (path: string, options: object) =>
    (await (await page.request.post(`/Api/${path}`, options)).json()).data
  const nodeId = (await ask('workflow/link/node/', { data: { page: 1, rows: 1 } })).list[0].id
  const task = await ask('workflow/link/node/get', { form: { nodeId } })
  const approval = (await ask('approval/approvalList', { form: { type: 1, page: 1, rows: 1 } })).list[0]
  const [{ approvalConfigList: templates }] = await ask('approval/config/queryWithGroup', { data: {} })

  const errors: string[] = []
  page.on('pageerror', ({ message }) => errors.push(message))
  let requests = 0
  let answered = 0
  await context.route('**/Api/**', async (route) => {
    // Without rights, there would be little to see.
    if (/queryUserMenuAuth|accountMenu/.test(route.request().url())) return route.continue()
    requests++
    try {
      const response = await route.fetch()
      // Only `data` is stripped. The rest of the reply, such as its code, must stay as it is, or
      // the page would take the answer for a failure.
      const { data, ...reply } = await response.json()
      await route.fulfill({ response, json: { ...reply, data: bare(data) } })
    } finally {
      // Counted even if the fetch or the parsing fails; otherwise the two counters would never be
      // equal again and the poll below would time out.
      answered++
    }
  })

  for (const [name, param = {}] of [
    ['customer_list_win'],
    ['customer_detail_win', { id: 3 }],
    ['product_detail_win', { id: 3 }],
    ['need_detail_win', { id: 3 }],
    ['wiki_detail_win', { id: 3 }],
    ['partner_list_win'],
    ['partner_detail_win', { id: sample(world, partners, () => true).id }],
    ['linkman_detail_win', { id: 3 }],
    ['forecast_list_win'],
    ['bug_detail_win', { id: 3 }],
    ['common_add_new_win', NEW_BUG],
    ['order_list_win'],
    ['order_detail_win', { data: { id: 1 } }],
    ['order_price_list_win'],
    ['record_list_win'],
    ['record_detail_win', { id: 3 }],
    ['report_list_win', { type: 1 }],
    ['report_detail_win', { id: sample(world, workReports, ({ reviewUser }) => reviewUser === 101).id }],
    ['file_management_com_win'],
    ['get_message_win'],
    ['home_attention'],
    ['chart_detail_win', { id: 1, title: '' }],
    ['project_list_win', { data: { id: 1 } }],
    ['project_add_win', { currentWorkflowTempleId: 1 }],
    ['project_detail_win', { workflowId: task.workflowId }],
    ['task_detail_win', { id: task.businessId, projectId: task.workflowRelId, newId: nodeId }],
    ['approval_index_win'],
    ['approval_list_win', { type: 1 }],
    ['approval_detail_win', { id: approval.approvalId, type: 1 }],
    ['approval_add_win', { data: templates[0] }],
    ['todo_reminder_win'],
  ] as [PageName, object?][]) {
    const before = requests
    await openWin(page, name, param)
    // With 40 requests before and 3 for this page, it waits until both counters are 43. The first
    // condition prevents a pass before the page has asked for anything, so a page added to the
    // list must send at least one request that is counted.
    await expect.poll(() => requests > before && answered === requests).toBe(true)
    await expect(window(page, name).locator('[aria-busy=true]')).toHaveCount(0)
    const text = await window(page, name).innerText()
    // The name is part of the comparison so that a failure tells which page it was. `errors` is
    // never emptied, so an error also fails when it comes late from an earlier page.
    expect([name, text.match(/undefined|NaN|失败|权限|数据不存在/), errors]).toEqual([name, null, []])
    await page.goBack()
  }
})

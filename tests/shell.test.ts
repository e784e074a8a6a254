/*
 * Drives the app in a real browser through signing in and out, an expired session, several tabs,
 * the back key and replies that fail or come late. Faults are set up on the browser context before
 * the action that meets them, so no request can slip past first. A test then performs the action,
 * checks what the user sees meanwhile, and lets the held request go or removes the fault to check
 * the recovery. Signing out is often triggered by sending logOutEvent to the page's host object
 * instead of using the menu.
 */
import { expect, logIn, openWin, signIn, test, wait, window } from './app.ts'
import { hold, holdReply, loseRequest } from './connection.ts'

test('signs in, remembers the user, and signs out', async ({ page }) => {
  await page.goto('/')
  await page.getByRole('button', { name: '登录' }).click()
  await expect(page.getByText('请填写账号和密码')).toBeVisible()

  await logIn(page, 'sales', 'wrong')
  await expect(page.getByRole('status')).toBeVisible()
  // A refused sign-in must leave the typed account in place.
  await expect(page.getByLabel('账号', { exact: true })).toHaveValue('sales')

  await signIn(page, 'sales')
  await page.reload()
  await page.getByLabel('个人中心').click()
  await page.getByRole('button', { name: '退出' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(window(page, 'login')).toBeVisible()
  await expect(window(page, 'home_mine')).toHaveCount(0)
  await expect(page.getByLabel('账号', { exact: true })).toHaveValue('sales')
  // The password is filled in again after signing out, yet the next check finds it nowhere in
  // localStorage, so it has to come from some other place.
  await expect(page.getByLabel('密码', { exact: true })).toHaveValue('velmor1')
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('velmor1')

  // An older version stored the password as a preference.
  await page.evaluate(() => localStorage.setItem('remberMe', '{"account":"engineer","password":"kept1"}'))
  // The first start must take kept1 out of the preference and blank it there. The second finds the
  // preference already blank, so it shows kept1 only if the first start stored it elsewhere.
  for (const start of ['the first start', 'the next one']) {
    await page.reload()
    await expect(page.getByLabel('密码', { exact: true }), start).toHaveValue('kept1')
    expect(await page.evaluate(() => localStorage.remberMe)).toBe('{"account":"engineer","password":""}')
  }

  // With the switch turned over, the same sign-out that kept the account above must now leave the
  // field empty.
  await page.getByRole('switch', { name: '记住我' }).click()
  await logIn(page, 'sales')
  await expect(window(page, 'login')).toHaveCount(0)
  // The imported window helper hides the global of the same name, so the page's own object is
  // reached through globalThis.
  await page.evaluate(() => globalThis.window.host.sendEvent('logOutEvent'))
  await expect(page.getByLabel('账号', { exact: true })).toHaveValue('')
})

test('a lost sign-out is sent again, and its late reply does not end the next session', async ({
  app: page,
  context,
}) => {
  // The first sign-out request is lost, so the reply held here belongs to the repeated one.
  const repeated = await holdReply(context, 'session/end')
  await loseRequest(context, 'session/end')
  await page.evaluate(() => globalThis.window.host.sendEvent('logOutEvent'))
  await expect(page.getByLabel('密码', { exact: true })).toHaveValue('velmor1')
  // The repeated request must be on its way before the new sign-in starts. Otherwise its reply
  // would not be one from the previous session.
  await repeated.asked
  await page.getByRole('button', { name: '登录' }).click()
  await wait(page, 500)
  repeated.arrive()
  await expect(window(page, 'login')).toHaveCount(0)
  // page.request shares its cookies with the page, so code 200 shows that the new session still
  // holds on the server, not just on the screen.
  expect(await (await page.request.get('/Api/accountMenu/queryAll')).json()).toMatchObject({ code: 200 })
})

test('the home tabs that need rights say so until these have arrived, and leave the app usable', async ({
  page,
  context,
}) => {
  // Set before the page opens, so that the rights cannot arrive early.
  const arrive = await hold(context, 'accountMenu/queryAll')
  await page.goto('/')
  await logIn(page)
  await expect(window(page, 'login')).toHaveCount(0)
  // The home window ignores taps on its tabs for 300 ms after each change.
  await expect(async () => {
    await page.getByRole('button', { name: '项目', exact: true }).click()
    // The short timeout makes an ignored tap fail quickly, so that toPass can tap again.
    await expect(page.getByText('正在获取您的权限，请稍候')).toBeVisible({ timeout: 500 })
  }).toPass()
  await page.getByLabel('个人中心').click()
  await expect(page.getByRole('heading', { name: '个人中心' })).toBeVisible()
  await page.goBack()
  arrive()
  await page.waitForFunction(() => localStorage.menuAuthority)
  // The refused tap on 项目 is not carried out once the rights arrive. A string given to toHaveClass
  // must equal the whole class attribute.
  await expect(page.getByRole('button', { name: '工作台', exact: true })).toHaveClass('on')
})

test('an expired session leads to the sign-in page; what it has kept from loading is loaded afterwards', async ({
  app: page,
  context,
}) => {
  // No other request may notice it first.
  await context.route(
    '**/searchMainNavigation*',
    async (route) => {
      // Ends the session on the server just before the search goes on, so the search is the
      // request that meets the expired session. The route applies once, which lets the repeated
      // search through untouched.
      await page.request.post('/session/end')
      await route.continue()
    },
    { times: 1 },
  )
  await page.getByRole('button', { name: '搜索' }).click()
  await page.getByPlaceholder('搜索').fill('样品')
  await expect(page.getByText('搜索失败')).toBeAttached()
  await expect(page.getByLabel('密码', { exact: true })).toHaveValue('velmor1')
  await page.getByRole('button', { name: '登录' }).click()
  // The count must start with a digit from 1 to 9: 项目(3) matches, 项目(0) does not. Nothing is typed
  // again, so the results come from the search being repeated after the sign-in.
  await expect(page.getByRole('tab', { name: /项目\([1-9]/ })).toBeVisible()
})

test('the other tabs of a browser follow a sign-out and a sign-in', async ({ app: page, context }) => {
  // Pages of one context share cookies and storage, like tabs of one browser.
  const other = await context.newPage()
  await other.goto('/')
  await openWin(other, 'customer_list_win')
  const signOut = () => page.evaluate(() => globalThis.window.host.sendEvent('logOutEvent'))
  await signOut()
  await expect(window(other, 'login')).toBeVisible()

  await signIn(page)
  await expect(window(other, 'login')).toHaveCount(0)
  await expect(window(other, 'customer_list_win')).toBeVisible()

  await signOut()
  await expect(window(other, 'login')).toBeVisible()
  await signIn(page, 'sales')
  // Signing in as sales closes the window the other tab had open, whereas the sign-in before kept
  // it.
  await expect(window(other, 'customer_list_win')).toHaveCount(0)
  await expect(window(other, 'login')).toHaveCount(0)
})

test('the back key closes a window, and the page below is unchanged', async ({ app: page }) => {
  await page.getByRole('button', { name: '项目', exact: true }).click()
  await openWin(page, 'home_mine')
  await expect(page.getByRole('heading', { name: '个人中心' })).toBeVisible()
  // A tap inside the open window must not reach the page below, whose heading is checked after
  // going back.
  await page.locator('[data-window=home_mine]').click({ position: { x: 200, y: 800 } })
  await page.goBack()
  await expect(window(page, 'home_mine')).toHaveCount(0)
  await expect(page.getByRole('heading', { name: '项目' })).toBeVisible()
})

test('a page that fails to load shows an error and can be retried', async ({ page, context }) => {
  // Blocked before signing in, so that the code cannot be loaded ahead of its use.
  await context.route('**/home-*.js', (route) => route.abort())
  await signIn(page)
  await openWin(page, 'home_mine')
  await expect(page.getByRole('alert')).toContainText('页面加载失败')
  await context.unroute('**/home-*.js')
  await page.getByRole('button', { name: '重试' }).click()
  await expect(page.getByRole('heading', { name: '个人中心' })).toBeVisible()
})

test("the app restarts if a page's code is missing although the server responds", async ({ page, context }) => {
  // Some browsers never request a failed script again, and an update may have removed it.
  await context.route('**/home-*.js', (route) => route.fulfill({ status: 404 }))
  await signIn(page)
  await openWin(page, 'home_mine')
  // Listening starts before the click, because the load event could otherwise pass unnoticed.
  const restarted = page.waitForEvent('load')
  await page.getByRole('button', { name: '重试' }).click()
  await restarted
  await context.unroute('**/home-*.js')
  // The restart does not bring back the window that failed, so it is opened anew.
  await expect(window(page, 'home_mine')).toHaveCount(0)
  await openWin(page, 'home_mine')
  await expect(page.getByRole('heading', { name: '个人中心' })).toBeVisible()
})

// Each case replaces only the body. The HTTP status stays 200, so the refusal shows only in the
// code within the JSON.
for (const [fault, answer] of Object.entries({
  'no JSON': { body: '<html>' },
  'no data': { body: '{"code":200}' },
  'a refusal': { body: '{"code":500,"msg":"内部错误"}' },
})) {
  test(`a reply with ${fault} leaves the business menu usable`, async ({ app: page, context }) => {
    await context.route('**/queryUserMenuAuthNew', (route) =>
      route.fulfill({ contentType: 'application/json', ...answer }),
    )
    await page.getByRole('button', { name: '协同' }).click()
    // Clicks near the left edge, 400 pixels down, instead of at the centre of the button, which is
    // Playwright's default.
    await page.getByRole('button', { name: '关闭' }).click({ position: { x: 20, y: 400 } })
    await expect(page.getByText('内部协同')).toHaveCount(0)
  })
}

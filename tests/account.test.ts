/*
 * Drives the app in a browser through everything that concerns an account: registration, password
 * recovery and change, the profile, app updates, permissions and leaving the sign-in page. The
 * tests act on the visible forms, and read or change the state of the test server where the page
 * cannot show it. Several of them hold back or lose a request or its reply, to check that the app
 * neither repeats nor forgets what the server has done. Text messages are read from the server, so
 * a code must be requested before `lastCode` is called.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, logIn, openWin, posted, signIn, test as base, wait, window } from './app.ts'
import { holdReply, loseReply, loseRequest, NO_REPLY } from './connection.ts'

/**
 * The fixture is a function because the message arrives during the test. Each call reads the
 * newest message and takes its first six digits in a row; without a message it throws.
 */
const test = base.extend<{ lastCode: () => string }>({
  lastCode: ({ server }, use) => use(() => /\d{6}/.exec(server.sms.at(-1)!)![0]),
})

/**
 * Exact matching matters: '密码' is also part of '新密码' and '确认密码', and '登录' is part of '马上登录'.
 */
const input = (place: Page | Locator, label: string) => place.getByLabel(label, { exact: true })
const tap = (place: Page | Locator, name: string) => place.getByRole('button', { name, exact: true }).click()

test('a new user registers with their firm and signs in', async ({ page, context, lastCode }) => {
  await page.goto('/')
  await tap(page, '马上注册')
  const form = window(page, 'login_reg_win')
  await tap(form, '获取验证码')
  await expect(form).toContainText('请输入手机号')

  // The country code, the spaces and the hyphen must disappear, leaving the eleven digits.
  await input(form, '手机号').fill('+86 139 0013-9000')
  await expect(input(form, '手机号')).toHaveValue('13900139000')
  await tap(form, '获取验证码')
  // After a code has been sent, the button shows the remaining seconds as its name. Pressing it
  // then only gives a hint.
  await form.getByRole('button', { name: /^\d+s$/ }).click()
  await expect(page.getByRole('status')).toHaveText('请稍后获取')
  await input(form, '密码').fill('longer than it may be')
  await expect(form).toContainText('密码不能超过12位')
  await input(form, '密码').fill('welcome1')
  // A wrong code keeps the form open, so the right one can be entered in the same place.
  await input(form, '验证码').fill('12')
  await tap(form, '下一步')
  await expect(form).toContainText('验证码错误')
  await input(form, '验证码').fill(lastCode())
  await tap(form, '下一步')

  const firm = window(page, 'login_reg_cmp_win')
  // The full-width comma is removed from the input, but the message about it still appears.
  await input(firm, '公司名称').fill('没有，这家公司')
  await expect(input(firm, '公司名称')).toHaveValue('没有这家公司')
  await expect(firm).toContainText('公司名称不能包含特殊字符')
  // The symbol has been removed, so the rest of the form does not show the error any more.
  await firm.getByRole('radio', { name: 'IC分销商' }).click()
  await expect(firm).not.toContainText('公司名称不能包含特殊字符')
  await tap(firm, '提交')
  await expect(firm).toContainText('未找到该公司的工商注册信息，请重新输入')
  await input(firm, '公司名称').fill(await registeredFirm(page))
  await firm.getByRole('radio', { name: '电子产品企业' }).click()
  // The request never reaches the server, so no account exists yet. The sign-in offered by the
  // dialog must therefore fail, and the same form can be submitted again.
  await loseRequest(context, 'Api/login/register')
  await tap(firm, '提交')
  await tap(page, '确认提交')
  await tap(page.getByRole('alertdialog', { name: '没有收到回复' }), '登录')
  await expect(page.getByRole('status')).toHaveText('账号或密码错误')
  await tap(firm, '提交')
  await tap(page, '确认提交')
  await tap(window(page, 'login_reg_success_win'), '马上登录')
  // Continuing from the success window must also close the registration form beneath it.
  await expect(form).toHaveCount(0)

  await signIn(page, '13900139000', 'welcome1')
})

test('a corrected phone number gets its code at once; another code for the same number may follow a question', async ({
  page,
  context,
  server,
}) => {
  const operation = 'Api/login/getVerificationCode'
  await page.goto('/')
  await tap(page, '马上注册')
  const form = window(page, 'login_reg_win')
  // The reply for the first number is held until the second number has been dealt with. Only then
  // can the test show that a late reply for one number does not affect what the app remembers
  // about another.
  const earlier = await holdReply(context, operation)
  await input(form, '手机号').fill('13900139001')
  await tap(form, '获取验证码')
  // Waiting until the first request has been made ensures that `loseReply` applies to the second
  // one, for the corrected number.
  await earlier.asked
  await loseReply(context, operation)
  await input(form, '手机号').fill('13900139002')
  await tap(form, '获取验证码')
  await expect(page.getByRole('status')).toHaveText(NO_REPLY)
  // The late reply belongs to the first number, so the question about the second number must still
  // be asked below.
  earlier.arrive()

  const question = page.getByRole('alertdialog', { name: '上次获取没有收到回复，验证码可能已经发送' })
  // Cancelling sends nothing and leaves the question in force, so it is asked again on the next
  // attempt. Confirming does send a request, which the server refuses as too frequent.
  await tap(form, '获取验证码')
  await tap(question, '取消')
  await tap(form, '获取验证码')
  await tap(question, '重新获取')
  await expect(page.getByRole('status')).toContainText('验证码发送过于频繁')
  // One message for each number: the lost reply still sent a code, while the cancelled and the
  // refused attempt sent none.
  expect(server.sms).toHaveLength(2)
})

test('a malformed address of another server is refused', async ({ page }) => {
  await page.goto('/')
  await tap(page, '接口地址')
  const dialog = page.getByRole('alertdialog')
  // The port is out of range, since ports end at 65535.
  await dialog.getByRole('textbox').fill('192.168.1.5:99999')
  await tap(dialog, '确定')
  await expect(page.getByRole('status')).toHaveText('本地接口地址有误')
})

/** Uses a name with brackets, which must not be removed like symbols. */
async function registeredFirm(page: Page): Promise<string> {
  // Searching for the opening bracket yields only firms that have one in their name. At least one
  // must exist, or reading the name of the last one fails.
  const reply = await page.request.post('/Api/customer/findEnterpriseSim', { form: { EnterpriseName: '（' } })
  return (await reply.json()).data.at(-1).name
}

test('a forgotten password can be reset; both inputs must match', async ({ page, context, lastCode }) => {
  // Recording starts before the form is used, so that an empty list later proves that no reset was
  // sent.
  const resets = posted(page, 'Api/user/edit')
  await signIn(page, 'engineer')
  // The number is read while the user is signed in, from what the app itself has stored.
  const phone = await page.evaluate(() => JSON.parse(localStorage.userInfo).phone as string)
  await page.evaluate(() => globalThis.window.host.sendEvent('logOutEvent'))

  await tap(page, '忘记密码')
  const recovery = window(page, 'login_forget_password')
  await tap(recovery, '提交')
  await expect(page.getByRole('status')).toHaveText('请输入手机号')
  await expect(recovery).toContainText('请输入验证码')
  await input(recovery, '手机号').fill('13900000000')
  // Moving the focus out of the phone number is enough to have it checked; nothing is submitted.
  await input(recovery, '验证码').focus()
  await expect(recovery).toContainText('该手机号未注册')
  await input(recovery, '手机号').fill(phone)
  await tap(recovery, '获取验证码')
  await expect(recovery.getByRole('button', { name: /^\d+s$/ })).toBeVisible()
  await input(recovery, '验证码').fill(lastCode())
  await input(recovery, '新密码').fill('another1')
  await input(recovery, '确认密码').fill('another1')
  // The first password is changed after its confirmation was filled in, so comparing them only
  // while the confirmation is typed would miss the difference.
  await input(recovery, '新密码').fill('another2')
  await tap(recovery, '提交')
  await expect(page.getByRole('status')).toHaveText('密码不一致')
  expect(resets).toEqual([])

  // The password is changed, but the app does not learn of it. The second attempt is refused.
  await input(recovery, '确认密码').fill('another2')
  // The server has now stored 'another2' and used up the code, so the attempt with 'another3' is
  // refused. Signing in from that dialog must try the password submitted earlier.
  await loseReply(context, 'Api/user/edit')
  await tap(recovery, '提交')
  await tap(page.getByRole('alertdialog', { name: '没有收到回复' }), '关闭')
  await input(recovery, '新密码').fill('another3')
  await input(recovery, '确认密码').fill('another3')
  await tap(recovery, '提交')
  await tap(page.getByRole('alertdialog', { name: '验证码错误或已过期' }), '登录')
  await expect(page.getByRole('status')).toHaveText('登录成功，密码是您之前提交的那一个')
  await expect(recovery).toHaveCount(0)
  await page.evaluate(() => globalThis.window.host.sendEvent('logOutEvent'))
  // The remembered password must be the one that the server accepted, 'another2', and not
  // 'another3', which was typed last.
  await expect(input(page, '密码')).toHaveValue('another2')
})

test('a forgotten password is not reset after its form has closed', async ({ page, context, server, lastCode }) => {
  await page.goto('/')
  const recovery = window(page, 'login_forget_password')
  // The code is passed as a function because it can be requested only after the phone number has
  // been filled in.
  async function fillIn(code: () => Promise<string>) {
    await tap(page, '忘记密码')
    await input(recovery, '手机号').fill(server.world.user(102)!.phone)
    await input(recovery, '验证码').fill(await code())
    await input(recovery, '新密码').fill('another1')
    await input(recovery, '确认密码').fill('another1')
    await tap(recovery, '提交')
  }
  // With this reply held, the form can be closed while its submission is still under way.
  const account = await holdReply(context, 'Api/account/verifyPhoneAccount')
  await fillIn(async () => {
    await tap(recovery, '获取验证码')
    await expect(recovery.getByRole('button', { name: /^\d+s$/ })).toBeVisible()
    return lastCode()
  })
  // The progress bar shows that the submission is waiting. Going back before that would not test
  // an interrupted reset.
  await expect(recovery.getByRole('progressbar')).toBeVisible()
  await page.goBack()
  await expect(recovery).toHaveCount(0)
  account.arrive()
  // The new password must be refused, as the reply that arrived after closing may not continue the
  // reset.
  await logIn(page, 'sales', 'another1')
  await expect(page.getByRole('status')).toHaveText('账号或密码错误')

  // The same code still works, because the interrupted attempt did not use it. This reset
  // succeeds, which shows that the first one stopped because its form was closed and not because
  // of its input.
  await fillIn(async () => lastCode())
  const login = window(page, 'login_to_login')
  await input(login, '账号').fill('sales')
  await input(login, '密码').fill('another1')
  await tap(login, '登录')
  await expect(login).toHaveCount(0)
})

test.describe('a signed-in user', () => {
  // The `app` fixture used below provides a page on which this account is already signed in.
  test.use({ account: 'sales' })

  test('changes their password if the old one and the rules match; the phone remembers only the new one', async ({
    app: page,
  }) => {
    await page.getByLabel('个人中心').click()
    await tap(page, '密码修改')
    const form = window(page, 'my_pwd_win')
    const [old, fresh, repetition] = ['请输入旧密码', '请输入新密码', '请再次输入密码'].map((text) =>
      form.getByPlaceholder(text),
    )
    // Each row breaks one rule, and the successful one must come last because it closes the form.
    // The lengths lie just outside the limits of 6 and 12: 'abc12' has five characters,
    // 'abc1234567890' has thirteen.
    for (const [values, answer] of [
      [['', 'abc123', 'abc123'], '请输入旧密码'],
      [['velmor1', 'abcdefgh', 'abcdefgh'], '请输入数字+字母组合密码'],
      [['velmor1', 'abc12', 'abc12'], '请输入6-12位字母数字组合密码'],
      [['velmor1', 'abc1234567890', 'abc1234567890'], '请输入6-12位字母数字组合密码'],
      [['velmor1', 'abc123', 'abc124'], '新密码输入不一致'],
      [['velmor2', 'abc123', 'abc123'], '旧密码错误'],
      [['velmor1', 'abc123', 'abc123'], '修改成功'],
    ] as const) {
      await old.fill(values[0])
      await fresh.fill(values[1])
      await repetition.fill(values[2])
      await tap(form, '提交')
      await expect(page.getByRole('status')).toHaveText(answer)
    }
    await expect(form).toHaveCount(0)

    const signOut = () => page.evaluate(() => globalThis.window.host.sendEvent('logOutEvent'))
    await signOut()
    await expect(input(page, '密码')).toHaveValue('abc123')
    await signIn(page, 'engineer')
    await signOut()
    await expect(input(page, '账号')).toHaveValue('engineer')
    // Signing in as another user replaces the kept entry, so nothing remains of the first account.
    expect(await page.evaluate(keptPasswords)).toEqual(['account:engineer'])
  })

  test('changes their password again after attempts whose reply or request was lost', async ({
    app: page,
    context,
  }) => {
    await openWin(page, 'my_pwd_win')
    const form = window(page, 'my_pwd_win')
    await form.getByPlaceholder('请输入旧密码').fill('velmor1')
    // The old password in the form stays 'velmor1' throughout. After the lost reply the server
    // already has 'abc123', and the lost request changes nothing, so the third attempt must
    // succeed although the typed old password is out of date.
    for (const [password, answer, lose] of [
      ['abc123', NO_REPLY, loseReply],
      ['abc124', NO_REPLY, loseRequest],
      ['abc125', '修改成功', undefined],
    ] as const) {
      await lose?.(context, 'Api/user/edit')
      await form.getByPlaceholder('请输入新密码').fill(password)
      await form.getByPlaceholder('请再次输入密码').fill(password)
      await tap(form, '提交')
      await expect(page.getByRole('status')).toHaveText(answer)
      // The message has to disappear before the next round; otherwise the same text from the
      // previous attempt could satisfy the check.
      await expect(page.getByRole('status')).toHaveCount(0)
    }
    await page.evaluate(() => globalThis.window.host.sendEvent('logOutEvent'))
    await signIn(page, 'sales', 'abc125')
  })

  test('changes their name and crops a new picture', async ({ app: page, server }) => {
    await page.getByLabel('个人中心').click()
    await tap(page, '个人资料')
    const form = window(page, 'my_info_win')
    await input(form, '手机').fill('1390013')
    await tap(form, '提交')
    await expect(page.getByRole('status')).toHaveText('请输入有效的手机号码')
    // Leaving with unsaved input asks first, and cancelling must keep the form and its content.
    await page.goBack()
    await tap(page.getByRole('alertdialog', { name: '确认离开吗？' }), '取消')
    // Full-width digits with spaces between them must be accepted as a phone number.
    await input(form, '手机').fill('１３９ ００１３ ９００１')
    await input(form, '姓名').fill('陆知远')
    await tap(form, '提交')
    await expect(page.getByRole('heading', { name: '陆知远' })).toBeVisible()

    // The number was changed on another phone. Saving a new name must not restore the old number.
    await tap(page, '个人资料')
    // This is the server's own record, not a copy: setting the phone changes what the server
    // holds, and the check after saving reads the same object.
    const user = server.world.user(102)!
    user.phone = '13900139002'
    await input(form, '姓名').fill('陆知遥')
    await tap(form, '提交')
    await expect(page.getByRole('heading', { name: '陆知遥' })).toBeVisible()
    expect(user).toMatchObject({ nickname: '陆知遥', phone: '13900139002' })

    const choose = async (name: string, content: string) => {
      await tap(page, '修改头像')
      // Waiting starts before the tap, since the event could otherwise pass unnoticed. It is
      // awaited only afterwards, because the tap causes it.
      const chooser = page.waitForEvent('filechooser')
      await tap(page, '从相册获取')
      await (await chooser).setFiles({ name, mimeType: 'image/svg+xml', buffer: Buffer.from(content) })
    }
    // The file claims to be an SVG but is not one, so the app must report it without opening the
    // cropping page.
    await choose('broken.svg', 'no picture')
    await expect(page.getByRole('status')).toHaveText('图片无法打开')
    await expect(page.locator('[data-page=mask_imgclip]')).toHaveCount(0)
    await choose('wide.svg', redAndBlue)
    await expect(page.locator('[data-page=mask_imgclip] img')).toBeVisible()
    // From the centre of the picture, which shows both halves, to the blue half.
    await page.mouse.move(300, 400)
    await page.mouse.down()
    // Dragging 300 pixels to the left brings the blue right half into the frame. The steps produce
    // moves in between, as a finger would.
    await page.mouse.move(0, 400, { steps: 4 })
    await page.mouse.up()
    await tap(page, '确定')
    const portrait = window(page, 'home_mine').locator('.user-avatar img')
    // Opaque blue at the left edge means that the crop followed the drag; the uncropped picture is
    // red there. Polling allows for the time until the new portrait is shown.
    await expect.poll(() => portrait.evaluate(leftEdge)).toEqual([0, 0, 255, 255])
  })
})

/**
 * Runs inside the page, so it cannot use anything from this module. It lists the keys of the
 * stored entries, leaving out the one named 'key', which belongs to no account.
 */
const keptPasswords = () =>
  new Promise((resolve) => {
    const open = indexedDB.open('velmor-credentials')
    open.onsuccess = () => {
      const keys = open.result.transaction('kept').objectStore('kept').getAllKeys()
      keys.onsuccess = () => resolve(keys.result.filter((key) => key !== 'key'))
    }
  })

/**
 * Two squares side by side, red on the left and blue on the right, so a single pixel tells which
 * part was kept.
 */
const redAndBlue = `<svg xmlns="http://www.w3.org/2000/svg" width="1200" height="600">
  <rect width="600" height="600" fill="#f00"/><rect x="600" width="600" height="600" fill="#00f"/></svg>`

/**
 * Also runs inside the page. The picture must be decoded before it is drawn, or the canvas could
 * stay empty. The result is the red, green, blue and alpha value of one pixel near the left edge.
 */
async function leftEdge(image: Element) {
  const picture = image as HTMLImageElement
  await picture.decode()
  const paper = new OffscreenCanvas(picture.naturalWidth, picture.naturalHeight).getContext('2d')!
  paper.drawImage(picture, 0, 0)
  return [...paper.getImageData(4, 150, 1, 1).data]
}

test('a newer version must be installed, and a failed download can be retried', async ({ page, context }) => {
  // The notes mix harmless markup with an image whose error handler would change the page title.
  // The bold text must survive, the image must vanish and the title must stay as it was.
  const content = '<b>更快</b><img src="x" onerror="document.title = \'run\'">'
  // Only the first download fails; the route added later answers the second attempt.
  await context.route('**/app/velmor_9.0.0.apk', (route) => route.fulfill({ status: 500 }), { times: 1 })
  await page.goto('/')
  await openWin(page, 'appupdate_frm', { data: { appType: 'android', versionNum: '9.0.0', size: '8', content } })
  const prompt = page.getByRole('alertdialog', { name: '发现新版本!' })
  await expect(prompt).toContainText('软件版本: V9.0.0')
  await expect(prompt.locator('b')).toHaveText('更快')
  await expect(prompt.locator('img')).toHaveCount(0)
  await expect(page).toHaveTitle('Velmor')

  await tap(prompt, '立即更新')
  await expect(prompt).toContainText('更新时出现异常，服务器错误。')
  await context.route('**/app/velmor_9.0.0.apk', (route) => route.fulfill({ body: 'package' }))
  await tap(prompt, '立即更新')
  const download = page.waitForEvent('download')
  await tap(prompt, '立即安装')
  expect((await download).suggestedFilename()).toBe('velmor.apk')
})

test('the release notes start with the newest version', async ({ app: page }) => {
  await page.getByLabel('个人中心').click()
  await tap(page, '更新日志')
  const log = window(page, 'version_win')
  const newest = await log.locator('p').innerText()
  // Index 1 is the second entry of the list, so a different text shows that the page had opened
  // with another version.
  await input(log, '版本').selectOption({ index: 1 })
  await expect(log.locator('p')).not.toHaveText(newest)
})

test.describe('a phone without permissions', () => {
  // An empty list withholds all permissions, which makes the app ask for them.
  test.use({ permissions: [] })

  test('permissions are requested once, before the sign-in', async ({ page }) => {
    await page.goto('/')
    await tap(page.getByRole('alertdialog', { name: '权限' }), '好的')
    await expect(page.locator('[data-page=apppermission_frm]')).toHaveCount(0)
    await page.reload()
    // A count of zero would hold at once after the reload, so the prompt is given time to appear
    // first.
    await wait(page, 1500)
    await expect(page.locator('[data-page=apppermission_frm]')).toHaveCount(0)
  })
})

test('the back key on the sign-in page leaves the app, once', async ({ page }) => {
  // Another page is visited first, so that there is an entry in the history to return to. A single
  // step back must reach it.
  await page.goto('/manifest.webmanifest')
  await page.goto('/')
  await input(page, '账号').click()
  await page.goBack()
  await expect(page).toHaveURL(/manifest/)
})

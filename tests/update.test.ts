import { expect, openWin, test, window } from './app.ts'

test('the app opens without a line once it has been opened with one', async ({ page, context, server }) => {
  // On this machine's own name nothing is kept.
  const address = server.url.replace('localhost', '127.0.0.1')
  await page.goto(address)
  await page.evaluate(() => navigator.serviceWorker.ready)
  await context.setOffline(true)
  await page.goto(address)
  await expect(page.getByRole('button', { name: '登录' })).toBeVisible()
})

test('a new version waits until nothing lies over the home window', async ({ app: page }) => {
  await openWin(page, 'home_mine')
  await page.evaluate(() => globalThis.window.host.sendEvent('smartupdatefinish'))
  await page.waitForTimeout(300)
  const question = page.getByText('新版本已上线!')
  await expect(question).toHaveCount(0)
  await window(page, 'home_mine').getByRole('button', { name: '返回' }).click()
  await expect(question).toBeVisible()
})

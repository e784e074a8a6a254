/*
 * Checks that the app can start without a network after one visit, and that the question about a
 * new version does not interrupt work in another window.
 */
import { expect, openWin, test, wait, window } from './app.ts'

test('the app starts offline once it has been loaded', async ({ page, context, server }) => {
  // The service worker is disabled on localhost.
  const address = server.url.replace('localhost', '127.0.0.1')
  await page.goto(address)
  // Until a worker is active, nothing could answer the next visit without a network.
  await page.evaluate(() => navigator.serviceWorker.ready)
  await context.setOffline(true)
  await page.goto(address)
  await expect(page.getByRole('button', { name: '登录' })).toBeVisible()
})

test('a new version waits until only the home window is open', async ({ app: page }) => {
  await openWin(page, 'home_mine')
  await page.evaluate(() => globalThis.window.host.sendEvent('smartupdatefinish'))
  // Gives the question time to appear, since a count of 0 would pass at once.
  await wait(page, 300)
  const question = page.getByText('新版本已上线!')
  await expect(question).toHaveCount(0)
  await window(page, 'home_mine').getByRole('button', { name: '返回' }).click()
  await expect(question).toBeVisible()
})

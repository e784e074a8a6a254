import { expect, test as base, type Page } from '@playwright/test'
import type { HostConsole } from '../src/host'

declare global { interface Window { host: HostConsole } }

/** Signs in as a person does and answers once the home window stands. */
export async function signIn(page: Page, account = 'admin', password = 'velmor1') {
  await page.goto('/')
  await page.getByLabel('账号', { exact: true }).fill(account)
  await page.getByLabel('密码', { exact: true }).fill(password)
  await page.getByRole('button', { name: '登录' }).click()
  await expect(window(page, 'login')).toHaveCount(0)
  // The sign-in has just selected the first tab, and the tab bar takes no second tap within 300 ms.
  await page.waitForTimeout(300)
}

/** An open window, by name. */
export const window = (page: Page, name: string) => page.locator(`[data-window="${name}"]`)

/** Opens any page as another page would: the quickest way to what a test is about. */
export const openWin = (page: Page, name: string, pageParam: object = {}, shown = name) =>
  page.evaluate(([name, pageParam, shown]) => globalThis.window.host.openWin({ name, page: shown, pageParam }), [name, pageParam, shown] as const)

/** A page with somebody signed in: `admin`, unless the test names another with `test.use({ account: 'sales' })`. */
export const test = base.extend<{ account: string; app: Page }>({
  account: ['admin', { option: true }],
  app: async ({ page, account }, use) => {
    await signIn(page, account)
    await use(page)
  },
})

export { expect }

import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { getRequestListener } from '@hono/node-server'
import { expect, test as base, type Page } from '@playwright/test'
import { createApp } from '../server/app'
import { servePages } from '../server/pages'
import type { HostConsole } from '../src/host'
import { noteRequests } from './requests'

declare global {
  interface Window {
    host: HostConsole
  }
}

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
  page.evaluate(([name, pageParam, shown]) => globalThis.window.host.openWin({ name, page: shown, pageParam }), [
    name,
    pageParam,
    shown,
  ] as const)

/** The built app and a sample back-end of its own, fresh as after a start. */
export function startServer() {
  /** The texts of the SMS it has sent. */
  const sms: string[] = []
  const app = createApp({ sendSms: (_, text) => sms.push(text) })
  app.get('*', servePages('dist'))
  const { fetch, attachment } = noteRequests(app.fetch)
  const server = createServer(getRequestListener(fetch)).listen(0)
  return {
    url: `http://localhost:${(server.address() as AddressInfo).port}`,
    sms,
    requests: attachment,
    world: app.world,
    stop() {
      server.closeAllConnections()
      server.close()
      app.world.objects.clear()
    },
  }
}

/**
 * Each test has a server of its own: nothing that one test writes meets another. `app` is a page with somebody signed in:
 * `admin`, unless the test names another, `test.use({ account: 'sales' })`.
 */
export const test = base.extend<{ server: ReturnType<typeof startServer>; account: string; app: Page }>({
  server: async ({}, use, testInfo) => {
    const server = startServer()
    await use(server)
    server.stop()
    await testInfo.attach(...(await server.requests()))
  },
  baseURL: ({ server }, use) => use(server.url),
  account: ['admin', { option: true }],
  app: async ({ page, account }, use) => {
    await signIn(page, account)
    await use(page)
  },
})

export { expect }

import { writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { getRequestListener } from '@hono/node-server'
import { expect, test as base, type BrowserContext, type Locator, type Page } from '@playwright/test'
import { createApp, type AppOptions } from '../server/app'
import { servePages } from '../server/pages'
import type { Stored } from '../server/store/table'
import type { TableDefinition, World } from '../server/store/world'
import type { HostConsole } from '../src/host'
import type { PageName, ParamsOf } from '../src/kit/pages'
import { restartClock, setClock } from './clock'
import { slowDown, slowReply } from './connection'
import './lookup'
import { noteRequests } from './requests'

declare global {
  interface Window {
    host: HostConsole
  }
}

/** Fills in the sign-in page and submits it. */
export async function logIn(page: Page, account = 'admin', password = 'velmor1') {
  await page.getByLabel('账号', { exact: true }).fill(account)
  await page.getByLabel('密码', { exact: true }).fill(password)
  await page.getByRole('button', { name: '登录' }).click()
}

/** Waits by the phone's own clock: its earlier timers of the same length have ended by then, however slow it is. */
export const wait = (page: Page, ms: number) => page.evaluate((ms) => new Promise((done) => setTimeout(done, ms)), ms)

/** Signs in as a user would, and waits for the home window and the user's rights. */
export async function signIn(page: Page, account?: string, password?: string) {
  await page.goto('/')
  await logIn(page, account, password)
  await expect(window(page, 'login')).toHaveCount(0)
  await page.waitForFunction(() => localStorage.menuAuthority && localStorage.userPer)
  // The sign-in has just selected the first tab, and the tab bar ignores further taps for 300 ms.
  await wait(page, 300)
}

/** An open window, by name. */
export const window = (page: Page, name: string) => page.locator(`[data-window="${name}"]`)

/** Opens a page directly, as other pages do. */
export const openWin = <P extends PageName>(page: Page, shown: P, pageParam?: ParamsOf<P>, name: string = shown) =>
  page.evaluate(([name, shown, pageParam]) => globalThis.window.host.openWin({ name, page: shown, pageParam }), [
    name,
    shown,
    pageParam ?? {},
  ] as const)

/** Returns the first sample record for which the test holds. */
export const sample = <R extends Stored>(world: World, table: TableDefinition<R>, isWanted: (record: R) => unknown) =>
  world.table(table).all().find(isWanted)!

/** The rows of a table without its headings. */
export const rows = (place: Page | Locator) => place.locator('[role=row]:has([role=cell])')

/** The search box of the front list. */
export const search = (page: Page) => page.getByRole('search').getByRole('textbox')

/** A field of a form, by its label. */
export const field = (form: Locator, label: string) =>
  form
    .locator('.form-field')
    .filter({ has: form.page().locator('.form-field-label').getByText(label, { exact: true }) })

/** Opens the picker of a control and chooses the first row, or the first one that contains the name. */
export async function choose(control: Locator, name?: string) {
  await control.click()
  const picker = control.page().locator('[data-window]').last()
  const choices = picker.locator('.choice')
  await choices.first().waitFor()
  const box = picker.getByPlaceholder('搜索')
  if (name && (await box.count())) await box.fill(name)
  await (name ? choices.filter({ hasText: name }) : choices).first().click()
  await picker.getByRole('button', { name: '提交' }).click()
}

/** Filters a list that has a filter panel by the first choice of a field that contains the text. */
export async function filterBy(list: Locator, label: string, choice: string) {
  await list.getByRole('button', { name: /^筛选/ }).click()
  const panel = list.locator('.filter-panel')
  await panel.getByRole('button', { name: label, exact: true }).click()
  await panel.locator('.choices').getByRole('button', { name: choice }).first().click()
  await panel.getByRole('button', { name: '提交', exact: true }).click()
}

/** Collects the request bodies that the page sends to an operation from now on. */
export function posted(page: Page, operation: string) {
  const bodies: Record<string, unknown>[] = []
  page.on('request', (request) => {
    if (request.url().endsWith(`/${operation}`)) bodies.push(request.postDataJSON())
  })
  return bodies
}

/** Writes a PNG of 1200 × 900 random pixels, which is large enough for a thumbnail. */
export async function drawPhoto(page: Page, path: string) {
  const drawn = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 1200, height: 900 })
    const paper = canvas.getContext('2d')!
    const pixels = paper.createImageData(1200, 900)
    pixels.data.forEach((_, i) => {
      pixels.data[i] = i % 4 === 3 ? 255 : Math.random() * 255
    })
    paper.putImageData(pixels, 0, 0)
    return canvas.toDataURL().split(',')[1]
  })
  writeFileSync(path, Buffer.from(drawn, 'base64'))
}

/** Drags slowly from one point to another. `held` runs before the finger is lifted. */
export async function drag(page: Page, from: [number, number], to: [number, number], held?: () => Promise<unknown>) {
  const session = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints })
  await touch('touchStart', { x: from[0], y: from[1] })
  for (let part = 0.1; part < 1.05; part += 0.1) {
    await touch('touchMove', { x: from[0] + (to[0] - from[0]) * part, y: from[1] + (to[1] - from[1]) * part })
    await page.waitForTimeout(20)
  }
  await held?.()
  await touch('touchEnd')
}

/** Starts the built app with a new sample back-end. */
export function startServer(options: AppOptions = {}, isSlow = false) {
  /** The text messages that it has sent. */
  const sms: string[] = []
  const app = createApp({ sendSms: (_, text) => sms.push(text), ...options })
  app.get('*', servePages('dist'))
  const { fetch, attachment } = noteRequests(async (request, ...rest) => {
    const response = await app.fetch(request, ...rest)
    if (isSlow && request.url.includes('/Api/')) await slowReply()
    return response
  })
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

export interface PhoneOptions {
  /** The account that the `app` fixture signs in with. */
  account: string
  /** Whether the phone and its connection are slow. */
  isSlow: boolean
}

/**
 * Gives each test a server of its own. `app` is a page with a signed-in user: `admin`, unless the test sets another one
 * with `test.use({ account: 'sales' })`.
 */
export const test = base.extend<
  PhoneOptions & {
    server: ReturnType<typeof startServer>
    serverOptions: AppOptions
    app: Page
    /** Opens the app on another phone and signs in. */
    signedIn: (account: string) => Promise<Page>
  }
>({
  isSlow: [false, { option: true }],
  /** The pages of all contexts show the time of the tests. */
  browser: [
    async ({ browser }, use) => {
      const newContext = browser.newContext.bind(browser)
      browser.newContext = async (options) => {
        const context = await newContext(options)
        await setClock(context)
        return context
      }
      await use(browser)
    },
    { scope: 'worker' },
  ],
  serverOptions: {},
  server: async ({ serverOptions, isSlow }, use, testInfo) => {
    restartClock()
    const server = startServer(serverOptions, isSlow)
    await use(server)
    server.stop()
    await testInfo.attach(...(await server.requests()))
  },
  baseURL: ({ server }, use) => use(server.url),
  account: ['admin', { option: true }],
  context: async ({ context }, use) => {
    await use(context)
    // The app may still be loading something.
    await context.unrouteAll({ behavior: 'ignoreErrors' })
  },
  page: async ({ page, isSlow }, use) => {
    if (isSlow) await slowDown(page)
    await use(page)
    await page.unrouteAll({ behavior: 'ignoreErrors' })
  },
  app: async ({ page, account }, use) => {
    await signIn(page, account)
    await use(page)
  },
  signedIn: async ({ browser, baseURL }, use) => {
    const contexts: BrowserContext[] = []
    await use(async (account) => {
      const context = await browser.newContext({ baseURL })
      contexts.push(context)
      const page = await context.newPage()
      await signIn(page, account)
      return page
    })
    await Promise.all(contexts.map((context) => context.close()))
  },
})

export { expect }

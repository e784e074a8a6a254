/**
 * How the built app does on a phone with a quarter of this machine's speed, each time beside a plain HTML page that
 * shows the same: `npm run bench`. Busy neighbours make the figures worse, so each is the best of several runs.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { gzipSync } from 'node:zlib'
import { chromium, type Page, type Response } from '@playwright/test'
import { signIn, startServer } from '../app'
import { executablePath } from '../chromium'
import { fields, plainRows, records } from './rows'
import { slowPhone } from './slowPhone'

const server = startServer()
const browser = await chromium.launch({ executablePath })
const phone = await browser.newContext({
  baseURL: server.url, viewport: { width: 390, height: 844 }, deviceScaleFactor: 2, isMobile: true, hasTouch: true, locale: 'zh-CN',
  permissions: ['notifications', 'geolocation'],
})
// Functions that are run in a page reach it with a call that keeps their names.
await phone.addInitScript('globalThis.__name = (fn) => fn')

interface Figures { app: number; plain: number; limit?: number }
const results: Record<string, Figures> = {}

const best = async (measure: () => Promise<number>, runs = 5) => {
  const figures: number[] = []
  while (figures.length < runs) figures.push(await measure())
  return Math.min(...figures)
}

const VIEWPORT = '<meta name="viewport" content="width=device-width">'

async function plainPage(html: string) {
  const page = await phone.newPage()
  await page.setContent(VIEWPORT + html)
  return page
}

/** What a page shows, as HTML with the styles that it needs. */
const copyOf = (page: Page) => page.evaluate(() => {
  const styles = [...document.styleSheets].flatMap(({ cssRules }) => [...cssRules])
    .filter((rule) => rule instanceof CSSStyleRule && document.querySelector(`:is(${rule.selectorText})`))
  return `<style>${styles.map(({ cssText }) => cssText).join('\n')}</style>${document.body.innerHTML}`
})

async function firstScreen() {
  const page = await phone.newPage()
  const files: Response[] = []
  page.on('response', (response) => { if (/\.(js|css)$/.test(response.url())) files.push(response) })
  await page.goto('/')
  await page.getByLabel('账号', { exact: true }).fill('a')
  const packed = (await Promise.all(files.map((file) => file.body()))).map((body) => gzipSync(body).length)
  results['scripts and styles until the sign-in page can be typed into, KB gzip'] = {
    app: packed.reduce((sum, size) => sum + size) / 1024, plain: gzipSync(await copyOf(page)).length / 1024, limit: 100,
  }
  await page.close()
}

/** Long enough for all that the app fetches ahead after its start. */
const IDLE = 10_000

async function idling() {
  const page = await phone.newPage()
  const { longestTask } = await slowPhone(page)
  await signIn(page)
  const plain = await slowPhone(await plainPage(await copyOf(page)))
  results['longest task while idle after the sign-in, ms'] = {
    app: await longestTask(() => page.waitForTimeout(IDLE)), plain: await plain.longestTask(() => page.waitForTimeout(IDLE)), limit: 50,
  }
  return page
}

const LIST = '[data-window=customer_list_win]'
const IN_FRAME = `${LIST} .frame > *`

/** The business menu opens a list whose code is there already. */
async function opening(page: Page) {
  const { tapToPaint } = await slowPhone(page)
  const entry = (menu: Page) => menu.getByRole('button', { name: '客户', exact: true }).first()
  const openMenu = async () => {
    await page.getByRole('button', { name: '协同' }).tap()
    await page.waitForTimeout(600)
  }
  const open = async () => {
    await openMenu()
    const ms = await tapToPaint(entry(page), IN_FRAME)
    await page.waitForTimeout(1000)
    await page.locator(LIST).getByLabel('返回').tap()
    await page.locator(LIST).waitFor({ state: 'detached' })
    return ms
  }
  await open()
  const ms = await best(open)

  await openMenu()
  const menu = await plainPage(await copyOf(page))
  await entry(page).tap()
  await page.locator(IN_FRAME).first().waitFor()
  await menu.evaluate((list) => addEventListener('click', () => document.querySelector('.host-windows')!.insertAdjacentHTML('beforeend', list)),
    await page.locator(LIST).evaluate((list) => list.outerHTML))
  const plain = await slowPhone(menu)
  results['from a tap until the window and its frame are painted, ms'] = {
    app: ms, limit: 50,
    plain: await best(async () => {
      const ms = await plain.tapToPaint(entry(menu), IN_FRAME)
      await menu.locator(LIST).evaluate((list) => list.remove())
      return ms
    }),
  }
}

const CUSTOMERS = `${LIST} [role=row] [role=cell]`
const CUSTOMER = '[data-window=customer_detail_win]'
const CONTENT = `${CUSTOMER} .card`

/** Gives the first customer of the list something to tell. */
async function visitFirst({ request }: Page) {
  const reply = await request.post('/Api/customer/queryList', { data: { page: 1, rows: 1, pageListType: 1 } })
  const { id: customerId } = (await reply.json()).data.list[0]
  for (const followContent of ['首次拜访', '送样品', '测试通过', '报价', '签订合同']) {
    await request.post('/Api/routineFollowUpRecord/save', { data: { customerId, followContent, followUpMethod: '上门拜访' } })
  }
}

/** Somebody who is signed in starts the app, opens the customers as soon as they can, and then one of them. */
async function firstCustomer(page: Page) {
  await visitFirst(page)
  await page.addInitScript(() => Object.defineProperty(window, 'host', {
    set: (host: typeof window.host) => host.openWin({ name: 'customer_list_win' }),
  }))
  const app = await slowPhone(page)
  const start = await best(() => app.startToPaint('/', CUSTOMERS))
  await page.waitForTimeout(IDLE)
  const list = await copyOf(page)

  const customer = page.locator(CUSTOMERS).first()
  const tap = await best(async () => {
    const ms = await app.tapToPaint(customer, CONTENT)
    await page.waitForTimeout(1000)
    await page.locator(CUSTOMER).getByLabel('返回').tap()
    await page.locator(CUSTOMER).waitFor({ state: 'detached' })
    return ms
  })
  await customer.tap()
  await page.waitForTimeout(1000)
  const content = await page.locator(CUSTOMER).evaluate((win) => win.outerHTML)

  const plain = await slowPhone(await phone.newPage())
  const plainServer = createServer((_, response) => response.end(`<!doctype html><meta charset="utf-8">${VIEWPORT}${list}`)).listen(0)
  const address = `http://localhost:${(plainServer.address() as AddressInfo).port}`
  results['start of the signed-in app until the first customers are painted, ms'] = {
    app: start, plain: await best(() => plain.startToPaint(address, CUSTOMERS)), limit: 600,
  }
  await plain.page.evaluate((html) => addEventListener('click', () => document.querySelector('.host-windows')!.insertAdjacentHTML('beforeend', html)), content)
  results['from a tap on a customer until their content is painted, ms'] = {
    app: tap, limit: 100,
    plain: await best(async () => {
      const ms = await plain.tapToPaint(plain.page.locator(CUSTOMERS).first(), CONTENT)
      await plain.page.locator(CUSTOMER).evaluate((win) => win.remove())
      return ms
    }),
  }
  plainServer.close()
}

const answer = (data: unknown) => ({ json: { code: 200, data } })

/** The customers' list with many rows loaded, and the page that shows them all as a plain table. */
async function tables(count: number) {
  const page = await phone.newPage()
  await page.route('**/Api/customer/queryFieldConf*', (route) => route.fulfill(answer(fields)))
  await page.route('**/Api/customer/queryList', (route) => {
    const { page } = route.request().postDataJSON()
    const list = page === 1 ? records(0, count) : records(count + (page - 2) * 10, 10)
    return route.fulfill(answer({ list, total: 9999, totalPage: 999 }))
  })
  await page.goto('/')
  await page.evaluate(() => window.host.openWin({ name: 'customer_list_win' }))
  await page.locator(`${LIST} [role=cell]`).first().waitFor()
  await page.waitForTimeout(IDLE)
  const plain = await plainPage(`<style>td { min-width: 100px; height: 56px }</style><div class="body" style="height: 100vh; overflow: auto"><table>${plainRows(0, count)}</table></div>`)
  return [await slowPhone(page), await slowPhone(plain)] as const
}
type Slow = Awaited<ReturnType<typeof slowPhone>>

/** There and back, down the rows and across the columns. */
async function scrolling({ longestTask, stroke }: Slow) {
  const across = (x: number, y: number, speed: number) => best(() => longestTask(async () => {
    await stroke(-x, -y, speed)
    await stroke(x, y, speed)
  }))
  return Math.max(await across(0, 5000, 3000), await across(900, 0, 1500))
}

const toEnd = (page: Page) => page.locator('.body').last().evaluate((body) => body.scrollTo(0, body.scrollHeight))

async function largeList() {
  const large = await tables(5000)
  const [app, plain] = large
  results['longest task while 5,000 rows of 20 columns scroll, ms'] = { app: await scrolling(app), plain: await scrolling(plain), limit: 50 }

  for (const [count, [app, plain]] of [[20, await tables(20)], [5000, large]] as const) {
    results[`work to scroll to the end and add a page to ${count} rows, ms`] = {
      app: await best(() => app.workFor(async () => {
        await toEnd(app.page)
        await app.page.waitForTimeout(500)
      })),
      plain: await best(() => plain.workFor(async () => {
        await toEnd(plain.page)
        await plain.page.locator('tbody').evaluate((body, rows) => body.insertAdjacentHTML('beforeend', rows), plainRows(count, 10))
        await plain.page.waitForTimeout(500)
      })),
    }
  }
}

await firstScreen()
const signedIn = await idling()
await opening(signedIn)
await firstCustomer(signedIn)
await largeList()

const shown = (ms: number) => Number(ms.toFixed(ms < 10 ? 1 : 0))
console.table(Object.fromEntries(Object.entries(results).map(([measure, { app, plain, limit }]) =>
  [measure, { app: shown(app), 'plain HTML': shown(plain), limit: limit ?? '', '': limit && app > limit ? 'too much' : '' }])))
await browser.close()
server.stop()

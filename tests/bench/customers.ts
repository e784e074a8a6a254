/*
 * Measures the list of customers: starting the app into it, opening one customer, and scrolling
 * and extending tables of 20 and 5,000 rows. The first part uses the sample data of the server and
 * compares the app with a static copy of its own HTML, served from a small local server. The
 * second part feeds the app generated rows through routes and compares it with a plain table of as
 * many rows. The figures of both go into the shared results, and the first part closes its page
 * before the second begins.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Page } from '@playwright/test'
import {
  answer,
  best,
  copyOf,
  IDLE,
  median,
  newPhone,
  phone,
  plainPage,
  results,
  signedInPage,
  usual,
  VIEWPORT,
} from './phone'
import { fields, plainRows, records } from './rows'
import { slowPhone } from './slowPhone'

const LIST = '[data-window=customer_list_win]'
const CUSTOMERS = `${LIST} [role=row] [role=cell]`
const CUSTOMER = '[data-window=customer_detail_win]'
const CONTENT = `${CUSTOMER} .card`

/** Adds follow-ups to the first customer. */
async function visitFirst({ request }: Page) {
  // Asks for a single row of the first page, so the follow-ups go to the customer at the top of
  // the server's list. The requests share the session of the page, which must be signed in.
  const reply = await request.post('/Api/customer/queryList', { data: { page: 1, rows: 1, pageListType: 1 } })
  const { id: customerId } = (await reply.json()).data.list[0]
  for (const followContent of ['首次拜访', '送样品', '测试通过', '报价', '签订合同']) {
    await request.post('/Api/routineFollowUpRecord/save', {
      data: { customerId, followContent, followUpMethod: '上门拜访' },
    })
  }
}

/** Opens the list of customers as early as possible. */
const openCustomers = (page: Page) =>
  page.addInitScript(() =>
    Object.defineProperty(window, 'host', {
      set: (host: typeof window.host) => host.openWin({ name: 'customer_list_win' }),
    }),
  )

const RUNS = 7

/**
 * The first start of the day: the session is stored, but the browser's cache is empty. Then the first tap on a
 * customer.
 */
async function coldStart() {
  const state = await phone.storageState()
  const starts: number[] = []
  const taps: number[] = []
  while (starts.length < RUNS) {
    // A new context for each run is what keeps the cache empty. The stored state brings only the
    // session along, so no run has to sign in.
    const context = await newPhone(state)
    const page = await context.newPage()
    await openCustomers(page)
    const app = await slowPhone(page)
    starts.push(await app.startToPaint('/', CUSTOMERS))
    // The time that a user needs to find the right customer.
    await page.waitForTimeout(2000)
    taps.push(await app.tapToPaint(page.locator(CUSTOMERS).first(), CONTENT))
    await context.close()
  }
  // With seven runs, the median is the fourth smallest figure.
  results['first start of the day until the first customers are painted, ms'] = { app: median(starts), limit: 700 }
  results['first tap on a customer until their content is painted, ms'] = { app: median(taps), limit: 100 }
}

/** Starts the app again with a filled cache, opens the customers, and then one of them. */
async function firstCustomer(page: Page) {
  // Comes first so that the customer already has follow-ups in each of the measurements below, the
  // cold ones included.
  await visitFirst(page)
  await coldStart()
  await openCustomers(page)
  const app = await slowPhone(page)
  const start = await usual(() => app.startToPaint('/', CUSTOMERS))
  // The copy is taken after the idle work has ended and before a customer is opened, so it holds
  // the list alone.
  await page.waitForTimeout(IDLE)
  const list = await copyOf(page)

  const customer = page.locator(CUSTOMERS).first()
  const tap = await usual(async () => {
    const ms = await app.tapToPaint(customer, CONTENT)
    await page.waitForTimeout(1000)
    await page.locator(CUSTOMER).getByLabel('返回').tap()
    // The next tap must not find the content of the window that is still closing.
    await page.locator(CUSTOMER).waitFor({ state: 'detached' })
    return ms
  })
  // Opens the customer once more, untimed, and leaves the window there to copy its HTML for the
  // plain page.
  await customer.tap()
  await page.waitForTimeout(1000)
  const content = await page.locator(CUSTOMER).evaluate((win) => win.outerHTML)

  const plain = await slowPhone(await phone.newPage())
  // Answers whatever path is asked for with the copied list. Port 0 lets the system pick a free
  // port, which is read back below.
  const plainServer = createServer((_, response) =>
    response.end(`<!doctype html><meta charset="utf-8">${VIEWPORT}${list}`),
  ).listen(0)
  const address = `http://localhost:${(plainServer.address() as AddressInfo).port}`
  results['later starts until the first customers are painted, ms'] = {
    app: start,
    plain: await best(() => plain.startToPaint(address, CUSTOMERS)),
    limit: 600,
  }
  // The listener belongs to the document that is loaded now. It has to be added after the plain
  // starts have been measured, as another navigation would drop it.
  await plain.page.evaluate(
    (html) =>
      addEventListener('click', () => document.querySelector('.host-windows')!.insertAdjacentHTML('beforeend', html)),
    content,
  )
  results['later taps on a customer until their content is painted, ms'] = {
    app: tap,
    limit: 100,
    plain: await best(async () => {
      const ms = await plain.tapToPaint(plain.page.locator(CUSTOMERS).first(), CONTENT)
      // Takes the inserted window out again. Otherwise the content would already be there before
      // the next tap, and a further copy would be added with each run.
      await plain.page.locator(CUSTOMER).evaluate((win) => win.remove())
      return ms
    }),
  }
  plainServer.close()
}

/** The list of customers with many rows, and a plain HTML page with the same rows. */
async function tables(count: number) {
  const page = await phone.newPage()
  // Both routes have to be set before the page loads and the list opens, so that no reply of the
  // server gets in between.
  await page.route('**/Api/customer/queryFieldConf*', (route) => route.fulfill(answer(fields)))
  await page.route('**/Api/customer/queryList', (route) => {
    const { page } = route.request().postDataJSON()
    // The first page brings the whole table at once, later ones ten rows that continue it. With a
    // count of 20, page 2 starts at row 20 and page 3 at row 30.
    const list = page === 1 ? records(0, count) : records(count + (page - 2) * 10, 10)
    return route.fulfill(answer({ list, total: 9999, totalPage: 999 }))
  })
  await page.goto('/')
  await page.evaluate(() => window.host.openWin({ name: 'customer_list_win' }))
  await page.locator(`${LIST} [role=cell]`).first().waitFor()
  await page.waitForTimeout(IDLE)
  const plain = await plainPage(
    `<style>td { min-width: 100px; height: 56px }</style><div class="body" style="height: 100vh; overflow: auto"><table>${plainRows(0, count)}</table></div>`,
  )
  return [await slowPhone(page), await slowPhone(plain)] as const
}
type Slow = Awaited<ReturnType<typeof slowPhone>>

/** Scrolls down and up, and sideways and back. */
async function scrolling({ longestTask, swipe }: Slow) {
  // Each run swipes there and back by the same distance, so the next one starts from the same
  // place. The best of five runs counts for a direction, and the worse direction is the result.
  const across = (x: number, y: number, speed: number) =>
    best(() =>
      longestTask(async () => {
        await swipe(-x, -y, speed)
        await swipe(x, y, speed)
      }),
    )
  return Math.max(await across(0, 5000, 3000), await across(900, 0, 1500))
}

const toEnd = (page: Page) =>
  page
    .locator('.body')
    .last()
    .evaluate((body) => body.scrollTo(0, body.scrollHeight))

async function largeList() {
  const large = await tables(5000)
  const [app, plain] = large
  results['longest task while 5,000 rows of 20 columns scroll, ms'] = {
    app: await scrolling(app),
    plain: await scrolling(plain),
    limit: 50,
  }

  // Both pairs exist before the loop starts, as the array is built first. The pair of 5,000 rows
  // is the one that was scrolled above.
  for (const [count, [app, plain]] of [
    [20, await tables(20)],
    [5000, large],
  ] as const) {
    results[`work to scroll to the end and add a page to ${count} rows, ms`] = {
      app: await best(() =>
        app.workFor(async () => {
          await toEnd(app.page)
          await app.page.waitForTimeout(500)
        }),
      ),
      plain: await best(() =>
        plain.workFor(async () => {
          await toEnd(plain.page)
          // Stands in for the page that the app adds at the end. The rows stay, so the five runs
          // take the small plain table from 20 to 70 rows.
          await plain.page
            .locator('tbody')
            .evaluate((body, rows) => body.insertAdjacentHTML('beforeend', rows), plainRows(count, 10))
          await plain.page.waitForTimeout(500)
        }),
      ),
    }
  }
}

/** The list of customers, short and long, and the details of one. */
export default async function customers() {
  const page = await signedInPage()
  await firstCustomer(page)
  await page.close()
  await largeList()
}

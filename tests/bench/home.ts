/*
 * Measures the start of the day: signing in, the code fetched for charts, and scrolling a board of
 * 300 to-dos. Signing in runs against the server's own to-dos. After that, a route supplies the
 * generated ones, which also holds for the reloads between runs. The last scroll needs the whole
 * board rendered, so it comes after a loop that brings in the remaining cards.
 */
import type { Page } from '@playwright/test'
import { answer, best, IDLE, results, signedInPage } from './phone'
import { slowPhone } from './slowPhone'

const CARD = '.todo .title'

/** The time from the tap on 登录 until the board shows its cards, without waiting for the server. */
async function signingIn(page: Page) {
  const phone = await slowPhone(page)
  return best(async () => {
    // Each run has to begin signed out, so both the session on the server and what the browser
    // stored are dropped before the page loads.
    await page.request.post('session/end')
    await page.evaluate(() => localStorage.clear())
    await page.goto('/')
    await page.getByLabel('账号', { exact: true }).fill('engineer')
    await page.getByLabel('密码', { exact: true }).fill('velmor1')
    // Leaves only requests made after the tap in the list, so the search below cannot pick up an
    // older one of the same path.
    await page.evaluate(() => performance.clearResourceTimings())
    const ms = await phone.tapToPaint(page.getByRole('button', { name: '登录' }), CARD)
    // Adds up how long the two replies took, to be taken off the measured time. If the cards
    // appear after 900 ms and the requests took 200 and 300 ms, the result is 400. A request that
    // was not made would throw here.
    const waited = await page.evaluate(() =>
      ['login/login', 'getToDoByUser']
        .map((path) => performance.getEntriesByType('resource').find(({ name }) => name.includes(path))!.duration)
        .reduce((sum, each) => sum + each),
    )
    await page.waitForTimeout(1000)
    return ms - waited
  })
}

const COUNT = 300

/** The to-dos of a busy day. */
const todos = Array.from({ length: COUNT }, (_, i) => ({
  id: i + 1,
  businessId: i + 1,
  updateTime: '2026-06-17 09:30:00',
  workflowId: 1,
  workflowName: `第${i}号电源改版项目`,
  ...(i % 2
    ? {
        toDoType: 'TASK',
        nodeState: 'DOING',
        alarmState: 'NORMAL',
        taskContent: `第${i}批样机的温升测试和数据整理`,
        previewOvertimeDate: '2026-06-21 18:00:00',
      }
    : {
        toDoType: 'APPROVAL',
        approvalName: '样品申请',
        createUserId: 102,
        showFieldsAll: JSON.stringify([
          { label: '客户', value: `第${i}电子科技有限公司` },
          { label: '数量', value: i },
        ]),
      }),
}))

/** The start of the day: the to-do board, also a long one, and the amount of code loaded. */
export default async function home() {
  const page = await signedInPage()
  results['from the tap on 登录 until the board shows its cards, beside the replies, ms'] = {
    app: await signingIn(page),
    limit: 400,
  }

  const drawing: string[] = []
  // Listens before the page loads again and through the idle time after it. With a limit of 0, a
  // single such file is already too much.
  page.on('request', (request) => {
    if (/\/chart-[^/]*\.js/.test(request.url())) drawing.push(request.url())
  })
  await page.route('**/Api/workBench/getToDoByUser', (route) => route.fulfill(answer({ list: todos, statistical: {} })))
  await page.goto('/')
  await page.locator(CARD).first().waitFor()
  await page.waitForTimeout(IDLE)
  results['files fetched to draw charts before one is shown'] = { app: drawing.length, limit: 0 }

  const phone = await slowPhone(page)
  // The first scroll renders the cards step by step.
  results['longest task while a board is scrolled for the first time, ms'] = {
    app: await best(async () => {
      // Cards that have been rendered once would make later runs cheaper, so each run starts from
      // a fresh page.
      await page.reload()
      await page.locator(CARD).first().waitFor()
      await page.waitForTimeout(2000)
      return phone.longestTaskOfScroll()
    }),
    limit: 50,
  }
  // Scrolls the end of the list into view once per frame until 300 cards exist. The count is
  // passed in because the function runs in the browser. The loop has no other way out, so the
  // board must really hold that many.
  await page.locator('.list-end').evaluate(async (end, count) => {
    while (document.querySelectorAll('.todo').length < count) {
      end.scrollIntoView()
      await new Promise(requestAnimationFrame)
    }
  }, COUNT)
  results[`longest task while ${COUNT} cards scroll, ms`] = { app: await best(phone.longestTaskOfScroll), limit: 50 }
  await page.close()
}

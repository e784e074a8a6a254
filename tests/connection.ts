/** Bad connections. Operations are given by the end of their path, such as "Api/demand/save". */
import type { BrowserContext, Page, Route } from '@playwright/test'

/** Sends a request to the server. Only those that look like a page's are recorded. */
const send = (route: Route) => route.fetch({ headers: { ...route.request().headers(), 'sec-fetch-mode': 'cors' } })

/** Loses the next reply to an operation: the server carries it out, but the app does not learn of it. */
export const loseReply = (context: BrowserContext, operation: string) =>
  context.route(
    `**/${operation}`,
    async (route) => {
      // The test may have seen enough and ended.
      await send(route).catch(() => {})
      await route.abort().catch(() => {})
    },
    { times: 1 },
  )

/** Loses the next request for an operation: the server never receives it. */
export const loseRequest = (context: BrowserContext, operation: string) =>
  context.route(`**/${operation}`, (route) => route.abort(), { times: 1 })

/** What the app says after a change without a reply. */
export const NO_REPLY = '没有收到回复，操作可能已经成功，请查看后再试'

/** Answers the question before something new is sent again. */
export const answerRepeat = (page: Page, answer: '取消' | '已经保存' | '再次提交') =>
  page
    .getByRole('alertdialog', { name: '上次提交没有收到回复，可能已经保存' })
    .getByRole('button', { name: answer })
    .click()

/** A promise, and the function that resolves it. */
function gate() {
  let open = () => {}
  const opened = new Promise<void>((resolve) => {
    open = resolve
  })
  return { open, opened }
}

/**
 * Holds back the next reply to an operation, which shows the server's data at the time of the request. `asked` resolves
 * when the server has answered, and `arrive` lets the reply through.
 */
export async function holdReply(context: BrowserContext, operation: string) {
  const [answer, reply] = [gate(), gate()]
  await context.route(
    `**/${operation}`,
    async (route) => {
      const response = await send(route)
      answer.open()
      await reply.opened
      // The page may have closed in the meantime.
      await route.fulfill({ response }).catch(() => {})
    },
    { times: 1 },
  )
  return { asked: answer.opened, arrive: reply.open }
}

/** Holds back all requests for an operation, until the returned function is called. */
export async function hold(context: BrowserContext, operation: string) {
  const { open, opened } = gate()
  await context.route(`**/${operation}`, async (route) => {
    await opened
    await route.fallback()
  })
  return open
}

/** Holds back what the app loads after its next change, until the returned function is called. */
export async function holdReload(context: BrowserContext, change: string, operation: string) {
  const { open, opened } = gate()
  await context.route(
    `**/${change}`,
    async (route) => {
      opened.then(await hold(context, operation))
      await route.fallback()
    },
    { times: 1 },
  )
  return open
}

/** Waits as long as a reply takes on a slow connection. Replies overtake each other. */
export const slowReply = () => new Promise((resolve) => setTimeout(resolve, 200 + Math.random() * 1300))

/** Slows a page down to a quarter of this machine's speed. */
export async function slowDown(page: Page) {
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
}

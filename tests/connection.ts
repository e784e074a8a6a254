/** Bad connections. Operations are given by the end of their path, such as "Api/demand/save". */
import type { BrowserContext, Page, Route } from '@playwright/test'

/** Sends a request to the server. Only those that look like a page's are recorded. */
const send = (route: Route) => route.fetch({ headers: { ...route.request().headers(), 'sec-fetch-mode': 'cors' } })

/** Handles the next request for an operation. Meanwhile the page may close, or the test may end. */
const handleNext = (context: BrowserContext, operation: string, handle: (route: Route) => Promise<unknown>) =>
  context.route(`**/${operation}`, (route) => handle(route).catch(() => {}), { times: 1 })

/** Loses the next reply to an operation: the server carries it out, but the app does not learn of it. */
export const loseReply = (context: BrowserContext, operation: string) =>
  handleNext(context, operation, (route) => send(route).then(() => route.abort()))

/** Loses the next request for an operation: the server never receives it. */
export const loseRequest = (context: BrowserContext, operation: string) =>
  handleNext(context, operation, (route) => route.abort())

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
  await handleNext(context, operation, async (route) => {
    const response = await send(route)
    answer.open()
    await reply.opened
    await route.fulfill({ response })
  })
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
  await handleNext(context, change, async (route) => {
    opened.then(await hold(context, operation))
    await route.fallback()
  })
  return open
}

/** Waits as long as a reply takes on a slow connection. Replies overtake each other. */
export const slowReply = () => new Promise((resolve) => setTimeout(resolve, 200 + Math.random() * 1300))

/** Slows a page down to a quarter of this machine's speed. */
export async function slowDown(page: Page) {
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
}

/** Phones that lose replies. */
import type { BrowserContext } from '@playwright/test'
import type { createApp } from '../server/app'
import { lookupOf } from '../src/kit/lookups'
import { REPLY_CODE } from '../src/shared/codes'

type Fetch = ReturnType<typeof createApp>['fetch']

/**
 * Only the user can find out what has become of these: reminders, notices to colleagues, changes before the sign-in, and
 * steps that an approval shows later.
 */
const UNPROVABLE = /sendUrge|comment\/sendMessage|login\/register|addFlowsByApprovalId|changeUsers/

/** Whether the server has carried out a request. A refused one has changed nothing. */
async function isDone(response: Response) {
  const isZipped = response.headers.get('content-encoding') === 'gzip'
  const content = isZipped ? response.body!.pipeThrough(new DecompressionStream('gzip')) : response.body
  return (await new Response(content).json()).code === REPLY_CODE.done
}

/**
 * Loses the first reply to every change, as phones do in a lift: the server has carried it out, but the connection ends
 * in the middle of the reply.
 */
export const losingReplies = (fetch: Fetch): Fetch => {
  const sent = new Set<string>()
  return async (request, ...rest) => {
    const { pathname, search } = new URL(request.url)
    const isChange = request.headers.has('sec-fetch-mode') && !UNPROVABLE.test(pathname) && lookupOf(pathname + search)
    const content = isChange && pathname + search + (await request.clone().text())
    const response = await fetch(request, ...rest)
    if (!content || sent.has(content) || !(await isDone(response.clone()))) return response
    sent.add(content)
    let isBegun = false
    const broken = new ReadableStream({
      pull(reply) {
        if (isBegun) return reply.error('A reply was lost.')
        reply.enqueue(new TextEncoder().encode('{'))
        isBegun = true
      },
    })
    return new Response(broken, { headers: { 'content-type': 'application/json' } })
  }
}

/** Loses the next reply to an operation: the server carries it out, but the app does not learn of it. */
export const loseReply = (context: BrowserContext, operation: string) =>
  context.route(
    `**/${operation}`,
    async (route) => {
      // Only requests that look like a page's are recorded.
      const headers = { ...route.request().headers(), 'sec-fetch-mode': 'cors' }
      // On a phone that loses replies anyway, this one fails by itself.
      await route.fetch({ headers }).catch(() => {})
      await route.abort()
    },
    { times: 1 },
  )

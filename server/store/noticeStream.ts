import type { Hono } from 'hono'
import { streamSSE } from 'hono/streaming'
import { replySignedOut, type RouteServices } from './http'

const HEARTBEAT = 25_000

/** The stream of the signed-in person's notices; it ends with their session. */
export function noticeRoutes(app: Hono, { world: { notices }, sessions, userOf }: RouteServices) {
  app.get('/notices', (c) => {
    const user = userOf(c)
    if (!user) return replySignedOut(c)
    return streamSSE(c, async (stream) => {
      // A line now and then keeps what lies between from closing a silent connection.
      const beat = setInterval(() => void stream.write(':\n\n'), HEARTBEAT)
      const silence = notices.listen(
        user.id,
        (notice) => void stream.writeSSE(notice ? { data: JSON.stringify(notice) } : { event: 'change', data: '1' }),
      )
      await stream.write(':\n\n')
      await new Promise<void>((end) => {
        const forget = sessions.onEnd(c, end)
        stream.onAbort(() => {
          forget()
          end()
        })
      })
      clearInterval(beat)
      silence()
    })
  })
}

import type { Hono } from 'hono'
import { streamSSE } from 'hono/streaming'
import { refuseSignedOut, type RouteServices } from './http'

const HEARTBEAT = 25_000

/** The event stream of the user's notices; it ends with their session. */
export function noticeRoutes(app: Hono, { world: { notices }, sessions, userOf }: RouteServices) {
  app.get('/notices', (c) => {
    const user = userOf(c) ?? refuseSignedOut()
    return streamSSE(c, async (stream) => {
      // Regular comments keep proxies from closing an idle connection.
      const heartbeat = setInterval(() => void stream.write(':\n\n'), HEARTBEAT)
      const unlisten = notices.listen(
        user.id,
        (notice) => void stream.writeSSE(notice ? { data: JSON.stringify(notice) } : { event: 'change', data: '1' }),
      )
      await stream.write(':\n\n')
      await new Promise<void>((end) => {
        const removeListener = sessions.onEnd(c, end)
        stream.onAbort(() => {
          removeListener()
          end()
        })
      })
      clearInterval(heartbeat)
      unlisten()
    })
  })
}

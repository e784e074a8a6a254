import type { Hono } from 'hono'
import { streamSSE } from 'hono/streaming'
import { refuseStranger, type Host } from './host'

/** What reaches a phone: its `extra.extra` is the link that a tap follows, "velmor://link?userId=…&type=…&…". */
export interface Notice {
  title: string
  content: string
  extra?: { extra: string }
}

type Listener = (notice: Notice) => void

/** Notices on their way to the phones that are listening now. */
export class Notices {
  private readonly listeners = new Map<number, Set<Listener>>()

  /** To everybody named who is signed in somewhere. */
  send(userIds: Iterable<number>, notice: Notice) {
    for (const userId of new Set(userIds)) this.listeners.get(userId)?.forEach((listener) => listener(notice))
  }

  /** Until the returned function is called. */
  listen(userId: number, listener: Listener) {
    const mine = this.listeners.get(userId) ?? new Set()
    this.listeners.set(userId, mine.add(listener))
    return () => void mine.delete(listener)
  }
}

const HEARTBEAT = 25_000

/** The stream of the signed-in person's notices; it ends with their session. */
export function noticeRoutes(app: Hono, { world: { notices }, sessions, userOf }: Host) {
  app.get('/notices', (c) => {
    const user = userOf(c)
    if (!user) return refuseStranger(c)
    return streamSSE(c, async (stream) => {
      // A line now and then keeps what lies between from closing a silent connection.
      const beat = setInterval(() => void stream.write(':\n\n'), HEARTBEAT)
      const silence = notices.listen(user.id, (notice) => void stream.writeSSE({ data: JSON.stringify(notice) }))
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

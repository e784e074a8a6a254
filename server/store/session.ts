import { randomBytes } from 'node:crypto'
import type { Context } from 'hono'
import { deleteCookie, getCookie, setCookie } from 'hono/cookie'
import type { SessionDoor } from './area'

const MINUTE = 60_000
const IDLE = 12 * 60 * MINUTE
const COOKIE = 'velmor_session'

interface Session {
  userId: number
  until: number
  /** Until when a password that was just typed in counts. */
  confirmedUntil: number
  /** Called when the session ends. */
  ends: Set<() => void>
}

export const isSecure = (c: Context) => c.req.header('x-forwarded-proto') === 'https' || c.req.url.startsWith('https:')

/** Who is signed in, by the secret that their browser keeps in a cookie which no page can read. */
export class Sessions {
  private readonly sessions = new Map<string, Session>()

  /** `elsewhere`: whether pages of other origins may call with their session. */
  constructor(private readonly elsewhere: boolean) {}

  /** The signed-in person's id; every use keeps the session alive. */
  userId(c: Context) {
    const session = this.of(c)
    if (session) session.until = Date.now() + IDLE
    return session?.userId
  }

  doorOf(c: Context): SessionDoor {
    return {
      open: ({ id }) => this.open(c, id),
      closeOthers: ({ id }) => this.closeAll(id, getCookie(c, COOKIE)),
      confirm: () => {
        const session = this.of(c)
        if (session) session.confirmedUntil = Date.now() + 5 * MINUTE
      },
      useConfirmation: () => {
        const session = this.of(c)
        const confirmed = !!session && session.confirmedUntil > Date.now()
        if (session) session.confirmedUntil = 0
        return confirmed
      },
    }
  }

  end(c: Context) {
    this.close(getCookie(c, COOKIE) ?? '')
    deleteCookie(c, COOKIE, { path: '/' })
  }

  /** Calls back when the session ends, until the returned function is called. */
  onEnd(c: Context, end: () => void) {
    const ends = this.of(c)?.ends
    ends?.add(end)
    return () => void ends?.delete(end)
  }

  private open(c: Context, userId: number) {
    this.forgetIdle()
    this.close(getCookie(c, COOKIE) ?? '')
    const token = randomBytes(24).toString('base64url')
    this.sessions.set(token, { userId, until: Date.now() + IDLE, confirmedUntil: 0, ends: new Set() })
    const secure = isSecure(c)
    setCookie(c, COOKIE, token, {
      httpOnly: true,
      path: '/',
      secure,
      sameSite: secure && this.elsewhere ? 'None' : 'Strict',
    })
  }

  private of(c: Context) {
    const token = getCookie(c, COOKIE) ?? ''
    const session = this.sessions.get(token)
    if (session && session.until < Date.now()) return void this.close(token)
    return session
  }

  private close(token: string) {
    const session = this.sessions.get(token)
    this.sessions.delete(token)
    session?.ends.forEach((end) => end())
  }

  private closeAll(userId: number, kept?: string) {
    for (const [token, session] of this.sessions) if (session.userId === userId && token !== kept) this.close(token)
  }

  private forgetIdle() {
    for (const [token, session] of this.sessions) if (session.until < Date.now()) this.close(token)
  }
}

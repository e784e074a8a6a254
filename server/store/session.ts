/*
 * Keeps sessions in memory and ties each one to a browser by a random token in a cookie.
 * Operations change sessions through `actionsFor`, whose effects follow the outcome of the running
 * transaction. Expired sessions are closed when they are looked up or when somebody signs in.
 * Closing also tells the listeners registered with `onEnd`.
 */
import { randomBytes } from 'node:crypto'
import type { Context as HonoContext } from 'hono'
import { deleteCookie, getCookie, setCookie } from 'hono/cookie'
import type { SessionActions } from './area'
import { edit, onSuccess } from './transaction'

const MINUTE = 60_000
/**
 * Twelve hours in milliseconds, counted again from each call of `userId`.
 */
const IDLE_TIMEOUT = 12 * 60 * MINUTE
const COOKIE = 'velmor_session'

interface Session {
  userId: number
  expiresAt: number
  /** Until when the last password confirmation is valid. */
  confirmedUntil: number
  endListeners: Set<() => void>
}

/**
 * Behind a proxy that handles HTTPS the request's own URL can start with http:, so the forwarded
 * protocol counts too.
 */
export const isSecure = (c: HonoContext) =>
  c.req.header('x-forwarded-proto') === 'https' || c.req.url.startsWith('https:')

/** The sessions of signed-in users, by the token in their browser's cookie, which scripts cannot read. */
export class Sessions {
  private readonly sessions = new Map<string, Session>()

  /** `allowsOtherOrigins`: whether pages of other origins may send requests with their session. */
  constructor(private readonly allowsOtherOrigins: boolean) {}

  /** Returns the id of the signed-in user and extends the session. */
  userId(c: HonoContext) {
    const session = this.find(c)
    if (session) session.expiresAt = Date.now() + IDLE_TIMEOUT
    return session?.userId
  }

  actionsFor(c: HonoContext): SessionActions {
    return {
      // Waits for success, so a refused operation leaves no new session.
      open: ({ id }) => onSuccess(() => this.open(c, id)),
      closeOthers: ({ id }) => onSuccess(() => this.closeAll(id, getCookie(c, COOKIE))),
      confirm: () => {
        const session = this.find(c)
        if (session) edit(session).confirmedUntil = Date.now() + 5 * MINUTE
      },
      useConfirmation: () => {
        const session = this.find(c)
        const confirmed = !!session && session.confirmedUntil > Date.now()
        // The confirmation is spent whether or not it was still valid, so it works once. Going
        // through `edit` gives it back if the operation is undone.
        if (session) edit(session).confirmedUntil = 0
        return confirmed
      },
    }
  }

  end(c: HonoContext) {
    this.close(getCookie(c, COOKIE) ?? '')
    deleteCookie(c, COOKIE, { path: '/' })
  }

  /** Calls `end` when the session ends; the returned function cancels that. */
  onEnd(c: HonoContext, end: () => void) {
    const ends = this.find(c)?.endListeners
    ends?.add(end)
    // Without a session nothing was registered, and cancelling does nothing.
    return () => void ends?.delete(end)
  }

  private open(c: HonoContext, userId: number) {
    // Clears out sessions whose browsers never came back, as no lookup would close those.
    this.closeExpired()
    // Signing in again in the same browser replaces its earlier session.
    this.close(getCookie(c, COOKIE) ?? '')
    const token = randomBytes(24).toString('base64url')
    this.sessions.set(token, {
      userId,
      expiresAt: Date.now() + IDLE_TIMEOUT,
      confirmedUntil: 0,
      endListeners: new Set(),
    })
    const secure = isSecure(c)
    // Browsers accept `SameSite=None` just for secure cookies, so without HTTPS the cookie stays
    // `Strict`.
    setCookie(c, COOKIE, token, {
      httpOnly: true,
      path: '/',
      secure,
      sameSite: secure && this.allowsOtherOrigins ? 'None' : 'Strict',
    })
  }

  private find(c: HonoContext) {
    const token = getCookie(c, COOKIE) ?? ''
    const session = this.sessions.get(token)
    if (session && session.expiresAt < Date.now()) return void this.close(token)
    return session
  }

  private close(token: string) {
    const session = this.sessions.get(token)
    // Deleted before the listeners run, so they find the session already gone.
    this.sessions.delete(token)
    session?.endListeners.forEach((end) => end())
  }

  private closeAll(userId: number, kept?: string) {
    // Without `kept` all sessions of the user are closed. A Map allows deleting entries while it
    // is being iterated.
    for (const [token, session] of this.sessions) if (session.userId === userId && token !== kept) this.close(token)
  }

  private closeExpired() {
    for (const [token, session] of this.sessions) if (session.expiresAt < Date.now()) this.close(token)
  }
}

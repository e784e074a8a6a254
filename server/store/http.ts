import { getConnInfo } from '@hono/node-server/conninfo'
import type { Context as HonoContext } from 'hono'
import { REPLY_CODE } from '@/shared/codes'
import type { User } from './firm'
import { Refusal } from './outcome'
import type { Sessions } from './session'
import type { World } from './world'

/** What the routes outside `Api/` need from the app. */
export interface RouteServices {
  world: World
  sessions: Sessions
  userOf: (c: HonoContext) => User | undefined
}

/** Replies always have this shape. Errors, too, have HTTP status 200, except those of the object store. */
export const reply = (c: HonoContext, code: number, msg: string, data?: unknown) => c.json({ code, msg, data })

export function refuseSignedOut(): never {
  throw new Refusal('登录已过期，请重新登录', REPLY_CODE.signedOut)
}

/**
 * Whether a request comes from the app's own pages. Browsers send the session cookie from every page on the same host,
 * whatever its port. Without `sec-fetch-site` (old browsers, plain HTTP) only the origin is known; clients other than
 * browsers send neither.
 */
export function isSameOrigin(c: HonoContext) {
  const site = c.req.header('sec-fetch-site')
  if (site) return site === 'same-origin' || site === 'none'
  const origin = c.req.header('origin') ?? c.req.header('referer')
  return (
    !origin ||
    (URL.canParse(origin) && new URL(origin).host === (c.req.header('x-forwarded-host') ?? new URL(c.req.url).host))
  )
}

/** Returns the network address of the client; behind a proxy on this machine, the one that the proxy forwards. */
export function clientAddress(c: HonoContext) {
  const address = c.env?.incoming ? (getConnInfo(c).remote.address ?? '') : ''
  return /^(|::1|(::ffff:)?127\..*)$/.test(address)
    ? (c.req.header('x-forwarded-for')?.split(',').at(-1)!.trim() ?? address)
    : address
}

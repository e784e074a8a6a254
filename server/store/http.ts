import { getConnInfo } from '@hono/node-server/conninfo'
import type { Context as HonoContext } from 'hono'
import { REPLY_CODE } from '@/shared/codes'
import type { User } from './firm'
import type { Sessions } from './session'
import type { World } from './world'

/** What the routes outside of `Api/` need of the app they belong to. */
export interface RouteServices {
  world: World
  sessions: Sessions
  userOf: (c: HonoContext) => User | undefined
}

/** Every reply has this shape and HTTP status 200, also a refusal. */
export const reply = (c: HonoContext, code: number, msg: string, data?: unknown) => c.json({ code, msg, data })

export const replySignedOut = (c: HonoContext) => reply(c, REPLY_CODE.signedOut, '登录已过期，请重新登录')

/**
 * Whether a request comes from a page of the app itself. Browsers send the session along from every page of the same host,
 * whatever its port. Old ones, and all on a plain connection, tell the origin alone; what is no browser tells nothing.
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

/** The network address that a request comes from. A proxy on the same machine hands it on. */
export function clientAddress(c: HonoContext) {
  const address = c.env?.incoming ? (getConnInfo(c).remote.address ?? '') : ''
  return /^(|::1|(::ffff:)?127\..*)$/.test(address)
    ? (c.req.header('x-forwarded-for')?.split(',').at(-1)!.trim() ?? address)
    : address
}

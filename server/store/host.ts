import type { Context } from 'hono'
import type { Person } from './firm'
import type { Sessions } from './session'
import type { World } from './world'

/** What the routes outside of `Api/` need of the app they belong to. */
export interface Host {
  world: World
  sessions: Sessions
  userOf: (c: Context) => Person | undefined
}

/** Every reply has this shape and HTTP status 200, also a refusal. */
export const reply = (c: Context, code: number, msg: string, data?: unknown) => c.json({ code, msg, data })

export const refuseStranger = (c: Context) => reply(c, 403, '登录已过期，请重新登录')

import { Hono, type Context } from 'hono'
import { deleteCookie, getCookie, setCookie } from 'hono/cookie'
import { cors } from 'hono/cors'
import { areas } from './api/areas.ts'
import { Done, Refusal, type Ask, type Input, type Operation } from './area.ts'
import { Sessions } from './sessions.ts'
import { World, type WorldOptions } from './world.ts'

export interface AppOptions extends WorldOptions {
  /** Other origins whose pages may call with their session. */
  corsOrigins?: string[]
}

const COOKIE = 'velmor_session'
const SIGNED_OUT = '登录已过期，请重新登录'

export function createApp(options: AppOptions = {}) {
  const world = new World(options)
  const sessions = new Sessions()
  const origins = options.corsOrigins ?? []
  const app = new Hono({ getPath: (request) => new URL(request.url).pathname.replace(/\/{2,}/g, '/') })

  if (origins.length) app.use(cors({ origin: origins, credentials: true }))

  app.use('/Api/*', async (c, next) => {
    const foreign = c.req.header('sec-fetch-site') === 'cross-site' && !origins.includes(c.req.header('origin') ?? '')
    return foreign ? reply(c, 500, '不允许从其他网站访问') : next()
  })

  for (const operation of areas.flatMap((area) => area.operations)) {
    app.on(operation.method, operation.path, (c) => answer(c, operation))
  }

  app.notFound((c) => c.json({ code: 404, msg: '没有这个接口' }, 404))

  app.onError((error, c) => {
    if (error instanceof Refusal) return reply(c, error.code, error.message)
    console.error(error)
    return reply(c, 500, '系统异常，请稍候再试')
  })

  async function answer(c: Context, operation: Operation) {
    const token = getCookie(c, COOKIE)
    const user = world.person(sessions.userId(token))
    if (!user && !operation.open) return reply(c, 403, SIGNED_OUT)
    const ask = { world, user, input: await inputOf(c), session: { open, closeOthers } } as Ask
    const result = await operation.answer(ask)
    return result instanceof Done ? reply(c, 200, result.msg, result.data) : reply(c, 200, '恭喜你，操作成功', result)

    function open(person: { id: number }) {
      if (token) sessions.close(token)
      const crossSite = origins.length > 0 && isSecure(c)
      setCookie(c, COOKIE, sessions.open(person.id), {
        httpOnly: true, path: '/', secure: isSecure(c), sameSite: crossSite ? 'None' : 'Strict',
      })
    }

    function closeOthers() {
      if (user) sessions.closeOthers(user.id, token)
    }
  }

  /** The app forgets the person by itself; this makes the server forget them too. */
  app.post('/session/end', (c) => {
    const token = deleteCookie(c, COOKIE)
    if (token) sessions.close(token)
    return reply(c, 200, '已退出')
  })

  return app
}

const reply = (c: Context, code: number, msg: string, data?: unknown) => c.json({ code, msg, data })

const isSecure = (c: Context) =>
  new URL(c.req.url).protocol === 'https:' || c.req.header('x-forwarded-proto') === 'https'

async function inputOf(c: Context): Promise<Input> {
  return { ...await bodyOf(c), ...c.req.query(), ...c.req.param() }
}

async function bodyOf(c: Context): Promise<Input> {
  const type = c.req.header('content-type') ?? ''
  if (c.req.method !== 'POST') return {}
  if (/form/.test(type)) return c.req.parseBody()
  const text = await c.req.text()
  if (!text) return {}
  try {
    const body = JSON.parse(text)
    if (body !== null && typeof body === 'object' && !Array.isArray(body)) return body
  } catch { /* told below */ }
  throw new Refusal('请求内容有误')
}

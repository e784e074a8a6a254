/*
 * Builds the HTTP server around one `World` and connects each registered operation to a route. A
 * request passes the origin check and the size limit before `handle` finds the user, merges the
 * input and runs the operation in a transaction. Results and refusals leave in the same reply
 * format, since thrown errors end in `onError`. The import of `./api` has to stay although it
 * names nothing, because loading it registers the operations.
 */
import { Hono, type Context as HonoContext, type MiddlewareHandler } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { compress } from 'hono/compress'
import { cors } from 'hono/cors'
import { etag } from 'hono/etag'
import { REPLY_CODE } from '@/shared/codes'
import './api'
import { initialData } from './data'
import { operations, type Context, type Input, type Operation } from './store/area'
import { fileRoutes, fileUrl } from './store/files'
import { clientAddress, isSameOrigin, refuseSignedOut, reply, type RouteServices } from './store/http'
import { noticeRoutes } from './store/noticeStream'
import { Done, Refusal, refuse } from './store/outcome'
import { Sessions } from './store/session'
import { transaction } from './store/transaction'
import { parseJson } from './store/values'
import { World, type WorldOptions } from './store/world'

export interface AppOptions extends WorldOptions {
  /** Other origins whose pages may send requests with the user's session. */
  corsOrigins?: string[]
}

const MB = 1024 * 1024

/** Creates the whole back-end with its own data; tests call it with `app.request(…)`. */
export function createApp({ corsOrigins = [], ...options }: AppOptions = {}) {
  const world = new World(initialData, options)
  const sessions = new Sessions(corsOrigins.length > 0)
  const app = new Hono()

  // Must come before the origin check: browsers ask for permission with an OPTIONS request, which
  // `cors` answers itself and the check would otherwise examine.
  if (corsOrigins.length) app.use(cors({ origin: corsOrigins, credentials: true }))
  app.use(async (c, next) => {
    // Pages and files can be fetched from anywhere, but below `/Api/` even GET requests have to
    // pass the check.
    const isOpen = c.req.method === 'GET' && !c.req.path.startsWith('/Api/')
    return isOpen || isSameOrigin(c) || corsOrigins.includes(c.req.header('origin') ?? '')
      ? next()
      : refuse('不允许从其他网站访问')
  })

  const services: RouteServices = { world, sessions, userOf: (c) => world.user(sessions.userId(c)) }
  fileRoutes(app, services)
  noticeRoutes(app, services)

  const upTo = (maxSize: number) =>
    bodyLimit({ maxSize, onError: (c) => reply(c, REPLY_CODE.refused, '提交的内容过大') })
  // Files are uploaded separately; the largest value in a request is the picture of a user.
  const [forUsers, forSignedOut] = [upTo(2 * MB), upTo(MB / 16)]
  // The limit depends on the session and applies before the body is parsed: 2 MB for signed-in
  // users, 65,536 bytes for others.
  const limited: MiddlewareHandler = (c, next) => (services.userOf(c) ? forUsers : forSignedOut)(c, next)
  for (const operation of operations()) {
    app.on(
      operation.method,
      operation.path,
      compress(),
      ...(operation.isCached ? [etag()] : []),
      limited,
      (c: HonoContext) => handle(c, operation),
    )
  }

  async function handle(c: HonoContext, operation: Operation) {
    const { handler, isPublic, signedOutReply, isCached, body } = operation
    // Comes before the body is read. 'JSON list' contains 'JSON', so operations that take lists
    // pass this test, too.
    if (body && !body.includes(kindOf(c))) return c.json({ code: 415, msg: '不支持这种格式的请求内容' }, 415)
    const user = services.userOf(c)
    // Compared with undefined so that an operation can choose null, false or an empty text as its
    // reply to signed-out users.
    if (!user && !isPublic)
      return signedOutReply === undefined ? refuseSignedOut() : reply(c, REPLY_CODE.done, '', signedOutReply)
    const ctx = {
      world,
      user,
      input: await inputOf(c, operation),
      session: sessions.actionsFor(c),
      clientAddress: clientAddress(c),
      fileUrl: (dicKey: string) => fileUrl(c, dicKey),
    }
    // The input has been read completely by now, so no transaction stays open while a slow request
    // body arrives.
    const result = await transaction(() => handler(ctx as Context))
    // Browsers may keep the reply but must ask again before using it, which lets `etag` answer
    // that nothing has changed.
    if (isCached) c.header('cache-control', 'no-cache')
    return result instanceof Done
      ? reply(c, REPLY_CODE.done, result.msg, result.data)
      : reply(c, REPLY_CODE.done, '恭喜你，操作成功', result)
  }

  /** The app signs out by itself; this ends the session on the server, too. */
  app.post('/session/end', (c) => {
    sessions.end(c)
    return reply(c, REPLY_CODE.done, '已退出')
  })

  app.notFound((c) => c.json({ code: 404, msg: '没有这个接口' }, 404))
  app.onError((error, c) => {
    // As with other object stores, the status alone tells whether a file has arrived.
    if (c.req.path.startsWith('/store/')) c.status(400)
    // Only refusals carry text meant for users. Other errors are logged, and the user gets a
    // general message without details.
    if (error instanceof Refusal) return reply(c, error.code, error.message)
    console.error(error)
    return reply(c, REPLY_CODE.refused, '系统异常，请稍候再试')
  })

  return Object.assign(app, { world })
}

const kindOf = (c: HonoContext) => (/form/.test(c.req.header('content-type') ?? '') ? 'form' : 'JSON')

/**
 * Later sources win: the path over the query, and the query over the body. With id 5 in the path
 * and 6 in the body, the operation gets 5.
 */
const inputOf = async (c: HonoContext, { body }: Operation): Promise<Input> => ({
  ...(body && (await bodyOf(c, body === 'JSON list'))),
  ...c.req.query(),
  ...c.req.param(),
})

async function bodyOf(c: HonoContext, isList: boolean): Promise<Input> {
  const isForm = kindOf(c) === 'form'
  // An empty JSON body counts as an empty object, whereas a form that cannot be parsed becomes
  // undefined and is refused below.
  const body = isForm ? await c.req.parseBody().catch(() => undefined) : parseJson((await c.req.text()) || '{}')
  // Operations always get an object, so a posted array arrives as `input.list`.
  if (Array.isArray(body) && isList) return { list: body }
  return typeof body === 'object' && body !== null && !Array.isArray(body) ? (body as Input) : refuse('请求内容有误')
}

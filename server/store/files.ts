import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream as NodeStream } from 'node:stream/web'
import { Busboy } from '@fastify/busboy'
import type { Context as HonoContext, Hono } from 'hono'
import { getMimeType, mimes } from 'hono/utils/mime'
import { REPLY_CODE } from '@/shared/codes'
import { replySignedOut, reply, type RouteServices } from './http'
import { newObjectName } from './objects'
import { refuse } from './outcome'
import { isSecure } from './session'

/** The address under which a stored file is loaded; what is an address already stays. */
export function addressOf(c: HonoContext, dicKey: string) {
  if (!dicKey || /^https?:/.test(dicKey)) return dicKey
  return `${isSecure(c) ? 'https' : 'http'}://${new URL(c.req.url).host}/store/${encodeURIComponent(dicKey)}`
}

/**
 * Two ways in (a form sent to the server, or a file put straight into the store under a name of the app's own), one way out.
 * Phones send a small copy after a picture; lists ask for it, and get the picture itself where there is none.
 */
export function fileRoutes(app: Hono, { world: { objects }, userOf }: RouteServices) {
  app.post('/Api/resourceInfo/upload', async (c) => {
    const user = userOf(c)
    if (!user) return replySignedOut(c)
    const file = await fileOf(c.req.raw)
    const name = newObjectName(/\.\w{1,10}$/.exec(file.name)?.[0] ?? '')
    await objects.put(name, file.content, user.id)
    return reply(c, REPLY_CODE.done, '上传成功', addressOf(c, name))
  })

  app.put('/store/:name', async (c) => {
    const user = userOf(c)
    if (!user) return replySignedOut(c)
    const name = c.req.param('name')
    await objects.put(name, contentOf(c.req.raw), user.id)
    return reply(c, REPLY_CODE.done, '上传成功', addressOf(c, name))
  })

  app.put('/store/small/:name', async (c) => {
    const user = userOf(c)
    if (!user) return replySignedOut(c)
    await objects.putSmall(c.req.param('name'), contentOf(c.req.raw), user.id)
    return reply(c, REPLY_CODE.done, '上传成功')
  })

  app.get('/store/:name', (c) => {
    const name = c.req.param('name')
    const object = objects.get(name, c.req.query('small') !== undefined)
    if (!object) return c.notFound()
    const part = partOf(c.req.header('range'), object.size)
    const { start, end } = part ?? { start: 0, end: object.size - 1 }
    return c.body(object.read(start, end), part ? 206 : 200, {
      ...safeHeaders(name),
      'content-length': String(end - start + 1),
      ...(part && { 'content-range': `bytes ${start}-${end}/${object.size}` }),
    })
  })
}

const contentOf = ({ body }: Request) => (body ? Readable.fromWeb(body as NodeStream) : Readable.from([]))

/**
 * The file of a form that is still arriving: none is ever held in memory. The name that users read stands before it, in a part
 * called `values`.
 */
function fileOf(request: Request) {
  return new Promise<{ name: string; content: Readable }>((found, fail) => {
    const form = new Busboy({ headers: { 'content-type': request.headers.get('content-type') ?? '' } })
    const whole = pipeline(contentOf(request), form)
    let name = ''
    form.on('field', (part, text) => {
      if (part === 'values') name = text
    })
    form.once('file', (part, content) => {
      // A form may break off while its file is read, and also when nobody reads it any more.
      content.on('error', () => undefined)
      whole.catch(() => content.destroy(new Error('cut off')))
      if (part === 'file' && name) found({ name, content })
      else content.resume()
    })
    whole.then(fail, fail)
  }).catch(() => refuse('没有收到文件'))
}

/** With what phones record. */
const TYPES = { ...mimes, m4a: 'audio/mp4', wav: 'audio/wav' }

/** Headers under which an uploaded file can do no harm, whatever it holds. */
function safeHeaders(name: string) {
  const type = getMimeType(name, TYPES) ?? 'application/octet-stream'
  return {
    'content-type': type,
    'content-disposition': /^(image|audio|video)/.test(type) ? 'inline' : 'attachment',
    'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox",
    'x-content-type-options': 'nosniff',
    'cache-control': 'private, max-age=31536000, immutable',
    'accept-ranges': 'bytes',
  }
}

/** The part of a file that a player asks for: "bytes=0-1023". */
function partOf(range: string | undefined, size: number) {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(range ?? '') ?? []
  if (!first && !last) return undefined
  const start = first ? Number(first) : Math.max(0, size - Number(last))
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1
  return start <= end ? { start, end } : undefined
}

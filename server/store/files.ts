import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream as NodeStream } from 'node:stream/web'
import { Busboy } from '@fastify/busboy'
import type { Context as HonoContext, Hono } from 'hono'
import { getMimeType, mimes } from 'hono/utils/mime'
import { REPLY_CODE } from '@/shared/codes'
import { SIGNED_FOR } from './bucket'
import { refuseSignedOut, reply, type RouteServices } from './http'
import { newObjectName } from './objects'
import { refuse } from './outcome'
import { isSecure } from './session'

/** Returns the URL of a stored file; a `dicKey` that is already a URL is returned unchanged. */
export function fileUrl(c: HonoContext, dicKey: string) {
  if (!dicKey || /^https?:/.test(dicKey)) return dicKey
  return `${isSecure(c) ? 'https' : 'http'}://${new URL(c.req.url).host}/store/${encodeURIComponent(dicKey)}`
}

/**
 * Files arrive in two ways: in a form, or as a PUT under a name that the app has chosen. After a picture, phones upload
 * a small copy for lists; where there is none, lists get the original.
 */
export function fileRoutes(app: Hono, { world: { objects }, userOf }: RouteServices) {
  const signedInUser = (c: HonoContext) => userOf(c) ?? refuseSignedOut()

  app.post('/Api/resourceInfo/upload', async (c) => {
    const user = signedInUser(c)
    const file = await fileOf(c.req.raw)
    const name = newObjectName(/\.\w{1,10}$/.exec(file.name)?.[0] ?? '')
    await objects.put(name, file.content, user.id)
    return reply(c, REPLY_CODE.done, '上传成功', fileUrl(c, name))
  })

  for (const [path, asSmall] of [
    ['/store/:name', false],
    ['/store/small/:name', true],
  ] as const) {
    app.put(path, async (c) => {
      const { id } = signedInUser(c)
      const name = c.req.param('name')
      const address = await objects.signUpload(name, Number(c.req.header('content-length')), id, asSmall)
      if (address) return c.redirect(address, 307)
      await objects.put(name, contentOf(c.req.raw), id, asSmall)
      return reply(c, REPLY_CODE.done, '上传成功', fileUrl(c, name))
    })

    // Browsers follow the redirect above only after sending the whole file here, so the app asks for the address first.
    app.post(path, async (c) => {
      const { id } = signedInUser(c)
      const size = Number(c.req.query('size'))
      return reply(c, REPLY_CODE.done, '', await objects.signUpload(c.req.param('name'), size, id, asSmall))
    })
  }

  app.get('/store/:name', async (c) => {
    const name = c.req.param('name')
    const object = objects.get(name, c.req.query('small') !== undefined)
    if (!object) return c.notFound()
    const headers = safeHeaders(name)
    if (object.bucketKey) {
      signedInUser(c)
      c.header('cache-control', `private, max-age=${SIGNED_FOR - 60}`)
      // Buckets omit the CORS headers for pictures in pages; a download must not get that reply from the cache.
      c.header('vary', 'sec-fetch-mode')
      return c.redirect(await objects.bucket!.signDownload(object.bucketKey, headers), 307)
    }
    const part = partOf(c.req.header('range'), object.size)
    const { start, end } = part ?? { start: 0, end: object.size - 1 }
    return c.body(object.read(start, end), part ? 206 : 200, {
      ...headers,
      'content-length': String(end - start + 1),
      ...(part && { 'content-range': `bytes ${start}-${end}/${object.size}` }),
    })
  })
}

const contentOf = ({ body }: Request) => (body ? Readable.fromWeb(body as NodeStream) : Readable.from([]))

/**
 * Returns the file of a form as a stream, so that no file is held in memory. Its display name precedes it, in the part
 * `values`.
 */
function fileOf(request: Request) {
  return new Promise<{ name: string; content: Readable }>((resolve, reject) => {
    const form = new Busboy({ headers: { 'content-type': request.headers.get('content-type') ?? '' } })
    const upload = pipeline(contentOf(request), form)
    let name = ''
    form.on('field', (part, text) => {
      if (part === 'values') name = text
    })
    form.once('file', (part, content) => {
      // The upload may break off while the file is being read, or after reading has stopped.
      content.on('error', () => undefined)
      upload.catch(() => content.destroy(new Error('cut off')))
      if (part === 'file' && name) resolve({ name, content })
      else content.resume()
    })
    upload.then(reject, reject)
  }).catch(() => refuse('没有收到文件'))
}

/** Includes the formats in which phones record sound. */
const TYPES = { ...mimes, m4a: 'audio/mp4', wav: 'audio/wav' }

/** Headers that keep an uploaded file from running scripts in the app's origin. */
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

/** Parses the range that a media player requests: "bytes=0-1023". */
function partOf(range: string | undefined, size: number) {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(range ?? '') ?? []
  if (!first && !last) return undefined
  const start = first ? Number(first) : Math.max(0, size - Number(last))
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1
  return start <= end ? { start, end } : undefined
}

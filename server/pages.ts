import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { join, normalize } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'
import type { MiddlewareHandler } from 'hono'
import { getMimeType } from 'hono/utils/mime'

const compressible = /^(text|application|image\/svg)/

const compressors = {
  br: (body: Buffer) => promisify(brotliCompress)(body, { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } }),
  gzip: (body: Buffer) => promisify(gzip)(body, { level: 9 }),
}
type Encoding = keyof typeof compressors

interface Page {
  type: string
  body: Buffer
  tag: string
  compressed: Partial<Record<Encoding, Promise<Buffer>>>
}

/** Returns the file of a URL: each file has many URLs, such as "//index.html", but is kept in memory only once. */
function fileIn(urlPath: string) {
  try {
    return normalize(urlPath === '/' ? '/index.html' : decodeURI(urlPath))
  } catch {
    return undefined
  }
}

/** Serves the built app from memory. Files with a hash in their name never change; browsers revalidate all others. */
export function servePages(folder: string): MiddlewareHandler {
  const pages = new Map<string, Promise<Page | undefined>>()

  function find(path: string) {
    const page = pages.get(path) ?? load(path)
    pages.set(path, page)
    return page
  }

  async function load(path: string): Promise<Page | undefined> {
    try {
      const body = await readFile(join(folder, path))
      const tag = `"${createHash('sha1').update(body).digest('base64url')}"`
      return { type: getMimeType(path) ?? 'application/octet-stream', body, tag, compressed: {} }
    } catch {
      pages.delete(path)
    }
  }

  return async (c, next) => {
    const path = fileIn(c.req.path)
    const page = path && (await find(path))
    if (!page) return next()
    // Other sites must not show the app in a frame, where they could make a user tap something else than they see.
    c.header('content-security-policy', "frame-ancestors 'self'")
    c.header('etag', page.tag)
    c.header('vary', 'accept-encoding')
    c.header('cache-control', path.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache')
    if (c.req.header('if-none-match') === page.tag) return c.body(null, 304)
    const accepted = c.req.header('accept-encoding') ?? ''
    const encoding = compressible.test(page.type) && (['br', 'gzip'] as const).find((name) => accepted.includes(name))
    c.header('content-type', page.type)
    if (!encoding) return c.body(new Uint8Array(page.body))
    c.header('content-encoding', encoding)
    return c.body(new Uint8Array(await (page.compressed[encoding] ??= compressors[encoding](page.body))))
  }
}

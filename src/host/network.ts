import { uploadRefused } from '@/shared/attachments'
import { broadcaster } from './broadcaster'
import { painted } from './paint'

/** The result of a request: a parsed reply, or an error if there was no usable one. */
export type Outcome<T> = { ret: T; err?: undefined } | { ret?: undefined; err: AjaxErr }

export interface AjaxErr {
  code: number
  msg: string
  statusCode: number
  /** For a change without a reply: whether the server may have carried it out. */
  fate?: 'notStored' | 'unknown'
}

interface AjaxRequest {
  url: string
  method?: 'get' | 'post'
  headers?: Record<string, string>
  body?: BodyInit
  timeout: number
  /** No caching by default, because most replies are only valid at the time of the request. */
  cache?: RequestCache
  /** Must be "omit" for third-party services, which reject requests with credentials. */
  credentials?: RequestCredentials
}

const failed = (msg: string, statusCode = 0): { err: AjaxErr } => ({
  err: { code: statusCode ? 1 : 0, msg, statusCode },
})

const errors = {
  offline: '网络连接失败，请检查网络',
  unconfirmed: '文件服务器没有确认上传，请重试或联系管理员',
  timedOut: '请求超时，请稍候再试',
  unreadable: '服务器返回了无法识别的数据',
  cancelled: '已取消',
}

/** The reply comes from a gateway that could not reach the server or has not waited for it, whatever its text says. */
const isGatewayError = (status: number) => status >= 502 && status <= 504

const LARGE = 100_000

/** The number of requests in flight. */
let inFlight = 0
/** Resolves when no request is in flight. */
export async function waitForRequests() {
  while (inFlight) await new Promise((resolve) => setTimeout(resolve, 200))
}

/** Calls a function whenever the network returns. */
export const { listen: onReconnect, send: reconnected } = broadcaster()

/** Sends a request, with the session cookie by default. */
export async function ajax<T>({
  url,
  method = 'get',
  headers,
  body,
  timeout,
  cache = 'no-store',
  credentials = 'include',
}: AjaxRequest): Promise<Outcome<T>> {
  inFlight++
  await painted
  try {
    const response = await fetch(url, {
      method,
      headers,
      body,
      credentials,
      cache,
      signal: AbortSignal.timeout(timeout),
    })
    // Faster than `response.text()`.
    const text = new TextDecoder().decode(await response.arrayBuffer())
    const outcome = parsed<T>(text, response.status)
    // Parsing a large reply blocks slow phones, so yield before it is processed.
    if (text.length > LARGE) await new Promise((done) => setTimeout(done))
    return outcome
  } catch (error) {
    return failed(error instanceof DOMException && error.name === 'TimeoutError' ? errors.timedOut : errors.offline)
  } finally {
    inFlight--
  }
}

/**
 * Removes keys with the value `null`, at every depth. Servers send a missing value as `null` or omit the key; pages
 * only expect the latter. Lists keep their length.
 */
export function withoutNulls<T extends object>(value: T): T {
  const record = value as Record<string, unknown>
  let hasNull = false
  for (const key in record) {
    const inner = record[key]
    if (inner === null) hasNull = true
    else if (typeof inner === 'object') record[key] = withoutNulls(inner)
  }
  // Objects with deleted keys are slow to access, copies are not.
  return !hasNull || Array.isArray(value)
    ? value
    : (Object.fromEntries(Object.entries(record).filter(([, inner]) => inner !== null)) as T)
}

function parsed<T>(text: string, status: number): Outcome<T> {
  if (isGatewayError(status)) return failed(errors.unreadable, status)
  try {
    const ret = JSON.parse(text)
    if (ret !== null && typeof ret === 'object') return { ret: text.includes('null') ? withoutNulls(ret) : ret }
  } catch {
    /* Reported below. */
  }
  return failed(errors.unreadable, status)
}

/** A transfer may take any time, but is cancelled after this time without progress. */
const STALL_TIMEOUT = 30_000

function watchForStall(giveUp: () => void) {
  let timer: ReturnType<typeof setTimeout>
  const moved = () => {
    clearTimeout(timer)
    timer = setTimeout(giveUp, STALL_TIMEOUT)
  }
  moved()
  return { moved, end: () => clearTimeout(timer) }
}

export interface Transfer {
  /** Receives the transferred share, from 0 to 1. */
  onProgress?: (share: number) => void
  /** Cancels the transfer. */
  signal?: AbortSignal
  /** Whether another origin gets the cookies, too. It must allow that: stores that are open to every origin do not. */
  withCredentials?: boolean
}

/** Uploads a form with files. */
export async function upload<T>(url: string, form: FormData, transfer?: Transfer): Promise<Outcome<T>> {
  const { ret, err } = await send('POST', url, form, transfer)
  return err ? { err } : parsed<T>(ret.responseText, ret.status)
}

/** Uploads a file to an object store. Its status alone tells the outcome, because most stores reply with an empty text. */
export async function put(url: string, file: Blob, transfer?: Transfer): Promise<Outcome<XMLHttpRequest>> {
  const outcome = await send('PUT', url, file, transfer)
  // For browsers, a store without CORS rules for this page looks like a lost connection.
  if (outcome.err?.msg === errors.offline && (await isForbidden(url))) return failed(errors.unconfirmed)
  const { status = 0, responseText = '' } = outcome.ret ?? {}
  if (outcome.err || (status >= 200 && status < 300)) return outcome
  const { ret } = parsed<{ msg?: string }>(responseText, status)
  return failed(ret?.msg || uploadRefused(status), status)
}

function send(
  method: 'POST' | 'PUT',
  url: string,
  body: FormData | Blob,
  { onProgress, signal, withCredentials = false }: Transfer = {},
): Promise<Outcome<XMLHttpRequest>> {
  return new Promise((resolve) => {
    if (signal?.aborted) return resolve(failed(errors.cancelled))
    const request = new XMLHttpRequest()
    const transfer = watchForStall(() => request.abort())
    signal?.addEventListener('abort', () => request.abort())
    request.open(method, url)
    request.withCredentials = withCredentials
    request.upload.onprogress = ({ loaded, total }) => {
      transfer.moved()
      if (total) onProgress?.(loaded / total)
    }
    request.onload = () => resolve({ ret: request })
    request.onerror = () => resolve(failed(errors.offline))
    request.onabort = () => resolve(failed(signal?.aborted ? errors.cancelled : errors.timedOut))
    request.onloadend = transfer.end
    request.send(body)
  })
}

/** Whether a request has failed because its server keeps its replies from this page, as those of other origins may. */
const isForbidden = (url: string) =>
  fetch(url, { method: 'HEAD', mode: 'no-cors', signal: AbortSignal.timeout(STALL_TIMEOUT) }).then(
    ({ type }) => type === 'opaque',
    () => false,
  )

/**
 * Downloads a file. Returns `undefined` if its server does not let this page read it; the browser can still open its
 * URL. Errors have messages for the user.
 */
export async function download(
  url: string,
  { onProgress, signal, withCredentials }: Transfer = {},
): Promise<Blob | undefined> {
  const stop = new AbortController()
  signal?.addEventListener('abort', () => stop.abort())
  const transfer = watchForStall(() => stop.abort())
  try {
    const credentials = withCredentials ? 'include' : 'same-origin'
    const response = await fetch(url, { credentials, signal: stop.signal }).catch(async (error) => {
      if (stop.signal.aborted || !(await isForbidden(url))) throw error
    })
    if (!response) return undefined
    if (!response.ok || !response.body) throw new Error('下载失败')
    const total = Number(response.headers.get('content-length'))
    const parts: BlobPart[] = []
    let loaded = 0
    const reader = response.body.getReader()
    for (let next = await reader.read(); !next.done; next = await reader.read()) {
      transfer.moved()
      parts.push(next.value)
      loaded += next.value.length
      if (total) onProgress?.(Math.min(1, loaded / total))
    }
    return new Blob(parts, { type: response.headers.get('content-type') ?? '' })
  } catch (error) {
    if (stop.signal.aborted) throw new Error(errors.timedOut)
    throw error instanceof TypeError ? new Error(errors.offline) : error
  } finally {
    transfer.end()
  }
}

/**
 * What happens when the reply to a change is lost, in a lift or on the way from Wi-Fi to the mobile network: the server
 * may have stored the change or not. The app waits until the server answers again and reads what has become of it.
 * Nothing is ever sent twice by itself.
 */
import { showWaiting } from '@/host/dialogs'
import type { Outcome } from '@/host/network'
import { REPLY_CODE, same } from '@/shared/codes'
import { currentSession, endExpired } from './currentSession'
import { succeeded, type AjaxRet, type Fields } from './http'
import { lookupOf } from './lookups'
import type { Answer, Reads } from './lookups/lookup'
import { getUserId } from './prefs'

/** A change that has been sent. */
export interface Submission {
  path: string
  /** The fields of its body and query, with what the page knows besides. */
  fields: object
  /** In ms. */
  sentAt: number
}

type Result<T> = Outcome<AjaxRet<T>>
/** Sends requests that only read. */
type Read = Record<'get' | 'form' | 'json', <T>(path: string, fields?: Fields) => Promise<Result<T>>>

class NoReply extends Error {}
class SignedOut extends Error {
  constructor(readonly ret: AjaxRet<never>) {
    super()
  }
}

/** Asks the server once what has become of a change. */
async function look({ path, fields, sentAt }: Submission, read: Read): Promise<Answer> {
  async function reply<T>(how: keyof Read, path: string, fields?: unknown) {
    const { ret, err } = await read[how]<T>(path, fields as Fields)
    if (err) throw new NoReply()
    if (same(ret.code, REPLY_CODE.signedOut)) throw new SignedOut(ret as AjaxRet<never>)
    return succeeded(ret) ? ret : undefined
  }
  const dataBy =
    (how: keyof Read) =>
    async <T>(path: string, fields?: unknown) =>
      (await reply<T>(how, path, fields))?.data
  const reads: Reads = {
    get: dataBy('get'),
    form: dataBy('form'),
    json: dataBy('json'),
    async rows<R>(how: 'get' | 'json', path: string, fields?: Fields) {
      const ret = await reply<R[] | { list?: R[] }>(how, path, fields)
      return ret && (Array.isArray(ret.data) ? ret.data : (ret.data?.list ?? []))
    },
    accepts: async (path, fields) => !!(await reply('form', path, fields)),
  }
  const { lookup, inPath } = lookupOf(path)!
  return lookup.find({ ...fields, ...inPath }, { ...reads, userId: getUserId() || '', sentAt })
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
/** In ms. The first pauses are short, because most interruptions are. */
const FIRST_PAUSE = 300
const LONGEST_PAUSE = 3000

/** Asks until the server answers. Returns `undefined` if the user stops waiting or signs out. */
async function lookPatiently(submission: Submission, read: Read): Promise<Answer> {
  const session = currentSession()
  let isWaiting = true
  const end = showWaiting('网络不稳定，正在确认结果…', '不再等待', () => {
    isWaiting = false
  })
  try {
    let wait = FIRST_PAUSE
    while (isWaiting && currentSession() === session) {
      await pause(wait)
      wait = Math.min(2 * wait, LONGEST_PAUSE)
      try {
        const answer = await look(submission, read)
        // The server may still be storing the change, so ask twice before saying that it is not there.
        if (answer !== false || wait > 2 * FIRST_PAUSE) return answer
      } catch (error) {
        if (!(error instanceof NoReply)) throw error
      }
    }
  } finally {
    end()
  }
}

/** Finds out what has become of an earlier change, as soon as the server answers. */
export async function findStored<T>(submission: Submission, read: Read): Promise<Result<T>> {
  try {
    const answer = await lookPatiently(submission, read)
    if (answer === undefined) return unsuccessful('unknown')
    return answer === false ? unsuccessful('notStored') : success(submission, answer as T)
  } catch (error) {
    if (error instanceof SignedOut) return { ret: error.ret }
    reportError(error)
    return unsuccessful('unknown')
  }
}

/** The reply that was lost, as far as it can be restored. */
const success = <T>({ path }: Submission, answer: T | true): Result<T> => ({
  ret: { code: REPLY_CODE.done, msg: lookupOf(path)!.lookup.done, data: answer === true ? undefined : answer },
})

const MESSAGES = {
  notStored: '网络中断，操作没有成功，请重试',
  unknown: '没有收到回复，操作可能已经成功，请查看后再试',
}
const unsuccessful = (fate: keyof typeof MESSAGES) => ({
  err: { code: 0, statusCode: 0, msg: MESSAGES[fate], fate },
})

/**
 * Whether the server has refused a change because it has happened before, for example with a request without a reply.
 */
const hasHappened = async (submission: Submission, read: Read) =>
  lookupOf(submission.path)!.lookup.once && !!(await look(submission, read).catch(() => false))

/** Sends a request. If it changes something and its reply is lost, the result is what the server then says about it. */
export async function settled<T>(
  path: string,
  fields: object,
  request: () => Promise<Result<T>>,
  read: Read,
): Promise<Result<T>> {
  if (!lookupOf(path)) return request()
  const session = currentSession()
  const submission = { path, fields, sentAt: Date.now() }
  const isOnline = navigator.onLine
  const outcome = await request()
  const { ret, err } = outcome
  if (ret) {
    endExpired(ret, session)
    const isRefused = !succeeded(ret) && !same(ret.code, REPLY_CODE.signedOut)
    return isRefused && (await hasHappened(submission, read)) ? success<T>(submission, true) : outcome
  }
  if (!isOnline) return { err: { ...err, fate: 'notStored' } }
  // The server has answered, but not in its usual way: it has refused the request.
  if (err.statusCode >= 400 && err.statusCode < 500) return { err: { ...err, fate: 'notStored' } }
  return findStored(submission, read)
}

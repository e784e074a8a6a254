import { ajax, upload, type AjaxErr, type Outcome, type Transfer } from '@/host/network'
import type { usePlace } from '@/host'
import { toast } from '@/host/dialogs'
import { REPLY_CODE, same } from '@/shared/codes'
import { baseUrl, REQUEST_TIMEOUT } from './config'
import { sendEvent } from './names'
import { getGlobalData, getUserId } from './prefs'

/** What every server operation answers. */
export interface AjaxRet<T = unknown> {
  code: number | string
  msg?: string
  data?: T
}

/** Values of a query or a form; lists and records travel as JSON, absent values not at all. */
export type Fields = Record<string, unknown>

/**
 * A path with everything that came from outside encoded: api`Api/user/${id}/findUser`.
 */
export const api = (texts: TemplateStringsArray, ...values: unknown[]) =>
  texts.reduce((path, text, i) => path + encodeURIComponent(String(values[i - 1] ?? '')) + text)

/** What a reply holds; nothing when there was none. */
export const dataOf = async <T>(asked: Promise<AjaxRet<T> | undefined>) => (await asked)?.data
/** The same for lists: servers leave out an empty one. */
export async function listOf<T>(asked: Promise<AjaxRet<T[]> | undefined>) {
  const reply = await asked
  return reply && (reply.data ?? [])
}

export const succeeded = (ret?: AjaxRet) => same(ret?.code, REPLY_CODE.done)

function formValues(fields: Fields) {
  const values = new URLSearchParams()
  for (const [key, value] of Object.entries(fields)) {
    if (value !== undefined && value !== null)
      values.set(key, typeof value === 'object' ? JSON.stringify(value) : String(value))
  }
  return values
}

const withQuery = (path: string, query: Fields) => {
  const values = String(formValues(query))
  return values ? path + (path.includes('?') ? '&' : '?') + values : path
}

/** Paths from the server's configuration begin with a slash. Some servers refuse two in a row. */
export const urlOf = (path: string) => baseUrl() + path.replace(/^\/+/, '')

/**
 * The three ways to ask the server. The reply or the error comes back as it is; nobody is told anything. `json` without a body
 * sends none.
 */
export const http = {
  get: <T>(path: string, query: Fields = {}, cache?: RequestCache): Promise<Outcome<AjaxRet<T>>> =>
    ajax({ url: urlOf(withQuery(path, query)), timeout: REQUEST_TIMEOUT, cache }),
  form: <T>(path: string, fields: Fields = {}): Promise<Outcome<AjaxRet<T>>> =>
    ajax({ url: urlOf(path), method: 'post', body: formValues(fields), timeout: REQUEST_TIMEOUT }),
  json: <T>(path: string, body?: unknown): Promise<Outcome<AjaxRet<T>>> =>
    ajax({
      url: urlOf(path),
      method: 'post',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(body),
      timeout: REQUEST_TIMEOUT,
    }),
  upload: <T>(path: string, form: FormData, transfer?: Transfer): Promise<Outcome<AjaxRet<T>>> =>
    upload(urlOf(path), form, transfer),
}

const NO_REASON = '系统异常，请稍候再试'
export const failureText = (path: string, reason?: string) =>
  `${path.replace(/\?.*/s, '')}接口异常请联系管理员! \n报错信息:${reason || NO_REASON}`

/** Tells one sign-in from the next, of the same person too. */
export const currentSession = () => getGlobalData('signIn')
/** Whether the person is still signed in who was so then. */
export const isSameSession = (asked: unknown) => !!getUserId() && currentSession() === asked

/** A session that timed out ends a moment after the toast, unless somebody has signed in since it was asked for something. */
function endSession(asked: unknown) {
  setTimeout(() => {
    if (isSameSession(asked)) sendEvent('logOutEvent', { expired: true })
  }, 1500)
}

/** Thrown in place of a record that the server does not tell, with what to say about it. */
export class Refusal extends Error {}
function refuse(msg?: string): never {
  throw new Refusal(msg || '数据不存在或已被删除')
}

type Place = Pick<
  ReturnType<typeof usePlace>,
  'winName' | 'toast' | 'confirm' | 'openFrame' | 'closeFrame' | 'hold' | 'isOpen' | 'onEnd'
>
export interface FailureOptions {
  /** A failure is told without the path: what the server refuses is what the person has just done. */
  unnamed?: boolean
  /** A failure is told in the server's own words alone, and a session that has timed out is left to the next page. */
  plain?: boolean
}
export interface Options extends FailureOptions {
  /** Cover the window with the progress frame until the reply is there. */
  busy?: boolean
  /** It is asked for on the side: the page does without it, and nobody is told. */
  silent?: boolean
}

type Work<T> = Promise<T> | (() => Promise<T>)

/** Per window, the pieces of work that its progress frame stands for. */
const working = new Map<string, Set<symbol>>()

/** Whether a request may have been carried out although no answer says so. What the server refuses by its status, it has not done. */
const mayHaveSucceeded = ({ err }: Outcome<unknown>) => !!err && !(err.statusCode >= 400 && err.statusCode < 500)

/** What was sent to be saved and got no answer, as it was sent. */
const unanswered = new Set<string>()

export function requests(place: Place, telling: FailureOptions = {}) {
  const showProgress = () => place.openFrame('mask_progress', { takesBackKey: false })
  function hideProgress() {
    working.get(place.winName)?.clear()
    place.closeFrame('mask_progress')
  }

  /** Covers the window while the work is under way, whatever becomes of it. Nobody waits for what a closed page has asked for. */
  async function busy<T>(work: Work<T>): Promise<T> {
    const mine = Symbol()
    const all = working.get(place.winName) ?? new Set()
    working.set(place.winName, all.add(mine))
    const end = () => {
      if (all.delete(mine) && !all.size) hideProgress()
    }
    const forget = place.onEnd(end)
    showProgress()
    try {
      return await (typeof work === 'function' ? work() : work)
    } finally {
      forget()
      end()
    }
  }

  /** The same for work that saves something: the way back waits for it, too, so that nobody leaves in doubt. */
  const saving = <T>(work: Work<T>) => place.hold(busy(work))

  /** Says why the server refused; a session that has timed out ends. `asked` is the sign-in under which it was asked. */
  function retCallback(ret: AjaxRet, path = '', asked = currentSession()) {
    toast(failureText(path, ret.msg))
    if (same(ret.code, REPLY_CODE.signedOut)) endSession(asked)
  }
  function errorCallback(path: string, err: AjaxErr) {
    toast(failureText(path, err.msg))
  }
  function showFailure(
    path: string,
    { ret, err }: Outcome<AjaxRet>,
    asked: ReturnType<typeof currentSession>,
    { unnamed, plain } = telling,
  ) {
    if (plain) return toast((ret ?? err)?.msg || NO_REASON)
    const named = unnamed ? '' : path
    if (err) errorCallback(named, err)
    else retCallback(ret, named, asked)
  }

  /** The reply when the server has done what was asked; otherwise nothing, and the person has been told, unless the page is gone. */
  async function sendAndNotify<T>(path: string, request: () => Promise<Outcome<AjaxRet<T>>>, options: Options = {}) {
    const asked = currentSession()
    const outcome = await (options.busy ? busy(request) : request())
    if (succeeded(outcome.ret)) return outcome.ret
    if (place.isOpen() && !options.silent) showFailure(path, outcome, asked, { ...telling, ...options })
  }

  /**
   * Saves something new: `const reply = await page.save('Api/…/save', body); if (!reply) return`. The window is covered and
   * cannot be left meanwhile. Nothing comes back from a failure, of which the person has been told.
   *
   * Without an answer the content may have been stored all the same. The person is told so, and asked before the very same
   * content is sent a second time. A form has nothing to do for that but to keep what was typed. One that asks the server
   * something else first does both in `page.saving`.
   */
  async function save<T>(path: string, body: unknown = {}) {
    const content = JSON.stringify([path, body])
    const question = {
      title: '上次提交没有收到回复',
      msg: '内容可能已经保存，请先查看列表，以免重复。确定再次提交吗？',
    }
    if (unanswered.has(content) && (await place.confirm(question, '取消', '再次提交')) !== '再次提交') return
    unanswered.delete(content)
    const asked = currentSession()
    const isOnline = navigator.onLine
    const outcome = await saving(() => http.json<T>(path, body))
    if (succeeded(outcome.ret)) return outcome.ret
    if (!isOnline || !mayHaveSucceeded(outcome)) return showFailure('', outcome, asked)
    unanswered.add(content)
    toast('没有收到回复，内容可能已经保存，请先查看列表', 5000)
  }

  /**
   * Reads a record to be shown: `useLoaded(() => page.find<Customer>(api`…`))`. When it was deleted meanwhile, or is closed
   * to the user, the page says so in its place. `send` is for operations that are no GET.
   */
  async function find<T>(
    path: string,
    send: (path: string) => Promise<Outcome<AjaxRet<T>>> = (path) => http.get(path),
  ) {
    const asked = currentSession()
    const outcome = await send(path)
    const { ret } = outcome
    if (!place.isOpen()) return
    if (ret && succeeded(ret)) return ret.data ?? refuse()
    if (ret && !same(ret.code, REPLY_CODE.signedOut)) refuse(ret.msg)
    showFailure(path, outcome, asked)
  }

  return {
    find,
    ajaxGet: <T>(path: string, query?: Fields, options?: Options) =>
      sendAndNotify<T>(path, () => http.get(path, query), options),
    ajaxPostForm: <T>(path: string, fields?: Fields, options?: Options) =>
      sendAndNotify<T>(path, () => http.form(path, fields), options),
    ajaxPostJson: <T>(path: string, body?: unknown, options?: Options) =>
      sendAndNotify<T>(path, () => http.json(path, body), options),
    save,
    saving,
    retCallback,
    errorCallback,
    busy,
    showProgress,
    hideProgress,
  }
}

/** The requests of a page: with progress, messages for the user, and protection against saving twice. */
import type { AjaxErr, Outcome } from '@/host/network'
import type { useHostPage } from '@/host'
import { toast } from '@/host/dialogs'
import { REPLY_CODE, same } from '@/shared/codes'
import { http, mayHaveSucceeded, succeeded, type AjaxRet, type Fields } from './http'
import { sendEvent } from './names'
import { getGlobalData, getUserId } from './prefs'

const NO_REASON = '系统异常，请稍候再试'
const failureText = (path: string, reason?: string) =>
  `${path.replace(/\?.*/s, '')}接口异常请联系管理员! \n报错信息:${reason || NO_REASON}`

/** Identifies the current sign-in; it differs even when the same user signs in again. */
export const currentSession = () => getGlobalData('signIn')
/** Whether the user has stayed signed in since then. */
export const isSameSession = (session: unknown) => !!getUserId() && currentSession() === session

/**
 * Ends a session that the server has timed out, shortly after its toast, unless the user has signed in again since the
 * request.
 */
function endSession(session: unknown) {
  setTimeout(() => {
    if (isSameSession(session)) sendEvent('logOutEvent', { expired: true })
  }, 1500)
}

/** Thrown when the server refuses to return a record. The message tells the user why. */
export class Refusal extends Error {}
function refuse(msg?: string): never {
  throw new Refusal(msg || '数据不存在或已被删除')
}

type RequestPage = Pick<
  ReturnType<typeof useHostPage>,
  'winName' | 'toast' | 'confirm' | 'openFrame' | 'closeFrame' | 'blockBackDuring' | 'isOpen' | 'onEnd'
>
export interface FailureOptions {
  /** Leaves the operation's path out of the message: the user knows which action has failed. */
  unnamed?: boolean
  /** Shows only the server's message, and leaves an expired session to the next page. */
  plain?: boolean
}
export interface Options extends FailureOptions {
  /** Show the progress overlay until the reply has arrived. */
  busy?: boolean
  /** Do not notify the user of a failure: the page works without the reply. */
  silent?: boolean
}

type Work<T> = Promise<T> | (() => Promise<T>)

/** The running actions behind each window's progress overlay. */
const working = new Map<string, Set<symbol>>()

export const NO_REPLY = '没有收到回复，内容可能已经保存，请先查看列表'

/** The content of save requests that got no reply. */
const unanswered = new Set<string>()

export function requests(page: RequestPage, failureOptions: FailureOptions = {}) {
  const showProgress = () => page.openFrame('mask_progress', { takesBackKey: false })
  function hideProgress() {
    working.get(page.winName)?.clear()
    page.closeFrame('mask_progress')
  }

  /** Shows the progress overlay during an action. Closing the page removes it early. */
  async function busy<T>(work: Work<T>): Promise<T> {
    const mine = Symbol()
    const all = working.get(page.winName) ?? new Set()
    working.set(page.winName, all.add(mine))
    const end = () => {
      if (all.delete(mine) && !all.size) hideProgress()
    }
    const forget = page.onEnd(end)
    showProgress()
    try {
      return await (typeof work === 'function' ? work() : work)
    } finally {
      forget()
      end()
    }
  }

  /** The same for an action that saves data: the window cannot be closed until it has ended. */
  const saving = <T>(work: Work<T>) => page.blockBackDuring(busy(work))

  /** Shows why the server refused, and ends an expired session. `session` is the one that the request belonged to. */
  function retCallback(ret: AjaxRet, path = '', session = currentSession()) {
    toast(failureText(path, ret.msg))
    if (same(ret.code, REPLY_CODE.signedOut)) endSession(session)
  }
  function errorCallback(path: string, err: AjaxErr) {
    toast(failureText(path, err.msg))
  }
  function showFailure(
    path: string,
    { ret, err }: Outcome<AjaxRet>,
    session: ReturnType<typeof currentSession>,
    { unnamed, plain } = failureOptions,
  ) {
    if (plain) return toast((ret ?? err)?.msg || NO_REASON)
    const named = unnamed ? '' : path
    if (err) errorCallback(named, err)
    else retCallback(ret, named, session)
  }

  /**
   * Returns the reply if the server has carried out the request. Otherwise notifies the user, unless the page has
   * closed, and returns `undefined`.
   */
  async function sendAndNotify<T>(path: string, request: () => Promise<Outcome<AjaxRet<T>>>, options: Options = {}) {
    const session = currentSession()
    const outcome = await (options.busy ? busy(request) : request())
    if (succeeded(outcome.ret)) return outcome.ret
    if (page.isOpen() && !options.silent) showFailure(path, outcome, session, { ...failureOptions, ...options })
  }

  /** Whether the last save got no reply. */
  let isUnanswered = false
  let cancelReload: () => unknown = () => {}

  /**
   * Saves a new record: `const reply = await page.save('Api/…/save', body); if (!reply) return`. The window shows the
   * progress overlay and cannot be closed. Returns `undefined` on failure; the user has been notified.
   *
   * A request without a reply may still have stored the record. The user is told so, and must confirm before the same
   * content is sent again. Forms only need to keep their input. A form that sends another request first wraps both in
   * `page.saving`.
   *
   * `reload` refreshes the pages that show such records. It runs after the save or, if there was no reply, when the user
   * leaves the form to check the list.
   */
  async function save<T>(path: string, body: unknown = {}, reload = () => {}) {
    // The user has left the form before it was sent.
    if (!page.isOpen()) return
    const content = JSON.stringify([path, body])
    const question = {
      title: '上次提交没有收到回复',
      msg: '内容可能已经保存，请先查看列表，以免重复。确定再次提交吗？',
    }
    if (unanswered.has(content)) {
      reload()
      if ((await page.confirm(question, '取消', '再次提交')) !== '再次提交') return
    }
    unanswered.delete(content)
    isUnanswered = false
    const session = currentSession()
    const isOnline = navigator.onLine
    const outcome = await saving(() => http.json<T>(path, body))
    if (succeeded(outcome.ret)) {
      cancelReload()
      reload()
      return outcome.ret
    }
    if (!isOnline || !mayHaveSucceeded(outcome)) return showFailure('', outcome, session)
    unanswered.add(content)
    isUnanswered = true
    cancelReload()
    cancelReload = page.onEnd(reload)
    toast(NO_REPLY, 5000)
  }

  /**
   * Saves changes to an existing record, which may be repeated. `reload` refreshes the pages that show the record: after
   * the save or, if it failed, when the form closes, because the changes may have been stored all the same.
   */
  async function saveChanges<T>(path: string, body: unknown, reload: () => void, options?: Options) {
    if (!page.isOpen()) return
    const reply = await saving(() => sendAndNotify<T>(path, () => http.json(path, body), options))
    cancelReload()
    if (reply) reload()
    else cancelReload = page.onEnd(reload)
    return reply
  }

  /**
   * Loads a record for display: `useLoaded(() => page.find<Customer>(api`…`))`. If it was deleted or the user may not
   * see it, the page shows that in its page. `send` is for operations other than GET.
   */
  async function find<T>(
    path: string,
    send: (path: string) => Promise<Outcome<AjaxRet<T>>> = (path) => http.get(path),
  ) {
    const session = currentSession()
    const outcome = await send(path)
    const { ret } = outcome
    if (!page.isOpen()) return
    if (ret && succeeded(ret)) return ret.data ?? refuse()
    if (ret && !same(ret.code, REPLY_CODE.signedOut)) {
      // Lists that still show the record are refreshed.
      sendEvent('refreshPage2')
      refuse(ret.msg)
    }
    showFailure(path, outcome, session)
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
    saveChanges,
    isUnanswered: () => isUnanswered,
    saving,
    retCallback,
    errorCallback,
    busy,
    showProgress,
    hideProgress,
  }
}

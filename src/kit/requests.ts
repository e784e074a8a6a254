/** The requests of a page: with progress, messages for the user, and protection against saving twice. */
import { shallowRef } from 'vue'
import type { AjaxErr, Outcome } from '@/host/network'
import type { useHostPage } from '@/host'
import { toast } from '@/host/dialogs'
import { REPLY_CODE, same, type Code } from '@/shared/codes'
import { moduleCodeOf, moduleOf } from '@/shared/modules'
import { currentSession, endExpired } from './currentSession'
import { http, mayHaveSucceeded, succeeded, type AjaxRet, type Fields, type Known } from './http'
import type { Submission } from './lostReplies'
import { sendEvent } from './names'
import { recordWindow } from './openRecord'
import { getPrefs, setPrefs } from './prefs'

const NO_REASON = '系统异常，请稍候再试'
const failureText = (path: string, reason?: string) =>
  `${path.replace(/\?.*/s, '')}接口异常请联系管理员! \n报错信息:${reason || NO_REASON}`

/** Thrown when the server refuses to return a record. The message tells the user why. */
export class Refusal extends Error {}
function refuse(msg?: string): never {
  throw new Refusal(msg || '数据不存在或已被删除')
}

type RequestPage = Pick<
  ReturnType<typeof useHostPage>,
  'winName' | 'toast' | 'confirm' | 'openWindow' | 'openFrame' | 'closeFrame' | 'blockBackDuring' | 'isOpen' | 'onEnd'
>
export interface FailureOptions {
  /** Leaves the operation's path out of the message: the user knows which action has failed. */
  unnamed?: boolean
  /** Shows only the server's message, and leaves an expired session to the next page. */
  plain?: boolean
}
export interface Options extends FailureOptions, Known {
  /** Show the progress overlay until the reply has arrived. */
  busy?: boolean
  /** Do not notify the user of a failure: the page works without the reply. */
  silent?: boolean
}

interface Saving extends Known {
  /**
   * Refreshes the pages that show such records. Runs after the save or, if its result is unknown, when the user leaves
   * the form to check the list.
   */
  reload?: () => void
  /** For checks that need the server, such as for a free title. Notifies the user if it returns false. */
  mayBegin?: () => Promise<boolean | undefined>
}

type Work<T> = Promise<T> | (() => Promise<T>)

/** The running actions behind each window's progress overlay. */
const working = new Map<string, Set<symbol>>()

declare module './prefs' {
  interface Prefs {
    /** New records that may have been stored without a reply. They survive a reload of the app. */
    unsettled: Submission[]
  }
}
const MOST_UNSETTLED = 10

const isSameContent = (one: Submission, other: Submission) =>
  one.path === other.path && JSON.stringify(one.fields) === JSON.stringify(other.fields)

/** Remembers a new record until the server has said what has become of it. */
function remember(submission: Submission, isUnsettled: boolean) {
  const others = (getPrefs('unsettled') || []).filter((other) => !isSameContent(other, submission))
  setPrefs('unsettled', [...others, ...(isUnsettled ? [submission] : [])].slice(-MOST_UNSETTLED))
}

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

  /** Shows the progress overlay while data are saved. The window cannot be closed until then. */
  const saving = <T>(work: Work<T>) => page.blockBackDuring(busy(work))

  /** Shows why the server refused, and ends an expired session. `session` is the one that the request belonged to. */
  function retCallback(ret: AjaxRet, path = '', session = currentSession()) {
    toast(failureText(path, ret.msg))
    endExpired(ret, session)
  }
  function errorCallback(path: string, err: AjaxErr) {
    toast(err.fate ? err.msg : failureText(path, err.msg))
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

  /** The last new record of this page, until the server has said what has become of it. */
  const unsettled = shallowRef<Submission>()
  let cancelReload: () => unknown = () => {}

  function settle(submission: Submission, isUnsettled: boolean) {
    remember(submission, isUnsettled)
    unsettled.value = isUnsettled ? submission : undefined
  }

  /**
   * Finds out what has become of an earlier attempt to save a new record, whatever the user has changed since. Returns
   * the reply if it is stored as the form shows it, and true if the form may be sent. Otherwise the user has been
   * notified.
   */
  async function settleEarlier<T>(earlier: Submission, submission: Submission, reload: () => void) {
    const outcome = await saving(() => http.findStored<T>(earlier))
    const isStored = succeeded(outcome.ret)
    if (!isStored && mayHaveSucceeded(outcome)) {
      const question = {
        title: '上次提交没有收到回复',
        msg: '操作可能已经成功，请先查看，以免重复。确定再次提交吗？',
      }
      return (await page.confirm(question, '取消', '再次提交')) === '再次提交'
    }
    settle(earlier, false)
    if (!isStored) return true
    reload()
    if (isSameContent(earlier, submission)) return outcome.ret
    await showStored(earlier.path, outcome.ret?.data as Code | undefined)
  }

  /** Tells the user that a record is stored without their latest changes, and opens it. */
  async function showStored(path: string, id?: Code) {
    const code = moduleCodeOf(path.split('/')[1])
    const canOpen = id && code && moduleOf(code)?.detail
    const question = { title: '上次提交的内容已经保存', msg: '您之后的修改没有保存，请在已保存的内容中修改。' }
    if ((await page.confirm(question, '关闭', ...(canOpen ? ['查看'] : []))) !== '查看' || !code) return
    const found = await recordWindow({ ajaxGet, ajaxPostForm, ajaxPostJson, toast: page.toast }, code, id!)
    if (found) page.openWindow(found.page, found)
  }

  /**
   * Saves a new record: `const reply = await page.save('Api/…/save', body); if (!reply) return`. The window shows the
   * progress overlay and cannot be closed. Returns `undefined` on failure; the user has been notified.
   *
   * After a lost reply that could not be settled, the next attempt first asks the server, then the user, so that nothing
   * is stored twice. Forms only need to keep their input. A form that sends another request first wraps both in
   * `page.saving`.
   */
  async function save<T>(
    path: string,
    body: object = {},
    { reload = () => {}, mayBegin = async () => true, known }: Saving = {},
  ) {
    // The user has left the form before it was sent.
    if (!page.isOpen()) return
    const submission = { path, fields: { ...body, ...known }, sentAt: Date.now() }
    const earlier = unsettled.value ?? (getPrefs('unsettled') || []).find((other) => isSameContent(other, submission))
    const settled = !earlier || (await settleEarlier<T>(earlier, submission, reload))
    if (settled !== true) return settled || undefined

    const session = currentSession()
    const outcome = await saving(async () => {
      if (!(await mayBegin())) return
      // The app may be reloaded before the reply arrives.
      settle(submission, true)
      return http.json<T>(path, body, { known })
    })
    if (!outcome) return
    const isUnknown = mayHaveSucceeded(outcome)
    settle(submission, isUnknown)
    cancelReload()
    if (succeeded(outcome.ret)) {
      reload()
      return outcome.ret
    }
    if (isUnknown) cancelReload = page.onEnd(reload)
    showFailure('', outcome, session)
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

  const ajaxGet = <T>(path: string, query?: Fields, options?: Options) =>
    sendAndNotify<T>(path, () => http.get(path, query, options), options)
  const ajaxPostForm = <T>(path: string, fields?: Fields, options?: Options) =>
    sendAndNotify<T>(path, () => http.form(path, fields, options), options)
  const ajaxPostJson = <T>(path: string, body?: unknown, options?: Options) =>
    sendAndNotify<T>(path, () => http.json(path, body, options), options)

  return {
    find,
    ajaxGet,
    ajaxPostForm,
    ajaxPostJson,
    save,
    saveChanges,
    unsettled,
    saving,
    retCallback,
    errorCallback,
    busy,
    showProgress,
    hideProgress,
  }
}

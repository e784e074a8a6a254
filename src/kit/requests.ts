/** The requests of a page: with progress, messages for the user, and protection against saving twice. */
import { ref } from 'vue'
import type { AjaxErr, Outcome } from '@/host/network'
import type { useHostPage } from '@/host'
import { toast } from '@/host/dialogs'
import { REPLY_CODE, same } from '@/shared/codes'
import { isChange, isOutcomeShown, reloadWhenReachable } from './changes'
import { currentSession, endExpired, isSameSession } from './currentSession'
import { http, type Fields } from './http'
import { mayHaveSucceeded, succeeded, type AjaxRet } from './reply'
import { sendEvent } from './names'
import { SEVERAL_VERSIONS, type Unanswered } from './unanswered'

const SAVED = '已经保存'
const NO_REASON = '系统异常，请稍候再试'
const failureText = (path: string, reason?: string) =>
  `${path.replace(/\?.*/s, '')}接口异常请联系管理员! \n报错信息:${reason || NO_REASON}`

/** Thrown when the server refuses to return a record. The message tells the user why. */
export class Refusal extends Error {}
function refuse(msg?: string): never {
  throw new Refusal(msg || '数据不存在或已被删除')
}

const isRefusal = (ret?: AjaxRet) => !!ret && !succeeded(ret) && !same(ret.code, REPLY_CODE.signedOut)

type RequestPage = Pick<
  ReturnType<typeof useHostPage>,
  'winName' | 'confirm' | 'openFrame' | 'closeFrame' | 'blockBackDuring' | 'isOpen' | 'isAwaited' | 'onEnd'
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
  /** The server refuses this to some users. For them, the reply contains no data. */
  mayBeRefused?: boolean
}

/** How a change is sent, and what the user reads when it has succeeded. */
interface Sending {
  /** Send a form instead of JSON. */
  asForm?: boolean
  /** Replaces the server's message. `''` shows none. */
  done?: string
}

interface Changing extends Sending, Pick<FailureOptions, 'plain'> {
  /** Begin the message about a refusal with the operation's path. */
  named?: boolean
}

interface Saving extends Sending {
  /** For checks that need the server, such as for a free title. Notifies the user if it returns false. */
  mayBegin?: () => Promise<boolean | undefined>
  /** Remembers whether the last attempt got no reply. By default, the page does. */
  unanswered?: { value: Unanswered }
  /** What to ask before a second attempt. */
  question?: string
  /** False if the user cannot answer that it has been saved, because what follows needs the data of the reply. */
  maySkip?: boolean
  /** The request contains the record's new id, so that the server stores it once. It is sent again without a question. */
  hasId?: boolean
}

/** The reply to something new that has been saved. */
interface Saved<T> extends AjaxRet<T> {
  /** Only the user has said so: the server has not confirmed it. */
  isUnconfirmed?: true
}

type Work<T> = Promise<T> | (() => Promise<T>)

/** The running actions behind each window's progress overlay. */
const working = new Map<string, Set<symbol>>()

export function requests(page: RequestPage, failureOptions: FailureOptions = {}) {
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
    page.openFrame('mask_progress', { takesBackKey: false })
    try {
      return await (typeof work === 'function' ? work() : work)
    } finally {
      forget()
      end()
    }
  }

  /** Shows the progress overlay while data are saved. The window cannot be closed until then. */
  const saving = <T>(work: Work<T>) => page.blockBackDuring(busy(work))

  /**
   * Shows why a request has failed, and ends an expired session. Without a `path`, the message does not name the
   * operation. `session` is the one that the request belonged to.
   */
  function showFailure({ ret, err }: { ret?: AjaxRet; err?: AjaxErr }, path = '', session = currentSession()) {
    if (page.isOpen()) toast(err?.fate ? err.msg : failureText(path, (err ?? ret)?.msg))
    endExpired(ret, session)
  }

  /** Shows a failure in the way that the page has chosen. */
  function notify(
    outcome: Outcome<AjaxRet>,
    path: string,
    session: ReturnType<typeof currentSession>,
    { unnamed, plain, busy }: Options = failureOptions,
  ) {
    const { ret, err } = outcome
    // The user has signed out since the request, so the session has not expired.
    if (same(ret?.code, REPLY_CODE.signedOut) && !isSameSession(session)) return
    const isRead = err ? !err.fate : !!path && !isChange(path) && !same(ret.code, REPLY_CODE.signedOut)
    // What the user waits for is always shown.
    if (isRead && !busy && !working.get(page.winName)?.size) {
      // A reload after a change has failed. This must not look like a failure of the change.
      if (err && isOutcomeShown()) return void reloadWhenReachable()
      if (!page.isAwaited()) return
    }
    if (plain) toast((ret ?? err)?.msg || NO_REASON)
    else showFailure(outcome, unnamed ? '' : path, session)
  }

  /**
   * Returns the reply if the server has carried out the request. Otherwise notifies the user, unless the page has
   * closed, and returns `undefined`.
   */
  async function sendAndNotify<T>(path: string, request: () => Promise<Outcome<AjaxRet<T>>>, options: Options = {}) {
    // The user has left the page before the change was sent.
    if (isChange(path) && !page.isOpen()) return
    const session = currentSession()
    const outcome = await (options.busy ? busy(request) : request())
    if (succeeded(outcome.ret) || (options.mayBeRefused && isRefusal(outcome.ret))) return outcome.ret
    if (page.isOpen() && !options.silent) notify(outcome, path, session, { ...failureOptions, ...options })
  }

  function tellSuccess(reply?: AjaxRet, done = reply?.msg || '操作成功') {
    if (page.isOpen() && done) toast(done)
  }

  /**
   * Whether the last attempt to save something new got no reply. Drafts keep this with the input. Each `usePage()` has
   * its own, so that a page can hold several forms.
   */
  const unanswered = ref<Unanswered>(false)

  /**
   * Sends something new, such as a record, a comment or a reminder: `if (!(await page.save('Api/…/save', body)))
   * return`. The window shows the progress overlay and cannot be closed, then the user reads the outcome. Returns
   * `undefined` on failure. Forms only need to keep their input.
   *
   * If an earlier attempt got no reply, the user decides whether to send it again. If they say that it has been saved,
   * the reply `isUnconfirmed` and contains no message and no data.
   *
   * A form that sends another request first wraps both in `page.saving`.
   */
  async function save<T>(
    path: string,
    body: object = {},
    {
      mayBegin = async () => true,
      unanswered: earlier = unanswered,
      question: title = '上次提交没有收到回复，可能已经保存',
      maySkip = true,
      hasId = false,
      asForm,
      done,
    }: Saving = {},
  ): Promise<Saved<T> | undefined> {
    // The user has left the form before it was sent.
    if (!page.isOpen()) return
    const sent = earlier.value
    const content = JSON.stringify(body)
    const isSame = sent === true || sent === content
    if (sent && !hasId) {
      const question = { title, msg: isSame || sent === SEVERAL_VERSIONS ? '' : '当前内容与上次提交的不同' }
      // If the current content may differ from what has been saved, it would be lost.
      const answer = await page.confirm(question, '取消', ...(maySkip && isSame ? [SAVED] : []), '再次提交')
      if (answer === SAVED) {
        earlier.value = false
        return { code: REPLY_CODE.done, isUnconfirmed: true }
      }
      if (answer !== '再次提交') return
    }

    const session = currentSession()
    const outcome = await saving(async () => {
      if (!(await mayBegin())) return
      // The app may be reloaded before the reply arrives.
      earlier.value = sent && !isSame ? SEVERAL_VERSIONS : content
      return asForm ? http.form<T>(path, { ...body }) : http.json<T>(path, body)
    })
    if (!outcome) return
    // A second attempt may have been refused because the first one has succeeded.
    if (succeeded(outcome.ret) || !(sent || mayHaveSucceeded(outcome))) earlier.value = false
    if (!succeeded(outcome.ret)) return void notify(outcome, '', session)
    tellSuccess(outcome.ret, done)
    return outcome.ret
  }

  /**
   * Changes or deletes something that exists, which may be repeated: `if (!(await page.change('Api/…/delete', { id })))
   * return`. Otherwise like `save`.
   */
  async function change<T>(path: string, body: object, { asForm, done, named, plain }: Changing = {}) {
    const send = asForm ? ajaxPostForm : ajaxPostJson
    const reply = await saving<AjaxRet<T> | undefined>(
      send(path, { ...body }, { unnamed: !named, ...(plain && { plain }) }),
    )
    if (reply) tellSuccess(reply, done)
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
    if (isRefusal(ret)) {
      // Lists that still show the record are refreshed.
      sendEvent('refreshPage2')
      refuse(ret?.msg)
    }
    notify(outcome, path, session)
  }

  const ajaxGet = <T>(path: string, query?: Fields, options?: Options) =>
    sendAndNotify<T>(path, () => http.get(path, query), options)
  const ajaxPostForm = <T>(path: string, fields?: Fields, options?: Options) =>
    sendAndNotify<T>(path, () => http.form(path, fields), options)
  const ajaxPostJson = <T>(path: string, body?: unknown, options?: Options) =>
    sendAndNotify<T>(path, () => http.json(path, body), options)

  return {
    find,
    ajaxGet,
    ajaxPostForm,
    ajaxPostJson,
    save,
    change,
    unanswered,
    saving,
    showFailure,
    busy,
    hideProgress,
  }
}

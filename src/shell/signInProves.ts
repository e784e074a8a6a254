import type { Outcome } from '@/host/network'
import { mayHaveSucceeded, succeeded, type AjaxRet } from '@/kit/http'
import type { Page } from '@/kit/page'

/**
 * Leads to the sign-in page if only a sign-in can tell whether the server has stored a change: after an attempt without
 * a reply, and after later ones that the server refuses, maybe because the first has succeeded. `what` is the change,
 * and `how` says what to sign in with. Returns a function that tells whether this applies to the outcome of an attempt.
 */
export function signInProves(page: Page, what: string, how: string) {
  let isUnanswered = false
  return async (outcome: Outcome<AjaxRet>) => {
    isUnanswered ||= mayHaveSucceeded(outcome)
    if (!isUnanswered || succeeded(outcome.ret)) return false
    const question = { title: outcome.ret?.msg || '没有收到回复', msg: `${what}可能已经成功，请${how}登录试试。` }
    if ((await page.confirm(question, '关闭', '去登录')) === '去登录')
      page.openWin('login', { name: 'login_to_login', slidBackEnabled: false })
    return true
  }
}

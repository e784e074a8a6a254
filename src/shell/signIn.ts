import { deviceId } from '@/host/device'
import { toast } from '@/host/dialogs'
import type { Outcome } from '@/host/network'
import { http } from '@/kit/http'
import { mayHaveSucceeded, succeeded, type AjaxRet } from '@/kit/reply'
import { HOME_TAB } from '@/kit/openers'
import type { Page } from '@/kit/page'
import { getUserInfo, removePrefs } from '@/kit/prefs'
import { inTurn, startSession } from '@/kit/session'
import { same } from '@/shared/codes'
import type { UserInfo } from '@/shared/people'
import { rememberLogin, remembersLogin } from './rememberedLogin'

const PATH = 'Api/login/login'

/** Signs a user in and shows the home tabs. Returns whether this has succeeded; if not, the user has been notified. */
export const signIn = (page: Page, account: string, password: string) =>
  page.busy(
    inTurn(async () => {
      const fingerprint = deviceId()
      const { ret, err } = await http.form<UserInfo>(PATH, { account, password, deviceId: fingerprint })
      if (err) page.showFailure({ err }, PATH)
      else if (!succeeded(ret) || !ret.data) page.toast(ret.msg || '登录失败，请稍候再试')
      else if (!isBound(ret.data.macAddress, fingerprint)) refuseDevice(page)
      else {
        const isBack = same(getUserInfo()?.id, ret.data.id)
        startSession(ret.data)
        removePrefs('loginShow')
        if (remembersLogin.value) await rememberLogin(account, password)
        page.toast('登录成功')
        page.sendEvent('loginSuccessEvent')
        page.sendEvent('LogOn')
        if (isBack) goOn(page)
        else page.goHome(HOME_TAB.workbench)
        return true
      }
      return false
    }),
  )

/**
 * Continues after the sign-in. If a session has expired during a form, the same user finds it unchanged; for another
 * user it is closed.
 */
function goOn(page: Page) {
  page.execScript('root', '', 'openHome', HOME_TAB.workbench)
  page.closeToWin('login')
  page.closeWin('login')
}

/** Accounts can be restricted to certain devices. */
function isBound(bound: UserInfo['macAddress'], fingerprint: string) {
  const devices = typeof bound === 'string' ? bound.split(/[^\w:-]+/).filter(Boolean) : (bound ?? [])
  return !devices.length || devices.includes(fingerprint)
}
async function refuseDevice(page: Page) {
  const answer = await page.confirm(
    { msg: '此账号已开通设备指纹认证，请用正确的设备进行登录或联系管理员' },
    '获取设备指纹',
    '关闭',
  )
  if (answer === '获取设备指纹') page.alert({ title: '本机设备指纹', msg: deviceId() }, '关闭')
}

/**
 * Offers to sign in if only that can tell whether the server has stored a password: after an attempt without a reply,
 * and after later ones that the server refuses, maybe because the first has succeeded. `what` is the action of the user.
 * Returns a function that tells whether this applies to the outcome of an attempt.
 */
export function signInProves(page: Page, what: string) {
  /** The passwords of the attempts without a reply, the last one first. */
  const tried = new Set<string>()
  return async (outcome: Outcome<AjaxRet>, account: string, password: string) => {
    if (mayHaveSucceeded(outcome)) tried.add(password)
    if (!tried.size || succeeded(outcome.ret)) return false
    const question = {
      title: outcome.ret?.msg || '没有收到回复',
      msg: `${what}可能已经成功，请登录试试。如果不能登录，请重新提交。`,
    }
    if (!(await page.confirmed(question, '登录', '关闭'))) return true
    for (const kept of [...tried].reverse()) {
      if (!(await signIn(page, account, kept))) continue
      if (kept !== password) toast('登录成功，密码是您之前提交的那一个', 5000)
      break
    }
    return true
  }
}

import type { Page } from '@/kit/page'

/**
 * Leads to the sign-in page after a change without a reply, if only a sign-in can tell whether the server has stored
 * it. `what` is the change, and `how` says what to sign in with.
 */
export async function signInProves(page: Page, what: string, how: string) {
  const question = { title: '没有收到回复', msg: `${what}可能已经成功，请${how}登录试试。` }
  if (await page.confirmed(question, '去登录', '关闭'))
    page.openWin('login', { name: 'login_to_login', slidBackEnabled: false })
}

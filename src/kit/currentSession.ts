import { REPLY_CODE, same } from '@/shared/codes'
import type { AjaxRet } from './reply'
import { sendEvent } from './names'
import { getGlobalData, getUserId } from './prefs'

/** Identifies the current sign-in; it differs even when the same user signs in again. */
export const currentSession = () => getGlobalData('signIn')
/** Whether the user has stayed signed in since then. */
export const isSameSession = (session: unknown) => !!getUserId() && currentSession() === session

/**
 * Leads to the sign-in page if the server has ended the session, shortly after the toast that says so. Does nothing if
 * the user has signed in again since the request, to which `session` belongs.
 */
export function endExpired(ret: AjaxRet | undefined, session: unknown) {
  if (!same(ret?.code, REPLY_CODE.signedOut)) return
  setTimeout(() => {
    if (isSameSession(session)) sendEvent('logOutEvent', { expired: true })
  }, 1500)
}

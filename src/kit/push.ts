import { bindNotices, unbindNotices } from '@/host/notices'
import { baseUrl } from './config'
import { getUserId } from './prefs'
import { http } from './http'

/**
 * Registers this phone for the current user's notices. Best effort: the app works without push. The server knows the
 * user from the session.
 */
export function initPushEvt() {
  removePush()
  if (getUserId()) bindNotices(`${baseUrl()}notices`)
}

/** Stops notices. Also clears a device token that an installed version of the app has registered. */
export function removePush() {
  unbindNotices()
  http.form('Api/user/updateToke', { toke: '' })
}

import { bindNotices, unbindNotices } from '@/host/notices'
import { baseUrl } from './config'
import { getUserId } from './prefs'
import { http } from './requests'

/**
 * Binds this phone to whoever is signed in. Best effort: without push the app works on.
 * The session tells the server whose notices these are.
 */
export function initPushEvt() {
  removePush()
  if (getUserId()) bindNotices(`${baseUrl()}notices`)
}

/** From here on no notice arrives. A device token that an installed app has left with the server is cleared. */
export function removePush() {
  unbindNotices()
  http.form('Api/user/updateToke', { toke: '' })
}

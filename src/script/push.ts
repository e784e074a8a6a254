import { bindNotices, unbindNotices } from '@/host/notices'
import { baseUrl } from './config'
import { getUserId } from './prefs'
import { ask } from './requests'

/**
 * Binds this phone to whoever is signed in. Best effort: without push the app works on.
 * The session tells the server whose notices these are; a device token left from before is cleared.
 */
export async function initPushEvt() {
  await removePush()
  if (getUserId()) bindNotices(`${baseUrl()}notices`)
}

export async function removePush() {
  unbindNotices()
  await ask.form('Api/user/updateToke', { toke: '' })
}

import { systemType } from '@/host/device'
import { hasPermission, permissionState, requestPermission, type Permission } from '@/host/permissions'
import type { Page } from './page'
import { getPrefs } from './prefs'

const REFUSED = '没有获取您的权限,该功能无法正常使用'

/** Before a feature uses the phone's camera, album, microphone or location: whether it may go on. */
export async function reqSinglePerEvt(page: Page, permission: Permission): Promise<boolean> {
  const state = await permissionState(permission)
  if (state === 'granted') return true
  // An iPhone does not ask a second time: only its settings help.
  if (systemType === 'ios' && state === 'refused') {
    const answer = await page.confirm({ msg: `${REFUSED},请前往设置权限` }, '取消', '确定设置权限')
    if (answer !== '确定设置权限') return false
  }
  if (await requestPermission(permission)) return true
  page.toast(REFUSED)
  return false
}

const NEEDED: Record<typeof systemType, Permission[]> = {
  ios: ['camera', 'location', 'notification'],
  android: ['storage', 'camera', 'location', 'notification'],
}

/** What the app asks for before the first sign-in. Later it asks again only for what it cannot do without. */
export async function missingPermissions() {
  const needed = NEEDED[systemType].filter((permission) => permission === 'storage' || !getPrefs('isRequestPermission'))
  const granted = await Promise.all(needed.map(hasPermission))
  return needed.filter((_, i) => !granted[i])
}

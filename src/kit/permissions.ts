import { systemType } from '@/host/device'
import { hasPermission, permissionState, requestPermission, type Permission } from '@/host/permissions'
import type { Page } from './page'
import { getPrefs } from './prefs'

const REFUSED = '没有获取您的权限,该功能无法正常使用'

/**
 * Requests a permission before a feature uses the camera, album, microphone or location. Returns whether the feature
 * can continue.
 */
export async function reqSinglePerEvt(page: Page, permission: Permission): Promise<boolean> {
  const state = await permissionState(permission)
  if (state === 'granted') return true
  // iPhones do not ask a second time: the user must change the phone's settings.
  const mustChangeSettings = systemType === 'ios' && state === 'refused'
  if (mustChangeSettings && !(await page.confirmed({ msg: `${REFUSED},请前往设置权限` }, '确定设置权限'))) return false
  if (await requestPermission(permission)) return true
  page.toast(REFUSED)
  return false
}

const NEEDED: Record<typeof systemType, Permission[]> = {
  ios: ['camera', 'location', 'notification'],
  android: ['storage', 'camera', 'location', 'notification'],
}

/** The permissions to request before the first sign-in. Later starts request only the essential ones. */
export async function missingPermissions() {
  const needed = NEEDED[systemType].filter((permission) => permission === 'storage' || !getPrefs('isRequestPermission'))
  const granted = await Promise.all(needed.map(hasPermission))
  return needed.filter((_, i) => !granted[i])
}

import { appVersion, systemType } from '@/host/device'
import { IS_PACKAGE } from './config'
import type { Page } from './page'
import type { VersionInfo } from './payloads'
import { getPrefs } from './prefs'
import { http } from './http'
import { succeeded } from './reply'
import { versionCompare } from '@/shared/version'

/** A test build counts as newer than any published version. */
const getVersion = () => (appVersion.includes('00.') ? '9.9.9' : appVersion)

/** Returns the newest version for this platform if it is newer than the running one, otherwise `undefined`. */
async function newerVersion(): Promise<VersionInfo | undefined> {
  const { ret } = await http.form<VersionInfo[]>('Api/workBench/getVersionNum')
  const newest = succeeded(ret) && ret!.data?.findLast(({ appType }) => appType === systemType)
  if (newest && newest.versionNum && versionCompare(newest.versionNum, getVersion())) {
    return { ...newest, size: String(newest.size ?? '').replace('MB', '') }
  }
}

/** The prompt stays open until the new version is installed. If it is already open, its download continues. */
export const showAppUpdate = (page: Page, data: VersionInfo) =>
  page.openFrame('appupdate_frm', { motion: 'fade', duration: 100, pageParam: { data } })

/** Asks the server for a newer version and shows the update prompt. Returns whether there is one. */
export async function checkVersion(page: Page) {
  if (!IS_PACKAGE) return false
  const version = await newerVersion()
  if (!version) return false
  // During the sign-in the root window is covered, so the sign-in page shows the prompt.
  if (page.winName === 'root' && getPrefs('loginShow'))
    page.after(1000, () => page.sendEvent('showAppUpdate', { data: version }))
  else showAppUpdate(page, version)
  return true
}

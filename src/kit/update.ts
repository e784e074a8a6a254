import { appVersion, systemType } from '@/host/device'
import { IS_PACKAGE } from './config'
import type { Page } from './page'
import type { VersionInfo } from './payloads'
import { getPrefs } from './prefs'
import { http, succeeded } from './requests'
import { versionCompare } from '@/shared/version'

/** A test build counts as newer than anything published. */
const getVersion = () => (appVersion.includes('00.') ? '9.9.9' : appVersion)

/** The newest version for this phone when it is newer than the running one. A check that fails finds none. */
async function newerVersion(): Promise<VersionInfo | undefined> {
  const { ret } = await http.form<VersionInfo[]>('Api/workBench/getVersionNum')
  const newest = succeeded(ret) && ret!.data?.findLast(({ appType }) => appType === systemType)
  if (newest && newest.versionNum && versionCompare(newest.versionNum, getVersion())) {
    return { ...newest, size: String(newest.size ?? '').replace('MB', '') }
  }
}

/** The prompt stays until the new version is installed; a second find leaves its download alone. */
export const showAppUpdate = (page: Page, data: VersionInfo) =>
  page.openFrame('appupdate_frm', { motion: 'fade', duration: 100, pageParam: { data } })

/** Asks the server for a newer version and lays the update prompt over the window. Answers whether there is one. */
export async function checkVersion(page: Page) {
  if (!IS_PACKAGE) return false
  const version = await newerVersion()
  if (!version) return false
  // While somebody signs in, the root window is covered: the login page shows what it has found.
  if (page.winName === 'root' && getPrefs('loginShow'))
    page.after(1000, () => page.sendEvent('showAppUpdate', { data: version }))
  else showAppUpdate(page, version)
  return true
}

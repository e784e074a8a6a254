/**
 * The host: what a phone gives its apps, in a browser. Pages stand in windows and frames, hear events, run functions
 * of each other by name and reach the phone only through here.
 */
import { createApp } from 'vue'
import { watchBackKey } from './backKey'
import { whenIdle } from './device'
import HostApp from './HostApp.vue'
import { fitAboveKeyboard } from './keyboard'
import { watchKeys } from './keys'
import { execScript, sendEvent } from './openPages'
import { preferences } from './preferences'
import { loadPage } from './registry'
import { watchForUpdates } from './update'
import { openWin, type WindowOptions } from './windows'

export { default as PageFrame } from './PageFrame.vue'
export { default as FrameGroup } from './FrameGroup.vue'
export { frameName, type GroupFrame } from './groupFrame'
export {
  withProps,
  preloadPages,
  registerPages,
  type PageArea as Area,
  type PageCode,
  type PageTable as Pages,
} from './registry'
export { useHostPage } from './hostPage'

export async function startHost(firstPage: string) {
  await loadPage(firstPage)
  openWin(firstPage, { motion: 'none' })
  createApp(HostApp).mount('#app')
  watchBackKey()
  watchKeys()
  fitAboveKeyboard()
  addEventListener('offline', () => sendEvent('offline'))
  listenForLinks()
  whenIdle().then(watchForUpdates)
  Object.assign(window, { host })
}

/** A link of another app: `/?userId=…&type=…`. The first page listens already. */
function listenForLinks() {
  const appParam = Object.fromEntries(new URLSearchParams(location.search))
  if (!Object.keys(appParam).length) return
  history.replaceState(history.state, '', location.pathname)
  sendEvent('appintent', { appParam })
}

/** For the console and the tests: opens any page, sends any event, runs any page's function. */
const host = {
  openWin: ({ name, ...options }: WindowOptions & { name: string }) => openWin(name, options),
  sendEvent,
  execScript,
  preferences,
}
export type HostConsole = typeof host

/**
 * The host provides the functions of a phone in a browser: windows and frames, events and calls between pages, and
 * device features. Pages use browser features only through it.
 */
import { createApp } from 'vue'
import { watchBackKey } from './backKey'
import { whenIdle } from './device'
import HostApp from './HostApp.vue'
import { fitAboveKeyboard } from './keyboard'
import { watchKeys } from './keys'
import { reconnected } from './network'
import { execScript, sendEvent } from './openPages'
import { preferences } from './preferences'
import { loadPage } from './registry'
import { watchForUpdates } from './update'
import { openWin, type WindowOptions } from './windows'

export { default as PageFrame } from './PageFrame.vue'
export { default as FrameGroup } from './FrameGroup.vue'
export { frameName, type GroupFrame } from './groupFrame'
export { withProps, preloadPages, registerPages, type PageArea, type PageCode, type PageTable } from './registry'
export { useHostPage } from './hostPage'

export async function startHost(firstPage: string) {
  await loadPage(firstPage)
  openWin(firstPage, { motion: 'none' })
  createApp(HostApp).mount('#app')
  watchBackKey()
  watchKeys()
  fitAboveKeyboard()
  addEventListener('offline', () => sendEvent('offline'))
  addEventListener('online', () => reconnected())
  listenForLinks()
  whenIdle().then(watchForUpdates)
  Object.assign(window, { host })
}

/** Handles a link from another app, such as `/?userId=…&type=…`. The first page is already listening for the event. */
function listenForLinks() {
  const appParam = Object.fromEntries(new URLSearchParams(location.search))
  if (!Object.keys(appParam).length) return
  history.replaceState(history.state, '', location.pathname)
  sendEvent('appintent', { appParam })
}

/** For the console and the tests: opens pages, sends events and calls the functions of pages. */
const host = {
  openWin: ({ name, ...options }: WindowOptions & { name: string }) => openWin(name, options),
  sendEvent,
  execScript,
  preferences,
}
export type HostConsole = typeof host

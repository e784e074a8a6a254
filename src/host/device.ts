import { uuid } from '@/shared/fileNames'
import { waitForRequests } from './network'
import { preferences } from './preferences'

declare const __APP_VERSION__: string

export const appVersion = __APP_VERSION__

/** iPads identify themselves as Macintosh, but no Mac has a touch screen. */
const isApplePhone =
  /iphone|ipad|ipod/i.test(navigator.userAgent) ||
  (/macintosh/i.test(navigator.userAgent) && navigator.maxTouchPoints > 1)
export const systemType: 'ios' | 'android' = isApplePhone ? 'ios' : 'android'

/** Returns the random id of this installation, which is created on first use. */
export function deviceId() {
  const kept = preferences.get('deviceId')
  if (kept) return kept
  const id = uuid()
  preferences.set('deviceId', id)
  return id
}

/** Shows the unread count on the app's icon; 0 removes it. */
export function setBadge(count: number) {
  if ('setAppBadge' in navigator) navigator.setAppBadge(count).catch(() => {})
}

/** Keeps the screen on while the app is visible. */
export function keepScreenOn() {
  if (!('wakeLock' in navigator)) return
  const hold = () => document.visibilityState === 'visible' && navigator.wakeLock.request('screen').catch(() => {})
  document.addEventListener('visibilitychange', hold)
  hold()
}

export const dial = (number: string) => {
  location.href = `tel:${encodeURIComponent(number)}`
}

/** Opens a URL outside the app. */
export const openOutside = (address: string) => window.open(address, '_blank', 'noopener')

/**
 * Resolves when a timer fires on time, after at most five seconds. Shows that the browser is idle in Safari, which has
 * no `requestIdleCallback`.
 */
async function timerOnTime() {
  for (let tries = 0; tries < 50; tries++) {
    const start = performance.now()
    await new Promise((resolve) => setTimeout(resolve, 50))
    if (performance.now() - start < 70) return
  }
}

/** Resolves when the app is idle: no requests in flight and the browser has time to spare. */
export async function whenIdle() {
  await waitForRequests()
  if (!('requestIdleCallback' in window)) return timerOnTime()
  await new Promise((resolve) => requestIdleCallback(resolve, { timeout: 5000 }))
}

import { sendEvent } from './openPages'

/** Several projects take turns on this machine's own address, and none must be shown another one's files. */
const isLocalhost = location.hostname === 'localhost'

let registration: ServiceWorkerRegistration | undefined

/** Keeps the app's files on the phone and tells the pages when a new version of them stands ready. */
export async function watchForUpdates() {
  if (import.meta.env.DEV || isLocalhost || !('serviceWorker' in navigator)) return
  const found = await navigator.serviceWorker.register('/sw.js')
  registration = found
  const announce = () => found.waiting && navigator.serviceWorker.controller && sendEvent('smartupdatefinish')
  announce()
  found.addEventListener('updatefound', () => found.installing?.addEventListener('statechange', announce))
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'visible') found.update().catch(() => {})
  })
}

/** Whether the app's own server answers. The service worker's file is the one that is never answered from the phone. */
export const isAppServerReachable = () =>
  fetch('/sw.js', { method: 'HEAD', cache: 'no-store' }).then(
    ({ ok }) => ok,
    () => false,
  )

/** Starts the app again from its first page, in its newest version. */
export function rebootApp() {
  const reload = () => location.reload()
  if (!registration?.waiting) return reload()
  navigator.serviceWorker.addEventListener('controllerchange', reload)
  registration.waiting.postMessage('')
}

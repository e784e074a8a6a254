import { sendEvent } from './openPages'

/** On localhost, other projects may be served from the same origin, so the app's files must not be cached. */
const isLocalhost = location.hostname === 'localhost'

let registration: ServiceWorkerRegistration | undefined

/** Registers the service worker, which caches the app's files, and sends an event when a new version is ready. */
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

/** Whether the app's own server can be reached. The service worker's script is never served from the cache. */
export const isAppServerReachable = () =>
  fetch('/sw.js', { method: 'HEAD', cache: 'no-store' }).then(
    ({ ok }) => ok,
    () => false,
  )

/** Restarts the app, in its newest version. */
export function rebootApp() {
  const reload = () => location.reload()
  if (!registration?.waiting) return reload()
  navigator.serviceWorker.addEventListener('controllerchange', reload)
  registration.waiting.postMessage('')
}

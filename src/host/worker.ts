/**
 * The service worker. It caches the app's files, so that the app starts quickly and offline. The build inserts the list
 * `FILES`, which changes with every version; the browser then installs the new version in the background.
 */
declare const FILES: string[]

interface ExtendableEvent extends Event {
  waitUntil: (work: Promise<unknown>) => void
}
interface FetchEvent extends Event {
  request: Request
  respondWith: (response: Promise<Response>) => void
}
interface Worker {
  skipWaiting: () => void
  addEventListener: ((type: 'install' | 'activate', fn: (event: ExtendableEvent) => void) => void) &
    ((type: 'fetch', fn: (event: FetchEvent) => void) => void) &
    ((type: 'message', fn: () => void) => void)
}
const worker = self as unknown as Worker

const appFiles = new Set(['/', ...FILES.map((file) => `/${file}`)])
const version = `velmor-${FILES.join()
  .split('')
  .reduce((sum, char) => (sum * 31 + char.charCodeAt(0)) | 0, 0)}`

/** The large code for charts is only cached after its first use. Offline there is no data for charts anyway. */
const isCachedOnUse = (path: string) => path.startsWith('/assets/chart-')

/** Caches the files one at a time and with low priority, because nothing depends on them. */
async function cacheFiles() {
  const cache = await caches.open(version)
  for (const path of appFiles) if (!isCachedOnUse(path)) await cache.add(new Request(path, { priority: 'low' }))
}
worker.addEventListener('install', (event) => event.waitUntil(cacheFiles()))

// Deletes the files of the previous version once the new one is active.
worker.addEventListener('activate', (event) =>
  event.waitUntil(
    caches
      .keys()
      .then((names) => Promise.all(names.filter((name) => name !== version).map((name) => caches.delete(name)))),
  ),
)

async function respond(request: Request, path: string) {
  const cache = await caches.open(version)
  const found = await cache.match(path)
  if (found) return found
  const fetched = await fetch(request)
  if (fetched.ok && isCachedOnUse(path)) cache.put(path, fetched.clone())
  return fetched
}

worker.addEventListener('fetch', (event) => {
  const { request } = event
  const { origin, pathname } = new URL(request.url)
  if (request.method !== 'GET' || origin !== location.origin || !appFiles.has(pathname)) return
  event.respondWith(respond(request, pathname))
})

worker.addEventListener('message', () => worker.skipWaiting())

export {}

/**
 * Keeps the app's own files on the phone: it opens at once, also without a line. `FILES`, which the build puts in front,
 * changes with every version; the phone then fetches the new one in the background.
 */
declare const FILES: string[]

interface ExtendableEvent extends Event {
  waitUntil: (work: Promise<unknown>) => void
}
interface FetchEvent extends Event {
  request: Request
  respondWith: (answer: Promise<Response>) => void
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

/** Without a line there is nothing to draw: the large code for charts is kept once somebody has seen one. */
const isCachedOnUse = (path: string) => path.startsWith('/assets/chart-')

/** One after the other and behind everything else on the line: nobody waits for them. */
async function cacheFiles() {
  const kept = await caches.open(version)
  for (const path of appFiles) if (!isCachedOnUse(path)) await kept.add(new Request(path, { priority: 'low' }))
}
worker.addEventListener('install', (event) => event.waitUntil(cacheFiles()))

// The new version has taken over: nobody needs the files of the one before.
worker.addEventListener('activate', (event) =>
  event.waitUntil(
    caches
      .keys()
      .then((names) => Promise.all(names.filter((name) => name !== version).map((name) => caches.delete(name)))),
  ),
)

async function respond(request: Request, path: string) {
  const kept = await caches.open(version)
  const found = await kept.match(path)
  if (found) return found
  const fetched = await fetch(request)
  if (fetched.ok && isCachedOnUse(path)) kept.put(path, fetched.clone())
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

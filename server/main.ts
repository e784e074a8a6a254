import { createServer, type RequestListener } from 'node:http'
import { getRequestListener } from '@hono/node-server'
import { createApp } from './app'
import { SAMPLE_PASSWORD } from './data/people'
import { servePages } from './pages'

const port = Number(process.env.PORT) || 8080
const {
  STORE_BUCKET_URL: url,
  STORE_KEY_ID: keyId = '',
  STORE_KEY_SECRET: secret = '',
  STORE_REGION: region,
} = process.env
const app = createApp({
  scale: Number(process.env.SAMPLE_SCALE) || 1,
  maxMB: Number(process.env.MAX_FILE_MB) || undefined,
  bucket: url ? { url, keyId, secret, region } : undefined,
  corsOrigins: (process.env.CORS_ORIGIN ?? '')
    .split(',')
    .map((origin) => origin.trim())
    .filter(Boolean),
})
const isDev = process.argv.includes('--dev')
if (!isDev) app.get('*', servePages('dist'))
const handleRequest = getRequestListener(app.fetch)
// A large upload on a slow connection may take any amount of time; only idle connections are closed.
const server = createServer({ requestTimeout: 0, headersTimeout: 60_000 })
server.timeout = 120_000
server.on('request', isDev ? await withVite(handleRequest) : handleRequest)
// A regular exit deletes the uploaded files.
for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, () => process.exit())
server.once('error', (error: NodeJS.ErrnoException) => {
  if (error.code !== 'EADDRINUSE') throw error
  console.error(`Port ${port} is in use. Stop the other program, or set another port, for example PORT=${port + 1}.`)
  // Ends the watcher of `npm run dev`, too.
  if (isDev) process.kill(process.ppid)
  process.exit(1)
})
server.listen(port, () => {
  console.log(`Velmor: http://localhost:${port}`)
  console.log(`Sample accounts: admin, sales, engineer (password ${SAMPLE_PASSWORD})`)
})

/** Serves the pages from their sources, with live reload, on the same port as the API. */
async function withVite(api: RequestListener): Promise<RequestListener> {
  const { createServer: createVite } = await import('vite')
  const vite = await createVite({
    server: { middlewareMode: true, hmr: { server } },
    appType: 'spa',
    cacheDir: `node_modules/.vite/${port}`,
  })
  const ours = /^\/+(Api|store|notices|session)(?![^/?])/
  return (request, response) =>
    ours.test(request.url ?? '') ? api(request, response) : vite.middlewares(request, response)
}

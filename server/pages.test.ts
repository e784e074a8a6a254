/*
 * Tests `servePages` over a temporary folder with a small first page and a script. All tests share
 * one app, and with it the pages it holds in memory, so a file rewritten on disk is still served
 * as first read.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { servePages } from './pages'
import { testApp, type TestApp } from './testing'

const folder = mkdtempSync(join(tmpdir(), 'velmor-pages-'))
let app: TestApp

beforeAll(() => {
  mkdirSync(join(folder, 'assets'))
  writeFileSync(join(folder, 'index.html'), '<!doctype html>')
  // These are 5000 repetitive bytes, so the compressed body stays far below the 200 that the test
  // allows.
  writeFileSync(join(folder, 'assets/app-1a2b.js'), 'let a = 0;'.repeat(500))
  app = testApp()
  app.get('*', servePages(folder))
})
afterAll(() => rmSync(folder, { recursive: true }))

test('the app is compressed and cached for good, while its first page is always revalidated', async () => {
  const code = await app.request('/assets/app-1a2b.js', { headers: { 'accept-encoding': 'gzip, br' } })
  expect((await code.arrayBuffer()).byteLength).toBeLessThan(200)
  expect(code.headers.get('cache-control')).toMatch('immutable')

  const first = await app.request('/?userId=1')
  expect([await first.text(), first.headers.get('cache-control')]).toEqual(['<!doctype html>', 'no-cache'])
  expect((await app.request('/', { method: 'HEAD' })).status).toBe(200)
  expect((await app.request('/', { headers: { 'if-none-match': first.headers.get('etag')! } })).status).toBe(304)
})

test('a file is read once, whatever its URL looks like, and no other site can show the app in a frame', async () => {
  const pages = (path: string) => app.request(`http://localhost${path}`)
  const first = await pages('/index.html')
  expect(first.headers.get('content-security-policy')).toBe("frame-ancestors 'self'")
  // A path that led to a second read would now answer 'changed'.
  writeFileSync(join(folder, 'index.html'), 'changed')
  for (const path of ['/', '//index.html', '///index.html', '/%69ndex.html'])
    expect(await (await pages(path)).text(), path).toBe('<!doctype html>')
})

// The third path keeps its %2f, which `decodeURI` leaves alone, so it is one missing file name;
// the last is malformed and makes `decodeURI` throw.
test.each(['/Api/nothing', '/assets/gone.js', '/..%2f..%2fpackage.json', '/%E0%A4%A'])(
  '%s does not exist',
  async (path) => {
    expect((await app.request(path)).status).toBe(404)
  },
)

// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import type { Page } from './page'

afterEach(() => {
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
})

const newer = { appType: 'android', versionNum: '99.0.0', size: '8MB' }
// Only the first case passes every check in turn: the app is a package, the entry matches the
// platform and has a number, and 99.0.0 is newer than the running version.
test.each([
  ['an installed package offers a newer one', '1', newer, true],
  ['a version without a number locks nobody out', '1', { appType: 'android' }, false],
  ['a browser never asks for a package', '', newer, false],
])('%s', async (_, packaged, published, isOffered) => {
  vi.stubEnv('VITE_PACKAGE', packaged)
  vi.stubGlobal('fetch', async () => new Response(JSON.stringify({ code: 200, data: [published] })))
  // `./update` is imported afresh in each case, after the stubs are in place, so that constants
  // such as `IS_PACKAGE` are not kept from the previous case.
  vi.resetModules()
  const { checkVersion } = await import('./update')
  const openFrame = vi.fn()
  expect(await checkVersion({ winName: 'login', openFrame } as unknown as Page)).toBe(isOffered)
  expect(openFrame).toHaveBeenCalledTimes(Number(isOffered))
})

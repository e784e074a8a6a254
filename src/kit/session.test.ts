// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { startPage } from '@/host/openPages'
import type { Page } from './page'
import { getPrefs, getUserInfo, setPrefs } from './prefs'
import { hasRight } from './rights'
import { refreshSession, refreshUser, startSession } from './session'

const user = { id: 415, nickname: '陆知遥' } as Parameters<typeof startSession>[0]
const root = startPage({ winName: 'root', frameName: '', page: 'root', pageParam: {}, reload: () => {} })
const signedOut = vi.fn()
root.listeners.set('logOutEvent', new Set([signedOut]))

const answer = (answers: (path: string) => object | undefined) =>
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url) => {
    const found = answers(String(url))
    if (!found) throw new TypeError('Failed to fetch')
    return Response.json(found)
  })

test.each([
  ['no answer', undefined, 0],
  ['a fault of the server', { code: 500, msg: '系统异常' }, 0],
  ['an answer without them', { code: 200 }, 0],
  ['a session that has timed out', { code: '403' }, 1],
])(
  'a reply of %s to the request for the user signs them out only if the session has expired',
  async (_, reply, times) => {
    signedOut.mockClear()
    startSession(user)
    answer(() => reply)
    await refreshUser()
    await Promise.resolve()
    expect(signedOut).toHaveBeenCalledTimes(times)
    expect(getUserInfo()).toEqual(user)
  },
)

test('rights are requested again until they have loaded', async () => {
  vi.useFakeTimers()
  startSession({ ...user, id: 416 })
  let isLost = true
  const menus = [{ businessCode: '1003', appIfEnabled: '1', menuFunList: [{ funId: 10030002 }] }]
  answer((path) =>
    path.includes('findUser')
      ? { code: 200, data: user }
      : isLost && path.includes('queryUserMenuAuth')
        ? undefined
        : { code: 200, data: menus },
  )
  const page = { toast: vi.fn(), after: (ms: number, fn: () => void) => setTimeout(fn, ms) }
  const know = vi.fn()
  refreshSession(page as unknown as Page).then(know)
  await vi.advanceTimersByTimeAsync(7000)
  expect([page.toast.mock.calls.length > 0, know.mock.calls.length, hasRight('1003', 'add')]).toEqual([true, 0, false])
  isLost = false
  await vi.advanceTimersByTimeAsync(9000)
  expect([know.mock.calls.length, hasRight('1003', 'add')]).toEqual([1, true])

  // The same user keeps them at the next sign-in. Another user starts without them and without the offline board.
  setPrefs('toDoByUser', { list: [], statistical: {} })
  startSession(user)
  expect([hasRight('1003', 'add'), !!getPrefs('toDoByUser')]).toEqual([true, true])
  startSession({ ...user, id: 417 })
  expect([hasRight('1003', 'add'), !!getPrefs('toDoByUser')]).toEqual([false, false])
  vi.useRealTimers()
})

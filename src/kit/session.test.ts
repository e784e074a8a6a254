// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest'
import { startPage } from '@/host/openPages'
import type { Page } from './page'
import { getPrefs, getUserInfo, setPrefs } from './prefs'
import { getMenuAuthority, hasRight } from './rights'
import { countUnread, refreshSession, refreshUser, startSession } from './session'

const user = { id: 415, nickname: '陆知遥' } as Parameters<typeof startSession>[0]
const root = startPage({ winName: 'root', frameName: '', page: 'root', pageParam: {}, reload: () => {} })
const signedOut = vi.fn()
root.listeners.set('logOutEvent', new Set([signedOut]))

/**
 * Answers requests by their path. `undefined` makes `fetch` reject, as it does when the connection
 * is lost.
 */
const answer = (answers: (path: string) => object | undefined) =>
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url) => {
    const found = answers(String(url))
    if (!found) throw new TypeError('Failed to fetch')
    return Response.json(found)
  })

// Only the 403 sends `logOutEvent`, here as text, since the code is compared with `same`. In all
// four cases no user arrives, so the stored one must remain.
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

test('an older number of unread messages does not replace a newer one', async () => {
  startSession(user)
  // Holds the resolver of each request, so that the test can answer them in any order.
  const replies: ((data: number) => void)[] = []
  vi.spyOn(globalThis, 'fetch').mockImplementation(
    () => new Promise((resolve) => replies.push((data) => resolve(Response.json({ code: 200, data })))),
  )
  const shown = vi.fn()
  root.listeners.set('changeMsgTotalLen', new Set([shown]))
  const counts: Promise<void>[] = []
  for (const requests of [1, 2]) {
    counts.push(countUnread())
    // The first request must be under way before the second count starts. Otherwise the first
    // count would find itself outdated after `changesEnd` and send no request.
    await vi.waitFor(() => expect(replies).toHaveLength(requests))
  }
  // The newer reply comes first, and its 100 is capped at 99. The 5 that follows belongs to the
  // older count and is dropped, so one event remains.
  replies[1](100)
  replies[0](5)
  await Promise.all(counts)
  expect(shown.mock.calls).toEqual([[{ data: 99 }]])
})

const timedPage = () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  // `after` uses the faked `setTimeout`, so advancing the clock also triggers the retries of
  // `refreshSession`.
  return { toast: vi.fn(), after: (ms: number, fn: () => void) => setTimeout(fn, ms) }
}
/** Whether the rights are known yet. */
function loading(page: ReturnType<typeof timedPage>) {
  const know = vi.fn()
  refreshSession(page as unknown as Page).then(know)
  return () => !know.mock.calls.length
}

test('rights are requested again until they have loaded', async () => {
  const page = timedPage()
  startSession({ ...user, id: 416 })
  let isLost = true
  // One reply serves both requests: `refreshModules` reads `appIfEnabled`, and `refreshRights`
  // stores the entries with their `menuFunList`.
  const menus = [{ businessCode: '1003', appIfEnabled: '1', menuFunList: [{ funId: 10030002 }] }]
  answer((path) =>
    path.includes('findUser')
      ? { code: 200, data: user }
      : isLost && path.includes('queryUserMenuAuth')
        ? undefined
        : { code: 200, data: menus },
  )
  const isLoading = loading(page)
  // The pause doubles from 2000 ms, so attempts fall at about 0, 2000 and 6000 ms, all without
  // rights. The next is due at about 14000 ms, within the 9000 ms added below.
  await vi.advanceTimersByTimeAsync(7000)
  expect([page.toast.mock.calls.length > 0, isLoading(), hasRight('1003', 'add')]).toEqual([true, true, false])
  isLost = false
  await vi.advanceTimersByTimeAsync(9000)
  expect([isLoading(), hasRight('1003', 'add')]).toEqual([false, true])

  // The same user keeps them at the next sign-in. Another user starts without them and without the offline board.
  setPrefs('toDoByUser', { list: [], statistical: {} })
  // The session began with id 416, but the reply to `findUser` has since stored the record with id
  // 415. `startSession` compares with that record, so this counts as the same user and nothing is
  // removed.
  startSession(user)
  expect([hasRight('1003', 'add'), !!getPrefs('toDoByUser')]).toEqual([true, true])
  startSession({ ...user, id: 417 })
  expect([hasRight('1003', 'add'), !!getPrefs('toDoByUser')]).toEqual([false, false])
})

test('the rights of a new session are no answer for the previous one', async () => {
  const page = timedPage()
  startSession({ ...user, id: 419 })
  answer(() => undefined)
  const isLoading = loading(page)
  await vi.advanceTimersByTimeAsync(1000)
  // The id is unchanged, so the user alone cannot tell the two sessions apart; each call of
  // `startSession` stores a new `signIn` symbol.
  startSession({ ...user, id: 419 })
  answer((path) => ({ code: 200, data: path.includes('findUser') ? user : [] }))
  const isLoadingAgain = loading(page)
  await vi.advanceTimersByTimeAsync(9000)
  // The first promise stays pending for good: its retry at about 2000 ms finds another session and
  // stops before it looks at the rights.
  expect([isLoading(), isLoadingAgain()]).toEqual([true, false])
})

test.each([{}, { data: null }, { data: '' }, { data: [] }])(
  'a user without rights gets in, and rights that were revoked are gone, if the server replies %o',
  async (none) => {
    const page = timedPage()
    startSession({ ...user, id: 418 })
    answer((path) => ({ code: 200, ...(path.includes('findUser') ? { data: user } : none) }))
    // The first round starts with nothing stored. In the second, the stored rights resolve the
    // promise at once, and the refresh that follows must overwrite them with empty lists.
    for (const revoked of [false, true]) {
      if (revoked) {
        setPrefs('menuAuthority', ['1003'])
        setPrefs('userPer', [{ businessCode: '1003', menuFunList: [{ funId: 10030002 }] }])
      }
      const isLoading = loading(page)
      await vi.advanceTimersByTimeAsync(1000)
      expect([isLoading(), getMenuAuthority('1003'), hasRight('1003', 'add')]).toEqual([false, false, false])
    }
    expect(page.toast).not.toHaveBeenCalled()
  },
)

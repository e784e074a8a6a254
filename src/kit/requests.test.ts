// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { toast, toastText } from '@/host/dialogs'
import { onOutdated } from './changes'
import { http } from './http'
import { listOf, pageListOf } from './reply'
import * as names from './names'
import { removePrefs, setPrefs } from './prefs'
import { requests } from './requests'
import { unansweredAttempt } from './unanswered'

const nothing = () => {}
/**
 * The page is open and awaited unless a test overrides that. `blockBackDuring` passes the work
 * through, so blocking the back key is not covered here.
 */
const page = {
  winName: 'form',
  toast: nothing,
  openFrame: nothing,
  closeFrame: nothing,
  isOpen: () => true,
  isAwaited: () => true,
  onEnd: vi.fn(() => () => true),
  blockBackDuring: <T>(work: Promise<T>) => work,
  confirm: vi.fn(),
}
const open = () => requests(page as unknown as Parameters<typeof requests>[0])

/** The replies of the server by operation; without one, the connection fails. Every operation that was called. */
let replies: Record<string, unknown>
let called: string[]
beforeEach(() => {
  localStorage.clear()
  page.confirm.mockReset()
  called = []
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url) => {
    const operation = /Api\/(.*?)(\?|$)/.exec(String(url))![1]
    called.push(operation)
    // Tests for the key, not the value: `''` and `0` are replies too, and only an operation that
    // is not listed fails to connect.
    if (!(operation in replies)) throw new TypeError('Failed to fetch')
    const reply = replies[operation]
    // A body can be read only once, so a prepared response is cloned for each call.
    return reply instanceof Response ? reply.clone() : new Response(JSON.stringify({ code: 200, data: reply }))
  })
})

const UNKNOWN = '没有收到回复，操作可能已经成功，请查看后再试'
// The first three cases leave open whether the server has acted. A readable refusal settles it, so
// the user sees the server's reason instead.
test.each([
  ['the connection breaks', undefined, UNKNOWN],
  ['the reply is unreadable', new Response('{"code":2'), UNKNOWN],
  ['a gateway has not waited for the server', new Response('{"code":504,"msg":"超时"}', { status: 504 }), UNKNOWN],
  ['the server refuses', new Response('{"code":500,"msg":"没有权限"}'), expect.stringContaining('没有权限')],
])('a change may have succeeded if %s', async (_, reply, message) => {
  replies = reply ? { 'demand/delete': reply } : {}
  expect(await open().ajaxPostForm('Api/demand/delete', { ids: 7 })).toBeUndefined()
  expect(toastText.value).toEqual(message)
})

test('a change that was sent offline has not succeeded', async () => {
  replies = {}
  // Being offline makes the failure certain, so the text may invite the user to try again.
  const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  await open().ajaxPostForm('Api/demand/delete', { ids: 7 })
  expect(toastText.value).toBe('网络中断，操作没有成功，请重试')
  onLine.mockRestore()
})

test('a failed reload neither hides what became of a change, nor concerns a page that is covered', async () => {
  replies = {}
  const { ajaxGet, ajaxPostForm } = open()
  await ajaxPostForm('Api/demand/delete', { ids: 7 })
  // A read that fails while the outcome of a change is shown must leave that message in place,
  // whether it tells of a lost reply or, as below, of success.
  await ajaxGet('Api/demand/8/findDemand')
  expect(toastText.value).toBe(UNKNOWN)
  replies = { 'demand/delete': '' }
  await ajaxPostForm('Api/demand/delete', { ids: 7 })
  toast('删除成功')
  await ajaxGet('Api/demand/8/findDemand')
  expect(toastText.value).toBe('删除成功')
  toast()
  for (const [reply, message] of [
    [undefined, '网络连接失败'],
    [new Response('{"code":500,"msg":"项目不存在"}'), '项目不存在'],
  ] as const) {
    replies = reply ? { 'project/queryParticipator': reply } : {}
    toast()
    // False for just the first of the two requests, as on a covered page, so only the second
    // failure is shown.
    vi.spyOn(page, 'isAwaited').mockReturnValueOnce(false)
    await ajaxGet('Api/project/queryParticipator')
    expect(toastText.value).toBe('')
    await ajaxGet('Api/project/queryParticipator')
    expect(toastText.value).toContain(message)
  }
})

test('after a lost reply, the user decides whether a new record is sent again', async () => {
  // All attempts below share this `unanswered`, so each step depends on what the ones before it
  // have left there.
  const { save, unanswered } = open()
  const send = (demandTitle: string) => save('Api/demand/save', { demandTitle })

  replies = {}
  expect(await send('电源')).toBeUndefined()
  expect([toastText.value, !!unanswered.value]).toEqual([UNKNOWN, true])
  replies = { 'demand/save': 8 }
  // Dismissing the question and cancelling both return before anything is sent. The remembered
  // content stays `电源`, so the second round asks the same question.
  for (const answer of [undefined, '取消']) {
    page.confirm.mockResolvedValueOnce(answer)
    expect(await send('电源，加急')).toBeUndefined()
    // A correction cannot have been saved.
    expect(page.confirm.mock.lastCall).toEqual([
      expect.objectContaining({ msg: '当前内容与上次提交的不同' }),
      '取消',
      '再次提交',
    ])
  }
  expect(called.filter((operation) => operation === 'demand/save')).toHaveLength(1)

  page.confirm.mockResolvedValue('再次提交')
  replies = { 'demand/save': new Response('{"code":500,"msg":"已存在"}') }
  // The refusal may be due to the first attempt having been saved, so the attempt still counts as
  // unanswered.
  expect([await send('电源'), !!unanswered.value]).toEqual([undefined, true])
  replies = { 'demand/save': 8 }
  expect(await send('电源，加急')).toMatchObject({ data: 8 })
  // The success just before has cleared the memory, so different content is sent without a
  // question.
  expect(await send('天线')).toMatchObject({ data: 8 })
  // Two questions were declined and two answered with a second attempt; the last save asked none.
  expect(page.confirm).toHaveBeenCalledTimes(4)

  replies = {}
  await send('电源')
  page.confirm.mockResolvedValueOnce('已经保存')
  // The connection would still fail here, so this reply comes from the user's answer alone.
  expect(await send('电源')).toEqual({ code: 200, isUnconfirmed: true })
  expect(page.confirm.mock.lastCall![0]).toMatchObject({ msg: '' })
  expect(unanswered.value).toBe(false)

  // The first title is remembered, and the second differs, so sending it leaves several versions
  // open. The third equals the second, yet `电源` may be what was saved, so the user cannot settle
  // it by saying so.
  for (const title of ['电源', '天线', '天线']) await send(title)
  // The first version may have been saved.
  expect(page.confirm.mock.lastCall).not.toContain('已经保存')
})

test('what one user has sent without a reply does not concern the next one', () => {
  const copyOf = (id: number) => unansweredAttempt('copy', id)
  setPrefs('userId', 102)
  copyOf(7).value = true
  expect([copyOf(7).value, copyOf(8).value]).toEqual([true, false])
  // The same id is looked up again for another user and must not find the first user's mark.
  setPrefs('userId', 103)
  expect(copyOf(7).value).toBe(false)
})

test('after a lost reply, pages load again once the server answers, and a little later', async () => {
  // Set before the request, so that timers started by the lost reply are under the test's control.
  vi.useFakeTimers()
  setPrefs('userId', 102)
  const reloaded = vi.fn()
  effectScope().run(() => onOutdated(reloaded))
  replies = {}
  await open().ajaxPostForm('Api/demand/delete', { ids: 7 })
  await vi.advanceTimersByTimeAsync(20_000)
  expect(reloaded).not.toHaveBeenCalled()
  // Only this operation answers now, and its reply is enough to set off the reload.
  replies = { 'workBench/getIsReadNum': 0 }
  await vi.advanceTimersByTimeAsync(5000)
  expect(reloaded).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(20_000)
  // A change whose reply was lost may still be running when the server answers again, so one
  // reload could come too early.
  expect(reloaded).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})

test('an expired session leads to the sign-in, whatever the page does with the refusal', async () => {
  vi.useFakeTimers()
  const signedOut = vi.spyOn(names, 'sendEvent')
  setPrefs('userId', 102)
  vi.mocked(fetch).mockImplementation(async () => new Response('{"code":403}'))
  // Calls `http` directly, so no page's `notify` takes part in ending the session.
  await http.json('Api/projectTask/edit', { id: 1, taskRemark: '写到一半' })
  vi.runAllTimers()
  expect(signedOut).toHaveBeenCalledWith('logOutEvent', { expired: true })
  vi.useRealTimers()
})

test('a late reply after a sign-out does not say that the session has expired', async () => {
  setPrefs('userId', 102)
  toast('已退出')
  vi.mocked(fetch).mockImplementation(async () => {
    // The user signs out while the request is under way. The session noted before sending is then
    // no longer the current one, and `notify` returns before `plain` could show the message.
    removePrefs('userId')
    return new Response('{"code":403,"msg":"登录已过期，请重新登录"}')
  })
  await open().ajaxGet('Api/workBench/queryPage', {}, { plain: true })
  expect(toastText.value).toBe('已退出')
})

test('a form that the user has left sends nothing any more', async () => {
  vi.spyOn(page, 'isOpen').mockReturnValue(false)
  const { save, change } = open()
  // `save` checks `isOpen` itself, before any question. `change` relies on the check in
  // `sendAndNotify`, which applies only to paths that `isChange` recognises.
  await save('Api/demand/save', { title: '放弃' })
  await change('Api/customer/edit', {})
  expect(called).toEqual([])
})

test('a missing list is an empty one, except after a failure', async () => {
  const reply = (data?: never) => Promise.resolve({ code: 200, data })
  // Covers a reply without `data`; the next line covers a page without `list`. Callers can tell
  // both from a failure, which gives `undefined`.
  expect([await listOf(reply()), await pageListOf(reply())]).toEqual([[], []])
  expect(await pageListOf(reply({} as never))).toEqual([])
  expect([await listOf(Promise.resolve(undefined)), await pageListOf(Promise.resolve(undefined))]).toEqual([
    undefined,
    undefined,
  ])
})

// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { toastText } from '@/host/dialogs'
import { http, listOf, pageListOf } from './http'
import * as names from './names'
import { setPrefs } from './prefs'
import { requests } from './requests'

const nothing = () => {}
const page = {
  winName: 'form',
  toast: nothing,
  openFrame: nothing,
  closeFrame: nothing,
  isOpen: () => true,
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
    if (!(operation in replies)) throw new TypeError('Failed to fetch')
    return new Response(JSON.stringify({ code: 200, data: replies[operation] }))
  })
})
const demand = (demandTitle: string) => ({ id: 7, demandTitle, createTime: new Date() })

test('a new record whose reply is lost is found in its list, and otherwise can be sent again', async () => {
  const reload = vi.fn()
  const { save } = open()
  const send = (demandTitle: string) => save('Api/demand/save', { demandTitle }, { reload })

  replies = { 'demand/queryList': { list: [demand('电源')] } }
  expect(await send('电源')).toMatchObject({ msg: '新增成功', data: 7 })
  expect(reload).toHaveBeenCalledTimes(1)

  replies = { 'demand/queryList': { list: [] } }
  expect(await send('天线')).toBeUndefined()
  expect(toastText.value).toContain('没有成功')
  replies['demand/save'] = 8
  expect(await send('天线')).toMatchObject({ data: 8 })
  expect(page.confirm).not.toHaveBeenCalled()
})

test('a record that may have been saved is never sent again without a look or a question', async () => {
  const reload = vi.fn()
  const { save, unsettled } = open()
  const send = (demandTitle: string) => save('Api/demand/save', { demandTitle }, { reload })

  // An older record with the same title: nobody can tell whether the new one is there as well.
  replies = { 'demand/queryList': { list: [{ ...demand('电源'), createTime: '2020-01-01 09:00:00' }] } }
  expect(await send('电源')).toBeUndefined()
  expect(toastText.value).toContain('可能已经成功')
  // The list reloads when the user leaves the form to check it.
  expect(reload).not.toHaveBeenCalled()
  expect(page.onEnd).toHaveBeenCalledWith(reload)
  page.confirm.mockResolvedValueOnce('取消')
  await send('电源，加急')
  expect(called.filter((operation) => operation === 'demand/save')).toHaveLength(1)

  // Now the list contains it, but without the latest change.
  replies = { 'demand/queryList': { list: [demand('电源')] } }
  page.confirm.mockResolvedValueOnce('关闭')
  expect(await send('电源，加急')).toBeUndefined()
  expect(page.confirm.mock.lastCall![0].title).toBe('上次提交的内容已经保存')
  expect(called.filter((operation) => operation === 'demand/save')).toHaveLength(1)
  expect(unsettled.value).toBeUndefined()
})

test('what can happen only once counts as done if the server refuses it because it has happened', async () => {
  const { ajaxPostForm } = open()
  const remove = () => ajaxPostForm('Api/demand/delete', { ids: 7 })
  const refuse = (found: unknown) =>
    vi
      .mocked(fetch)
      .mockImplementation(async (url) =>
        String(url).endsWith('delete')
          ? new Response('{"code":500,"msg":"没有权限"}')
          : new Response(JSON.stringify({ code: found ? 200 : 500, data: found })),
      )
  refuse(undefined)
  expect(await remove()).toMatchObject({ code: 200, msg: '删除成功' })
  refuse(demand('电源'))
  expect(await remove()).toBeUndefined()
  expect(toastText.value).toContain('没有权限')
})

test('an expired session leads to the sign-in, whatever the page does with the refusal', async () => {
  vi.useFakeTimers()
  const signedOut = vi.spyOn(names, 'sendEvent')
  setPrefs('userId', 102)
  vi.mocked(fetch).mockImplementation(async () => new Response('{"code":403}'))
  await http.json('Api/projectTask/edit', { id: 1, taskRemark: '写到一半' })
  vi.runAllTimers()
  expect(signedOut).toHaveBeenCalledWith('logOutEvent', { expired: true })
  vi.useRealTimers()
})

test('a form that the user has left sends nothing any more', async () => {
  vi.spyOn(page, 'isOpen').mockReturnValue(false)
  const { save, saveChanges } = open()
  await save('Api/demand/save', { title: '放弃' })
  await saveChanges('Api/customer/edit', {}, nothing)
  expect(called).toEqual([])
})

test('a missing list is an empty one, except after a failure', async () => {
  const reply = (data?: never) => Promise.resolve({ code: 200, data })
  expect([await listOf(reply()), await pageListOf(reply())]).toEqual([[], []])
  expect(await pageListOf(reply({} as never))).toEqual([])
  expect([await listOf(Promise.resolve(undefined)), await pageListOf(Promise.resolve(undefined))]).toEqual([
    undefined,
    undefined,
  ])
})

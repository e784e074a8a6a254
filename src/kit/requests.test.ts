// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { toastText } from '@/host/dialogs'
import { listOf, pageListOf } from './http'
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
const { save, saveChanges } = requests(page as unknown as Parameters<typeof requests>[0])

test('content that may have been saved is sent again only after the user confirms', async () => {
  const server = vi.spyOn(globalThis, 'fetch')
  const answers = (data: object) => server.mockImplementation(async () => new Response(JSON.stringify(data)))
  const reload = vi.fn()
  const send = (title: string) => save('Api/demand/save', { title }, reload)

  server.mockRejectedValue(new TypeError('Failed to fetch'))
  expect(await send('电源')).toBeUndefined()
  expect(toastText.value).toContain('可能已经保存')
  expect(page.confirm).not.toHaveBeenCalled()
  // The list reloads when the user leaves the form to check it.
  expect(reload).not.toHaveBeenCalled()
  expect(page.onEnd).toHaveBeenCalledWith(reload)

  answers({ code: 500, msg: '标题重复' })
  page.confirm.mockResolvedValueOnce('取消')
  await send('电源')
  expect(server).toHaveBeenCalledTimes(1)
  page.confirm.mockResolvedValueOnce('再次提交')
  await send('电源')
  expect(toastText.value).toContain('标题重复')

  // Refused requests and other content are sent without a question.
  answers({ code: 200 })
  expect([await send('电源'), await send('天线')]).toEqual([{ code: 200 }, { code: 200 }])
  expect(page.confirm).toHaveBeenCalledTimes(2)
})

test('the record reloads after a change or, if there was no reply, when its form closes', async () => {
  const server = vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new TypeError('Failed to fetch'))
  const reload = vi.fn()
  expect(await saveChanges('Api/customer/edit', {}, reload)).toBeUndefined()
  expect(reload).not.toHaveBeenCalled()
  expect(page.onEnd).toHaveBeenLastCalledWith(reload)
  server.mockResolvedValueOnce(new Response('{"code":200}'))
  await saveChanges('Api/customer/edit', {}, reload)
  expect(reload).toHaveBeenCalledTimes(1)
})

test('a form that the user has left sends nothing any more', async () => {
  const server = vi.spyOn(globalThis, 'fetch').mockClear()
  vi.spyOn(page, 'isOpen').mockReturnValue(false)
  await save('Api/demand/save', { title: '放弃' })
  await saveChanges('Api/customer/edit', {}, nothing)
  expect(server).not.toHaveBeenCalled()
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

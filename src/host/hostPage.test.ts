// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import { pressBackKey } from './backKey'
import { dialogs, toastText } from './dialogs'
import { providePage, useHostPage } from './hostPage'
import { startPage } from './openPages'
import { closeWin, findWindow, frontWindow, openFrame, openWin, setFrameAttr } from './windows'

/** Opens a page in a new window. */
function open(winName: string) {
  // The window must exist before the mount below, because `useHostPage` looks it up during setup
  // and keeps it for later comparison.
  openWin(winName)
  const openPage = startPage({ winName, frameName: '', page: winName, pageParam: {}, reload: () => {} })
  let page: ReturnType<typeof useHostPage>
  const content = {
    setup: () => {
      page = useHostPage()
    },
    render: () => null,
  }
  // The page is provided by an outer component, since `inject` does not see what the same
  // component provides. Mounting runs both setups synchronously, so `page` is set on return.
  createApp({ setup: () => providePage(openPage), render: () => h(content) }).mount(document.createElement('div'))
  return page!
}
afterEach(() => ['form', 'other'].forEach(closeWin))

test('a closed page opens no windows, dialogs or toasts, and its open dialogs never resolve', async () => {
  const page = open('form')
  const act = vi.fn()
  page.confirm({ msg: '确认离开吗？' }, '取消', '确定').then(act)
  expect(dialogs).toHaveLength(1)
  // Ending the page runs `remove` from its `onEnd` set, which takes the dialog off the list
  // without resolving its promise.
  closeWin('form')
  page.alert({ msg: '太晚了' }).then(act)
  page.pickDate().then(act)
  page.openWindow('other')
  page.toast('太晚了')
  await Promise.resolve()
  expect([dialogs.length, findWindow('other'), toastText.value, act.mock.calls]).toEqual([0, undefined, '', []])
})

test('a dialog is cancelled when another window covers its window', async () => {
  const answer = open('form').confirm({ msg: '确认离开吗？' }, '取消', '确定')
  openWin('other')
  expect(await answer).toBeUndefined()
  expect(dialogs).toHaveLength(0)
})

test('the back key closes the topmost visible panel or window', async () => {
  open('form')
  const frames = ['panel', 'picture'].map((frameName) => {
    const panel = startPage({ winName: 'form', frameName, page: frameName, pageParam: {}, reload: () => {} })
    openFrame('form', frameName)
    return panel
  })
  const close = vi.fn()
  // Only the lower panel handles the key. The first press therefore closes "picture", and the
  // second calls `close` and leaves "panel" open.
  frames[0].listeners.set('keyback', new Set([close]))
  pressBackKey()
  await Promise.resolve()
  expect([frames[1].ended, close.mock.calls.length]).toEqual([true, 0])
  pressBackKey()
  await Promise.resolve()
  expect(close).toHaveBeenCalledOnce()
  // A hidden panel is passed over, and `contentOf` excludes its page, so its listener does not
  // keep the window from closing.
  setFrameAttr('form', 'panel', { hidden: true })
  pressBackKey()
  expect(findWindow('form')).toBeUndefined()
})

test('input is lost only after a confirmation, and never by a reload', async () => {
  const page = open('form')
  let typed = ''
  page.trackUnsavedInput(() => !!typed)
  const reopen = (id: number) => openWin('form', { reload: true, pageParam: { id } })
  reopen(1)
  expect(findWindow('form')!.load).toBe(1)

  typed = '半小时的工作'
  const hasAnswered = async (button: string) => {
    // The confirmation appears asynchronously after the key press, so the helper waits for it
    // before answering.
    await vi.waitFor(() => expect(dialogs).toHaveLength(1))
    dialogs[0].answer(button)
    await Promise.resolve()
  }
  pressBackKey()
  await hasAnswered('取消')
  reopen(1)
  expect(findWindow('form')!.load).toBe(1)
  // Unlike the repeated id 1, which leaves the form as it is, new parameters open a second window
  // under another name.
  reopen(2)
  const second = frontWindow()!
  expect(second.name).not.toBe('form')
  // `afterEach` does not know this name, and the next back key has to reach the form.
  closeWin(second.name)

  pressBackKey()
  await hasAnswered('确定')
  expect(findWindow('form')).toBeUndefined()
})

test('the back key does not close a window that is saving', async () => {
  const page = open('form')
  let end = () => {}
  // `blockBackDuring` blocks synchronously, before its first `await`, so the press below already
  // finds the window saving.
  const saved = page.blockBackDuring(
    new Promise<void>((resolve) => {
      end = resolve
    }),
  )
  pressBackKey()
  expect([!!findWindow('form'), toastText.value]).toEqual([true, '正在保存，请稍候'])
  end()
  // Waits for the `finally` block that releases the window; only then can the back key close it.
  await saved
  pressBackKey()
  expect(findWindow('form')).toBeUndefined()
})

test('a call returns the result of the other page, even if that page closes itself, but nothing if it is closed earlier', async () => {
  const [asker, page] = [open('other'), open('form')]
  const ask = (name: string) => asker.execScript('form', '', name)
  page.answers({
    decide: async () => (page.closeWin(), '已同意'),
    wait: () => new Promise(() => {}),
  })
  // Must start before `decide`, which closes the window and thereby settles this call with
  // undefined. The last call finds no window.
  const waiting = ask('wait')
  expect([await ask('decide'), await waiting, await ask('decide')]).toEqual(['已同意', undefined, undefined])
})

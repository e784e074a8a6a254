import { shallowReactive, shallowRef } from 'vue'
import type { OpenPage } from './openPages'

/** A dialog, sheet or picker that covers the app until it is answered. */
export interface Dialog {
  id: number
  kind: 'dialog' | 'sheet' | 'date' | 'time'
  title: string
  msg: string
  /** The labels of the buttons, in display order. */
  buttons: string[]
  /** The initial value of a prompt or picker. */
  text?: string
  min?: string
  max?: string
  answer: (button?: string, text?: string) => void
}

export const dialogs = shallowReactive<Dialog[]>([])
export const toastText = shallowRef('')

let count = 0
type DialogContent = Partial<Pick<Dialog, 'title' | 'msg' | 'text' | 'min' | 'max'>>

/** Cancels the topmost dialog. Returns false if there is none. */
export function cancelDialog() {
  const last = dialogs.at(-1)
  last?.answer()
  return !!last
}

/** Cancels all dialogs, because the window that they belong to has been covered. */
export const cancelDialogs = () => [...dialogs].forEach((dialog) => dialog.answer())

/**
 * The dialogs of a page. They close with it; the promise of a closed page's dialog never resolves, so its code does not
 * continue. If the page may not ask, because the user has moved on to another window, its dialogs count as cancelled.
 */
export function pageDialogs(page: Pick<OpenPage, 'ended' | 'onEnd'>, mayAsk = () => true) {
  const ask = (kind: Dialog['kind'], question: DialogContent, buttons: readonly string[]) =>
    new Promise<{ button?: string; text?: string }>((resolve) => {
      if (page.ended) return
      if (!mayAsk()) return resolve({})
      const dialog: Dialog = {
        id: ++count,
        kind,
        title: '',
        msg: '',
        ...question,
        buttons: [...buttons],
        answer(button, text) {
          remove()
          resolve({ button, text })
        },
      }
      function remove() {
        page.onEnd.delete(remove)
        const index = dialogs.indexOf(dialog)
        if (index >= 0) dialogs.splice(index, 1)
      }
      page.onEnd.add(remove)
      dialogs.push(dialog)
    })

  return {
    alert: async (question: DialogContent, button = '确定') => void (await ask('dialog', question, [button])),

    /** Returns the label of the tapped button, or undefined if the dialog was cancelled. */
    confirm: async <const B extends string>(question: DialogContent, ...buttons: B[]) =>
      (await ask('dialog', question, buttons)).button as B | undefined,

    /** Shows a dialog with a text field, which contains `text` at first. */
    prompt: async <const B extends string>(question: DialogContent & { text: string }, ...buttons: B[]) =>
      (await ask('dialog', question, buttons)) as { button?: B; text: string },

    actionSheet: async <const B extends string>(title: string, ...buttons: B[]) =>
      (await ask('sheet', { title }, buttons)).button as B | undefined,

    /** Returns "yyyy-MM-dd", or undefined if the picker was cancelled. */
    pickDate: async (preset: DialogContent = {}) => (await ask('date', { title: '选择日期', ...preset }, [])).text,

    /** Returns "HH:mm", or undefined if the picker was cancelled. */
    pickTime: async (preset: DialogContent = {}) => (await ask('time', { title: '选择时间', ...preset }, [])).text,
  }
}

/** In ms. */
export const TOAST_TIME = 2000
let toastEnd: ReturnType<typeof setTimeout>

export function toast(text = '', duration = TOAST_TIME) {
  clearTimeout(toastEnd)
  toastText.value = text
  toastEnd = setTimeout(() => {
    toastText.value = ''
  }, duration)
}

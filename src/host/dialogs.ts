import { shallowReactive, shallowRef } from 'vue'
import type { OpenPage } from './openPages'

/** A question that lies over the app until it is answered. */
export interface Dialog {
  id: number
  kind: 'dialog' | 'sheet' | 'date' | 'time'
  title: string
  msg: string
  /** In the order shown. */
  buttons: string[]
  /** The text of a prompt, or the preset of a picker. */
  text?: string
  min?: string
  max?: string
  answer: (button?: string, text?: string) => void
}

export const dialogs = shallowReactive<Dialog[]>([])
export const toastText = shallowRef('')

let count = 0
type DialogContent = Partial<Pick<Dialog, 'title' | 'msg' | 'text' | 'min' | 'max'>>

/** Leaves the uppermost question unanswered; false when there is none. */
export function cancelDialog() {
  const last = dialogs.at(-1)
  last?.answer()
  return !!last
}

/** Leaves all questions: they concern what has just been covered. */
export const cancelDialogs = () => [...dialogs].forEach((dialog) => dialog.answer())

interface Preset {
  title?: string
  text?: string
  min?: string
  max?: string
}

/**
 * The questions that a page asks. They go with the page, and one that is gone asks nothing: who waits for an answer then
 * waits for ever, so that nothing comes of it.
 */
export function pageDialogs(page: Pick<OpenPage, 'ended' | 'onEnd'>) {
  const ask = (kind: Dialog['kind'], question: DialogContent, buttons: readonly string[]) =>
    new Promise<{ button?: string; text?: string }>((resolve) => {
      if (page.ended) return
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

    /** Answers the button tapped, by its text; nothing when the question was left. */
    confirm: async <const B extends string>(question: DialogContent, ...buttons: B[]) =>
      (await ask('dialog', question, buttons)).button as B | undefined,

    /** A question with a text field, filled with `text`. */
    prompt: async <const B extends string>(question: DialogContent & { text: string }, ...buttons: B[]) =>
      (await ask('dialog', question, buttons)) as { button?: B; text: string },

    actionSheet: async <const B extends string>(title: string, ...buttons: B[]) =>
      (await ask('sheet', { title }, buttons)).button as B | undefined,

    /** Answers "yyyy-MM-dd"; nothing when the picker was left. */
    pickDate: async (preset: Preset = {}) => (await ask('date', { title: '选择日期', ...preset }, [])).text,

    /** Answers "HH:mm"; nothing when the picker was left. */
    pickTime: async (preset: Preset = {}) => (await ask('time', { title: '选择时间', ...preset }, [])).text,
  }
}

let toastEnd: ReturnType<typeof setTimeout>

export function toast(text: string, duration = 2000) {
  clearTimeout(toastEnd)
  toastText.value = text
  toastEnd = setTimeout(() => {
    toastText.value = ''
  }, duration)
}

/** Protects unsaved input: pages that would lose some are not reloaded, and close only after a confirmation. */
import { pageDialogs } from './dialogs'
import type { OpenPage } from './openPages'

export interface UnsavedInput {
  exists: () => boolean
  /** Whether closing the page would lose it. Drafts, for example, are restored. */
  isLost: () => boolean
}

export const hasUnsavedInput = (pages: OpenPage[]) => pages.some(({ input }) => input.some(({ exists }) => exists()))
export const wouldLoseInput = (pages: OpenPage[]) => pages.some(({ input }) => input.some(({ isLost }) => isLost()))

const QUESTION = { title: '确认离开吗？', msg: '离开后当前内容不保存。' }

/** Runs an action that closes these pages. If they would lose input, the user must confirm. Returns whether it ran. */
export async function discardInput(pages: OpenPage[], close: () => unknown = () => {}) {
  const page = pages.find((page) => wouldLoseInput([page]))
  if (page && (await pageDialogs(page).confirm(QUESTION, '取消', '确定')) !== '确定') return false
  close()
  return true
}

/** Protects unsaved input: pages that would lose some are not reloaded, and close only after a confirmation. */
import { pageDialogs } from './dialogs'
import type { OpenPage } from './openPages'

export interface UnsavedInput {
  exists: () => boolean
  /** Whether closing the page would lose it. Drafts, for example, are restored. By default, all input is lost. */
  isLost?: () => boolean
  /** Replaces the usual question. */
  question?: { title?: string; msg: string }
}

export const LEAVING = { title: '确认离开吗？', msg: '离开后当前内容不保存。' }

export const hasUnsavedInput = (pages: OpenPage[]) => pages.some(({ input }) => input.some(({ exists }) => exists()))

/** Returns the first input that would be lost if these pages closed or reloaded, with its page. */
export const lostInput = (pages: OpenPage[]) =>
  pages
    .flatMap((page) => page.input.map((input) => ({ page, ...input })))
    .find(({ exists, isLost = exists }) => isLost())

/** Runs an action that closes these pages. If they would lose input, the user must confirm. Returns whether it ran. */
export async function discardInput(pages: OpenPage[], close: () => unknown = () => {}) {
  const lost = lostInput(pages)
  if (lost && (await pageDialogs(lost.page).confirm(lost.question ?? LEAVING, '取消', '确定')) !== '确定') return false
  close()
  return true
}

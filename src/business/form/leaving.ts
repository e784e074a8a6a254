import type { Page } from '@/kit/page'
import { getPrefs, removePrefs } from '@/kit/prefs'

/** Asks for confirmation before a form with unsaved input is closed. */
export function confirmLeaving(page: Page, isChanged: () => boolean) {
  const question = { title: '确认离开吗？', msg: '离开后当前内容不保存。' }
  page.listen('keyback', async () => {
    if (!isChanged() || (await page.confirmed(question))) page.goBack()
  })
}

/**
 * Closes the form after a new record has been saved. If it was opened from the quick-access sheet, the home window is
 * shown.
 */
export function closeAfterSaving(page: Page) {
  if (!getPrefs('fastAdd')) return page.closeWin()
  removePrefs('fastAdd')
  page.closeToWin('root')
}

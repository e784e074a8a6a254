import type { Page } from '@/kit/page'
import { getPrefs, removePrefs } from '@/kit/prefs'

/**
 * Shows the server's message after a new record has been saved, and closes the form. If it was opened from the
 * quick-access sheet, the home window is shown.
 */
export function closeAfterSaving(page: Page, message?: string) {
  page.toast(message)
  if (!getPrefs('fastAdd')) return page.closeWin()
  removePrefs('fastAdd')
  page.closeToWin('root')
}

import type { Page } from '@/kit/page'
import { getPrefs, removePrefs } from '@/kit/prefs'

/**
 * Closes the form of a new record that has been saved. If it was opened from the quick-access sheet, the home window is
 * shown.
 */
export function closeAfterSaving(page: Page) {
  if (!getPrefs('fastAdd')) return page.closeWin()
  removePrefs('fastAdd')
  page.closeToWin('root')
}

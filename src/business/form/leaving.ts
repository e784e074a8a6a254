import type { Page } from '@/kit/page'
import { getPrefs, removePrefs } from '@/kit/prefs'

/**
 * Asks for confirmation before a form with unsaved input is closed. If a save got no reply, the user leaves to look for
 * the record, and the input is kept.
 */
export function confirmLeaving(page: Page, isChanged: () => boolean) {
  const question = { title: '确认离开吗？', msg: '离开后当前内容不保存。' }
  page.listen('keyback', async () => {
    if (page.isUnanswered()) page.toast('填写的内容已保留，再次打开时可以恢复')
    else if (isChanged() && !(await page.confirmed(question))) return
    page.goBack()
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

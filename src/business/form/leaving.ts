import type { Page } from '@/kit/page'
import { getPrefs, removePrefs } from '@/kit/prefs'

/** A form is soon left by mistake: it asks before it drops what was typed. */
export function confirmLeaving(page: Page, isChanged: () => boolean) {
  const question = { title: '确认离开吗？', msg: '离开后当前内容不保存。' }
  page.listen('keyback', async () => {
    if (!isChanged() || (await page.confirmed(question))) page.goBack()
  })
}

/** Something new is saved: who came by the quick-access sheet goes back to where it is opened. */
export function closeAfterSaving(page: Page) {
  if (!getPrefs('fastAdd')) return page.closeWin()
  removePrefs('fastAdd')
  page.closeToWin('root')
}

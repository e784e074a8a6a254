import { frontWindow } from '@/host/windows'
import type { Page } from '@/kit/page'

/**
 * Opens a module's list from the business menu, then closes the menu and the list it was opened from, so that lists do
 * not pile up.
 */
export function openModule(page: Page<{ closeWinName?: string }>, name: string, pageParam: object) {
  const { closeWinName } = page.pageParam
  const closeMenu = () =>
    ['home_business_list', 'home_business_detail', 'home_business_detail2'].forEach((frame) => page.closeFrame(frame))
  const { opener } = page
  page.openNamed(name, { reload: true, pageParam: { ...opener, ...pageParam } })
  // The requested list is already open below the menu.
  if (name === page.winName) return closeMenu()
  page.after(400, () => {
    // The user may have gone back to that list already.
    if (closeWinName && closeWinName !== frontWindow()?.name) page.closeWin(closeWinName)
    closeMenu()
  })
}

import type { Page } from '@/kit/page'

/**
 * Opens a module's list from the business menu. The menu then closes, and with it the list it was opened from:
 * lists take each other's place instead of piling up.
 */
export function openModule(page: Page<{ closeWinName?: string }>, name: string, pageParam: object) {
  const { closeWinName } = page.pageParam
  const closeMenu = () =>
    ['home_business_list', 'home_business_detail', 'home_business_detail2'].forEach((frame) => page.closeFrame(frame))
  const { opener } = page
  page.openNamed(name, { reload: true, pageParam: { ...opener, ...pageParam } })
  // The menu may lie in the very window that was asked for.
  if (name === page.winName) return closeMenu()
  page.after(400, () => {
    if (closeWinName && closeWinName !== 'root' && closeWinName !== name) page.closeWin(closeWinName)
    closeMenu()
  })
}

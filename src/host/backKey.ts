import { cancelDialog, toast } from './dialogs'
import { pagesIn, sendEvent, type OpenPage } from './openPages'
import { findWindow, frontWindow, goBack, leaveFrame, type WindowState } from './windows'

/** The number of presses that are caught while the page is too busy to react to them. */
const SPARE_ENTRIES = 5
/** The position among the spare history entries; 0 is the app's own entry below them. */
const position = () => Number(history.state) || 0

/**
 * Treats the browser's back button as the phone's back key. Spare history entries catch the presses, so that the app
 * stays open.
 */
export function watchBackKey() {
  const arm = () => {
    for (let entry = position() + 1; entry <= SPARE_ENTRIES; entry++) history.pushState(entry, '')
  }
  addEventListener('popstate', ({ timeStamp }) => {
    if (timeStamp - swipedAt > 2000) pressBackKey()
    arm()
  })
  // Browsers skip history entries that were added before the user interacted with the page.
  addEventListener('pointerdown', arm)
  addEventListener('keydown', arm)
}

let swipedAt = -Infinity
/**
 * Handles a swipe from the left edge as the back key. Browsers that support the gesture also go back up to a second
 * later, which is then ignored.
 */
export function swipeBack({ timeStamp }: TouchEvent) {
  swipedAt = timeStamp
  pressBackKey()
}

const handlesBackKey = (page: OpenPage) => page.listeners.get('keyback')?.size
/** The pages of the window itself and of its content frames, without overlays. */
const contentOf = (win: WindowState) =>
  pagesIn(win.name).filter((page) => !win.frames.some((frame) => frame.name === page.frameName))
const sendBackKey = (receiver: OpenPage, key: { isButton?: boolean; isEscape?: boolean }) =>
  sendEvent('keyback', { isButton: false, ...key }, (page) => page === receiver)

/** Whether the window is saving, so that it must stay open. Notifies the user in that case. */
function isSaving(win: WindowState) {
  if (win.pendingWork.size) toast('正在保存，请稍候')
  return win.pendingWork.size > 0
}

/**
 * Sends the key to the topmost dialog, panel or window. It closes unless its page handles the key. The Escape key on
 * desktops does not close windows.
 */
export function pressBackKey(isEscape = false) {
  if (cancelDialog()) return
  const win = frontWindow()
  if (!win || isSaving(win)) return
  const panel = win.frames
    .filter((frame) => frame.takesBackKey && !frame.closing && !frame.hidden)
    .sort((a, b) => a.order - b.order)
    .at(-1)
  if (isEscape && !panel) return
  const pages = panel ? pagesIn(win.name).filter((page) => page.frameName === panel.name) : contentOf(win)
  const receiver = pages.findLast(handlesBackKey)
  if (receiver) sendBackKey(receiver, { isEscape })
  else if (panel) leaveFrame(win.name, panel.name)
  else goBack(win.name)
}

/**
 * Closes a window by the button in its header. Its content frame may handle this like the back key, for example to warn
 * about unsaved input.
 */
export function leaveWin(name: string) {
  const win = findWindow(name)
  if (!win || isSaving(win)) return
  const receiver = contentOf(win).findLast((page) => page.frameName && handlesBackKey(page))
  if (receiver) sendBackKey(receiver, { isButton: true })
  else goBack(name)
}

/** Leaves the app: goes back past its history entries. Does nothing if there is no earlier one. */
export const toLauncher = (key?: { isEscape?: boolean }) => key?.isEscape || history.go(-1 - position())

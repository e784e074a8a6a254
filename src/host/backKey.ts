import { cancelDialog, toast } from './dialogs'
import { pagesIn, sendEvent, type OpenPage } from './openPages'
import { closeFrame, findWindow, frontWindow, goBack, type WindowState } from './windows'

/**
 * The browser's back button is the phone's back key. One spare history entry stands in front of the
 * app's own, so that a press comes back here and the page stays.
 */
export function watchBackKey() {
  const arm = () => history.state !== 'app' && history.pushState('app', '')
  addEventListener('popstate', ({ timeStamp }) => {
    if (timeStamp - swipedAt > 2000) pressBackKey()
    arm()
  })
  // Browsers skip entries that were made before the user did anything on the page.
  addEventListener('pointerdown', arm)
  addEventListener('keydown', arm)
}

let swipedAt = -Infinity
/** A stroke from the edge presses the key. Browsers that know the stroke as well go back up to a second later: it counts once. */
export function swipeBack({ timeStamp }: TouchEvent) {
  swipedAt = timeStamp
  pressBackKey()
}

const handlesBackKey = (page: OpenPage) => page.listeners.get('keyback')?.size
/** The window's page and the frames of its content, without what has been laid over them. */
const contentOf = (win: WindowState) =>
  pagesIn(win.name).filter((place) => !win.frames.some((frame) => frame.name === place.frameName))
const giveKey = (taker: OpenPage, key: { isButton?: boolean; isEscape?: boolean }) =>
  sendEvent('keyback', { isButton: false, ...key }, (place) => place === taker)

/** While something is being saved nobody leaves: they would be told that it is not kept, and then it is. */
function isSaving(win: WindowState) {
  if (win.pendingWork.size) toast('正在保存，请稍候')
  return win.pendingWork.size > 0
}

/**
 * The key goes to the uppermost question, panel or window: to its page when that listens, else it closes. The Escape key
 * of a desktop leaves windows open.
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
  const places = panel ? pagesIn(win.name).filter((place) => place.frameName === panel.name) : contentOf(win)
  const taker = places.findLast(handlesBackKey)
  if (taker) giveKey(taker, { isEscape })
  else if (panel) closeFrame(win.name, panel.name)
  else goBack(win.name)
}

/** Closes a window by the button in its header. Its content may take this as it takes the key: a form asks before it drops what was typed. */
export function leaveWin(name: string) {
  const win = findWindow(name)
  if (!win || isSaving(win)) return
  const taker = contentOf(win).findLast((place) => place.frameName && handlesBackKey(place))
  if (taker) giveKey(taker, { isButton: true })
  else goBack(name)
}

/** Leaves the app to whatever was shown before it: two entries back, past the spare one. Without any, nothing happens. */
export const toLauncher = (key?: { isEscape?: boolean }) => key?.isEscape || history.go(-2)

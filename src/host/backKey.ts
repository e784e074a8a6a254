import { cancelDialog, toast } from './dialogs'
import { placesOf, sendEvent, type Place } from './places'
import { closeFrame, closeWin, findWindow, frontWindow, type WindowState } from './windows'

/**
 * The browser's back button is the phone's back key. One spare history entry stands in front of the
 * app's own, so that a press comes back here and the page stays.
 */
export function watchBackKey() {
  const arm = () => history.state !== 'app' && history.pushState('app', '')
  addEventListener('popstate', ({ timeStamp }) => {
    if (timeStamp - slidAt > 2000) pressBackKey()
    arm()
  })
  // Browsers skip entries that were made before the person touched the page.
  addEventListener('pointerdown', arm)
}

let slidAt = -Infinity
/** A stroke from the edge presses the key. Browsers that know the stroke as well go back up to a second later: it counts once. */
export function slideBack({ timeStamp }: TouchEvent) {
  slidAt = timeStamp
  pressBackKey()
}

const listens = (place?: Place) => place?.listeners.get('keyback')?.size
const giveKey = (taker: Place) => sendEvent('keyback', undefined, (place) => place === taker)

/** While something is being saved nobody leaves: they would be told that it is not kept, and then it is. */
function mustWait(win: WindowState) {
  if (win.held) toast('正在保存，请稍候')
  return win.held > 0
}

/** The uppermost page that listens takes the key; without one the uppermost frame or window closes. */
export function pressBackKey() {
  if (cancelDialog()) return
  const win = frontWindow()
  if (!win || mustWait(win)) return
  const overlays = win.frames.filter((frame) => frame.takesBackKey && !frame.closing && !frame.hidden).sort((a, b) => b.order - a.order)
  const places = placesOf(win.name)
  for (const frame of overlays) {
    const place = places.find((p) => p.frameName === frame.name)
    if (place && listens(place)) return giveKey(place)
  }
  const rest = places.filter((place) => !overlays.some((frame) => frame.name === place.frameName))
  const taker = rest.findLast(listens)
  if (taker && !overlays.length) return giveKey(taker)
  if (overlays[0]) closeFrame(win.name, overlays[0].name)
  else closeWin(win.name)
}

/** Closes a window by the button in its header. Its content may take this as it takes the key: a form asks before it drops what was typed. */
export function leaveWin(name: string) {
  const win = findWindow(name)
  if (!win || mustWait(win)) return
  const overlays = win.frames.map((frame) => frame.name)
  const taker = placesOf(name).findLast((place) => place.frameName && !overlays.includes(place.frameName) && listens(place))
  if (taker) giveKey(taker)
  else closeWin(name)
}

/** Leaves the app to whatever was shown before it: two entries back, past the spare one. Without any, nothing happens. */
export const toLauncher = () => history.go(-2)

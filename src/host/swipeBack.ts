import type { Ref } from 'vue'
import { swipeBack } from './backKey'
import { systemType } from './device'
import { animateBack } from './motion'
import { frontWindow, hideCoveredWindows, type WindowState } from './windows'

const EDGE = 24
/** From here on it is told whether a stroke goes sideways. */
const MIN_DISTANCE = 8

/** On iOS, which has no back key, a stroke from the left edge goes back. */
export const startsAtEdge = ({ touches }: TouchEvent) =>
  systemType === 'ios' && touches.length === 1 && touches[0].clientX < EDGE

/** Whether something under the finger answers to the stroke itself. */
function handlesSwipe(element: Element | null): boolean {
  if (!element || element.classList.contains('window')) return false
  return (
    element.scrollLeft > 0 || getComputedStyle(element).touchAction === 'none' || handlesSwipe(element.parentElement)
  )
}

/** The window follows the finger. When the stroke was too short, or a page asks before it goes, it glides back. */
export function useSwipeBack(element: Readonly<Ref<HTMLElement | null>>, win: () => WindowState) {
  let swipe: { x: number; y: number; since: number; distance: number; moves: boolean } | undefined

  function start(event: TouchEvent) {
    if (swipe) release()
    const { slidBackEnabled, name, frames } = win()
    // A panel that lies over the window is put away by its own motion.
    const moves = !frames.some((frame) => frame.takesBackKey && !frame.closing && !frame.hidden)
    if (!startsAtEdge(event) || !slidBackEnabled || (moves && name === 'root') || frontWindow() !== win()) return
    if (handlesSwipe(event.target as Element)) return
    const [{ clientX: x, clientY: y }] = event.touches
    swipe = { x, y, since: event.timeStamp, distance: 0, moves }
  }

  function move({ touches: [touch] }: TouchEvent) {
    if (!swipe) return
    const x = touch.clientX - swipe.x
    if (!swipe.distance) {
      const y = Math.abs(touch.clientY - swipe.y)
      if (Math.max(Math.abs(x), y) < MIN_DISTANCE) return
      if (x <= y) return void (swipe = undefined)
      const beneath = swipe.moves && frontWindow(win())
      if (beneath) beneath.covered = false
    }
    swipe.distance = Math.max(1, x)
    if (swipe.moves) element.value!.style.transform = `translateX(${swipe.distance}px)`
  }

  async function release() {
    const moved = swipe?.distance && swipe.moves
    swipe = undefined
    if (!moved || win().closing) return
    await animateBack(element.value!)
    if (!swipe) hideCoveredWindows()
  }

  function end(event: TouchEvent) {
    if (!swipe) return
    const { distance, since } = swipe
    const isQuick = event.timeStamp - since < 250
    if (distance > (isQuick ? 40 : innerWidth / 3)) swipeBack(event)
    release()
  }

  return { start, move, end, cancel: release }
}

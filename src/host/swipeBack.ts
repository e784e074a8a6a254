import type { Ref } from 'vue'
import { swipeBack } from './backKey'
import { systemType } from './device'
import { animateBack } from './motion'
import { frontWindow, hideCoveredWindows, type WindowState } from './windows'

const EDGE = 24
/** The distance in pixels after which the direction of a swipe is determined. */
const MIN_DISTANCE = 8

/** Whether a touch starts at the left edge on iOS. A swipe from there goes back, because iPhones have no back key. */
export const startsAtEdge = ({ touches }: TouchEvent) =>
  systemType === 'ios' && touches.length === 1 && touches[0].clientX < EDGE

/** Whether an element under the finger handles horizontal swipes itself. */
function handlesSwipe(element: Element | null): boolean {
  if (!element || element.classList.contains('window')) return false
  return (
    element.scrollLeft > 0 || getComputedStyle(element).touchAction === 'none' || handlesSwipe(element.parentElement)
  )
}

/**
 * Moves a window with the finger and closes it. It returns to its position after a short swipe, or if the page prevents
 * closing.
 */
export function useSwipeBack(element: Readonly<Ref<HTMLElement | null>>, win: () => WindowState) {
  let swipe: { x: number; y: number; since: number; distance: number; movesWindow: boolean } | undefined

  function start(event: TouchEvent) {
    if (swipe) release()
    const { slidBackEnabled, name, frames } = win()
    // If a panel covers the window, the swipe closes the panel, which has its own animation.
    const movesWindow = !frames.some((frame) => frame.takesBackKey && !frame.closing && !frame.hidden)
    if (!startsAtEdge(event) || !slidBackEnabled || (movesWindow && name === 'root') || frontWindow() !== win()) return
    if (handlesSwipe(event.target as Element)) return
    const [{ clientX: x, clientY: y }] = event.touches
    swipe = { x, y, since: event.timeStamp, distance: 0, movesWindow }
  }

  function move({ touches: [touch] }: TouchEvent) {
    if (!swipe) return
    const x = touch.clientX - swipe.x
    if (!swipe.distance) {
      const y = Math.abs(touch.clientY - swipe.y)
      if (Math.max(Math.abs(x), y) < MIN_DISTANCE) return
      if (x <= y) return void (swipe = undefined)
      const below = swipe.movesWindow && frontWindow(win())
      if (below) below.covered = false
    }
    swipe.distance = Math.max(1, x)
    if (swipe.movesWindow) element.value!.style.transform = `translateX(${swipe.distance}px)`
  }

  async function release() {
    const moved = swipe?.distance && swipe.movesWindow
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

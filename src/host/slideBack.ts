import type { Ref } from 'vue'
import { slideBack } from './backKey'
import { systemType } from './device'
import { glideBack } from './motion'
import { frontWindow, settleWindows, type WindowState } from './windows'

const EDGE = 24
/** From here on it is told whether a stroke goes sideways. */
const CLEAR = 8

/** On iOS, which has no back key, a stroke from the left edge goes back. */
export const startsAtEdge = ({ touches }: TouchEvent) =>
  systemType === 'ios' && touches.length === 1 && touches[0].clientX < EDGE

/** Whether something under the finger answers to the stroke itself. */
function takesStroke(element: Element | null): boolean {
  if (!element || element.classList.contains('window')) return false
  return (
    element.scrollLeft > 0 || getComputedStyle(element).touchAction === 'none' || takesStroke(element.parentElement)
  )
}

/** The window follows the finger. When the stroke was too short, or a page asks before it goes, it glides back. */
export function useSlideBack(element: Readonly<Ref<HTMLElement | null>>, win: () => WindowState) {
  let stroke: { x: number; y: number; since: number; distance: number; moves: boolean } | undefined

  function start(event: TouchEvent) {
    if (stroke) release()
    const { slidBackEnabled, name, frames } = win()
    // A panel that lies over the window is put away by its own motion.
    const moves = !frames.some((frame) => frame.takesBackKey && !frame.closing && !frame.hidden)
    if (!startsAtEdge(event) || !slidBackEnabled || (moves && name === 'root') || frontWindow() !== win()) return
    if (takesStroke(event.target as Element)) return
    const [{ clientX: x, clientY: y }] = event.touches
    stroke = { x, y, since: event.timeStamp, distance: 0, moves }
  }

  function move({ touches: [touch] }: TouchEvent) {
    if (!stroke) return
    const x = touch.clientX - stroke.x
    if (!stroke.distance) {
      const y = Math.abs(touch.clientY - stroke.y)
      if (Math.max(Math.abs(x), y) < CLEAR) return
      if (x <= y) return void (stroke = undefined)
      const beneath = stroke.moves && frontWindow(win())
      if (beneath) beneath.covered = false
    }
    stroke.distance = Math.max(1, x)
    if (stroke.moves) element.value!.style.transform = `translateX(${stroke.distance}px)`
  }

  async function release() {
    const moved = stroke?.distance && stroke.moves
    stroke = undefined
    if (!moved || win().closing) return
    await glideBack(element.value!)
    if (!stroke) settleWindows()
  }

  function end(event: TouchEvent) {
    if (!stroke) return
    const { distance, since } = stroke
    const isQuick = event.timeStamp - since < 250
    if (distance > (isQuick ? 40 : innerWidth / 3)) slideBack(event)
    release()
  }

  return { start, move, end, cancel: release }
}

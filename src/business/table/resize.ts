import { shallowRef } from 'vue'
import { minFiledWidth, type Column } from './columns'

/** Where a column begins in the view, and the width that it is being given. */
interface Grabbed {
  column: Column
  left: number
  width: number
}

/** A finger that touches does not rest: so far it may slip without moving anything. */
const SLIP = 4

/** Gives a column another width by the grip at the edge of its heading. */
export function useResize(viewLeft: () => number, resize: (column: Column, width: number) => void) {
  const grabbed = shallowRef<Grabbed>()
  let start = { x: 0, width: 0 }

  return {
    grabbed,
    grab({ currentTarget, pointerId, clientX }: PointerEvent, column: Column) {
      const grip = currentTarget as HTMLElement
      grip.setPointerCapture(pointerId)
      const { left, width } = grip.parentElement!.getBoundingClientRect()
      start = { x: clientX, width }
      grabbed.value = { column, left: left - viewLeft(), width }
    },
    drag({ clientX }: PointerEvent) {
      const moved = clientX - start.x
      if (!grabbed.value || (grabbed.value.width === start.width && Math.abs(moved) < SLIP)) return
      grabbed.value = { ...grabbed.value, width: Math.max(minFiledWidth, start.width + moved) }
    },
    release() {
      if (grabbed.value && grabbed.value.width !== start.width) resize(grabbed.value.column, grabbed.value.width)
      grabbed.value = undefined
    },
    drop() {
      grabbed.value = undefined
    },
  }
}

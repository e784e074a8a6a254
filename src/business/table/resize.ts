import { shallowRef } from 'vue'
import { minFiledWidth, type Column } from './columns'

/** The left edge of a column in the view, and its new width. */
interface Grabbed {
  column: Column
  left: number
  width: number
}

/** A resting finger may move this far without resizing, in px. */
const SLIP = 4

/** Resizes a column by dragging the edge of its heading. */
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

import { shallowRef } from 'vue'
import { minFiledWidth, type Column } from './columns'

/** Where a column begins in the view, and the width that it is being given. */
interface Grabbed { column: Column; left: number; width: number }

/** Gives a column another width by the grip in its heading. */
export function useResize(viewLeft: () => number, resize: (column: Column, width: number) => void) {
  const grabbed = shallowRef<Grabbed>()

  return {
    grabbed,
    /** A grip reaches over all of a heading beyond the least width: touched there, the column ends at the finger. */
    grab(event: PointerEvent, column: Column) {
      const grip = event.currentTarget as HTMLElement
      grip.setPointerCapture(event.pointerId)
      const { left, width } = grip.parentElement!.getBoundingClientRect()
      const x = event.clientX - left
      grabbed.value = { column, left: left - viewLeft(), width: x >= minFiledWidth ? x : width }
    },
    drag({ clientX }: PointerEvent) {
      if (!grabbed.value) return
      const width = clientX - viewLeft() - grabbed.value.left
      if (width >= minFiledWidth) grabbed.value = { ...grabbed.value, width }
    },
    release() {
      if (grabbed.value) resize(grabbed.value.column, grabbed.value.width)
      grabbed.value = undefined
    },
    drop() {
      grabbed.value = undefined
    },
  }
}

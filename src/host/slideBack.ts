import type { Ref } from 'vue'
import { pressBackKey } from './backKey'
import { systemType } from './device'
import { frontWindow, type WindowState } from './windows'

const EDGE = 24

/** On iOS, which has no back key, a stroke from the left edge goes back. */
export function useSlideBack(element: Readonly<Ref<HTMLElement | null>>, win: () => WindowState) {
  let x: number | undefined
  let distance = 0
  return {
    start({ touches }: TouchEvent) {
      const allowed = systemType === 'ios' && win().name !== 'root' && win().slidBackEnabled && frontWindow() === win()
      x = allowed && touches.length === 1 && touches[0].clientX < EDGE ? touches[0].clientX : undefined
      distance = 0
    },
    move({ touches }: TouchEvent) {
      if (x === undefined) return
      distance = Math.max(0, touches[0].clientX - x)
      element.value!.style.transform = `translateX(${distance}px)`
    },
    end() {
      if (x === undefined) return
      x = undefined
      if (distance > innerWidth / 3) pressBackKey()
      if (!win().closing) element.value!.style.transform = ''
    },
  }
}

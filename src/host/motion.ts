import { ref } from 'vue'
import type { Motion } from './windows'

const offscreen: Record<Exclude<Motion, 'none'>, Keyframe> = {
  fade: { opacity: 0 },
  push: { transform: 'translateX(100%)' },
  rise: { transform: 'translateY(100%)' },
}

const reducedMotion = matchMedia('(prefers-reduced-motion: reduce)')

/** Whether an invisible layer above the windows blocks taps, see `blockTaps`. */
export const tapsBlocked = ref(false)
let end: ReturnType<typeof setTimeout>

/** Ignores taps for a moment after new content has appeared: the second tap of a double tap was not meant for it. */
export function blockTaps(ms: number) {
  if (reducedMotion.matches) return
  clearTimeout(end)
  tapsBlocked.value = true
  end = setTimeout(() => {
    tapsBlocked.value = false
  }, ms)
}

const EASING = 'cubic-bezier(.2,.7,.3,1)'

/** Animates a window or frame in or out. Only animates properties that need no layout. */
export async function move(element: HTMLElement, motion: Motion, duration: number, direction: 'in' | 'out' = 'in') {
  if (motion === 'none' || reducedMotion.matches) return
  const frames = direction === 'in' ? [offscreen[motion], {}] : [{}, offscreen[motion]]
  await element.animate(frames, { duration, easing: EASING, fill: 'forwards' }).finished.catch(() => {})
  if (direction === 'in') element.getAnimations().forEach((animation) => animation.cancel())
}

/** Animates a window that was moved by a finger back to its position. */
export async function animateBack(element: HTMLElement) {
  const { transform } = element.style
  element.style.transform = ''
  if (!reducedMotion.matches)
    await element.animate([{ transform }, {}], { duration: 250, easing: EASING }).finished.catch(() => {})
}

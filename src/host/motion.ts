import { ref } from 'vue'
import type { Motion } from './windows'

const offscreen: Record<Exclude<Motion, 'none'>, Keyframe> = {
  fade: { opacity: 0 },
  push: { transform: 'translateX(100%)' },
  rise: { transform: 'translateY(100%)' },
}

const reducedMotion = matchMedia('(prefers-reduced-motion: reduce)')

/** A shield lies over the windows: see `holdTaps`. */
export const tapsBlocked = ref(false)
let end: ReturnType<typeof setTimeout>

/** What has just come under the finger takes no tap: the second of two quick ones was not meant for it. */
export function blockTaps(ms: number) {
  if (reducedMotion.matches) return
  clearTimeout(end)
  tapsBlocked.value = true
  end = setTimeout(() => {
    tapsBlocked.value = false
  }, ms)
}

const EASING = 'cubic-bezier(.2,.7,.3,1)'

/** Moves a window or frame in, or out again the way it came. Only the compositor works meanwhile. */
export async function move(element: HTMLElement, motion: Motion, duration: number, direction: 'in' | 'out' = 'in') {
  if (motion === 'none' || reducedMotion.matches) return
  const frames = direction === 'in' ? [offscreen[motion], {}] : [{}, offscreen[motion]]
  await element.animate(frames, { duration, easing: EASING, fill: 'forwards' }).finished.catch(() => {})
  if (direction === 'in') element.getAnimations().forEach((animation) => animation.cancel())
}

/** Lets what a finger has moved aside return to its place. */
export async function animateBack(element: HTMLElement) {
  const { transform } = element.style
  element.style.transform = ''
  if (!reducedMotion.matches)
    await element.animate([{ transform }, {}], { duration: 250, easing: EASING }).finished.catch(() => {})
}

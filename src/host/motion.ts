import { ref } from 'vue'
import type { Motion } from './windows'

const offscreen: Record<Exclude<Motion, 'none'>, Keyframe> = {
  fade: { opacity: 0 },
  push: { transform: 'translateX(100%)' },
  rise: { transform: 'translateY(100%)' },
}

const reducedMotion = matchMedia('(prefers-reduced-motion: reduce)')

/** The CSS shape of the invisible layer above the windows that blocks taps, see `blockTaps`. Empty for none. */
export const blockedArea = ref('')
let end: ReturnType<typeof setTimeout>

/** The surroundings of the last tap. */
let lastTap = ''
addEventListener(
  'pointerdown',
  ({ clientX, clientY }) => {
    const host = document.querySelector('.host')?.getBoundingClientRect()
    if (host) lastTap = `circle(32px at ${clientX - host.left}px ${clientY - host.top}px)`
  },
  true,
)

/**
 * Ignores taps for a moment after new content has appeared: the second tap of a double tap was not meant for it. Content
 * that is not moving in can be used at once, except where the last tap was.
 */
export function blockTaps(ms: number, isMoving = !reducedMotion.matches) {
  clearTimeout(end)
  blockedArea.value = isMoving ? 'none' : lastTap
  end = setTimeout(() => {
    blockedArea.value = ''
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

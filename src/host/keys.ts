/** Keyboard support for desktops: Tab moves within the topmost panel or dialog, Escape closes it. */
import { pressBackKey } from './backKey'

/**
 * Whether the user navigates with the Tab key. On phones the focus must not change, because that would close the
 * keyboard.
 */
let isTabbing = false

export function watchKeys() {
  addEventListener('keydown', ({ key, isComposing }) => {
    if (key === 'Tab') isTabbing = true
    // During the input of Chinese characters, the input method handles Escape.
    if (key === 'Escape' && !isComposing) pressBackKey(true)
  })
  addEventListener(
    'pointerdown',
    () => {
      isTabbing = false
    },
    true,
  )
}

/**
 * Moves the focus into a newly opened element, for users of the Tab key. Returns a function that restores the focus
 * after closing.
 */
export function takeFocus(element: HTMLElement) {
  const before = document.activeElement
  if (!isTabbing || element.contains(before)) return () => {}
  element.tabIndex = -1
  element.focus({ preventScroll: true })
  return () => {
    // The element below can only be focused after it has been rendered again.
    setTimeout(() => isTabbing && before instanceof HTMLElement && before.focus({ preventScroll: true }), 50)
  }
}

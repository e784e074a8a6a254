/** The keys of a desktop's keyboard: Tab moves on within what lies on top, Escape closes it. */
import { pressBackKey } from './backKey'

/** Whether the user moves around with the Tab key. Phones keep their focus, and with it their keyboard, as it is. */
let isTabbing = false

export function watchKeys() {
  addEventListener('keydown', ({ key, isComposing }) => {
    if (key === 'Tab') isTabbing = true
    // While Chinese is being typed, Escape belongs to the input method.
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

/** Lets the Tab key continue in what has just opened. Returns what brings the focus back once it has closed. */
export function takeFocus(element: HTMLElement) {
  const before = document.activeElement
  if (!isTabbing || element.contains(before)) return () => {}
  element.tabIndex = -1
  element.focus({ preventScroll: true })
  return () => {
    // What lay beneath can take the focus only once it has been drawn again.
    setTimeout(() => isTabbing && before instanceof HTMLElement && before.focus({ preventScroll: true }), 50)
  }
}

/**
 * Where the keyboard covers the page instead of resizing it, the app takes the height that is left,
 * and the field being written is brought into it.
 */
export function fitAboveKeyboard() {
  const view = window.visualViewport
  if (!view) return
  view.addEventListener('resize', () => {
    const covered = innerHeight - view.height > 100 && view.scale === 1
    document.documentElement.style.setProperty('--host-height', covered ? `${view.height}px` : '')
    if (document.activeElement?.matches('input, textarea')) document.activeElement.scrollIntoView({ block: 'nearest' })
  })
}

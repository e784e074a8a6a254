/**
 * Where the keyboard covers the page instead of resizing it, the app takes the part that is left, wherever the browser has
 * pushed it, and the field being written is brought into it.
 */
export function fitAboveKeyboard() {
  const view = window.visualViewport
  if (!view) return
  const page = document.documentElement
  function fit() {
    const enlarged = view!.scale > 1.01
    const covered = page.clientHeight - view!.height > 100 && !enlarged
    // The bar at the foot of the screen lies under the keyboard.
    const measures = {
      '--host-height': `${view!.height}px`,
      '--host-top': `${view!.pageTop}px`,
      '--safe-bottom': '0px',
    }
    for (const [name, value] of Object.entries(measures)) page.style.setProperty(name, covered ? value : '')
    if (!enlarged && document.activeElement?.matches('input, textarea'))
      document.activeElement.scrollIntoView({ block: 'nearest' })
  }
  view.addEventListener('resize', fit)
  view.addEventListener('scroll', fit)
}

/**
 * Fits the app into the visible area above the keyboard, in browsers where the keyboard covers the page instead of
 * resizing it, and scrolls the focused field into view.
 */
export function fitAboveKeyboard() {
  const view = window.visualViewport
  if (!view) return
  const page = document.documentElement
  function fit() {
    const enlarged = view!.scale > 1.01
    const covered = page.clientHeight - view!.height > 100 && !enlarged
    // The keyboard covers the bar at the bottom of the screen, so no space is needed for it.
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

/**
 * Resolves when the window that is being opened has been rendered. Requests wait for it, because sending one takes a
 * slow phone a considerable part of a frame.
 */
export let painted = Promise.resolve()

export function delayRequestsUntilPaint() {
  painted = new Promise((done) => {
    requestAnimationFrame(() => setTimeout(done))
    // Nothing is rendered while the app is in the background.
    setTimeout(done, 100)
  })
}

/**
 * Settles when the window that is being opened has been drawn. Its requests wait for that: to send one takes a slow phone
 * a good part of a frame.
 */
export let painted = Promise.resolve()

export function delayRequestsUntilPaint() {
  painted = new Promise((done) => {
    requestAnimationFrame(() => setTimeout(done))
    // Nothing is drawn while the app lies in the background.
    setTimeout(done, 100)
  })
}

/** From the first call to its end, further calls do nothing: a save that is tapped twice is sent once. */
export function once<A extends unknown[]>(work: (...args: A) => Promise<unknown>) {
  let running = false
  return async (...args: A) => {
    if (running) return
    running = true
    try {
      await work(...args)
    } finally {
      running = false
    }
  }
}

/**
 * Only the newest answer counts. Take a turn before asking; when the answer is there, the turn tells whether
 * nobody has asked since: `const isNewest = turn(); const reply = await …; if (!isNewest()) return`.
 */
export function turns() {
  let newest = 0
  return () => {
    const mine = ++newest
    return () => mine === newest
  }
}

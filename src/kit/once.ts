/** Wraps an action so that further calls are ignored while it is running: a double tap on 提交 saves once. */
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
 * Detects outdated replies. Call the returned function before each request; its result tells afterwards whether that is
 * still the newest: `const isNewest = newest(); const reply = await …; if (!isNewest()) return`.
 */
export function trackNewest() {
  let newest = 0
  return () => {
    const mine = ++newest
    return () => mine === newest
  }
}

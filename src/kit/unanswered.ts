import { getPrefs, getUserId, removePrefs, setPrefs } from './prefs'

declare module './prefs' {
  interface Prefs {
    [attempt: `unanswered ${string}`]: true
  }
}

/**
 * Remembers on the phone whether the last attempt to send something got no reply: users close the page, or the app, to
 * look for it. `about` identifies what is sent, for example a file. Pass it to `page.save` as `unanswered`.
 */
export function unansweredAttempt(...about: unknown[]) {
  const key = `unanswered ${JSON.stringify([getUserId(), ...about])}` as const
  return {
    get value() {
      return !!getPrefs(key)
    },
    set value(isUnanswered) {
      if (isUnanswered) setPrefs(key, true)
      else removePrefs(key)
    },
  }
}

/**
 * The content of the last attempts, by what remembers their replies. Empty if there were several versions. Drafts keep it,
 * so that a correction is known as one.
 */
export const sentContent = new WeakMap<object, string>()

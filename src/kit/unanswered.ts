import { getPrefs, getUserId, removePrefs, setPrefs } from './prefs'

/**
 * Whether the last attempt to send something got no reply. If so, it is the content that was sent, so that a correction is
 * known as one; or `true` if the content does not matter.
 */
export type Unanswered = boolean | string

/** Stands for the content if several versions have been sent: any of them may have been stored. */
export const SEVERAL_VERSIONS = 'several'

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
    set value(unanswered: Unanswered) {
      if (unanswered) setPrefs(key, true)
      else removePrefs(key)
    },
  }
}

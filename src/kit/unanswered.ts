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
    [attempt: `unanswered ${string}`]: true | { content: string }
  }
}

/**
 * Remembers on the phone whether the last attempt to send something got no reply: users close the page, or the app, to
 * look for it. `about` identifies what is sent, for example a file. Pass it to `page.save` as `unanswered`.
 */
export const unansweredAttempt = (...about: unknown[]) => remembered(about, false)

/** The same for something that the user can correct before sending it again, such as a name. */
export const unansweredInput = (...about: unknown[]) => remembered(about, true)

function remembered(about: unknown[], keepsContent: boolean) {
  const key = `unanswered ${JSON.stringify([getUserId(), ...about])}` as const
  return {
    get value() {
      const kept = getPrefs(key)
      return kept && kept !== true ? kept.content : kept
    },
    set value(unanswered: Unanswered) {
      if (!unanswered) removePrefs(key)
      else setPrefs(key, keepsContent && unanswered !== true ? { content: unanswered } : true)
    },
  }
}

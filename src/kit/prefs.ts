import { shallowReactive } from 'vue'
import { preferences } from '@/host/preferences'
import type { UserInfo } from '@/shared/people'

/** The stored value, read from its JSON text; false when the key is absent or empty. */
export function getPrefs<T>(key: string): T | false {
  const text = preferences.get(key)
  if (!text) return false
  try {
    return JSON.parse(text) as T
  } catch {
    return false
  }
}

/** Something new for each change of a stored value. */
const changes = shallowReactive(new Map<string, symbol>())

/**
 * What is worked out from a stored value, kept until the stored text changes. For what every row of a list asks:
 * reading and comparing the text costs next to nothing, parsing it for each row does not. Whatever a page shows by it
 * follows the changes. The result is shared, so callers never change it.
 */
export function fromPrefs<T, R>(key: string, workOut: (value: T | false) => R): () => R {
  let kept: { text: string; result: R } | undefined
  return () => {
    changes.get(key)
    const text = preferences.get(key)
    if (kept?.text !== text) kept = { text, result: workOut(getPrefs<T>(key)) }
    return kept.result
  }
}

/** Texts are stored as they are, everything else as JSON. */
export function setPrefs(key: string, value: unknown) {
  preferences.set(key, typeof value === 'string' ? value : (JSON.stringify(value) ?? ''))
  changes.set(key, Symbol())
}

export function removePrefs(key: string) {
  preferences.remove(key)
  changes.set(key, Symbol())
}

/** The signed-in user's id as text, or false: somebody is signed in exactly when there is one. */
export const getUserId = (): string | false => preferences.get('userId') || false

const memory = new Map<string, unknown>()

/** Kept until the app ends. */
export const setGlobalData = (key: string, value: unknown) => void memory.set(key, value)
export const getGlobalData = <T>(key: string): T | false => (memory.get(key) as T) ?? false

/** Shown in place of a user's name that is not known. */
export const UNKNOWN_USER = '未知用户'

/** Everybody in the firm, by user id. */
export const getColleagues = fromPrefs(
  'queryAllUsersFull',
  (people: Record<string, UserInfo | undefined> | false) => people || {},
)

export const getUserInfo = () => getPrefs<UserInfo>('userInfo') || undefined

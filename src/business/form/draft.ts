import { effectScope, watch, type Ref } from 'vue'
import { toast } from '@/host/dialogs'
import type { Attempt } from '@/fields/attempts'
import type { Values } from '@/fields/field'
import type { Page } from '@/kit/page'
import { getPrefs, getUserId, removePrefs, setPrefs } from '@/kit/prefs'
import type { Unanswered } from '@/kit/unanswered'

/** The input of a form, and its initial values: other users may have changed the record since. */
interface Draft {
  before: Values
  values: Values
  /** The requests that may have been stored without a reply. */
  attempts?: Attempt[]
  /** Whether it has been sent as a new record, but the reply was lost. */
  isUnanswered?: Unanswered
}
declare module '@/kit/prefs' {
  interface Prefs {
    [draft: `draft ${string}`]: Draft
  }
}

/**
 * Stores unsaved input on the phone until its form is closed: it survives a reload, a closed app and an expired
 * session. Input that may have been saved without a reply is kept longer, because the user leaves the form to look for
 * the record. `restored` reads previously stored input for a form with the initial values `given`.
 */
export function useDraft(
  page: Pick<Page, 'onEnd' | 'unanswered'>,
  name: string,
  {
    saved,
    values,
    attempts,
    isKept,
  }: { saved: Ref<Values>; values: Ref<Values>; attempts: Ref<Attempt[]>; isKept: Ref<boolean> },
) {
  const owner = getUserId()
  const key = `draft ${owner} ${name}` as const
  /** Until then, the stored input is older than the form and stays. */
  let isRead = false
  watch([saved, values, attempts, page.unanswered], ([before, now, attempts, isUnanswered]) => {
    if (isKept.value) setPrefs(key, { before, values: now, attempts, isUnanswered })
    else removePrefs(key)
  })
  page.onEnd(() => {
    // After an expired session, a colleague's sign-in closes the form. The input stays for its user.
    if (!isRead || getUserId() !== owner) return
    if (isKept.value && page.unanswered.value) {
      toast('填写的内容已保留，再次打开时可以恢复')
      // The reply may still arrive.
      effectScope(true).run(() => watch(page.unanswered, () => isKept.value || removePrefs(key)))
    } else removePrefs(key)
  })
  return {
    restored(given: Values): Draft | undefined {
      isRead = true
      const draft = getPrefs(key)
      if (!draft || !draft.before || !draft.values) return
      return { ...draft, values: withFunctions(given, draft.values) as Values }
    },
  }
}

const isObject = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null

/** Restores the functions of fields within rows, which JSON cannot store. All rows have the fields of the first one. */
function withFunctions(given: unknown, stored: unknown): unknown {
  if (typeof given === 'function') return given
  if (Array.isArray(given) && Array.isArray(stored))
    return stored.map((item, i) => withFunctions(given[i] ?? given[0], item))
  if (!isObject(given) || !isObject(stored)) return stored
  const functions = Object.entries(given).filter(([key, value]) => key in stored || typeof value === 'function')
  return { ...stored, ...Object.fromEntries(functions.map(([key, value]) => [key, withFunctions(value, stored[key])])) }
}

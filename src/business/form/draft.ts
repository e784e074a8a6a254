import { watch, type Ref } from 'vue'
import type { Values } from '@/fields/field'
import type { Page } from '@/kit/page'
import { getPrefs, getUserId, removePrefs, setPrefs } from '@/kit/prefs'

/** What was entered into a form, and what the form began with: other users may have changed the record since. */
interface Draft {
  before: Values
  values: Values
}
declare module '@/kit/prefs' {
  interface Prefs {
    [draft: `draft ${string}`]: Draft
  }
}

/**
 * Keeps unsaved input on the phone until its form is left: it survives a reload of the page, an app in the background and an
 * expired session. Returns a function that reads what was kept before, if anything.
 */
export function useDraft(
  page: Pick<Page, 'onEnd'>,
  name: string,
  { saved, values, isChanged }: { saved: Ref<Values>; values: Ref<Values>; isChanged: Ref<boolean> },
) {
  const key = `draft ${getUserId()} ${name}` as const
  watch(values, (entered) =>
    isChanged.value ? setPrefs(key, { before: saved.value, values: entered }) : removePrefs(key),
  )
  page.onEnd(() => getUserId() && removePrefs(key))
  return () => {
    const draft = getPrefs(key)
    return draft && draft.before && draft.values ? draft : undefined
  }
}

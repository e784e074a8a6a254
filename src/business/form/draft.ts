import { watch, type Ref } from 'vue'
import type { Values } from '@/fields/field'
import type { Page } from '@/kit/page'
import { getPrefs, getUserId, removePrefs, setPrefs } from '@/kit/prefs'

/**
 * Keeps what is half written on the phone until its form is left: a reload of the page, an app that was put away and a
 * session that has ended lose nothing. Gives what was written before, if anything.
 */
export function useDraft(page: Pick<Page, 'onEnd'>, name: string, values: Ref<Values>, isChanged: Ref<boolean>) {
  const key = `draft ${getUserId()} ${name}` as const
  watch(values, (written) => (isChanged.value ? setPrefs(key, written) : removePrefs(key)))
  page.onEnd(() => getUserId() && removePrefs(key))
  return () => getPrefs(key) || undefined
}

import { computed, ref, watch } from 'vue'
import type { Page } from './page'

/**
 * The text of a search box and the search it triggers. `find` is called when the user confirms the text, and with an
 * empty text when the search is cleared. With `pause` it also follows the typing, after a pause of that many ms.
 */
export function useSearch(
  page: Pick<Page, 'after' | 'listen' | 'toast'>,
  find: (text: string) => unknown,
  pause?: number,
) {
  const text = ref('')
  /** The text of the last search. */
  const searched = ref('')
  let stopWaiting = () => {}

  function run() {
    stopWaiting()
    searched.value = text.value
    find(text.value)
  }
  watch(text, (typed) => {
    stopWaiting()
    if (typed === searched.value) return
    if (!typed) run()
    else if (pause && typed.trim()) stopWaiting = page.after(pause, run)
  })
  function reset() {
    text.value = searched.value = ''
  }
  page.listen('restListFilterEvent', ({ resetSearch }) => {
    if (resetSearch) reset()
  })

  return {
    text,
    /** Whether the text has changed since the last search. */
    isStale: computed(() => text.value !== searched.value),
    search: () => (text.value.trim() ? run() : page.toast('请输入搜索内容')),
    reset,
  }
}

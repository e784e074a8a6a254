import { computed, ref, watch } from 'vue'
import type { Page } from './page'

/**
 * The text of a search box and the search it runs. `find` gets the text when the user confirms it, and an empty one when a
 * search is cleared. With `pause`, the search follows the typing: one request for each pause of so many milliseconds.
 * A list that drops its search clears the box.
 */
export function useSearch(
  page: Pick<Page, 'after' | 'listen' | 'toast'>,
  find: (text: string) => unknown,
  pause?: number,
) {
  const text = ref('')
  /** What was searched for last. */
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
    else if (pause) stopWaiting = page.after(pause, run)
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
    search: () => (text.value ? run() : page.toast('请输入搜索内容')),
    reset,
  }
}

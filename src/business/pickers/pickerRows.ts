import { computed, watch } from 'vue'
import { useLoaded } from '../loaded'

/** How long typing must pause before a search is sent, in ms. */
const PAUSE = 300

/**
 * Loads the rows of a picker for what the user asks for: a search, a department, a region. After a change, the old rows
 * stay until the new ones arrive, but they are `outdated` and must not be chosen. `isTyped` tells whether the user may
 * still be typing.
 */
export function usePickerRows<Q, T>(
  query: () => Q,
  find: (asked: Q) => T | undefined | Promise<T | undefined>,
  isTyped: (asked: Q) => unknown = () => false,
) {
  const { data, loading, load } = useLoaded(async () => {
    const asked = query()
    if (isTyped(asked)) await new Promise((resolve) => setTimeout(resolve, PAUSE))
    const found = asked === query() ? await find(asked) : undefined
    return found && { asked, found }
  })
  watch(query, load, { immediate: true })

  return {
    found: computed(() => data.value?.found),
    outdated: computed(() => !!data.value && data.value.asked !== query()),
    loading,
    load,
  }
}

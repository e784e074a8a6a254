import { computed, watch } from 'vue'
import { useLoaded } from './loaded'

/** How long typing must pause before a search is sent, in ms. */
const PAUSE = 300

/**
 * Loads what the user asks for: the results of a search, the members of a department, the regions below another. After a
 * change, the old results stay until the new ones arrive, but they are `outdated`, so pickers do not offer them.
 * `isTyped` tells whether the user may still be typing.
 */
export function useFound<Q, T>(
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

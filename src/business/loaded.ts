import { ref, shallowRef, type Ref } from 'vue'
import { turns } from '@/kit/once'

/** What `LoadedPage` shows, and how it asks for it. */
export interface Loaded<T> {
  data: Readonly<Ref<T | undefined>>
  loading: Readonly<Ref<boolean>>
  load: () => Promise<void>
}

/**
 * What a page shows of one answer of the server. `ask` answers nothing when it failed (and has said so): what is shown
 * stays then. Of several questions only the newest one's answer counts.
 */
export function useLoaded<T>(ask: () => Promise<T | undefined>) {
  const data = shallowRef<T>()
  const loading = ref(false)
  const newest = turns()

  async function load() {
    const isNewest = newest()
    loading.value = true
    // An answer that the page cannot read is none: the wait ends, and it can be asked for again.
    const answer = await ask().catch(reportError)
    if (!isNewest()) return
    if (answer !== undefined) data.value = answer
    loading.value = false
  }

  return { data, loading, load }
}

import { ref, shallowRef, type Ref } from 'vue'
import { toast } from '@/host/dialogs'
import { turns } from '@/kit/once'
import { Refusal } from '@/kit/requests'

/** What `LoadedPage` shows, and how it asks for it. */
export interface Loaded<T> {
  data: Readonly<Ref<T | undefined>>
  loading: Readonly<Ref<boolean>>
  /** Why the server has refused it, in words for people. */
  refusal?: Readonly<Ref<string>>
  load: () => Promise<void>
}

/**
 * What a page shows of one answer of the server. `ask` answers nothing when it failed (and has said so): what is shown
 * stays then. Of several questions only the newest one's answer counts.
 */
export function useLoaded<T>(ask: () => Promise<T | undefined>) {
  const data = shallowRef<T>()
  const loading = ref(false)
  const refusal = ref('')
  const newest = turns()

  async function load() {
    const isNewest = newest()
    loading.value = true
    let refused = ''
    const answer = await ask().catch((error) => {
      // An answer that the page cannot read is none: the wait ends, and it can be asked for again.
      if (error instanceof Refusal) refused = error.message
      else reportError(error)
      return undefined
    })
    if (!isNewest()) return
    if (answer !== undefined) data.value = answer
    else if (refused && data.value !== undefined) toast(refused)
    refusal.value = refused
    loading.value = false
  }

  return { data, loading, refusal, load }
}

/** Starts with what the page was opened with, and reads the record from the server every time after that. */
export function startingWith<T>(known: T | undefined, read: () => Promise<T | undefined>) {
  let first = known
  return async () => {
    const record = first ?? (await read())
    first = undefined
    return record
  }
}

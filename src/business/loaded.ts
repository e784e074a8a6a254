import { computed, getCurrentInstance, onMounted, ref, shallowRef, type Ref } from 'vue'
import { toast } from '@/host/dialogs'
import { onReconnect } from '@/host/network'
import { onOutdated, unansweredChanges, upToDate } from '@/kit/changes'
import { trackNewest } from '@/kit/once'
import type { Page } from '@/kit/page'
import { Refusal } from '@/kit/requests'

/** The state of loaded content, for `LoadedPage`. */
export interface Loaded<T> {
  data: Readonly<Ref<T | undefined>>
  loading: Readonly<Ref<boolean>>
  /** The last attempt has failed, without a refusal. Earlier content is still shown. */
  failed: Readonly<Ref<boolean>>
  /** The server's reason for refusing, as shown to the user. */
  refusal?: Readonly<Ref<string>>
  load: () => Promise<void>
}

interface Options<T> {
  /** Content that the opener has loaded, shown until the newest has arrived. */
  known?: T
  /** Takes over new content just before it is shown. Outdated replies never get here. */
  accept?: (content: T) => void
  /** Whether the page holds unsaved input, which stays if the server refuses to return the record again. */
  holdsInput?: () => boolean
  /** Whether content is loaded only once, because it belongs to something that is not stored yet. */
  isFinal?: (content: T) => boolean
}

/** Loads content once its component is mounted, unless that has begun before. */
export function whenMounted(load: () => unknown, hasBegun: () => boolean) {
  if (getCurrentInstance()) onMounted(() => hasBegun() || load())
}

/**
 * Loads the content of a page as soon as the page is mounted. `ask` returns `undefined` on failure, after notifying the
 * user; the current content stays. Replies that are outdated, or that were requested before a change, are ignored. The
 * page loads again when the network returns after a failure, and when a change may have been stored without a reply.
 *
 * If the server refuses to return the record again, because it was deleted or handed over to a colleague, the reason
 * replaces the content, unless it `holdsInput`.
 */
export function useLoaded<T>(
  ask: () => Promise<T | undefined>,
  { known, accept, holdsInput = () => false, isFinal = () => false }: Options<T> = {},
) {
  const data = shallowRef(known)
  const loading = ref(false)
  const refusal = ref('')
  const newest = trackNewest()
  const failed = ref(false)
  /** The values of `unansweredChanges` when the content was requested, and at the newest request. */
  const shownAfter = ref(unansweredChanges.value)
  let askedAfter = unansweredChanges.value
  let last: Promise<void> | undefined

  /** Resolves with the newest content, even if it is requested again in the meantime. */
  const load = () => (last = request())

  async function request(): Promise<void> {
    const isNewest = newest()
    const shown = data.value
    loading.value = true
    let refused = ''
    const askAgain = () => {
      askedAfter = unansweredChanges.value
      return ask()
    }
    const answer = await upToDate(askAgain, isNewest).catch((error) => {
      // An unreadable reply counts as a failure: loading ends and can be retried.
      if (error instanceof Refusal) refused = error.message
      else reportError(error)
      return undefined
    })
    if (!isNewest()) return last
    // The page shows a change that was made during the request.
    if (answer !== undefined && data.value !== shown) return load()
    if (answer !== undefined || refused) shownAfter.value = askedAfter
    if (answer !== undefined) {
      accept?.(answer)
      data.value = answer
    } else if (refused && !holdsInput()) data.value = undefined
    else if (refused) toast(refused)
    refusal.value = refused
    failed.value = answer === undefined && !refused
    loading.value = false
  }
  /**
   * Waits until the page shows what the server has, for actions that must not rely on an older state. Returns false on
   * failure; the user has been notified.
   */
  async function settled() {
    if (askedAfter === unansweredChanges.value) await last
    // If a reload has just failed, the user's action gets another attempt.
    if (failed.value || askedAfter !== unansweredChanges.value) await load()
    return !failed.value
  }
  const reload = () => (data.value !== undefined && isFinal(data.value)) || load()
  onReconnect(() => failed.value && reload())
  onOutdated(reload)
  whenMounted(load, () => !!last)

  return {
    data,
    loading,
    failed,
    refusal,
    /** Whether the content may not show a change without a reply. */
    isGuess: computed(() => shownAfter.value !== unansweredChanges.value),
    load,
    settled,
  }
}

/** Loaded content, as far as actions depend on it. */
export type LoadedContent<T> = Pick<ReturnType<typeof useLoaded<T>>, 'data' | 'refusal' | 'isGuess' | 'settled'>

/**
 * Returns what a page shows, for actions that depend on it. Waits until it has loaded, also after a change without a
 * reply; returns `undefined` on failure, after notifying the user.
 */
export async function whenLoaded<T>(page: Page, { data, refusal, isGuess, settled }: LoadedContent<T>) {
  const isKnown = (data.value !== undefined && !isGuess.value) || (await page.busy(settled))
  if (data.value === undefined) page.toast(refusal.value || '请稍候再试')
  else if (isKnown) return data.value
}

/**
 * Returns known content on the first call, without a request, and loads the record on every later one. After a change
 * without a reply, what the opener or the phone knows may be outdated, so the record is always loaded.
 */
export function startingWith<T>(known: T | undefined, read: () => Promise<T | undefined>) {
  let first = unansweredChanges.value ? undefined : known
  return async () => {
    const record = first ?? (await read())
    first = undefined
    return record
  }
}

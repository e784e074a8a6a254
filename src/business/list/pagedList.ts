import { shallowReactive } from 'vue'
import { onReconnect } from '@/host/network'
import { onOutdated, upToDate } from '@/kit/changes'
import { PAGE_SIZE } from '@/kit/config'
import { trackNewest } from '@/kit/once'
import type { Page } from '@/kit/page'
import type { Code } from '@/shared/codes'
import { whenMounted } from '../loaded'

export interface ListRow {
  id: Code
}

/** A page of a list as the server returns it. */
export interface AjaxResult<R> {
  list?: R[]
  total?: Code
  /** Another name of the total, in most `queryPage` operations. */
  totalResult?: Code
  totalPage?: Code
}
const totalOf = ({ total, totalResult }: AjaxResult<unknown>) => total ?? totalResult

/** Which rows to request. */
export interface Paging {
  page: number
  rows: number
}

/** The search, filter and kind of a list. */
export interface Terms {
  /** Values by the fields' `formCode`. */
  filter: Record<string, unknown>
  search: string
  /** The index of the list, if several share a window. */
  kind: number
}

/** Why a list starts again at its first page. */
export type Trigger = 'refresh' | 'search' | 'filter' | 'kind' | 'renew' | 'reset'

/** What each trigger clears. */
export type Drops = Record<Trigger, ('filter' | 'search')[]>

/** For lists in tables: search and filter apply together. */
export const TABLE_DROPS: Drops = {
  refresh: [],
  search: [],
  filter: [],
  kind: ['filter', 'search'],
  renew: ['filter', 'search'],
  reset: ['filter', 'search'],
}

/** For lists whose kinds show the same records in different ways. */
export const NO_DROPS: Drops = { ...TABLE_DROPS, kind: [], renew: [] }

/** For lists with their own panels: a search replaces the filter, and the reverse. */
export const PANEL_DROPS: Drops = { ...TABLE_DROPS, search: ['filter'], filter: ['search'] }

const NOTHING_ASKED = { filter: {}, search: '' }

/**
 * After a failure, scrolling does not retry for this long, in ms. Otherwise each swipe would send a hundred requests
 * while offline.
 */
const PAUSE = 3000

/** A loaded page. `accept` shows what belongs to its rows, such as their columns. Outdated replies never get there. */
type Fetched<R> = AjaxResult<R> & { accept?: () => void }

/**
 * Loads a page: `paging` belongs into the request as it is. Returns `undefined` on failure; the user has already been
 * notified.
 */
export type FetchPage<R> = (paging: Paging, terms: Terms) => Promise<Fetched<R> | undefined>

/** Loads pages of a `queryPage` operation. */
export const queryPage =
  <R extends ListRow>({ ajaxGet }: Pick<Page, 'ajaxGet'>, path: string, query: object): FetchPage<R> =>
  async (paging) => {
    const reply = await ajaxGet<AjaxResult<R>>(path, { ...query, ...paging })
    return reply && (reply.data ?? {})
  }

export interface ListOptions {
  drops?: Drops
  /** The number of rows to request at a time. */
  rows?: number
}

/**
 * A list that loads page by page, beginning as soon as its component is mounted. Ignores outdated replies, retries
 * failed pages (also when the network returns), and keeps the current rows in the meantime.
 */
export function pagedList<R extends ListRow>(
  fetchPage: FetchPage<R>,
  { drops = TABLE_DROPS, rows = PAGE_SIZE }: ListOptions = {},
) {
  const state = shallowReactive({
    rows: [] as R[],
    /** Unknown until the first page has arrived. */
    total: undefined as number | undefined,
    terms: { ...NOTHING_ASKED, kind: 0 } as Terms,
    /** The search and filter that the current rows match. Rows for new ones are shown from the top. */
    shownTerms: undefined as Terms | undefined,
    loading: false as false | 'first' | 'more',
    failed: false,
    /** The last page has been loaded. */
    isComplete: false,
    /** The rows belong to an older search or filter: the new rows are loading or have failed to load. */
    outdated: false,
  })
  const newest = trackNewest()
  /**
   * Records by id. A record that arrives twice, because others were added in the meantime, is shown once. Not every
   * server sends ids.
   */
  let known = new Map<unknown, R>()
  const show = () => {
    state.rows = [...known.values()]
  }
  let next = 1
  let last = 1
  /** The page size, known from the first page. */
  let size = 1
  /** The total in the last reply. */
  let counted = 0
  let failedAt = 0

  /** An unreadable reply counts as a failure. */
  const fetch = (page: number) => fetchPage({ page, rows }, state.terms).catch((error) => reportError(error))

  /**
   * Returns the last page's number according to a reply. Without a total, each page that contains rows may be followed
   * by another.
   */
  function lastAfter(page: number, result: AjaxResult<R>) {
    const { list = [], totalPage } = result
    const total = totalOf(result)
    if (totalPage !== undefined) return Number(totalPage)
    if (total !== undefined) return Math.ceil(Number(total) / size)
    return list.length ? page + 1 : 0
  }

  /** Loads pages one by one, since servers limit the page size. Returns `undefined` if any of them fails. */
  async function fetchPages(from: number, to: number, isNewest: () => boolean) {
    const first = await fetch(from)
    if (!first || !isNewest()) return
    if (from === 1) size = first.list?.length || 1
    const others = Math.min(to, lastAfter(from, first)) - from
    const results = [first, ...(await Promise.all(Array.from({ length: others }, (_, i) => fetch(from + 1 + i))))]
    return results.every((result) => result !== undefined) ? results : undefined
  }

  let latest: Promise<void> | undefined
  /** Loads several pages. Resolves with the newest rows, even if they are requested again in the meantime. */
  const load = (from: number, to: number, replaces: boolean) => (latest = request(from, to, replaces))

  /** Shows several pages in a single update. They replace all rows, or add to them. */
  async function request(from: number, to: number, replaces: boolean): Promise<void> {
    const isNewest = newest()
    state.loading = replaces ? 'first' : 'more'
    state.failed = false
    const results = await upToDate(() => fetchPages(from, to, isNewest), isNewest)
    if (!isNewest()) return latest
    const total = Number((results && totalOf(results[0])) ?? 0)
    const left = total && !replaces ? counted - total : 0
    if (results) counted = total
    if (left > 0) {
      // Rows have left the list on the server, so the following ones have moved up to earlier pages.
      next = Math.max(1, from - Math.ceil(left / size))
      return load(next, to, false)
    }
    state.loading = false
    state.failed = !results
    failedAt = results ? 0 : Date.now()
    if (!results) return
    const arrived = results.flatMap(({ list = [] }) => list)
    next = from + results.length
    last = lastAfter(next - 1, results.at(-1)!)
    state.isComplete = next > last
    if (!replaces && !arrived.length) return
    if (replaces) {
      known = new Map()
      state.outdated = false
      state.shownTerms = state.terms
      results[0].accept?.()
    }
    for (const row of arrived) known.set(row.id === undefined ? row : String(row.id), row)
    show()
    state.total = Math.max(total, known.size)
  }

  /** Reloads all visible pages and keeps the search, the filter and the scroll position. */
  const refresh = () => load(1, state.outdated ? 1 : Math.max(1, Math.ceil(known.size / size)), true)

  /** Loads the next page, or retries a failed one. Does nothing while a page is loading or after the last one. */
  async function more() {
    if (state.loading) return
    if (!state.outdated && next <= last) await load(next, next, !state.shownTerms)
    else if (state.outdated || state.failed) await refresh()
  }
  onReconnect(() => {
    if (state.failed) more()
  })
  onOutdated(() => {
    if (state.shownTerms || state.failed) refresh()
  })

  whenMounted(
    () => load(1, 1, true),
    () => !!latest,
  )

  return {
    state,
    more,
    refresh,
    /** Loads the next page of a list that has been scrolled near its end, but not again right after a failure. */
    nearEnd: async () => {
      if (Date.now() - failedAt > PAUSE) await more()
    },

    /**
     * Starts again at the first page with the given search, filter or kind; the trigger decides which of the others
     * remain.
     */
    ask(trigger: Trigger, given: Partial<Terms> = {}) {
      const dropped = Object.fromEntries(drops[trigger].map((term) => [term, NOTHING_ASKED[term]]))
      state.terms = { ...state.terms, ...dropped, ...given }
      state.outdated ||= trigger !== 'refresh'
      return load(1, 1, true)
    },

    /** Removes all rows, because the next ones come from another place. */
    clear() {
      known = new Map()
      show()
      state.total = undefined
    },

    /** Changes a row in place. */
    update(id: ListRow['id'], values: Partial<R>) {
      const row = known.get(String(id))
      if (!row) return
      known.set(String(id), { ...row, ...values })
      show()
    },

    /** Removes a row and returns whether it was there. */
    remove(id: ListRow['id']) {
      if (!known.delete(String(id))) return false
      show()
      state.total!--
      return true
    },
  }
}

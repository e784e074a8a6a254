import { shallowReactive } from 'vue'
import { PAGE_SIZE } from '@/script/config'
import { turns } from '@/script/once'
import { same } from '@/script/prefs'

export interface Row { id: string | number }

/** A page of a list as the server answers it. */
export interface AjaxResult<R> { list?: R[] | null; total: number; totalPage: number }

/** What a list asks for, whichever page. */
export interface Terms {
  /** Values by the fields' `formCode`. */
  filter: Record<string, unknown>
  search: string
  /** All records, one's own or those followed, for lists that offer the choice. */
  pageListType?: number
}

/** Why a list starts again at its first page. */
export type Trigger = 'refresh' | 'search' | 'filter' | 'kind' | 'renew'

/** What each trigger takes out of force. */
export type Drops = Record<Trigger, ('filter' | 'search')[]>

/** Lists in the business table: a search and a filter narrow each other down. */
export const TABLE_DROPS: Drops = {
  refresh: [],
  search: [],
  filter: [],
  kind: ['filter', 'search'],
  renew: ['filter', 'search'],
}

const NOTHING_ASKED = { filter: {}, search: '' }

const merged = <R extends Row>(rows: R[], more: R[]) =>
  [...new Map([...rows, ...more].map((row) => [String(row.id), row])).values()]

/**
 * The rows of a list, page after page. Only the newest question's answer counts, and a page that failed is asked for
 * again. `fetchPage` answers nothing when it failed; the rows shown then stay.
 */
export function pagedList<R extends Row>(
  fetchPage: (page: number, terms: Terms) => Promise<AjaxResult<R> | undefined>,
  { drops = TABLE_DROPS, pageListType }: { drops?: Drops; pageListType?: number } = {},
) {
  const state = shallowReactive({
    rows: [] as R[],
    /** Unknown until the first page has arrived. */
    total: undefined as number | undefined,
    terms: { ...NOTHING_ASKED, pageListType } as Terms,
    loading: false as false | 'first' | 'more',
    failed: false,
  })
  const turn = turns()
  let next = 1
  let last = 1

  async function load() {
    const page = next
    const isNewest = turn()
    state.loading = page === 1 ? 'first' : 'more'
    const result = await fetchPage(page, state.terms)
    if (!isNewest()) return
    state.loading = false
    state.failed = !result
    if (!result) return
    const arrived = result.list ?? []
    next = page + 1
    last = Number(result.totalPage) || 0
    if (page > 1 && !arrived.length) return
    state.rows = page === 1 ? arrived : merged(state.rows, arrived)
    state.total = Number(result.total) || 0
  }

  return {
    state,

    /** Starts again at the first page, with `given` in force and whatever the trigger leaves of the rest. */
    ask(trigger: Trigger, given: Partial<Terms> = {}) {
      const dropped = Object.fromEntries(drops[trigger].map((term) => [term, NOTHING_ASKED[term]]))
      state.terms = { ...state.terms, ...dropped, ...given }
      next = last = 1
      return load()
    },

    /** The next page, unless one is under way or the last is there. */
    async more() {
      if (!state.loading && next <= last) await load()
    },

    /** Changes a row in place. */
    update(id: unknown, values: Partial<R>) {
      if (!state.rows.some((row) => same(row.id, id))) return
      state.rows = state.rows.map((row) => (same(row.id, id) ? { ...row, ...values } : row))
    },

    /** Takes a row out and tells whether it was there. The server's later pages have moved up by one, so the page that now has a gap is asked for again. */
    remove(id: unknown) {
      const left = state.rows.filter((row) => !same(row.id, id))
      if (left.length === state.rows.length) return false
      state.rows = left
      state.total!--
      next = Math.min(next, Math.floor(left.length / PAGE_SIZE) + 1)
      return true
    },
  }
}

export type PagedList<R extends Row = Row> = ReturnType<typeof pagedList<R>>

import { shallowReactive } from 'vue'
import { PAGE_SIZE } from '@/kit/config'
import { turns } from '@/kit/once'
import type { Page } from '@/kit/page'
import type { Code } from '@/shared/codes'

export interface ListRow {
  id: Code
}

/** A page of a list as the server answers it. */
export interface AjaxResult<R> {
  list?: R[]
  total?: Code
  totalPage?: Code
}

/** What a list asks for, whichever page. */
export interface Terms {
  /** Values by the fields' `formCode`. */
  filter: Record<string, unknown>
  search: string
  /** Which of the lists that share a window, from 0. */
  kind: number
}

/** Why a list starts again at its first page. */
export type Trigger = 'refresh' | 'search' | 'filter' | 'kind' | 'renew' | 'reset'

/** What each trigger takes out of force. */
export type Drops = Record<Trigger, ('filter' | 'search')[]>

/** Lists in the business table: a search and a filter narrow each other down. */
export const TABLE_DROPS: Drops = {
  refresh: [],
  search: [],
  filter: [],
  kind: ['filter', 'search'],
  renew: ['filter', 'search'],
  reset: ['filter', 'search'],
}

/** Lists whose kinds show the same records from several sides. */
export const NO_DROPS: Drops = { ...TABLE_DROPS, kind: [], renew: [] }

/** Lists with panels of their own: a search and a filter take each other's place. */
export const PANEL_DROPS: Drops = { ...TABLE_DROPS, search: ['filter'], filter: ['search'] }

const NOTHING_ASKED = { filter: {}, search: '' }

/** So long a page that has failed is left alone by a list that is merely scrolled: without a line, each stroke would ask a hundred times. */
const PAUSE = 3000

/** Asks the server for a page. Returns `undefined` on failure; the user has already been notified. */
export type FetchPage<R> = (page: number, terms: Terms) => Promise<AjaxResult<R> | undefined>

/** The pages of a `queryPage` operation, which counts its records under a name of its own. */
export const queryPage =
  <R extends ListRow>({ ajaxGet }: Pick<Page, 'ajaxGet'>, path: string, query: object): FetchPage<R> =>
  async (page) => {
    const reply = await ajaxGet<{ list?: R[]; totalResult?: Code; totalPage?: Code }>(path, {
      rows: PAGE_SIZE,
      ...query,
      page,
    })
    return reply && { ...reply.data, total: reply.data?.totalResult }
  }

/**
 * The rows of a list, page after page. Only the newest question's answer counts, and a page that failed is asked for
 * again; the rows shown stay meanwhile.
 */
export function pagedList<R extends ListRow>(fetchPage: FetchPage<R>, drops = TABLE_DROPS) {
  const state = shallowReactive({
    rows: [] as R[],
    /** Unknown until the first page has arrived. */
    total: undefined as number | undefined,
    terms: { ...NOTHING_ASKED, kind: 0 } as Terms,
    /** The question that the rows answer. The answer to another one is shown from its top. */
    shownTerms: undefined as Terms | undefined,
    loading: false as false | 'first' | 'more',
    failed: false,
    /** The last page is there. */
    isComplete: false,
    /** The rows answer an older question: the newest one's answer is on its way, or has failed to come. */
    outdated: false,
  })
  const turn = turns()
  /** A record that comes twice, since others were added meanwhile, stands once. */
  let known = new Map<string, R>()
  const show = () => {
    state.rows = [...known.values()]
  }
  let next = 1
  let last = 1
  /** The rows of a full page, known from the first one. */
  let size = 1
  let failedAt = 0

  const countPages = () => {
    state.isComplete = next > last
  }

  /** An answer that the list cannot read is none. */
  const fetch = (page: number) => fetchPage(page, state.terms).catch((error) => reportError(error))

  /** The last page as an answer tells it. Without a count, each page that holds something may have another behind it. */
  function lastAfter(page: number, { list = [], total, totalPage }: AjaxResult<R>) {
    if (totalPage !== undefined) return Number(totalPage)
    if (total !== undefined) return Math.ceil(Number(total) / size)
    return list.length ? page + 1 : 0
  }

  /** Reads pages one by one, since servers limit their size. Returns `undefined` if any of them fails. */
  async function fetchPages(from: number, to: number, isNewest: () => boolean) {
    const first = await fetch(from)
    if (!first || !isNewest()) return
    if (from === 1) size = first.list?.length || 1
    const others = Math.min(to, lastAfter(from, first)) - from
    const results = [first, ...(await Promise.all(Array.from({ length: others }, (_, i) => fetch(from + 1 + i))))]
    return results.every((result) => result !== undefined) ? results : undefined
  }

  /** Shows pages in a single update. Those from the first page on replace all others. */
  async function load(from: number, to = from) {
    const isNewest = turn()
    state.loading = from === 1 ? 'first' : 'more'
    const results = await fetchPages(from, to, isNewest)
    if (!isNewest()) return
    state.loading = false
    state.failed = !results
    failedAt = results ? 0 : Date.now()
    if (!results) return
    const arrived = results.flatMap(({ list = [] }) => list)
    next = from + results.length
    last = lastAfter(next - 1, results.at(-1)!)
    countPages()
    if (from > 1 && !arrived.length) return
    if (from === 1) {
      known = new Map()
      state.outdated = false
      state.shownTerms = state.terms
    }
    for (const row of arrived) known.set(String(row.id), row)
    show()
    state.total = Number(results[0].total ?? known.size)
  }

  /** Reads all pages that are shown again: search, filter and scroll position stay. */
  const refresh = () => load(1, state.outdated ? 1 : Math.max(1, Math.ceil(known.size / size)))

  /** The next page, unless one is under way or the last is there. What has failed is asked for again. */
  async function more() {
    if (state.loading) return
    if (!state.outdated && next <= last) await load(next)
    else if (state.outdated || state.failed) await refresh()
  }

  return {
    state,
    more,
    refresh,
    /** The same for a list that has been scrolled towards its end. */
    nearEnd: async () => {
      if (Date.now() - failedAt > PAUSE) await more()
    },

    /** Starts again at the first page, with `given` in force and whatever the trigger leaves of the rest. */
    ask(trigger: Trigger, given: Partial<Terms> = {}) {
      const dropped = Object.fromEntries(drops[trigger].map((term) => [term, NOTHING_ASKED[term]]))
      state.terms = { ...state.terms, ...dropped, ...given }
      state.outdated ||= trigger !== 'refresh'
      return load(1)
    },

    /** Takes all rows away: what is asked for next lies somewhere else. */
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

    /**
     * Takes a row out and tells whether it was there. The server's later pages have moved up by one, so the page that
     * now has a gap is asked for again.
     */
    remove(id: ListRow['id']) {
      if (!known.delete(String(id))) return false
      show()
      state.total!--
      next = Math.min(next, Math.floor(known.size / size) + 1)
      countPages()
      return true
    },
  }
}

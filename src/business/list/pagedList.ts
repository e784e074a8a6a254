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

/** Asks the server for a page of so many rows, or of as many as usual; answers nothing when that failed. */
export type FetchPage<R> = (page: number, terms: Terms, rows?: number) => Promise<AjaxResult<R> | undefined>

/** The pages of a `queryPage` operation, which counts its records under a name of its own. */
export const queryPage =
  <R extends ListRow>({ ajaxGet }: Pick<Page, 'ajaxGet'>, path: string, query: object): FetchPage<R> =>
  async (page, _terms, rows) => {
    const reply = await ajaxGet<{ list?: R[]; totalResult?: Code; totalPage?: Code }>(path, {
      rows: PAGE_SIZE,
      ...query,
      ...(rows && { rows }),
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
    answered: undefined as Terms | undefined,
    loading: false as false | 'first' | 'more',
    failed: false,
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

  /** Several pages at once come as a large one. */
  async function load(page: number, pages = 1) {
    const isNewest = turn()
    state.loading = page === 1 ? 'first' : 'more'
    // An answer that the list cannot read is none.
    const result = await fetchPage(page, state.terms, pages > 1 ? pages * size : undefined).catch((error) =>
      reportError(error),
    )
    if (!isNewest()) return
    state.loading = false
    state.failed = !result
    failedAt = result ? 0 : Date.now()
    if (!result) return
    const arrived = result.list ?? []
    const { total, totalPage } = result
    next = page + pages
    if (page === 1 && pages === 1) size = arrived.length || 1
    if (totalPage !== undefined && pages === 1) last = Number(totalPage)
    else if (total !== undefined) last = Math.ceil(Number(total) / size)
    // Without a count, each page that holds something may have another behind it.
    else last = arrived.length ? next : 0
    if (page > 1 && !arrived.length) return
    if (page === 1) {
      known = new Map()
      state.outdated = false
      state.answered = state.terms
    }
    for (const row of arrived) known.set(String(row.id), row)
    show()
    state.total = Number(total ?? known.size)
  }

  /** Asks anew for all that is shown: search, filter and place stay. */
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
      return true
    },
  }
}

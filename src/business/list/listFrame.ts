import type { Page } from '@/kit/page'
import { same, type Code } from '@/shared/codes'
import {
  pagedList,
  TABLE_DROPS,
  type FetchPage,
  type ListOptions,
  type ListRow,
  type Terms,
  type Trigger,
} from './pagedList'

/**
 * The list of a frame, controlled by the surrounding window, its panels and the forms that add records. `code` returns
 * the module of the current list kind. A new record of that module reloads the list from the top; other changes keep the
 * scroll position.
 */
export function useList<R extends ListRow>(
  page: Pick<Page, 'answers' | 'listen' | 'sendToWindow'>,
  code: (kind: number) => Code,
  fetchPage: FetchPage<R>,
  { drops = TABLE_DROPS, rows }: ListOptions = {},
) {
  const list = pagedList(fetchPage, { drops, rows })

  /**
   * Clears search boxes and filter panels whose values no longer apply, and tells the window the current filter.
   * `queryNames` are the names of the filter's values, as the window shows them.
   */
  function ask(trigger: Trigger, given?: Partial<Terms>, queryNames: Terms['filter'] = {}) {
    const dropped = drops[trigger]
    if (dropped.length)
      page.sendToWindow('restListFilterEvent', {
        resetFilter: dropped.includes('filter'),
        resetSearch: dropped.includes('search'),
      })
    const asked = list.ask(trigger, given)
    if (trigger === 'filter' || dropped.includes('filter'))
      page.sendToWindow('setFilterOptionEventToWin', { queryKeys: list.state.terms.filter, queryNames })
    return asked
  }
  const renew = () => ask('renew')

  page.answers({
    searchFn: (search) => ask('search', { search }),
    changeType: (kind) => ask('kind', { kind: Number(kind) }),
    refreshPage: renew,
    refreshPage2: list.refresh,
  })
  page.listen('setFilterOptionEvent', ({ formData, tableData }) => ask('filter', { filter: formData }, tableData))
  page.listen('commonAddSuccessEvent', (added) =>
    !added || same(added.businessCode, code(list.state.terms.kind)) ? renew() : list.refresh(),
  )
  page.listen('refreshPage2', list.refresh)

  return { ...list, ask }
}

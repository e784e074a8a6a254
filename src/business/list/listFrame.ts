import type { Page } from '@/kit/page'
import { same, type Code } from '@/shared/codes'
import { pagedList, TABLE_DROPS, type Drops, type FetchPage, type ListRow, type Terms, type Trigger } from './pagedList'

type Place = Pick<Page, 'answers' | 'listen' | 'tellWindow'>

/**
 * The list of a frame, driven by the window around it, the panels over it and the forms that add to it. It starts with
 * `ask('refresh')`. `code` tells the module of a kind of list: a new record of that module is to be seen, so the
 * list starts over. All else that changes elsewhere leaves the person where they are.
 */
export function useList<R extends ListRow>(
  page: Place,
  code: (kind: number) => Code,
  fetchPage: FetchPage<R>,
  drops: Drops = TABLE_DROPS,
) {
  const list = pagedList(fetchPage, drops)

  /** Search boxes and filter panels let go of what the list has dropped. */
  function ask(trigger: Trigger, given?: Partial<Terms>) {
    const dropped = drops[trigger]
    if (dropped.length)
      page.tellWindow('restListFilterEvent', {
        resetFilter: dropped.includes('filter'),
        resetSearch: dropped.includes('search'),
      })
    return list.ask(trigger, given)
  }
  const renew = () => ask('renew')

  page.answers({
    searchFn: (search) => ask('search', { search }),
    changeType: (kind) => ask('kind', { kind: Number(kind) }),
    refreshPage: renew,
    refreshPage2: list.refresh,
  })
  page.listen('setFilterOptionEvent', ({ formData }) => ask('filter', { filter: formData }))
  page.listen('commonAddSuccessEvent', (added) =>
    !added || same(added.businessCode, code(list.state.terms.kind)) ? renew() : list.refresh(),
  )
  page.listen('refreshPage2', list.refresh)

  return { ...list, ask }
}

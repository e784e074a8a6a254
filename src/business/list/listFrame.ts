import type { Page } from '@/kit/page'
import { pagedList, TABLE_DROPS, type Drops, type FetchPage, type Row, type Terms, type Trigger } from './pagedList'

type Place = Pick<Page, 'answers' | 'listen' | 'tellWindow'>

/**
 * The list of a frame, driven by the window around it, the panels over it and the forms that add to it. It starts with
 * `ask('refresh')`.
 */
export function useList<R extends Row>(page: Place, fetchPage: FetchPage<R>, drops: Drops = TABLE_DROPS) {
  const list = pagedList(fetchPage, drops)

  /** Search boxes and filter panels let go of what the list has dropped. */
  function ask(trigger: Trigger, given?: Partial<Terms>) {
    const dropped = drops[trigger]
    if (dropped.length) page.tellWindow('restListFilterEvent', { resetFilter: dropped.includes('filter'), resetSearch: dropped.includes('search') })
    return list.ask(trigger, given)
  }
  const renew = () => ask('renew')
  const refresh = () => ask('refresh')

  page.answers({
    searchFn: (search) => ask('search', { search }),
    changeType: (kind) => ask('kind', { kind: Number(kind) }),
    refreshPage: renew,
    refreshPage2: refresh,
  })
  page.listen('setFilterOptionEvent', ({ formData }) => ask('filter', { filter: formData }))
  page.listen('commonAddSuccessEvent', renew)
  page.listen('refreshPage2', refresh)

  return { ...list, ask }
}

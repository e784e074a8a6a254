import { shallowRef } from 'vue'
import { fieldConfs } from '@/kit/fieldConfs'
import { filterFieldsForJur } from '@/kit/fieldRights'
import { type FieldConf } from '@/shared/fieldConf'
import { trackNewest } from '@/kit/once'
import type { Page } from '@/kit/page'

/** Loads the columns of a list, and reloads them only if another list is shown or the user has rearranged them. */
export function useColumns(
  page: Pick<Page, 'ajaxGet' | 'listen' | 'sendToWindow'>,
  shape = (fields: FieldConf[]) => fields,
) {
  const fields = shallowRef<FieldConf[]>([])
  const newest = trackNewest()
  let shown = ''
  let last: [path: string, terms?: object] | undefined

  /** Returns whether the columns have loaded: rows cannot be shown without them. */
  async function load(path: string, terms?: object) {
    last = [path, terms]
    const isNewest = newest()
    const key = JSON.stringify(last)
    if (key === shown) return true
    const found = await fieldConfs(page.ajaxGet(path, { ...terms }))
    if (!found) return false
    if (!isNewest()) return true
    shown = key
    fields.value = shape(filterFieldsForJur(found))
    page.sendToWindow('getFields', fields.value)
    return true
  }

  page.listen('refreshFields', () => {
    shown = ''
    if (last) load(...last)
  })

  return { fields, load }
}

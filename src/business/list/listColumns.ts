import { shallowRef } from 'vue'
import { fieldConfs } from '@/kit/fieldConfs'
import { filterFieldsForJur } from '@/kit/fieldRights'
import { type FieldConf } from '@/shared/fieldConf'
import { turns } from '@/kit/once'
import type { Page } from '@/kit/page'

/** The columns of a list. They stay as long as the same ones would be asked for, unless people arrange them anew. */
export function useColumns(
  page: Pick<Page, 'ajaxGet' | 'listen' | 'tellWindow'>,
  shape = (fields: FieldConf[]) => fields,
) {
  const fields = shallowRef<FieldConf[]>([])
  const newest = turns()
  let shown = ''
  let question: [path: string, terms?: object] | undefined

  /** Answers whether the columns are there: rows without them say nothing. */
  async function load(path: string, terms?: object) {
    question = [path, terms]
    const isNewest = newest()
    const asked = JSON.stringify(question)
    if (asked === shown) return true
    const found = await fieldConfs(page.ajaxGet(path, { ...terms }))
    if (!found) return false
    if (!isNewest()) return true
    shown = asked
    fields.value = shape(filterFieldsForJur(found))
    page.tellWindow('getFields', fields.value)
    return true
  }

  page.listen('refreshFields', () => {
    shown = ''
    if (question) load(...question)
  })

  return { fields, load }
}

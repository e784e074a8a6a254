import { shallowRef } from 'vue'
import { fieldConfs } from '@/kit/fieldConfs'
import { filterFieldsForJur } from '@/kit/fieldRights'
import type { FieldConf } from '@/shared/fieldConf'
import type { BusinessCode } from '@/shared/modules'
import type { Page } from '@/kit/page'
import { inOwnOrder, withWidth } from '../table/columns'

interface ColumnSettings {
  userFiledList: FieldConf[]
  businessCode: BusinessCode
}
let saved = Promise.resolve<unknown>(undefined)
/** Stores the order and the widths of columns for the user. Requests must not overtake each other. */
export function saveColumns(page: Pick<Page, 'ajaxPostJson'>, settings: ColumnSettings) {
  const saving = saved.then(() => page.ajaxPostJson('Api/userConf/updateShowField', settings))
  saved = saving
  return saving
}

/** The columns of a list. They change together with its rows, and are loaded only if another list is asked for. */
export function useColumns(
  page: Pick<Page, 'ajaxGet' | 'ajaxPostJson' | 'listen' | 'sendToWindow'>,
  shape = (fields: FieldConf[]) => fields,
) {
  const fields = shallowRef<FieldConf[]>([])
  /** The request for the shown columns. */
  let shown = ''

  /** The window arranges the columns and filters by them. */
  function show(columns: FieldConf[]) {
    fields.value = inOwnOrder(columns)
    page.sendToWindow('getFields', fields.value)
  }
  page.listen('refreshFields', show)

  return {
    fields,

    /** Loads columns. Returns a function that shows them, or `undefined` on failure. */
    async find(path: string, terms?: object) {
      const request = JSON.stringify([path, terms])
      // The user may arrange the shown columns until the rows have arrived.
      if (request === shown) return () => show(fields.value)
      const found = await fieldConfs(page, path, { ...terms })
      return (
        found &&
        (() => {
          shown = request
          show(shape(filterFieldsForJur(found)))
        })
      )
    },

    /** Changes the width of a field's column. */
    resize(field: FieldConf, width: number, businessCode: BusinessCode) {
      show(withWidth(fields.value, field, width))
      saveColumns(page, { userFiledList: fields.value, businessCode })
    },
  }
}

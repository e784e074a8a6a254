import { commonBusinessData } from '@/shared/modules'
import type { Code } from '@/shared/codes'
import type { ModuleRecord } from '../record'

/** What the detail window and its tabs are opened with. */
export interface DetailParam {
  /** The record as the opener shows it, with the module's title field or a `name`. */
  row_from_list: ModuleRecord
  pageBusinessCode: string
}

/** Where one record of a module is read. */
export const findPath = (businessCode: string, id: Code) =>
  commonBusinessData[businessCode]!.find.replace('{id}', encodeURIComponent(id))

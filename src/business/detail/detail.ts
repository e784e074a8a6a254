import type { ModuleRecord } from '../record'

/** What the detail window and its tabs are opened with. */
export interface DetailParam {
  /** The record as the opener shows it, with the module's title field or a `name`. */
  row_from_list: ModuleRecord
  pageBusinessCode: string
}

export { findPath } from '@/shared/modules'

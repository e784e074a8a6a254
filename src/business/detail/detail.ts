import type { GroupFrame } from '@/host'
import type { ModuleRecord } from '../record'

/** A tab of a record's window. Its page is opened with what the window was opened with, unless it says otherwise. */
export interface DetailTab<R = unknown> extends Omit<GroupFrame, 'waits'> {
  label: string
  /** The module whose menu right it takes. */
  module?: string
  /** What the page needs of the record: the tab waits for it. */
  ofRecord?: (record: R) => unknown
  /** Runs whenever the person turns to the tab, also when it is there already. */
  chosen?: () => void
}

/** Where the pages of the tabs begin in their window. */
export const BELOW_TABS = 'calc(var(--header) + 44px)'

/** What the common detail window and its tabs are opened with. */
export interface DetailParam {
  /** The record as the opener shows it, with the module's title field or a `name`. */
  row_from_list: ModuleRecord
  pageBusinessCode: string
}

export { findPath } from '@/shared/modules'

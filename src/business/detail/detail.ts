import type { PageName, ParamsOf } from '@/kit/pages'
import type { ModuleRecord } from '../record'

/** A tab of a record's window. Its page is opened with what the window was opened with, unless it says otherwise. */
export type DetailTab<R = unknown> = { [P in PageName]: TabOf<R, P, ParamsOf<P>> }[PageName]

/** The same for any page. */
export interface TabOf<R, P = string, Params = unknown> {
  label: string
  page: P
  /** The name of the frame, when it is not called like its page. */
  name?: string
  pageParam?: Params
  /** Parameters that come from the record: the tab waits until it is loaded. */
  ofRecord?: (record: R) => Params
  /** The module whose menu right it takes. */
  module?: string
  /** Runs whenever the user turns to the tab, also when it is shown already. */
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

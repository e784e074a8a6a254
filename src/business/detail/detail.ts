import type { PageName, ParamsOf } from '@/kit/pages'
import type { ModuleRecord } from '../record'

/** A tab of a record's window. By default its page gets the window's parameters. */
export type DetailTab<R = unknown> = { [P in PageName]: TabOf<R, P, ParamsOf<P>> }[PageName]

/** A tab that shows any page, with the type of its parameters. */
export interface TabOf<R, P = string, Params = unknown> {
  label: string
  page: P
  /** The frame's name, if it differs from the page's. */
  name?: string
  pageParam?: Params
  /** Parameters taken from the record; the tab waits until it has loaded. */
  ofRecord?: (record: R) => Params
  /** The tab is shown only if this module is switched on and the user has rights in it. */
  module?: string
  /** Runs whenever the user selects the tab, even if it is selected already. */
  chosen?: () => void
}

/** The top edge of the tabs' pages within the window. */
export const BELOW_TABS = 'calc(var(--header) + 44px)'

/** The parameters of the common detail window and its tabs. */
export interface DetailParam {
  /** The record as the opener shows it: its id and its title field or a `name`. */
  row_from_list: ModuleRecord
  pageBusinessCode: string
}

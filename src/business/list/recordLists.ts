import type { FieldConf } from '@/shared/fieldConf'
import { openRecord } from '@/kit/openRecord'
import type { Page } from '@/kit/page'
import type { PageName } from '@/kit/pages'
import { CUSTOMERS, DEMANDS, moduleOf, TASKS } from '@/shared/modules'
import { PAGE_LIST_TYPE } from '@/shared/recordTypes'
import type { Drops, ListRow, Terms } from './pagedList'

/** The operations behind a list. */
export interface ListSource {
  /** The module's code. The user's column settings are stored under it. */
  code: string
  /** The module's name in operation paths. */
  apiName: string
  /** The paths for columns and rows, if they are not the module's `queryFieldConf` and `queryList`. */
  columns?: string
  rows?: string
  /** The parameters for loading the columns. */
  columnTerms?: object
  /** The parameters for loading the rows, besides search and filter. */
  terms?: object
  /** Converts values that need more than formatting. */
  show?: (row: ListRow) => ListRow
}

/** One of several lists in a window. Missing settings are taken from the window's list. */
export interface ListKind extends Partial<ListSource> {
  name: string
  /** Shows only followed records. */
  followed?: boolean
}

/** The configuration of a list and its window. */
export interface RecordList extends ListSource {
  /** The window's title, unless the selected kind has one. */
  title?: string
  kinds: ListKind[]
  /** The rows stand in columns, which the user can arrange. */
  hasColumns?: boolean
  /** The column with the record's name. */
  titleCode?: string
  /** What each trigger clears, if it differs from the default. */
  drops?: Drops
  /** Converts the configured fields to columns. */
  shape?: (fields: FieldConf[]) => FieldConf[]
  /** For lists that always apply a filter: loads its values before the first request. */
  findTerms?: (page: Page) => FindTerms
  /** A filter panel that the window shows and hides, instead of the filter sheet. */
  filterPanel?: PageName
  /** The list has no search. */
  onlyFilters?: boolean
  add?: (page: Page) => void
  /** Whether the user may add records, if this depends on more than the module's right; `undefined` on failure. */
  mayAdd?: (page: Page) => Promise<boolean | undefined>
  open?: (page: Page, row: ListRow) => void
}

/** Returns the parameters for loading a list kind with a filter, or `undefined` on failure. */
export type FindTerms = (
  kind: number,
  filter: Terms['filter'],
) => Promise<Pick<ListSource, 'columnTerms' | 'terms'> | undefined>

/** What tells whether and how the user adds a record to a list. */
export type Addable = Pick<RecordList, 'code' | 'add' | 'mayAdd'>

/** Returns the configuration of a list for the parameters of its window. */
export type ListOf<P = object> = (param: P) => RecordList

/** All records of a module, the user's own, and the followed ones. */
const kinds = (records: string): ListKind[] =>
  Object.entries({ 全部: PAGE_LIST_TYPE.all, 我负责的: PAGE_LIST_TYPE.mine, 我关注的: PAGE_LIST_TYPE.followed }).map(
    ([name, whose]) => ({
      name: name + records,
      terms: { pageListType: whose },
      followed: whose === PAGE_LIST_TYPE.followed,
    }),
  )

interface Participants {
  participatorList?: { participatorName?: string }[] | string
}
const joinParticipants = (row: ListRow & Participants) => {
  const { participatorList: people } = row
  return Array.isArray(people) && people.length
    ? { ...row, participatorList: people.map((member) => member.participatorName).join(';') }
    : row
}

/** What differs from the module table's settings for some lists. */
const OWN: Record<string, Partial<RecordList> | undefined> = {
  [DEMANDS]: { kinds: kinds('需求') },
  [CUSTOMERS]: { kinds: kinds('客户'), open: (page, { id }) => openRecord(page, CUSTOMERS, id) },
  [TASKS]: {
    rows: 'Api/workflow/link/node/',
    show: joinParticipants,
    add: undefined,
    open: (page, { id }) => openRecord(page, TASKS, id, { pageParam: { fromWin: 'task_list' } }),
  },
}

/** Returns the configuration of a module's list. */
export function recordList(code: string): RecordList {
  const { name, apiName = '', title: titleCode, add } = moduleOf(code)!
  return {
    code,
    apiName,
    titleCode,
    hasColumns: true,
    kinds: [{ name }],
    add: add ? (page) => page.openAdd(code) : undefined,
    open: (page, row) => openRecord(page, code, row, { inTabs: true }),
    ...OWN[code],
  }
}

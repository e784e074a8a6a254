import type { FieldConf } from '@/shared/fieldConf'
import { openRecord } from '@/kit/openRecord'
import type { Page } from '@/kit/page'
import type { PageName } from '@/kit/pages'
import type { Code } from '@/shared/codes'
import { CUSTOMERS, DEMANDS, moduleOf, TASKS } from '@/shared/modules'
import { WHOSE } from '@/shared/recordTypes'
import type { Choices, FilterField } from '../filter/filterSheet'
import type { Drops, ListRow, Terms } from './pagedList'

/** Where a list comes from. */
export interface ListSource {
  /** The module's code: people's own columns are kept under it. */
  code: string
  /** The module's word in the server's paths. */
  word: string
  /** Where the columns and the rows are, when that is not the module's own `queryFieldConf` and `queryList`. */
  columns?: string
  rows?: string
  /** What is said when asking for the columns. */
  columnTerms?: object
  /** What is said when asking for the rows, besides the search and the filter. */
  terms?: object
  /** The text to show for values that are more than a text. */
  show?: (row: ListRow) => ListRow
}

/** One of the lists that share a window. What it does not say itself is as in the others. */
export interface ListKind extends Partial<ListSource> {
  name: string
  /** Only what the person follows stands in it. */
  followed?: boolean
}

/** What sets the lists of one window apart from those of others. */
export interface RecordList extends ListSource {
  /** The window's title, unless the chosen kind gives it. */
  title?: string
  kinds: ListKind[]
  /** The column that names a record. */
  titleCode?: string
  /** What each question takes out of force, where that is not as usual. */
  drops?: Drops
  /** Makes columns of what the server configures. */
  shape?: (fields: FieldConf[]) => FieldConf[]
  /** For lists that always ask for something chosen: finds out what, before anything is asked. */
  findTerms?: (page: Page) => FindTerms
  /** A filter that lies over the rows and is shown and hidden, in place of the sheet that opens anew. */
  filterPanel?: PageName
  /** There is nothing to search by. */
  onlyFilters?: boolean
  add?: (page: Page) => void
  /** Whether this person may add, where that is no matter of the module's right alone. */
  mayAdd?: (page: Page) => Promise<boolean>
  open?: (page: Page, row: ListRow) => void
}

/** What is said when asking for a kind of list with a filter in force; nothing when it could not be found out. */
export type FindTerms = (
  kind: number,
  filter: Terms['filter'],
) => Promise<Pick<ListSource, 'columnTerms' | 'terms'> | undefined>

/** Filter fields that are always answered, with their answers and those that a reset goes back to. */
export interface FixedFilter extends Choices {
  fields: FilterField[]
  resetQueryKeys: Choices['queryKeys']
  resetQueryNames: Choices['queryNames']
  /** The project template whose projects are listed. */
  templateId?: Code
}

/** Describes a list by the parameters that its window was opened with. */
export type ListOf<P = object> = (param: P) => RecordList

/** All records of a module, one's own, and those followed. */
const kinds = (records: string): ListKind[] =>
  Object.entries({ 全部: WHOSE.all, 我负责的: WHOSE.mine, 我关注的: WHOSE.followed }).map(([name, whose]) => ({
    name: name + records,
    terms: { pageListType: whose },
    followed: whose === WHOSE.followed,
  }))

interface Participants {
  participatorList?: { participatorName?: string }[] | string
}
const joinParticipants = (row: ListRow & Participants) => {
  const { participatorList: people } = row
  return Array.isArray(people) && people.length
    ? { ...row, participatorList: people.map((person) => person.participatorName).join(';') }
    : row
}

/** What the lists of some modules have besides, or otherwise than the modules' rows tell. */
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

/** The list of a module's records. */
export function recordList(code: string): RecordList {
  const { name, word = '', title: titleCode, add } = moduleOf(code)!
  return {
    code,
    word,
    titleCode,
    kinds: [{ name }],
    add: add ? (page) => page.openAdd(code) : undefined,
    open: (page, row) => openRecord(page, code, row, { inTabs: true }),
    ...OWN[code],
  }
}

import type { FieldConf } from '@/shared/fieldConf'
import { openRecord } from '@/kit/openRecord'
import type { Page } from '@/kit/page'
import { CONTACTS, CUSTOMERS, TASKS } from '@/shared/modules'
import type { Choices, FilterField } from '../filter/filterSheet'
import type { Drops, Row, Terms } from './pagedList'

/** Where a list comes from. */
export interface Source {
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
  show?: (row: Row) => Row
}

/** One of the lists that share a window. What it does not say itself is as in the others. */
export interface ListKind extends Partial<Source> { name: string }

/** What sets the lists of one window apart from those of others. */
export interface RecordList extends Source {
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
  filterPanel?: string
  add?: (page: Page) => void
  open?: (page: Page, row: Row) => void
}

/** What is said when asking for a kind of list with a filter in force; nothing when it could not be found out. */
export type FindTerms = (kind: number, filter: Terms['filter']) => Promise<Pick<Source, 'columnTerms' | 'terms'> | undefined>

/** Filter fields that are always answered, with their answers and those that a reset goes back to. */
export interface Standing extends Choices {
  fields: FilterField[]
  resetQueryKeys: Choices['queryKeys']
  resetQueryNames: Choices['queryNames']
}

/** Describes a list by the parameters that its window was opened with. */
export type ListOf<P = object> = (param: P) => RecordList

/** All records of a module, one's own, and those followed. */
const kinds = (records: string): ListKind[] =>
  ['全部', '我负责的', '我关注的'].map((whose, i) => ({ name: whose + records, terms: { pageListType: i + 1 } }))

/** Modules that share one add form and one detail window. */
const common = (code: string, word: string): Pick<RecordList, 'code' | 'word' | 'add' | 'open'> => ({
  code,
  word,
  add: (page) => page.openCommonAddNew(word, code),
  open: (page, row) => openRecord(page, code, row, { inTabs: true }),
})

interface Participants { participatorList?: { participatorName: string }[] | string | null }
const joinParticipants = (row: Row & Participants) => {
  const { participatorList: people } = row
  return Array.isArray(people) && people.length ? { ...row, participatorList: people.map((person) => person.participatorName).join(';') } : row
}

const lists: RecordList[] = [
  { ...common('1002', 'demand'), kinds: kinds('需求'), titleCode: 'demandTitle' },
  {
    code: '1003', word: 'customer', kinds: kinds('客户'), titleCode: 'customerName',
    add: (page) => page.openCommonAdd('customer'),
    open: (page, { id }) => openRecord(page, CUSTOMERS, id),
  },
  { ...common('1005', 'bugList'), kinds: [{ name: 'Buglist' }], titleCode: 'bugTitle' },
  { ...common('1006', 'wiki'), kinds: [{ name: 'Wiki' }], titleCode: 'wikiTitle' },
  { ...common('1007', 'product'), kinds: [{ name: '产品' }], titleCode: 'productModel' },
  {
    code: '1011', word: 'projectTask', rows: 'Api/workflow/link/node/', kinds: [{ name: '任务' }], titleCode: 'taskContent',
    show: joinParticipants,
    open: (page, { id }) => openRecord(page, TASKS, id, { pageParam: { fromWin: 'task_list' } }),
  },
  {
    code: '1013', word: 'linkman', kinds: [{ name: '联系人' }], titleCode: 'linkmanName',
    open: (page, row) => openRecord(page, CONTACTS, row),
  },
]

/** The lists of records, by module code. */
export const recordLists = Object.fromEntries(lists.map((list) => [list.code, list]))

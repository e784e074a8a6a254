import { openTask } from '@/script/openTask'
import type { Page } from '@/script/page'
import type { Row } from './pagedList'

/** A choice between all records of a module, one's own and those followed. */
export interface ListKind { name: string; pageListType: number }

/** What sets the list of one module apart from the others. */
export interface RecordList {
  /** The content frame of the list's window. */
  frame: string
  /** The window's title, unless the list comes in kinds, which give theirs. */
  title?: string
  kinds?: ListKind[]
  /** The module's word in the server's paths. */
  word: string
  /** Where the rows are, when they are not the module's own `queryList`. */
  rows?: string
  /** The column that names a record. */
  titleCode: string
  /** The text to show for values that are more than a text. */
  show?: (row: Row) => Row
  add?: (page: Page) => void
  open: (page: Page, row: Row) => void
}

const kinds = (records: string): ListKind[] =>
  ['全部', '我负责的', '我关注的'].map((whose, i) => ({ name: whose + records, pageListType: i + 1 }))

/** Modules that share one add form and one detail window. */
const common = (code: string, word: string): Pick<RecordList, 'word' | 'add' | 'open'> => ({
  word,
  add: (page) => page.openCommonAddNew(word, code),
  open: (page, row) => page.openWin('common_detail_win', { pageParam: { row_from_list: row, pageBusinessCode: code } }),
})

interface Participants { participatorList?: { participatorName: string }[] | string | null }
const joinParticipants = (row: Row & Participants) => {
  const { participatorList: people } = row
  return Array.isArray(people) && people.length ? { ...row, participatorList: people.map((person) => person.participatorName).join(';') } : row
}

/** The lists in the business table, by module code. */
export const recordLists: Record<string, RecordList> = {
  1002: { frame: 'need_list_frm', kinds: kinds('需求'), titleCode: 'demandTitle', ...common('1002', 'demand') },
  1003: {
    frame: 'customer_list_frm', kinds: kinds('客户'), titleCode: 'customerName', word: 'customer',
    add: (page) => page.openCommonAdd('customer'),
    open: (page, { id }) => page.openWin('customer_detail_win', { pageParam: { id } }),
  },
  1005: { frame: 'bug_list_frm', title: 'Buglist', titleCode: 'bugTitle', ...common('1005', 'bugList') },
  1006: { frame: 'wiki_list_frm', title: 'Wiki', titleCode: 'wikiTitle', ...common('1006', 'wiki') },
  1007: { frame: 'product_list_frm', title: '产品', titleCode: 'productModel', ...common('1007', 'product') },
  1011: {
    frame: 'task_list_frm', title: '任务', titleCode: 'taskContent', word: 'projectTask', rows: 'Api/workflow/link/node/',
    show: joinParticipants,
    open: (page, { id }) => openTask(page, id),
  },
  1013: {
    frame: 'linkman_list_frm', title: '联系人', titleCode: 'linkmanName', word: 'linkman',
    open: (page, row) => page.openWin('linkman_detail_win', { pageParam: row }),
  },
}

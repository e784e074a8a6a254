import { same } from '@/shared/codes'
import { FILE_AREA, FILE_TYPE } from '@/shared/resources'
import { RIGHT } from '@/shared/rights'
import { isFound } from '@/shared/text'
import { area, type Ask, type Input } from '../store/area'
import { entryOf, listIn, textIn } from '../store/input'
import { refuse } from '../store/outcome'
import { paged } from '../store/paging'
import { need } from '../store/rights'
import { filesOfFolder, filesOfProject, projectFileAsTold, projectFiles } from './projectFiles'
import { publicFiles, TOP } from './publicFiles'

const FILES = '1018'

/** What lists look at, wherever a file lies. */
interface Entry { id: number; showName: string; fileType: number; fileSize: number; createUser: number; createTime: string; updateTime: string }

type Order = (a: Entry, b: Entry) => number
const byTime = (key: 'createTime' | 'updateTime'): Order => (a, b) => (a[key] < b[key] ? -1 : Number(a[key] > b[key]))
const ORDERS: Record<string, Order> = { createTime: byTime('createTime'), updateTime: byTime('updateTime'), fileSize: (a, b) => a.fileSize - b.fileSize }

/** Folders first, then as asked for; otherwise what is new. */
function inOrder({ sortKey, order }: Input): Order {
  const asked = entryOf(ORDERS, sortKey)
  const way = same(order, 'desc') ? -1 : 1
  const isFolder = ({ fileType }: Entry) => Number(fileType === FILE_TYPE.folder)
  return (a, b) => isFolder(b) - isFolder(a) || (asked ? way * asked(a, b) : 0) || ORDERS.createTime(b, a) || b.id - a.id
}

function listed<E extends Entry>({ input }: Ask, entries: E[], time: 'createTime' | 'updateTime', told: (entry: E) => object) {
  const isOneOf = (wanted: unknown[], value: number) => !wanted.length || wanted.some((each) => same(each, value))
  const lies = (moment: string, start: unknown, end: unknown) => (!start || moment >= textIn(start, '时间')) && (!end || moment <= textIn(end, '时间'))
  const [types, creators] = [listIn(input.fileTypes, '类型'), listIn(input.createUsers, '创建者')]
  const found = entries.filter((entry) => isFound(input.showName, entry.showName) && isOneOf(types, entry.fileType) && isOneOf(creators, entry.createUser)
    && lies(entry.createTime, input.createTimeStart, input.createTimeEnd) && lies(entry[time], input.timeStart, input.timeEnd))
  return paged(found.sort(inOrder(input)), input, told)
}

/** Who searches a folder wants what lies deeper in it as well. */
const isSearch = ({ showName }: Input) => String(showName ?? '').trim() !== ''

const LISTS: Record<string, (ask: Ask) => object> = {
  [FILE_AREA.public]: (ask) => {
    const { one, below, told } = publicFiles(ask)
    const folderId = ask.input.parentId ? one(ask.input.parentId).id : TOP
    return listed(ask, below(folderId, isSearch(ask.input)), 'updateTime', told)
  },
  [FILE_AREA.projects]: (ask) => {
    const { data1, data3, data5, data7 } = ask.input
    const isAt = (wanted: unknown, id?: number) => !wanted || same(wanted, id)
    const found = projectFiles(ask).filter(({ project, linkId, taskId }) =>
      isAt(data1, project.configId) && isAt(data3, project.id) && isAt(data5, linkId) && isAt(data7, taskId))
    return listed(ask, found, 'createTime', projectFileAsTold(ask))
  },
  [FILE_AREA.project]: (ask) => listed(ask, filesOfProject(ask, ask.input.parentId, isSearch(ask.input)), 'updateTime', projectFileAsTold(ask)),
  [FILE_AREA.projectFolder]: (ask) => listed(ask, filesOfFolder(ask, ask.input.parentId), 'updateTime', projectFileAsTold(ask)),
}

area('resourceInfo')
  .post('queryAllList', (ask) => {
    need(ask, FILES + RIGHT.view)
    return (entryOf(LISTS, ask.input.resourceAreaId) ?? refuse('没有这个文件区'))(ask)
  })

/** The lists of files. All file areas are searched, filtered, sorted and paged in the same way. */
import { entryOf, same } from '@/shared/codes'
import { FILE_AREA, FILE_TYPE } from '@/shared/resources'
import type { Context, Input } from '../store/area'
import { listIn, searchIn, textIn } from '../store/input'
import { refuse } from '../store/outcome'
import { paged } from '../store/paging'
import { filesOfFolder, filesOfProject, projectFileReply, projectFiles } from './projectFiles'
import { publicFiles } from './publicFiles'

/** The properties by which files and folders are filtered and sorted. */
interface Entry {
  id: number
  showName: string
  fileType: number
  fileSize: number
  createUser: number
  /**
   * Times are compared as text, which matches their order in time only as long as all have the
   * same fixed-width form, such as 2030-01-01 00:00:00.
   */
  createTime: string
  updateTime: string
}

type Order = (a: Entry, b: Entry) => number
/**
 * Equal times give 0, which lets the next criterion of the sort order decide.
 */
const byTime =
  (key: 'createTime' | 'updateTime'): Order =>
  (a, b) =>
    a[key] < b[key] ? -1 : Number(a[key] > b[key])
const ORDERS: Record<string, Order> = {
  createTime: byTime('createTime'),
  updateTime: byTime('updateTime'),
  fileSize: (a, b) => a.fileSize - b.fileSize,
}

/** Returns the sort order: folders first, then the requested order, then newest first. */
function sortOrder({ sortKey, order }: Input): Order {
  const chosen = entryOf(ORDERS, sortKey)
  const sign = same(order, 'desc') ? -1 : 1
  const isFolder = ({ fileType }: Entry) => Number(fileType === FILE_TYPE.folder)
  // Each term counts only if those before it give 0. For a folder a and a file b the first term is
  // 0 - 1 = -1, so the folder leads. The sign applies to the requested order alone, so folders
  // stay on top when it is descending. The id settles equal times and keeps pages consistent.
  return (a, b) =>
    isFolder(b) - isFolder(a) || (chosen ? sign * chosen(a, b) : 0) || ORDERS.createTime(b, a) || b.id - a.id
}

/**
 * Filters and sorts before paging, so the total counts all entries found. The time parameter names
 * the property that timeStart and timeEnd apply to; the creation time has its own limits.
 */
function pageOf<E extends Entry>(
  { input }: Context,
  entries: E[],
  time: 'createTime' | 'updateTime',
  toReply: (entry: E) => object,
) {
  // An empty list of wanted values lets every entry pass.
  const isOneOf = (wanted: unknown[], value: number) => !wanted.length || wanted.some((each) => same(each, value))
  // Both limits are inclusive, and an empty one is open.
  const isBetween = (moment: string, start: string, end: string) =>
    (!start || moment >= start) && (!end || moment <= end)
  const isFound = searchIn(input.showName)
  const [types, creators] = [listIn(input.fileTypes, '类型'), listIn(input.createUsers, '创建者')]
  const [createdFrom, createdTo, from, to] = ['createTimeStart', 'createTimeEnd', 'timeStart', 'timeEnd'].map((key) =>
    textIn(input[key], '时间'),
  )
  const found = entries.filter(
    (entry) =>
      isFound(entry.showName) &&
      isOneOf(types, entry.fileType) &&
      isOneOf(creators, entry.createUser) &&
      isBetween(entry.createTime, createdFrom, createdTo) &&
      isBetween(entry[time], from, to),
  )
  return paged(found.sort(sortOrder(input)), input, toReply)
}

const isSearch = ({ showName }: Input) => String(showName ?? '').trim() !== ''
/** Searches and filters by type include the content of subfolders. */
const includesSubfolders = (input: Input) =>
  isSearch(input) || listIn(input.fileTypes, '类型').some((type) => !same(type, FILE_TYPE.folder))

const LISTS: Record<string, (ctx: Context) => object> = {
  [FILE_AREA.public](ctx) {
    // With the folder type as the only filter, the list stays within the chosen folder. A search
    // text or another type switches to everything seen below it.
    const { folderId, listIn: inFolder, seenBelow: below, toReply } = publicFiles(ctx)
    return pageOf(
      ctx,
      (includesSubfolders(ctx.input) ? below : inFolder)(folderId(ctx.input.parentId)),
      'updateTime',
      toReply,
    )
  },
  [FILE_AREA.projects](ctx) {
    const { data1, data3, data5, data7 } = ctx.input
    // A filter that is not set matches every file, and those that are set must all match.
    const isAt = (wanted: unknown, id?: number) => !wanted || same(wanted, id)
    const found = projectFiles(ctx).filter(
      ({ project, linkId, taskId }) =>
        isAt(data1, project.configId) && isAt(data3, project.id) && isAt(data5, linkId) && isAt(data7, taskId),
    )
    return pageOf(ctx, found, 'createTime', projectFileReply(ctx))
  },
  // Only a search text sets the flag here; unlike in the public area, a filter by type does not.
  [FILE_AREA.project]: (ctx) =>
    pageOf(ctx, filesOfProject(ctx, ctx.input.parentId, isSearch(ctx.input)), 'updateTime', projectFileReply(ctx)),
  [FILE_AREA.projectFolder]: (ctx) =>
    pageOf(ctx, filesOfFolder(ctx, ctx.input.parentId).files, 'updateTime', projectFileReply(ctx)),
}

export const listOfArea = (ctx: Context) => (entryOf(LISTS, ctx.input.resourceAreaId) ?? refuse('没有这个文件区'))(ctx)

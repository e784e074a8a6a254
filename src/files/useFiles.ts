import { shallowRef, watch } from 'vue'
import { useList } from '@/business/list/listFrame'
import { TABLE_DROPS, type AjaxResult, type Drops, type Terms } from '@/business/list/pagedList'
import type { Page } from '@/kit/page'
import { FILES } from '@/shared/modules'
import { same } from '@/shared/codes'
import { FILE_AREA, FILE_TYPE, type ResourceInfo } from '@/shared/resources'

/** The names of both directions, by the server's key of the sort order. */
export const SORT_ORDERS = {
  createTime: ['创建时间正序', '创建时间倒序'],
  updateTime: ['更新时间正序', '更新时间倒序'],
  fileSize: ['文件大小正序', '文件大小倒序'],
} as const
export const PROJECT_SORT_ORDERS = { updateTime: ['时间正序', '时间倒序'], fileSize: SORT_ORDERS.fileSize } as const

/** A search applies to one folder and one filter. Sorting changes neither. */
const DROPS: Drops = { ...TABLE_DROPS, filter: ['search'], kind: ['search'], renew: [] }

/**
 * The files of a folder, an order or a project. `folderTerms` identifies it for the server, and includes
 * the filter.
 */
export function useFiles(page: Page, folderTerms: (filter: Terms['filter']) => object, rows?: number) {
  const order = shallowRef({})
  const list = useList<ResourceInfo>(
    page,
    () => FILES,
    async (paging, { filter, search }) => {
      const query = { ...paging, ...folderTerms(filter), ...order.value, ...(search && { showName: search }) }
      const reply = await page.ajaxPostJson<AjaxResult<ResourceInfo>>('Api/resourceInfo/queryAllList', query)
      return reply && (reply.data ?? {})
    },
    { drops: DROPS, rows },
  )
  page.listen('updateCurrentFileList', (change) => {
    if (change) list.remove(change.deleted)
    list.refresh()
  })

  return {
    list,
    /** Clears the list at once after a change of folder, so that no item of the old one can be tapped. */
    change() {
      list.clear()
      list.ask('kind')
    },
    sort(sortKey: string, descending: boolean) {
      order.value = { sortKey, order: descending ? 'desc' : 'asc' }
      list.ask('search')
    },
  }
}

const MOST_FOLDERS = 1000

/** Returns the folders between the open folder and one that a search has found below it. */
async function foldersBetween(page: Page, open: ResourceInfo | undefined, { parentId, parentAbsPath }: ResourceInfo) {
  const path = new Set(String(parentAbsPath ?? '').split(/[^\w-]+/))
  const between: ResourceInfo[] = []
  for (let last = open; !same(last?.id ?? '', parentId); last = between.at(-1)) {
    const reply = await page.ajaxPostJson<AjaxResult<ResourceInfo>>(
      'Api/resourceInfo/queryAllList',
      {
        page: 1,
        rows: MOST_FOLDERS,
        resourceAreaId: FILE_AREA.public,
        fileTypes: [FILE_TYPE.folder],
        ...(last ? { parentId: last.id } : { root: 1 }),
      },
      { silent: true },
    )
    const next = reply?.data?.list?.find(({ id }) => path.has(String(id)))
    if (!next) break
    between.push(next)
  }
  return between
}

/** The path of folders in the public area, from the top to the open one. */
export function useFolders(page: Page, changed: () => void) {
  const crumbs = shallowRef<ResourceInfo[]>([])

  function open(folders: ResourceInfo[]) {
    crumbs.value = folders
    changed()
  }

  /** Within a folder, the back key opens the parent folder. */
  let forgetKey: (() => void) | undefined
  watch(
    () => crumbs.value.length > 0,
    (isInside) => {
      forgetKey?.()
      if (isInside)
        forgetKey = page.listen('keyback', (key) => (key?.isButton ? page.closeWin() : open(crumbs.value.slice(0, -1))))
    },
  )

  return {
    crumbs,
    /** Opens a folder from the list. */
    async enter(folder: ResourceInfo) {
      const above = crumbs.value
      const opened = [...above, folder]
      open(opened)
      const between = await foldersBetween(page, above.at(-1), folder)
      if (between.length && crumbs.value === opened) crumbs.value = [...above, ...between, folder]
    },
    /** Identifies the open folder for the server. */
    folderTerms: () => {
      const folder = crumbs.value.at(-1)
      return folder ? { parentId: folder.id } : { root: 1 }
    },
    /** Opens a folder by its path; without one, the top level. */
    open,
  }
}

import { shallowRef, watch } from 'vue'
import { useList } from '@/business/list/listFrame'
import { TABLE_DROPS, type AjaxResult, type Drops, type Terms } from '@/business/list/pagedList'
import { PAGE_SIZE } from '@/kit/config'
import type { Page } from '@/kit/page'
import { FILES } from '@/shared/modules'
import { same } from '@/shared/codes'
import { FILE_AREA, FILE_TYPE, type ResourceInfo } from '@/shared/resources'

/** The names of both directions, by the key under which the server knows the order. */
export const SORT_ORDERS = {
  createTime: ['创建时间正序', '创建时间倒序'],
  updateTime: ['更新时间正序', '更新时间倒序'],
  fileSize: ['文件大小正序', '文件大小倒序'],
} as const
export const PROJECT_SORT_ORDERS = { updateTime: ['时间正序', '时间倒序'], fileSize: SORT_ORDERS.fileSize } as const

/** A search is for one folder and one filter. An order changes neither. */
const DROPS: Drops = { ...TABLE_DROPS, filter: ['search'], kind: ['search'], renew: [] }

/** The files of one place, as `place` tells the server where they lie: the folder that is open, and what the filter asks for. */
export function useFiles(page: Page, place: (filter: Terms['filter']) => object, rows = PAGE_SIZE) {
  const order = shallowRef({})
  const list = useList<ResourceInfo>(
    page,
    () => FILES,
    async (number, { filter, search }) => {
      const query = { page: number, rows, ...place(filter), ...order.value, ...(search && { showName: search }) }
      const reply = await page.ajaxPostJson<AjaxResult<ResourceInfo>>('Api/resourceInfo/queryAllList', query)
      return reply && (reply.data ?? {})
    },
    DROPS,
  )
  list.ask('refresh')
  page.listen('updateCurrentFileList', list.refresh)

  return {
    list,
    /** Another folder is open: what lies in the last one goes at once, or somebody would enter it from there. */
    change() {
      list.clear()
      list.ask('kind')
    },
    sort(sortKey: string, falling: boolean) {
      order.value = { sortKey, order: falling ? 'desc' : 'asc' }
      list.ask('search')
    },
  }
}

const MOST_FOLDERS = 1000

/** Finds the folders that lie between an open folder and one that a search has found deeper in it. */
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

/** The folders of the public area from its top down to the one that is open. */
export function useFolders(page: Page, changed: () => void) {
  const crumbs = shallowRef<ResourceInfo[]>([])

  function open(folders: ResourceInfo[]) {
    crumbs.value = folders
    changed()
  }

  /** Inside a folder the back key leads to the one above. */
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
    /** Opens a folder of the list. */
    async enter(folder: ResourceInfo) {
      const above = crumbs.value
      const opened = [...above, folder]
      open(opened)
      const between = await foldersBetween(page, above.at(-1), folder)
      if (between.length && crumbs.value === opened) crumbs.value = [...above, ...between, folder]
    },
    /** Where a list of the open folder is found. */
    place: () => {
      const folder = crumbs.value.at(-1)
      return folder ? { parentId: folder.id } : { root: 1 }
    },
    /** Opens a folder by its crumbs: a deeper one, one above, or, without any, the top. */
    open,
  }
}

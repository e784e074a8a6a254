/** The firm's public area, as far as a user may use it. */
import { FILES } from '@/shared/modules'
import { AUTHORITY, FILE_AREA, FILE_TYPE, type FileAuthority } from '@/shared/resources'
import { RIGHT } from '@/shared/rights'
import { resources, type Resource } from '../data/resources'
import type { Context } from '../store/area'
import { ADMIN_ROLE } from '../store/firm'
import { refuse } from '../store/outcome'
import { hasRight, need } from '../store/rights'
import { grouped } from '../store/table'

/** The folder id of the top level. */
export const TOP = 0

/** Reading a folder goes through all levels below and above it. */
const MAX_LEVELS = 50

export function publicFiles(ctx: Context) {
  const { world, user, fileUrl } = ctx
  const table = world.table(resources)
  const all = table.ofFirm(user.accKey)
  const isAdmin = user.roleId === ADMIN_ROLE
  const maxRight = hasRight(ctx, FILES + RIGHT.delete)
    ? AUTHORITY.edit
    : hasRight(ctx, FILES + RIGHT.edit)
      ? AUTHORITY.manage
      : AUTHORITY.view

  const rights = new Map<number, FileAuthority | undefined>()
  /** Returns the user's right to an item; `undefined` when it is closed to them. */
  function rightOn(item: Resource) {
    if (!rights.has(item.id)) rights.set(item.id, findRight(item))
    return rights.get(item.id)
  }
  function findRight({ parentId, createUser, permissions, allcan }: Resource) {
    // Creators and named users reach what is theirs, even below a folder that is closed to them.
    const granted =
      isAdmin || createUser === user.id
        ? AUTHORITY.edit
        : permissions.find(({ subjectId }) => subjectId === user.id)?.authority
    const above = parentId === TOP ? AUTHORITY.view : rightOn(table.find(parentId)!)
    const right = granted ?? (allcan ? above : undefined)
    return right && (Math.min(right, maxRight) as FileAuthority)
  }
  const isSeen = (item: Resource) => rightOn(item) !== undefined

  /** Returns the item that a request names, if the user has the right to it. */
  function one(id: unknown, right: FileAuthority = AUTHORITY.view) {
    const item = table.find(id)
    if (item?.accKey !== user.accKey || !isSeen(item)) refuse('文件不存在或已被删除')
    return rightOn(item)! >= right ? item : refuse('您没有此操作的权限')
  }

  function folderId(id: unknown, right?: FileAuthority) {
    if (!id) return TOP
    const folder = one(id, right)
    return folder.fileType === FILE_TYPE.folder ? folder.id : refuse('请选择文件夹')
  }

  /** Returns the folder in which the user finds an item: the closest one above it that is open to them. */
  function folderOf({ parentId }: Resource): number {
    const parent = table.find(parentId)
    return parent && !isSeen(parent) ? folderOf(parent) : parentId
  }
  const pathOf = (item: Resource): string => {
    const folder = folderOf(item)
    return folder === TOP ? '' : `${pathOf(table.find(folder)!)}/${folder}`
  }

  function inside(folder: number, items: readonly Resource[], folderOfItem: (item: Resource) => number) {
    const inFolder = grouped(items, folderOfItem)
    const from = (id: number): Resource[] => inFolder(id).flatMap((item) => [item, ...from(item.id)])
    return from(folder)
  }

  /** Returns an item with its whole content, also what is closed to the user. */
  const whole = (item: Resource) => [item, ...inside(item.id, all, ({ parentId }) => parentId)]
  const levelOf = (id: number): number => (id === TOP ? 0 : 1 + levelOf(table.find(id)!.parentId))

  return {
    table,
    one,
    folderId,
    whole,
    /** Returns the folder into which a request puts a new item, or moves an existing one. */
    target(id: unknown, moved?: Resource) {
      need(ctx, FILES + RIGHT.add)
      const folder = folderId(id, AUTHORITY.manage)
      const levels = moved ? whole(moved).map((item) => levelOf(item.id) - levelOf(moved.parentId)) : [1]
      if (levels.some((level) => levelOf(folder) + level > MAX_LEVELS)) refuse(`文件夹不能超过${MAX_LEVELS}层`)
      return folder
    },
    /** Returns what the user finds in a folder. */
    listIn: (folder: number) => all.filter((item) => isSeen(item) && folderOf(item) === folder),
    /** The same with the content of its subfolders. */
    seenBelow: (folder: number) => inside(folder, all.filter(isSeen), folderOf),
    mayRemove: (item: Resource) => rightOn(item) === AUTHORITY.edit,
    /** Returns an item for a user who may set its permissions: its creator or an administrator. */
    shareable(id: unknown) {
      const item = one(id)
      return isAdmin || item.createUser === user.id ? item : refuse('只有创建者和管理员可以设置权限')
    },
    toReply: (item: Resource) => ({
      id: String(item.id),
      showName: item.showName,
      fileType: item.fileType,
      physicalPath: fileUrl(item.dicKey),
      fileSize: item.fileSize,
      parentId: folderOf(item) === TOP ? '' : String(folderOf(item)),
      parentAbsPath: pathOf(item),
      resourceAreaId: FILE_AREA.public,
      createUser: item.createUser,
      name: world.nameOf(item.createUser),
      portraitUrl: fileUrl(world.user(item.createUser)?.portraitUrl ?? ''),
      createTime: item.createTime,
      updateTime: item.updateTime,
      allcan: item.allcan ? '1' : '0',
      authority: rightOn(item),
    }),
  }
}
export type PublicFiles = ReturnType<typeof publicFiles>

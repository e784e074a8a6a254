/** The firm's public area as somebody may use it. */
import { AUTHORITY, FILE_AREA, type Authority } from '@/shared/resources'
import { resources, type Resource } from '../data/resources'
import type { Ask } from '../store/area'
import { ADMIN_ROLE } from '../store/firm'
import { refuse } from '../store/outcome'
import { grouped } from '../store/table'

/** At the top of the area, where a folder's id would stand. */
export const TOP = 0

export function publicFiles({ world, user, address }: Ask) {
  const table = world.table(resources)
  const all = table.of(user.accKey)
  const levels = new Map<number, Authority | undefined>([[TOP, AUTHORITY.view]])

  /** What the person may do with something; nothing when they may not even know of it. */
  function rightOn(item: Resource): Authority | undefined {
    if (!levels.has(item.id)) levels.set(item.id, found(item))
    return levels.get(item.id)
  }
  function found({ parentId, createUser, permissions, allcan }: Resource) {
    // Nobody gets at what lies in a folder that is closed to them, not even at their own.
    const above = parentId === TOP ? AUTHORITY.view : rightOn(table.find(parentId)!)
    if (above === undefined) return
    if (user.roleId === ADMIN_ROLE || createUser === user.id) return AUTHORITY.edit
    return permissions.find(({ subjectId }) => subjectId === user.id)?.authority ?? (allcan ? above : undefined)
  }
  const isSeen = (item: Resource) => rightOn(item) !== undefined

  function one(id: unknown) {
    const item = table.find(id)
    return item?.accKey === user.accKey && isSeen(item) ? item : refuse('文件不存在或已被删除')
  }

  function below(folderId: number, deep: boolean): Resource[] {
    if (!deep) return all.filter((item) => item.parentId === folderId && isSeen(item))
    const inFolder = grouped(all, ({ parentId }) => parentId)
    const within = (id: number): Resource[] => inFolder(id).filter(isSeen).flatMap((item) => [item, ...within(item.id)])
    return within(folderId)
  }

  const pathOf = ({ parentId }: Resource): string => (parentId === TOP ? '' : `${pathOf(table.find(parentId)!)}/${parentId}`)

  const told = (item: Resource) => ({
    id: String(item.id),
    showName: item.showName,
    fileType: item.fileType,
    physicalPath: address(item.dicKey),
    fileSize: item.fileSize,
    parentId: item.parentId === TOP ? '' : String(item.parentId),
    parentAbsPath: pathOf(item),
    resourceAreaId: FILE_AREA.public,
    createUser: item.createUser,
    name: world.nameOf(item.createUser),
    portraitUrl: address(world.person(item.createUser)?.portraitUrl ?? ''),
    createTime: item.createTime,
    updateTime: item.updateTime,
    allcan: item.allcan ? '1' : '0',
    authority: rightOn(item),
  })
  return { table, one, below, rightOn, told }
}

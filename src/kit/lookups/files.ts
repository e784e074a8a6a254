/** The firm's files and folders, and the rights to them. */
import { same, type Code } from '@/shared/codes'
import { FILE_AREA, type ResourceInfo, type ResourcePermission } from '@/shared/resources'
import { contains, findNew, lookup, onceOnly, type Ask, type Lookups, type Row } from './lookup'

/** Returns the items with this name, in all folders of an area. */
const itemsNamed = (ask: Ask, showName = '', resourceAreaId: Code = FILE_AREA.public) => {
  // Only the first 100 hits are fetched, and the area is the public one unless the caller names
  // another.
  const query = { page: 1, rows: 100, resourceAreaId, root: 1, showName }
  return ask.rows<ResourceInfo & Row>('json', 'Api/resourceInfo/queryAllList', query)
}

/**
 * An entry has an `id` of its own besides the `subjectId`. Additions are checked by the second,
 * changed and removed rights by the first.
 */
const peopleOf = (ask: Ask, resourceInfoId: Code) =>
  ask.rows<ResourcePermission>('json', 'Api/resourcePermission/queryPersonList', { resourceInfoId })

interface New extends Row {
  showName: string
}
/** The item's name is known to the page even if it is not sent. */
interface Changed extends Row {
  id: Code
  showName?: string
}
/**
 * The name only serves the search. An item counts if it has the sent id and holds the other sent
 * values, so a namesake does not pass.
 */
const isChanged = async ({ id, showName, ...values }: Changed, ask: Ask) =>
  !!(await itemsNamed(ask, showName))?.some((item) => contains(item, { id, ...values }))

/**
 * The request for a new item carries no id to compare, so the item is sought by name with
 * `findNew`. Changes and deletions are checked by id.
 */
export const fileLookups: Lookups = {
  'Api/resourceInfo/insert': lookup<New>('新建成功', async ({ showName }, ask) =>
    findNew(await itemsNamed(ask, showName), ask, { showName }),
  ),
  'Api/resourceInfo/synchronization': lookup<New>('同步成功', async ({ showName }, ask) =>
    findNew(await itemsNamed(ask, showName), ask, { showName }),
  ),
  'Api/resourceInfo/update': lookup<Changed>('修改成功', isChanged),
  'Api/resourceInfo/move': lookup<Changed>('移动成功', isChanged),
  'Api/resourceInfo/delete': onceOnly<{ delIds: Code[]; showName?: string; resourceAreaId?: Code }>(
    '删除成功',
    async ({ delIds, showName, resourceAreaId }, ask) => {
      const items = await itemsNamed(ask, showName, resourceAreaId)
      // Without a list the answer stays `undefined`, whereas an empty list counts as proof of the
      // deletion.
      return items && !items.some(({ id }) => delIds.some((deleted) => same(deleted, id)))
    },
  ),

  'Api/resourcePermission/insert': onceOnly<{ resourceInfoId: Code; subjectIds: Code[] }>(
    '添加成功',
    async ({ resourceInfoId, subjectIds }, ask) => {
      const people = await peopleOf(ask, resourceInfoId)
      // A single missing person makes the answer `false`, so a partial addition does not pass as
      // done.
      return subjectIds.every((id) => people?.some(({ subjectId }) => same(subjectId, id)))
    },
  ),
  'Api/resourcePermission/update': lookup<{ resourceInfoId: Code; id: Code; authority: Code }>(
    '修改成功',
    async ({ resourceInfoId, ...right }, ask) =>
      !!(await peopleOf(ask, resourceInfoId))?.some((person) => contains({ ...person }, right)),
  ),
  'Api/resourcePermission/delete': onceOnly<{ delIds: Code[]; resourceInfoId?: Code }>(
    '删除成功',
    async ({ delIds, resourceInfoId }, ask) => {
      // Without the item's id there is no list to ask for, and the result stays empty instead of
      // claiming a deletion.
      const people = resourceInfoId && (await peopleOf(ask, resourceInfoId))
      return people && !people.some(({ id }) => delIds.some((deleted) => same(deleted, id)))
    },
  ),
}

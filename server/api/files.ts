/*
 * Manages the files and folders of the public area and the permissions on them, and brings project
 * files into lists, copies and deletions. Handlers let the view from publicFiles(ctx) resolve and
 * check the requested items and target folders before they write through the table or edit.
 * Creating a folder, renaming and moving refuse a name that is already in the folder, whereas
 * uploads and copies from projects are saved under a numbered name. Contents lie in world.objects
 * under the dicKey of the record, so record and object are created and removed together.
 */
import { same } from '@/shared/codes'
import { get_FileType, get_suffix } from '@/shared/fileNames'
import { FILES } from '@/shared/modules'
import { AUTHORITY, FILE_AREA, FILE_TYPE, type FileAuthority } from '@/shared/resources'
import { RIGHT } from '@/shared/rights'
import type { Resource } from '../data/resources'
import { area, type Context } from '../store/area'
import { listIn, textIn } from '../store/input'
import { done, refuse } from '../store/outcome'
import { need } from '../store/rights'
import { edit } from '../store/transaction'
import { listOfArea } from './fileLists'
import { filesOfFolder, PROJECT_PATH, projectFiles } from './projectFiles'
import { publicFiles, TOP, type PublicFiles } from './publicFiles'

const MAX_NAME_LENGTH = 255

/**
 * A name of nothing but spaces is refused; trim serves only this test, so other names are returned
 * as textIn gave them.
 */
const nameIn = (posted: unknown) => {
  const name = textIn(posted, '名称', MAX_NAME_LENGTH)
  return name.trim() ? name : refuse('名称不能为空')
}

/**
 * The item passed as except is recognised by identity, so it must be the same object that listIn
 * returns. It lets an item keep its own name when it is renamed or moved within its folder.
 */
function needFree({ listIn }: PublicFiles, name: string, folder: number, except?: Resource) {
  if (listIn(folder).some((item) => item !== except && item.showName === name))
    refuse('该文件夹中已有同名的文件或文件夹')
}

type NewFile = Pick<Resource, 'showName' | 'fileType' | 'dicKey' | 'fileSize'>

/** Adds a file or folder. If the name is taken, it gets a number: nothing has to be uploaded a second time. */
function add({ world, user }: Context, { table, listIn }: PublicFiles, file: NewFile, parentId: number) {
  const taken = new Set(listIn(parentId).map(({ showName }) => showName))
  // The number goes before the suffix of a file. Folders count as having none, so a second folder
  // v1.2 becomes v1.2(2).
  const suffix = file.fileType === FILE_TYPE.folder ? '' : get_suffix(file.showName)
  let { showName } = file
  // Each attempt starts from the requested name, so numbers do not pile up: if the folders Plans
  // and Plans(2) exist, a new Plans tries (2) and gets Plans(3).
  for (let i = 2; taken.has(showName); i++)
    showName = `${file.showName.slice(0, file.showName.length - suffix.length)}(${i})${suffix}`
  return table.add({
    ...file,
    showName,
    parentId,
    allcan: true,
    permissions: [],
    accKey: user.accKey,
    createUser: user.id,
    createTime: world.now(),
  })
}

/** Adds a file that the user has just uploaded. */
function addUpload(ctx: Context, files: PublicFiles, parentId: number) {
  const { world, user, input } = ctx
  const { objects } = world
  const dicKey = objects.nameOf(textIn(input.physicalPath, '文件地址'))
  // An object can only be registered by the user who uploaded it. This comes before the check for
  // a repeated request, which would otherwise report success for somebody else's object.
  if (!objects.isUploadedBy(dicKey, user.id)) refuse('文件不存在，请重新上传')
  // The user has sent it again because the reply was lost.
  if (files.table.ofFirm(user.accKey).some((item) => item.dicKey === dicKey)) return done('上传成功')
  const showName = nameIn(input.showName)
  // The app posts every upload as a file, but lists can be filtered by pictures.
  const fileType = get_FileType(get_suffix(showName)) === 1 ? FILE_TYPE.picture : FILE_TYPE.file
  // The size is taken from the stored object, not from the request. The name may come back
  // numbered, which is why the reply compares it with the requested one.
  const item = add(ctx, files, { showName, fileType, dicKey, fileSize: objects.get(dicKey)!.size }, parentId)
  return done(item.showName === showName ? '上传成功' : `已有同名文件，已保存为${item.showName}`)
}

/**
 * Records time and user along with the new values. The permission handlers call edit directly, so
 * granting or revoking a permission leaves updateTime and updateUser alone.
 */
const change = ({ world, user }: Context, item: Resource, values: Partial<Resource>) =>
  Object.assign(edit(item), values, { updateTime: world.now(), updateUser: user.id })

area('resourceInfo')
  .post('queryAllList', (ctx) => {
    need(ctx, FILES + RIGHT.view)
    return listOfArea(ctx)
  })
  /** Returns the creators of all files that the user can see. */
  .post('queryAllCreateUser', (ctx) => {
    need(ctx, FILES + RIGHT.view)
    const creators = [...publicFiles(ctx).seenBelow(TOP), ...projectFiles(ctx)].map(({ createUser }) => createUser)
    // The numeric comparison is needed because the default sort compares text and would put 10
    // before 9.
    return [...new Set(creators)].sort((a, b) => a - b).map((id) => ({ id, nickName: ctx.world.nameOf(id) }))
  })
  .post('insert', (ctx) => {
    const { input } = ctx
    if (!same(input.resourceAreaId, FILE_AREA.public)) refuse('只能在公共区新增文件')
    const files = publicFiles(ctx)
    const parentId = files.target(input.parentId)
    if (!same(input.fileType, FILE_TYPE.folder)) return addUpload(ctx, files, parentId)
    const showName = nameIn(input.showName)
    needFree(files, showName, parentId)
    add(ctx, files, { showName, fileType: FILE_TYPE.folder, dicKey: '', fileSize: 0 }, parentId)
    return done('新建成功')
  })
  /** Renames an item, or changes whether all colleagues can see it. */
  .post('update', (ctx) => {
    const { input } = ctx
    const files = publicFiles(ctx)
    const item = files.one(input.id)
    const values: Partial<Resource> = {}
    // A field that was not posted is undefined and stays as it is. Each field has its own check,
    // and nothing is written until change runs, so a refused name also leaves allcan untouched.
    if (input.allcan !== undefined) {
      files.shareable(item.id)
      values.allcan = same(input.allcan, 1)
    }
    if (input.showName !== undefined) {
      files.one(item.id, AUTHORITY.manage)
      values.showName = nameIn(input.showName)
      needFree(files, values.showName, item.parentId, item)
    }
    change(ctx, item, values)
    return done('修改成功')
  })
  .post('move', (ctx) => {
    const files = publicFiles(ctx)
    const item = files.one(ctx.input.id, AUTHORITY.manage)
    const parentId = files.target(ctx.input.parentId, item)
    // A folder moved into its own subtree would form a loop that is cut off from the top level.
    if (files.whole(item).some(({ id }) => id === parentId)) refuse('不能移动到自身或其中的文件夹')
    needFree(files, item.showName, parentId, item)
    change(ctx, item, { parentId })
    return done('移动成功')
  })
  /**
   * Copies a file or a folder of a project into a public folder. If the request still contains the path in the project,
   * the copy goes to the top level.
   */
  .post('synchronization', (ctx) => {
    const {
      input,
      world: { objects },
    } = ctx
    const files = publicFiles(ctx)
    const target = files.target(input.parentAbsPath === PROJECT_PATH ? undefined : input.parentId)
    // Duplicates the stored object too, because deleting a public file removes its object, which
    // the project's file must not lose.
    const copy = ({ showName, fileType, dicKey, fileSize }: NewFile, parentId: number) =>
      add(
        ctx,
        files,
        { showName, fileType, fileSize, dicKey: dicKey && objects.copy(objects.nameOf(dicKey)) },
        parentId,
      )
    if (same(input.fileType, FILE_TYPE.folder)) {
      const { name, files: within } = filesOfFolder(ctx, input.id)
      // The folder has to be added first, since its id is the parentId of the copied files.
      const folder = copy({ showName: name, fileType: FILE_TYPE.folder, dicKey: '', fileSize: 0 }, target)
      for (const file of within) copy(file, folder.id)
    } else {
      copy(projectFiles(ctx).find(({ id }) => same(id, input.id)) ?? refuse('文件不存在或已被删除'), target)
    }
    return done('同步成功')
  })
  .post('delete', (ctx) => {
    const { input, world } = ctx
    const files = publicFiles(ctx)
    const ids = listIn(input.delIds, '文件')
    const ofProjects = projectFiles(ctx).filter(({ id }) => ids.some((each) => same(each, id)))
    // A project file without a remove function may not be deleted by this user. Refusing here is
    // what makes remove!() valid at the end.
    if (ofProjects.some(({ remove }) => !remove)) refuse('您没有此操作的权限')
    const removed = ids
      .filter((each) => !ofProjects.some(({ id }) => same(id, each)))
      .flatMap((id) => files.whole(files.one(id, AUTHORITY.edit)))
    // The right to edit a folder does not settle the rights to its contents, so each item is
    // checked. This must be finished before the first removal, or a refusal could follow a partial
    // deletion.
    if (!removed.every(files.mayRemove)) refuse('文件夹中有您无权删除的文件')
    for (const item of removed) {
      files.table.remove(item)
      world.objects.remove(item.dicKey)
    }
    for (const { remove } of ofProjects) remove!()
    return done('删除成功')
  })

/**
 * Returns the constant from AUTHORITY instead of the posted value, so the stored authority is one
 * of the known rights in its own type.
 */
const rightIn = (posted: unknown): FileAuthority =>
  Object.values(AUTHORITY).find((right) => same(right, posted)) ?? refuse('权限有误')

area('resourcePermission')
  .post('queryPersonList', (ctx) => {
    const { world, fileUrl, input } = ctx
    const { id, permissions } = publicFiles(ctx).shareable(input.resourceInfoId)
    return permissions.map((permission) => ({
      ...permission,
      resourceInfoId: String(id),
      name: world.nameOf(permission.subjectId),
      portraitUrl: fileUrl(world.user(permission.subjectId)?.portraitUrl ?? ''),
    }))
  })
  .post('insert', (ctx) => {
    const { world, user, input } = ctx
    const item = publicFiles(ctx).shareable(input.resourceInfoId)
    const authority = rightIn(input.authority)
    const users = listIn(input.subjectIds, '成员').map(
      (id) => world.colleagues(user).find((colleague) => same(colleague.id, id)) ?? refuse('请选择同事'),
    )
    // A second entry would give one member two authorities on the item. A single such member
    // refuses the whole request, even if the others are new.
    if (users.some(({ id }) => id === item.createUser || item.permissions.some(({ subjectId }) => subjectId === id)))
      refuse('该成员已有权限')
    edit(item).permissions = [
      ...item.permissions,
      ...users.map(({ id }) => ({ id: world.nextId(), subjectId: id, subjectType: '角色', authority })),
    ]
    return done('添加成功')
  })
  .post('update', (ctx) => {
    const { input } = ctx
    // The posted id is that of the permission entry, which insert took from nextId; the member's
    // own id is subjectId.
    const found =
      publicFiles(ctx)
        .shareable(input.resourceInfoId)
        .permissions.find(({ id }) => same(id, input.id)) ?? refuse('该成员已被移除')
    edit(found).authority = rightIn(input.authority)
    return done('修改成功')
  })
  .post('delete', (ctx) => {
    const files = publicFiles(ctx)
    const all = files.table.ofFirm(ctx.user.accKey)
    const ids = listIn(ctx.input.delIds, '成员')
    // The request names permission entries but not their items, so each item is found through its
    // entries and then checked. All ids are resolved before the loop below edits anything, so one
    // unknown id leaves every item unchanged.
    const items = ids.map((wanted) =>
      files.shareable(
        (all.find(({ permissions }) => permissions.some(({ id }) => same(id, wanted))) ?? refuse('该成员已被移除')).id,
      ),
    )
    // An item appears twice if two of its entries are posted. Each pass filters out all posted
    // ids, so the second one changes nothing more.
    for (const item of items)
      edit(item).permissions = item.permissions.filter(({ id }) => !ids.some((wanted) => same(id, wanted)))
    return done('删除成功')
  })

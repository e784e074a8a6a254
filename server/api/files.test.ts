/*
 * Tests the file areas through requests to a test app: lists, rights, uploads, moves, copies and
 * limits on nesting. The helpers at the top and in the middle wrap the requests, and the tests
 * combine them. Adding a file takes two steps, sending the content and then inserting an entry
 * with the address received. Most tests build a state as one user and then compare what others can
 * see or do.
 */
import { expect, test } from 'vitest'
import type { ResourceInfo } from '@/shared/resources'
import { signedIn, testApp, type Browser } from '../testing'

/** The sample back-end sends all properties. */
type Item = Required<ResourceInfo>

/**
 * The list holds one page, while the total counts the entries of all pages.
 */
interface Listed {
  list: Item[]
  total: number
  totalPage: number
}

/**
 * The body is spread last, so a test can replace the default page and number of rows.
 */
const ask = async (page: Browser, body: object) =>
  (await page.json('Api/resourceInfo/queryAllList', { page: 1, rows: 10, ...body })).data as Listed
/**
 * Lists the public area: the content of the folder if one is given, else the top level.
 */
const at = (page: Browser, folder?: Item, more: object = {}) =>
  ask(page, { resourceAreaId: 1, ...(folder ? { parentId: folder.id } : { root: 1 }), ...more })
const names = ({ list }: Listed) => list.map(({ showName }) => showName)
/**
 * If the name is missing, this gives undefined despite the type, and the test fails where the
 * result is first used.
 */
const named = ({ list }: Listed, name: string) => list.find(({ showName }) => showName === name)!

test('users find the folders that are open to them, with their rights', async () => {
  const app = testApp()
  const rights = async (account: string) =>
    Object.fromEntries(
      (await at(await signedIn(app, account))).list.map(({ showName, authority }) => [showName, authority]),
    )
  expect(await rights('admin')).toMatchObject({ 产品资料: 2, 成本核算: 2 })
  const sales = await rights('sales')
  expect(sales).toMatchObject({ 产品资料: 0, 应用工程: 1, 销售工具: 2 })
  // A closed folder is left out of the list altogether, not shown with a lower right.
  expect(sales).not.toHaveProperty('成本核算')
})

test('a list is searched with its subfolders, filtered, sorted and paged', async () => {
  const page = await signedIn(testApp(), 'sales')
  const top = await at(page)
  const products = named(top, '产品资料')
  expect(names(await at(page, products))).toContain('降压转换器')

  // The search text has spaces around it and an ending in capitals, so the result shows that
  // neither matters.
  const sheets = await at(page, products, {
    showName: ' 规格书.PDF ',
    sortKey: 'createTime',
    order: 'asc',
    rows: 7,
    page: 2,
  })
  // 80 files at 7 per page fill 11 pages and leave 3 for a twelfth. The second page is full.
  expect([sheets.total, sheets.totalPage, sheets.list.length]).toEqual([80, 12, 7])
  expect(sheets.list.map(({ createTime }) => createTime)).toEqual(
    sheets.list.map(({ createTime }) => createTime).sort(),
  )

  // The type is sent as text and must match the number stored.
  expect((await at(page, undefined, { fileTypes: ['2'] })).list.every(({ fileType }) => fileType === 2)).toBe(true)
  // Filters by type include subfolders.
  expect((await at(page, undefined, { fileTypes: [1] })).total).toBeGreaterThan(top.total)
  expect((await at(page, undefined, { showName: 'YLY', createUsers: [101] })).total).toBe(0)
  expect((await at(page, undefined, { createTimeStart: '2030-01-01 00:00:00' })).total).toBe(0)

  // The stored path is a full URL, while the test browser expects a path without the leading
  // slash. The length in characters equals the size in bytes only because the content has one byte
  // per character.
  const { physicalPath, fileSize } = sheets.list[0]
  const content = await (await page.request(new URL(physicalPath).pathname.slice(1))).text()
  expect([content.slice(0, 5), content.length]).toEqual(['%PDF-', fileSize])
})

test('the files of projects are found in one list, and by project and stage', async () => {
  const app = testApp()
  const page = await signedIn(app, 'sales')
  const all = await ask(page, { resourceAreaId: 2, root: 1 })
  const { data3: project, showName } = all.list[0]
  const ofProject = await ask(page, { resourceAreaId: 2, root: 1, data3: project })
  expect(ofProject.list.every(({ data3 }) => data3 === project)).toBe(true)

  const tab = await ask(page, { resourceAreaId: 4, root: 1, parentId: project })
  const folders = tab.list.filter(({ fileType }) => fileType === 2)
  const within = await Promise.all(folders.map(({ id }) => ask(page, { resourceAreaId: 5, root: 1, parentId: id })))
  // The total of the project tab counts its folders as entries too, so their number is subtracted
  // as the starting value. For example, a tab with 3 files and 2 folders that hold 4 and 1 files
  // gives -2 + 5 + 4 + 1 = 8.
  expect([tab, ...within].reduce((sum, { total }) => sum + total, -folders.length)).toBe(ofProject.total)
  expect([tab, ...within].flatMap(names)).toContain(showName)

  // Projects of other users are closed, and so are their files.
  const ofAdmin = await ask(await signedIn(app, 'admin'), { resourceAreaId: 2, root: 1, rows: 1000 })
  const mine = new Set((await ask(page, { resourceAreaId: 2, root: 1, rows: 1000 })).list.map(({ data3 }) => data3))
  // Takes a file from a project of which this user sees no file at all, then asks for the project
  // by its id and for the folder by the parent of the file.
  const other = ofAdmin.list.find(({ data3 }) => !mine.has(data3))!
  expect((await page.json('Api/resourceInfo/queryAllList', { resourceAreaId: 4, parentId: other.data3 })).code).toBe(
    500,
  )
  expect((await page.json('Api/resourceInfo/queryAllList', { resourceAreaId: 5, parentId: other.parentId })).code).toBe(
    500,
  )
})

/**
 * Gives an empty string on success and the message of the refusal otherwise, so tests can check
 * both with one value.
 */
const post = async (page: Browser, operation: string, body: object) => {
  const { code, msg } = await page.json(`Api/${operation}`, body)
  return code === 200 ? '' : msg
}
/**
 * Reads the new folder back from the list, as callers need its id and path. It is on the first
 * page because folders come first and the newest lead.
 */
const newFolder = async (page: Browser, showName: string, parent?: Item) => {
  expect(
    await post(page, 'resourceInfo/insert', {
      fileType: 2,
      resourceAreaId: 1,
      showName,
      ...(parent && { parentId: parent.id }),
    }),
  ).toBe('')
  return named(await at(page, parent), showName)
}
/**
 * Stores only the content and returns its address; the file appears in a list once an entry is
 * inserted with it.
 */
const send = async (page: Browser, content: string, name = 'a.txt'): Promise<string> => {
  const body = new FormData()
  body.append('values', name)
  body.append('file', new File([content], name))
  return (await (await page.request('Api/resourceInfo/upload', { method: 'POST', body })).json()).data
}
/**
 * Claims type 1 and size 1 whatever the content is, so the tests can show that the server finds
 * out both by itself.
 */
const upload = (page: Browser, physicalPath: string, showName: string, parent?: Item) =>
  post(page, 'resourceInfo/insert', {
    fileType: 1,
    resourceAreaId: 1,
    showName,
    physicalPath,
    fileSize: 1,
    ...(parent && { parentId: parent.id }),
  })
const read = async (page: Browser, { physicalPath }: Item) =>
  (await page.request(new URL(physicalPath).pathname.slice(1))).text()

test('a file is uploaded under any name, renamed, moved and deleted for good', async () => {
  const page = await signedIn(testApp(), 'sales')
  const folder = await newFolder(page, '客户来件')
  // Quotes, path separators, markup, an emoji and great length must all come back unchanged in the
  // displayed name.
  const name = `"../会议/${'长'.repeat(180)}'🎉<b>.txt`
  const address = await send(page, '甲')
  expect(await upload(page, address, name, folder)).toBe('')
  // Inserting the same content under the same name again is accepted but takes up no number, so
  // the different file sent next becomes (2).
  expect(await upload(page, address, name, folder), 'the same once more').toBe('')
  expect(await upload(page, await send(page, '乙'), name, folder), 'another of that name').toBe('')
  // The newest entry comes first, hence the reversed names.
  const [second, first] = (await at(page, folder)).list
  // The single character takes 3 bytes in UTF-8, so the size is 3 and not the 1 that was claimed.
  expect([first.showName, await read(page, first), first.fileSize, first.parentAbsPath]).toEqual([
    name,
    '甲',
    3,
    `/${folder.id}`,
  ])
  expect([second.showName, await read(page, second)]).toEqual([name.replace('.txt', '(2).txt'), '乙'])

  expect(await upload(page, await send(page, 'x', 'a.png'), '样品.PNG', folder)).toBe('')
  expect(names(await at(page, folder, { fileTypes: [3] })), 'sent as a file, found as a picture').toEqual(['样品.PNG'])

  // Renaming to a taken name is refused, whereas an inserted file gets a number instead.
  expect(await post(page, 'resourceInfo/update', { id: second.id, showName: name })).toMatch('同名')
  expect(await post(page, 'resourceInfo/update', { id: second.id, showName: ' 报价 ' })).toBe('')
  // Without a parent the file moves to the top level, which is why it survives the deletion of the
  // folder below.
  expect(await post(page, 'resourceInfo/move', { id: second.id })).toBe('')
  expect(names(await at(page))).toContain(' 报价 ')

  expect(await post(page, 'resourceInfo/delete', { delIds: [folder.id] })).toBe('')
  expect(names(await at(page))).not.toContain('客户来件')
  // Deleting the folder also removes the content of the file in it, so its old address leads
  // nowhere.
  expect((await page.request(new URL(first.physicalPath).pathname.slice(1))).status).toBe(404)
  expect(await read(page, second)).toBe('乙')
})

test('a folder cannot be moved into itself or its subfolders, and nothing can be moved onto a taken name', async () => {
  const page = await signedIn(testApp(), 'sales')
  const outer = await newFolder(page, '外')
  const inner = await newFolder(page, '内', outer)
  for (const parentId of [outer.id, inner.id])
    expect(await post(page, 'resourceInfo/move', { id: outer.id, parentId })).toMatch('自身')
  // Names need to be unique only within one parent: this folder can be added at the top although
  // another of that name lies deeper. Moving that one up then fails.
  await newFolder(page, '内')
  expect(await post(page, 'resourceInfo/move', { id: inner.id })).toMatch('同名')
  // A folder with a taken name is refused, not numbered as a file would be.
  expect(await post(page, 'resourceInfo/insert', { fileType: 2, resourceAreaId: 1, showName: '内' })).toMatch('同名')
})

test('every operation requires its right, also below closed folders', async () => {
  const app = testApp()
  const [boss, sales, engineer] = await Promise.all(
    ['chengyue', 'sales', 'engineer'].map((account) => signedIn(app, account)),
  )
  const folder = await newFolder(boss, '投标')
  expect(await upload(boss, await send(boss, 'x'), '标书.txt', folder)).toBe('')
  const file = named(await at(boss, folder), '标书.txt')
  // Gives true for each operation that succeeds: list, add, rename, move, read the permissions,
  // open to all, and delete. They run in this order, and deleting must stay last because the
  // others need the file. Random names avoid clashes between runs, and the move leads to the
  // folder where the file already is.
  const attempts = async (page: Browser) =>
    [
      await post(page, 'resourceInfo/queryAllList', { resourceAreaId: 1, parentId: folder.id }),
      await post(page, 'resourceInfo/insert', {
        fileType: 2,
        resourceAreaId: 1,
        showName: `新${Math.random()}`,
        parentId: folder.id,
      }),
      await post(page, 'resourceInfo/update', { id: file.id, showName: `标书${Math.random()}` }),
      await post(page, 'resourceInfo/move', { id: file.id, parentId: folder.id }),
      await post(page, 'resourcePermission/queryPersonList', { resourceInfoId: file.id }),
      await post(page, 'resourceInfo/update', { id: file.id, allcan: 1 }),
      await post(page, 'resourceInfo/delete', { delIds: [file.id] }),
    ].map((refusal) => !refusal)
  // Viewing allows the first operation, the list, and nothing else.
  const VIEW = [true, false, false, false, false, false, false]
  const NOTHING = VIEW.map(() => false)
  expect(await attempts(sales), 'open to all').toEqual(VIEW)

  const rights = async () =>
    (await boss.json('Api/resourcePermission/queryPersonList', { resourceInfoId: folder.id })).data
  const grant = (subjectId: number) =>
    post(boss, 'resourcePermission/insert', {
      authority: 0,
      resourceInfoId: folder.id,
      subjectIds: [String(subjectId)],
      subjectType: '角色',
    })
  // Only the folder is closed. The file in it stays open to all, yet the attempts below fail for
  // users without a right on the folder.
  expect(await post(boss, 'resourceInfo/update', { id: folder.id, allcan: 0 })).toBe('')
  expect(await grant(102)).toBe('')
  expect(await grant(102)).toMatch('已有权限')
  expect(await attempts(engineer), 'closed').toEqual(NOTHING)
  expect(await attempts(sales), 'view').toEqual(VIEW)

  // This is the id of the permission, not of the user; changing and deleting the permission both
  // need it.
  const [{ id, name }] = await rights()
  expect(name).toBe('陆知遥')
  const allow = (authority: number) =>
    post(boss, 'resourcePermission/update', { authority, id, resourceInfoId: folder.id })
  expect(await allow(1)).toBe('')
  // Authority 1 adds creating, renaming and moving, but neither deleting nor anything that
  // concerns permissions.
  expect(await attempts(sales), 'manage').toEqual([true, true, true, true, false, false, false])
  expect(await allow(2)).toBe('')
  // A value above 2 is refused, so the authority of 2 set just before stays in force for the
  // following steps.
  expect(await allow(3)).not.toBe('')
  // Closed files in an open folder are only deleted with it by users who may delete them.
  expect(await post(boss, 'resourceInfo/update', { id: file.id, allcan: 0 })).toBe('')
  // The user may delete the folder itself, but one closed file in it stops the whole deletion. The
  // file is opened again afterwards so that the next attempts can reach it.
  expect(await post(sales, 'resourceInfo/delete', { delIds: [folder.id] })).toMatch('无权删除')
  expect(await post(boss, 'resourceInfo/update', { id: file.id, allcan: 1 })).toBe('')
  // Authority 2 adds deleting. The last attempt succeeds, so the file is gone from here on.
  expect(await attempts(sales), 'edit').toEqual([true, true, true, true, false, false, true])

  // Even with authority 2 the user cannot take away a permission.
  expect(await post(sales, 'resourcePermission/delete', { delIds: [id] })).not.toBe('')
  expect(await post(boss, 'resourcePermission/delete', { delIds: [id] })).toBe('')
  // As the file no longer exists, the first two attempts, which concern the folder, show that the
  // right has ended.
  expect(await attempts(sales), 'no more').toEqual(NOTHING)
})

test('users reach their own files wherever others have moved them', async () => {
  const app = testApp()
  const [boss, sales, baiheng] = await Promise.all(
    ['chengyue', 'sales', 'baiheng'].map((account) => signedIn(app, account)),
  )
  const folder = await newFolder(sales, '陆知遥的资料')
  const within = await newFolder(sales, '报价', folder)
  const permission = { resourceInfoId: folder.id, subjectIds: ['104', '105'] }
  expect(await post(sales, 'resourcePermission/insert', { ...permission, authority: 1 })).toBe('')
  const closed = await newFolder(boss, '经理室')
  expect(await post(boss, 'resourceInfo/update', { id: closed.id, allcan: 0 })).toBe('')
  // The folder now lies in one that its creator cannot open.
  expect(await post(boss, 'resourceInfo/move', { id: folder.id, parentId: closed.id })).toBe('')

  expect(names(await at(boss, closed))).toEqual([folder.showName])
  for (const page of [sales, baiheng]) {
    // The folder appears at the top level with an empty parent and path, so the reply does not
    // reveal the closed folder around it. Entries further down keep their real parent, as the next
    // line shows.
    expect(named(await at(page), folder.showName)).toMatchObject({ parentId: '', parentAbsPath: '' })
    expect(named(await at(page, undefined, { showName: '报价' }), '报价')).toMatchObject({ parentId: folder.id })
    expect(names(await at(page, folder))).toEqual([within.showName])
  }
  expect(names(await at(await signedIn(app, 'engineer')))).not.toContain(folder.showName)
})

test('users cannot add a file that others have uploaded', async () => {
  const app = testApp()
  const [sales, engineer] = await Promise.all(['sales', 'engineer'].map((account) => signedIn(app, account)))
  // The address is valid, but the content was sent by another user, so this user has to upload it
  // again. An address outside the app gets the same answer.
  expect(await upload(engineer, await send(sales, 'x'), 'x.txt')).toMatch('重新上传')
  expect(await upload(engineer, 'https://example.com/x.txt', 'x.txt')).toMatch('重新上传')
})

test('a file of a project can be copied into the public area, and deleted from the project', async () => {
  const page = await signedIn(testApp(), 'admin')
  const folder = await newFolder(page, '项目归档')
  const { list } = await ask(page, { resourceAreaId: 2, root: 1, rows: 1000 })
  // Needs a file that this user may delete and that lies directly in the project, not in one of
  // its folders.
  const file = list.find(({ authority, resourceAreaId }) => authority === 2 && resourceAreaId === 4)!
  const into = { parentId: folder.id, parentAbsPath: folder.parentAbsPath }
  // Copying the same file twice succeeds both times and gives two entries.
  for (let i = 0; i < 2; i++) expect(await post(page, 'resourceInfo/synchronization', { ...file, ...into })).toBe('')
  // Chooses a project that has files in folders. Folders are sorted first, so the first entry of
  // its tab is a folder.
  const stage = (
    await ask(page, {
      resourceAreaId: 4,
      root: 1,
      parentId: list.find(({ resourceAreaId }) => resourceAreaId === 5)!.data3,
    })
  ).list[0]
  expect(await post(page, 'resourceInfo/synchronization', { ...stage, ...into })).toBe('')
  const copies = await at(page, folder)
  // Two copies of the file and one of the folder.
  expect(copies.total).toBe(3)
  // Sent without a target, the copy of the folder goes to the top level.
  expect(await post(page, 'resourceInfo/synchronization', stage)).toBe('')
  expect(names(await at(page))).toContain(stage.showName)
  expect((await at(page, named(copies, stage.showName))).total).toBeGreaterThan(0)

  expect(await post(page, 'resourceInfo/delete', { delIds: [file.id] })).toBe('')
  expect((await ask(page, { resourceAreaId: 2, root: 1, rows: 1000 })).list.map(({ id }) => id)).not.toContain(file.id)
  expect(await read(page, named(copies, file.showName))).toBe(await read(page, file))
  const fixed = list.find(({ authority }) => authority === 0)!
  expect(await post(page, 'resourceInfo/delete', { delIds: [fixed.id] })).not.toBe('')
})

test('an order lists its files with the users who uploaded them', async () => {
  const page = await signedIn(testApp(), 'admin')
  const { list: orders } = (await page.json('Api/ordermanagementInfo/queryCustomerList', { page: 1, rows: 100 })).data
  const files = async ({ id, orderNumber }: { id: number; orderNumber: string }) =>
    (
      await page.json('Api/ordermanagementInfo/queryAttachmentList', {
        businessCode: '1025',
        businessIdStr: orderNumber,
        id,
      })
    ).data
  // Not every order needs to have files, so all are asked and the first with a result is examined.
  const found: { list: object[]; totalPage: number }[] = await Promise.all(orders.map(files))
  const {
    list: [file],
    totalPage,
  } = found.find(({ list }) => list.length)!
  expect(totalPage).toBe(1)
  expect(file).toMatchObject({
    showName: expect.stringMatching(/\.csv$/),
    physicalPath: expect.stringMatching(/^http.*\.csv$/),
    createUserName: expect.stringMatching(/./),
  })
})

test('folders can be nested, but not without end, neither by adding nor by moving', async () => {
  const page = await signedIn(testApp(), 'sales')
  const chain = async (levels: number) => {
    const folders = [await newFolder(page, `顶层${levels}`)]
    // Each folder is created in the one before, so the requests must run one after another.
    for (let i = 1; i < levels; i++) folders.push(await newFolder(page, `第${i}层`, folders.at(-1)))
    return folders
  }
  // The last folder of the long chain is at level 50, so one more below it would be at level 51.
  const [long, short] = [await chain(50), await chain(2)]
  const refusal = '文件夹不能超过50层'
  const below = { fileType: 2, resourceAreaId: 1, showName: '更深', parentId: long.at(-1)!.id }
  expect(await post(page, 'resourceInfo/insert', below)).toBe(refusal)
  const move = (parent: Item) => post(page, 'resourceInfo/move', { id: short[0].id, parentId: parent.id })
  // The folder that is moved brings a subfolder along, so two levels are added. Below long[48], at
  // level 49, they would reach 51; below long[47], at level 48, they end at exactly 50. The
  // refused move comes first and leaves the short chain where it was.
  expect([await move(long[48]), await move(long[47])]).toEqual([refusal, ''])
  // Both chains contain a folder of this name, and the search finds the one that now lies at level
  // 50 as well.
  expect((await at(page, undefined, { showName: '第1层' })).total).toBe(2)
})

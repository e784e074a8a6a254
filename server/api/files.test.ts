import { expect, test } from 'vitest'
import type { ResourceInfo } from '@/shared/resources'
import { signedIn, testApp, type Browser } from '../testing'

interface Listed { list: ResourceInfo[]; total: number; totalPage: number }

const ask = async (page: Browser, body: object) => (await page.json('Api/resourceInfo/queryAllList', { page: 1, rows: 10, ...body })).data as Listed
const at = (page: Browser, folder?: ResourceInfo, more: object = {}) => ask(page, { resourceAreaId: 1, ...folder ? { parentId: folder.id } : { root: 1 }, ...more })
const names = ({ list }: Listed) => list.map(({ showName }) => showName)
const named = ({ list }: Listed, name: string) => list.find(({ showName }) => showName === name)!

test('everybody finds the folders that are open to them, with what they may do there', async () => {
  const app = testApp()
  const rights = async (account: string) =>
    Object.fromEntries((await at(await signedIn(app, account))).list.map(({ showName, authority }) => [showName, authority]))
  expect(await rights('admin')).toMatchObject({ 产品资料: 2, 成本核算: 2 })
  const sales = await rights('sales')
  expect(sales).toMatchObject({ 产品资料: 0, 应用工程: 1, 销售工具: 2 })
  expect(sales).not.toHaveProperty('成本核算')
})

test('a list is searched through its folders, filtered, sorted and turned', async () => {
  const page = await signedIn(testApp(), 'sales')
  const top = await at(page)
  const products = named(top, '产品资料')
  expect(names(await at(page, products))).toContain('降压转换器')

  const sheets = await at(page, products, { showName: ' 规格书.PDF ', sortKey: 'createTime', order: 'asc', rows: 7, page: 2 })
  expect([sheets.total, sheets.totalPage, sheets.list.length]).toEqual([80, 12, 7])
  expect(sheets.list.map(({ createTime }) => createTime)).toEqual(sheets.list.map(({ createTime }) => createTime).sort())

  expect((await at(page, undefined, { fileTypes: ['2'] })).list.every(({ fileType }) => fileType === 2)).toBe(true)
  expect((await at(page, undefined, { showName: 'YLY', createUsers: [101] })).total).toBe(0)
  expect((await at(page, undefined, { createTimeStart: '2030-01-01 00:00:00' })).total).toBe(0)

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
  expect([tab, ...within].reduce((sum, { total }) => sum + total, -folders.length)).toBe(ofProject.total)
  expect([tab, ...within].flatMap(names)).toContain(showName)

  // The project of others is closed, and so are its files.
  const everybodys = await ask(await signedIn(app, 'admin'), { resourceAreaId: 2, root: 1, rows: 1000 })
  const mine = new Set((await ask(page, { resourceAreaId: 2, root: 1, rows: 1000 })).list.map(({ data3 }) => data3))
  const other = everybodys.list.find(({ data3 }) => !mine.has(data3))!
  expect((await page.json('Api/resourceInfo/queryAllList', { resourceAreaId: 4, parentId: other.data3 })).code).toBe(500)
  expect((await page.json('Api/resourceInfo/queryAllList', { resourceAreaId: 5, parentId: other.parentId })).code).toBe(500)
})

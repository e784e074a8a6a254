import { expect, test } from 'vitest'
import { signedIn, testApp } from '../testing'

interface Item { type: number; createTime: string; filedName?: string; newValue?: string; followContent?: string }

test('what happens with a customer is told the latest first, without the fields that somebody may not see', async () => {
  const app = testApp()
  const admin = await signedIn(app, 'admin')
  const manager = await signedIn(app, 'chengyue')
  const customerId = String((await manager.json('Api/customer/queryList', { page: 1, rows: 1 })).data.list[0].id)
  const feed = async (page = admin): Promise<Item[]> => (await page.get('Api/customer/findPage', { customerId })).data.list

  await manager.json('Api/customer/edit', { id: customerId, creditLimit: 987 })
  await manager.json('Api/routineFollowUpRecord/save', { customerId, followContent: '送样品', followUpMethod: '上门拜访' })
  const items = await feed()
  expect(items.slice(0, 2)).toEqual(expect.arrayContaining([
    expect.objectContaining({ type: 1, followContent: '送样品' }),
    expect.objectContaining({ type: 2, filedName: '信用额度（万元）', newValue: '987' }),
  ]))
  expect(items.map(({ createTime }) => createTime)).toEqual(items.map(({ createTime }) => createTime).sort().reverse())

  const others = await feed(await signedIn(app, 'engineer'))
  expect(others[0]).toMatchObject({ followContent: '送样品' })
  expect(others.some(({ newValue }) => newValue === '987')).toBe(false)
})

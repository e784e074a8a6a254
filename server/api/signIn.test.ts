/*
 * Walks through a visit from arrival to departure, then checks the filters of the visit list. Both
 * tests share one app and its two sessions, so the visit from the first is still there in the
 * second, which takes its expected rows from the server's own full list.
 */
import { expect, test } from 'vitest'
import { signedIn, testApp, type ReplyData } from '../testing'

const app = testApp()
const sales = await signedIn(app, 'sales')
const admin = await signedIn(app, 'admin')

test('a visit has an arrival and a departure, and only the last of them can be repeated', async () => {
  const customerId = (await sales.get('Api/customer/queryDropDownList')).data[0].key
  const foreign = (await admin.json('Api/customer/queryList', { page: 1, rows: 1000 })).data.list.find(
    ({ chargeUser }: ReplyData) => chargeUser !== 102,
  ).id
  // A customer in someone else's charge is refused, and the next line makes sure that the refused
  // attempt left no open visit behind.
  expect((await sales.json('Api/signIn/save', { customerId: foreign, arriveLocation: '门口' })).code).toBe(500)
  expect((await sales.get('Api/signIn/findNewFinishSignIn')).data).toEqual({})

  const { data: id } = await sales.json('Api/signIn/save', { customerId, arriveLocation: '门口' })
  expect((await sales.json('Api/signIn/save', { customerId, arriveLocation: '门口' })).msg).toBe(
    '您还有未离开的拜访，请先完成离开打卡',
  )
  expect((await sales.get('Api/signIn/findNewFinishSignIn')).data).toMatchObject({
    id,
    customerId,
    arriveLocation: '门口',
    leaveTime: '',
  })
  // Another user's visit is reported as missing, even to the admin.
  expect((await admin.json('Api/signIn/operateLeave', { id, leaveLocation: '别处' })).msg).toBe('打卡记录不存在')

  // While the visit is open only its arrival can be edited; after `operateLeave` only its
  // departure can. The final lookup proves that the refused edits changed nothing.
  expect((await sales.json('Api/signIn/edit', { id, leaveLocation: '楼下' })).msg).toBe('只能更新最近一次打卡')
  expect((await sales.json('Api/signIn/edit', { id, arriveLocation: '前台' })).code).toBe(200)
  expect((await sales.json('Api/signIn/operateLeave', { id, leaveLocation: '楼下' })).code).toBe(200)
  expect((await sales.json('Api/signIn/edit', { id, arriveLocation: '门口' })).msg).toBe('只能更新最近一次打卡')
  expect((await sales.get(`Api/signIn/${id}/findSignIn`)).data).toMatchObject({
    arriveLocation: '前台',
    leaveLocation: '楼下',
  })
})

test('users find the visits that they can see by user, customer and date', async () => {
  const visits = async (query: Record<string, string>, page = admin): Promise<ReplyData[]> =>
    (await page.get('Api/signIn/queryPage', { page: '1', rows: '1000', ...query })).data.list
  expect(new Set((await visits({}, sales)).map(({ createUser }) => createUser))).toEqual(new Set([102]))
  const all = await visits({})
  // The list is newest first, so the last row is the oldest visit. It must have been completed,
  // because the month is cut from its departure time.
  const { customerId, createUser, leaveTime } = all.at(-1)!
  expect(await visits({ customerId })).toEqual(all.filter((visit) => visit.customerId === customerId))
  const month = leaveTime.slice(0, 7)
  expect(await visits({ createUser, leaveTime: `${month}-01#_#${month}-31` })).toEqual(
    all.filter((visit) => visit.createUser === createUser && visit.leaveTime.startsWith(month)),
  )
})

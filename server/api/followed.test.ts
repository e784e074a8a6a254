/*
 * Checks that following and unfollowing show up in the combined list of followed records and in
 * the isFollow flag of each module's own list. Each test creates its own app, so the changes do
 * not affect the others.
 */
import { expect, test } from 'vitest'
import { signedIn, testApp, type ReplyData } from '../testing'

test('followed records are listed together, charts with their points, until the user unfollows them', async () => {
  const admin = await signedIn(testApp(), 'admin')
  const followed = async (): Promise<ReplyData[]> =>
    (await admin.json('Api/workBench/queryPage', { page: 1, rows: 500 })).data.list
  const before = await followed()
  // Compares sets, so each type must occur at least once and no other may appear; the number of
  // records per type is left open.
  expect(new Set(before.map(({ type }) => type))).toEqual(new Set(['0', '1', '2', '3', '6', '7', '8']))
  const { id, statisDefinitionVo } = before.find(({ type }) => type === '3')
  expect(statisDefinitionVo.statisData.length).toBeGreaterThan(3)
  await admin.form('Api/statis/removeStatisticalFollow', { statisticaId: id })
  expect(await followed()).toHaveLength(before.length - 1)
})

test.each([
  ['customer/queryPage', 'customer/addCustomerFollow', 'customer/removeCustomerFollow', 'customerId'],
  ['project/queryPage', 'project/addProjectFollow', 'project/removeProjectFollow', 'projectId'],
  ['statis/queryAllStatis', 'statis/addStatisticalFollow', 'statis/removeStatisticalFollow', 'statisticaId'],
])('%s shows each user what they follow themselves', async (list, add, remove, key) => {
  const app = testApp()
  const [admin, manager] = await Promise.all(['admin', 'chengyue'].map((account) => signedIn(app, account)))
  const rows = async (page = admin): Promise<ReplyData[]> => {
    const { data } = await page.get(`Api/${list}`, { rows: '1000' })
    // Some lists reply with a page that holds the rows in list, others with the bare array.
    return data.list ?? data
  }
  const ofManager = new Set((await rows(manager)).filter(({ isFollow }) => isFollow === '0').map(({ id }) => id))
  // Starts from a record that neither user follows, so a flag of 1 can only come from the request
  // below, and the manager's 0 shows that following is personal.
  const { id } = (await rows()).find((row) => row.isFollow === '0' && ofManager.has(row.id))
  const stars = async () =>
    (await Promise.all([rows(), rows(manager)])).map((all) => all.find((row) => row.id === id).isFollow)
  await admin.form(`Api/${add}`, { [key]: id })
  expect(await stars()).toEqual(['1', '0'])
  await admin.form(`Api/${remove}`, { [key]: id })
  expect(await stars()).toEqual(['0', '0'])
})

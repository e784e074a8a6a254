/*
 * Checks discussions, linked records and mentions through the same requests that pages send. Each
 * test builds its own app and signs in several accounts, so that what one may do can be held
 * against what another may not. Refusals show as code 500 in the reply. Where no request tells
 * enough, the test looks into the app's `world` directly.
 */
import { expect, test } from 'vitest'
import { tasks } from '../data/task'
import { messages } from '../store/messages'
import { signedIn, testApp, type ReplyData } from '../testing'

test('only users who can read a record can read and join its discussion', async () => {
  const app = testApp()
  const [admin, sales] = await Promise.all([signedIn(app, 'admin'), signedIn(app, 'sales')])
  const about = { businessCode: '1005', businessId: 3 }
  const discussion = async () => (await admin.get('Api/bugList/3/findBugList')).data.commentList
  // Counted beforehand, because the bug may already have comments.
  const before = (await discussion()).length

  const { data: id } = await admin.json('Api/comment/save', {
    ...about,
    commentContent: ' 已复测 ',
    bizAttachmentVoList: [{ dicKey: 'velmor_sample-prices-1.csv', dicValue: 'x.csv(1.0Kb)' }],
  })
  // The new comment has to be the last one, with its text kept including the blanks around it.
  expect(await discussion()).toHaveLength(before + 1)
  expect((await discussion()).at(-1)).toMatchObject({
    id,
    commentContent: ' 已复测 ',
    createUserName: '沈砚秋',
    bizAttachmentList: [
      { businessCode: '1014', businessId: id, dicKey: expect.stringContaining('/store/velmor_sample-prices-1.csv') },
    ],
  })

  // Sales may neither write, read, delete nor mention here. The admin may, yet a comment with
  // neither text nor file is refused, and so is a file whose key is a foreign address.
  for (const refused of [
    sales.json('Api/comment/save', { ...about, commentContent: '我也看看' }),
    sales.get('Api/comment/queryPage', { businessCode: '1005', businessId: '3' }),
    sales.json('Api/comment/deleteComment', { id }),
    admin.json('Api/comment/save', about),
    admin.json('Api/comment/save', { ...about, bizAttachmentVoList: [{ dicKey: 'https://example.com/x.csv' }] }),
    sales.json('Api/comment/sendMessage', {
      businessCode: '1005',
      businessIdStr: '3',
      commentContent: '看',
      ids: [101],
    }),
  ])
    expect(await refused).toMatchObject({ code: 500 })

  // Once the bug is gone its discussion is closed to everybody, even to the admin who could read
  // it before.
  expect((await admin.form('Api/bugList/delete', { ids: 3 })).code).toBe(200)
  for (const page of [admin, sales])
    expect((await page.get('Api/comment/queryPage', { businessCode: '1005', businessId: '3' })).code).toBe(500)
})

test('linked records show each other, but only to users who can read both', async () => {
  const app = testApp()
  const [admin, sales] = await Promise.all([signedIn(app, 'admin'), signedIn(app, 'sales')])
  const related = async (page: typeof admin, mainBusinessCode: string, mainBusinessId: number) =>
    (await page.json('Api/bizRelative/getAllRelative', { mainBusinessCode, mainBusinessId })).data
  // Follows the link one way, from bug 3 to a demand, and then back from that demand to the bug.
  const [demand] = (await related(admin, '1005', 3))['1002']
  expect((await related(admin, '1002', demand.id))['1005']).toContainEqual(expect.objectContaining({ id: 3 }))

  // Sales staff see their demands, but no bugs.
  const demandIds = (await sales.get('Api/demand/queryDropDownList')).data.map(({ key }: ReplyData) => key)
  const bugsOf = (page: typeof admin) =>
    Promise.all(demandIds.map(async (id: number) => (await related(page, '1002', id))['1005'] ?? []))
  // The admin's result comes first for a reason: it proves that these demands do have bugs,
  // without which the empty list for sales would show nothing.
  expect((await bugsOf(admin)).flat()).not.toEqual([])
  expect((await bugsOf(sales)).flat()).toEqual([])

  // Names a product but no relation, so the link found below must come from saving the bug. The id
  // is sent as a text and still matches 7.
  const { data: id } = await admin.json('Api/bugList/save', {
    bugTitle: '待机电流偏大',
    severity: '100500020003',
    productId: '7',
  })
  expect((await related(admin, '1007', 7))['1005']).toContainEqual(expect.objectContaining({ id }))
})

test('a mention in the discussion of an approval point notifies the colleague and links to the point', async () => {
  const app = testApp()
  const admin = await signedIn(app, 'admin')
  const { nodeId, points } = app.world
    .table(tasks)
    .all()
    .find((task) => task.points.length)!
  const about = { businessCode: 1022, commentContent: '@陆知遥 请看' }
  expect((await admin.json('Api/comment/save', { ...about, businessId: points[0].id, commentType: 0 })).code).toBe(200)
  // The comment belongs to the point, whereas the message is sent for the node; the link in the
  // card must bring both together.
  expect((await admin.json('Api/comment/sendMessage', { ...about, businessIdStr: nodeId, ids: [102] })).code).toBe(200)
  const { userId, card } = app.world.table(messages).all().at(-1)!
  expect([userId, card.url]).toEqual([102, `?userId=102&type=3&taskId=${nodeId}&pointId=${points[0].id}`])
})

test('a mention counts as unread for colleagues, but neither for its author nor for another firm', async () => {
  const app = testApp()
  const pages = await Promise.all(['sales', 'admin', 'partner'].map((account) => signedIn(app, account)))
  const unread = () =>
    Promise.all(pages.map(async (page) => (await page.get('Api/workBench/getIsReadNum')).data as number))
  const before = await unread()
  const ids = [102, 101, 201]
  const notified: number[] = []
  // Listening has to begin before the message is sent, or the notices would be missed.
  for (const id of ids) app.world.notices.listen(id, () => notified.push(id))
  await pages[1].json('Api/comment/sendMessage', { businessCode: '1003', businessId: 1, commentContent: '@', ids })
  // Compares differences, as accounts may start with unread messages. The order is that of
  // `pages`: sales gains one, the author and the partner none.
  expect((await unread()).map((count, i) => count - before[i])).toEqual([1, 0, 0])
  // The author is notified too, although the count stays the same, and comes before 102 despite
  // the order of `ids`. 201 hears nothing.
  expect(notified).toEqual([101, 102])
})

/*
 * Checks the order in which list operations return their rows, for the sending and the receiving
 * firm. The set-up changes the shared world directly, before any case runs; the cases then only
 * query it, so they can share one app and two sessions.
 */
import { expect, test } from 'vitest'
import { customers } from '../data/customer'
import { quotations, shipments } from '../data/orders'
import { partnerFirm } from '../data/people'
import { signedIn, testApp, type ReplyData } from '../testing'

const app = testApp()
const pages = { admin: await signedIn(app, 'admin'), partner: await signedIn(app, 'partner') }

// The partner firm gets some of the quotations and shipments.
const { id: partner } = app.world
  .table(customers)
  .all()
  .find(({ customerName }) => customerName === partnerFirm.name)!
// `i % 7` spreads the times over the 10th to the 16th and starts again at the 10th for row 7, so
// the stored rows are not already in order and some times are equal.
for (const [i, each] of app.world.table(quotations).all().slice(0, 50).entries())
  Object.assign(each, { customerName: partner, updateTime: `2026-06-1${i % 7} 10:00:00` })
for (const each of app.world.table(shipments).all().slice(0, 50)) each.customerName = partner

const files = { resourceAreaId: 1, fileTypes: [0, 1], sortKey: 'fileSize' }

// Without a last column, descending order is expected. The final case sorts by time but checks
// that folders come first.
test.each<[operation: string, account: keyof typeof pages, body: object, key: string, order?: 'asc']>([
  ['customer/queryList', 'admin', {}, 'createTime'],
  ['ordermanagementInfo/queryCustomerList', 'admin', { orderBy: 'receiveTime' }, 'receiveTime'],
  ['ordermanagementInfo/querySupplierList', 'partner', { orderBy: 'receiveTime' }, 'receiveTime'],
  ['ordermanagementOutstock/querySupplierList', 'admin', {}, 'createTime'],
  ['ordermanagementOutstock/queryCustomerList', 'partner', {}, 'createTime'],
  ['ordermanagementShowPrice/queryListForSupplier', 'admin', {}, 'updateTime'],
  ['ordermanagementShowPrice/queryListForTerminal', 'partner', {}, 'updateTime'],
  ['workBench/queryMessagePage', 'admin', {}, 'reminderTime'],
  ['workBench/queryPage', 'admin', {}, 'createTime'],
  ['resourceInfo/queryAllList', 'admin', { ...files, order: 'desc' }, 'fileSize'],
  ['resourceInfo/queryAllList', 'admin', { ...files, order: 'asc' }, 'fileSize', 'asc'],
  ['resourceInfo/queryAllList', 'admin', { resourceAreaId: 1, order: 'desc', sortKey: 'createTime' }, 'isFolder'],
])('%s for %s with %j is sorted by %s', async (operation, account, body, key, order) => {
  const { data } = await pages[account].json(`Api/${operation}`, { page: 1, rows: 1000, ...body })
  // A folder counts as 1 and a file as 0, so descending order means folders before files.
  const values: (string | number)[] = data.list.map((row: ReplyData) =>
    key === 'isFolder' ? Number(row.fileType === 2) : row[key],
  )
  // A column with a single value would look sorted in whatever order the rows came.
  expect(new Set(values).size).toBeGreaterThan(1)
  // Sorts a copy, because `sort` works in place and would otherwise change the values under test.
  // The comparison handles both texts and numbers.
  const sorted = [...values].sort((a, b) => (a < b ? -1 : Number(a > b)))
  expect(values).toEqual(order === 'asc' ? sorted : sorted.reverse())
})

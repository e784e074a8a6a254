/*
 * Tests work reports through the API: lists and filters, review, changes by author and reviewer,
 * periods, and refused input. The tests share one app and four sessions, so reports saved by one
 * test are still there for the next. The helpers `list`, `find` and `save` hide the request
 * formats; `save` starts from valid values that a test overrides in part.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { PERIOD, periodDays } from '@/shared/dates'
import { DEMANDS } from '@/shared/modules'
import { workReports } from '../data/workReport'
import { dayFromNow, signedIn, testApp, type Browser, type ReplyData } from '../testing'

const app = testApp()
const [admin, sales, engineer, manager] = await Promise.all(
  ['admin', 'sales', 'engineer', 'chengyue'].map((account) => signedIn(app, account)),
)
/**
 * The ids of the users behind three of the sessions, needed where a request or reply names a user.
 */
const [SALES, ENGINEER, MANAGER] = [102, 103, 104]

/**
 * The reply groups reports by day, as in [{ day1: [a, b] }, { day2: [c] }], and this flattens it
 * to [a, b, c] in the same order. List type 1 holds the reports that the user has received.
 */
const list = async (page: Browser, query: Record<string, string> = {}): Promise<ReplyData[]> =>
  (await page.get('Api/workReport/queryListForApp', { listType: '1', ...query })).data.flatMap((day: object) =>
    Object.values(day).flat(),
  )
const find = async (page: Browser, id: number) => (await page.get(`Api/workReport/${id}/findWorkReport`)).data
/**
 * The defaults form a valid report for today, so when a test overrides one field and is refused,
 * that field is the cause.
 */
const save = async (page: Browser, more: object = {}) =>
  page.json('Api/workReport/save', {
    reportType: '1',
    reportDate: dayFromNow(0),
    reviewUser: MANAGER,
    workReportUserList: [],
    deptId: [],
    workSummary: '',
    workReportContentList: [],
    ...more,
  })

test('all users have received and written reports about existing records', async () => {
  for (const page of [admin, sales, engineer]) {
    for (const listType of ['1', '2']) expect((await list(page, { listType })).length, listType).toBeGreaterThan(5)
  }
  const { data } = await sales.get('Api/workReport/queryListForApp', { listType: '1' })
  const days = data.map((day: object) => Object.keys(day)[0])
  // This one comparison checks two things: no day appears twice, and the newest day comes first.
  expect(days).toEqual([...new Set(days)].sort().reverse())
  const items = app.world
    .table(workReports)
    .all()
    .flatMap((report) => report.items)
  expect(new Set(items.map(({ businessCode }) => businessCode))).toEqual(new Set(['1011', '1002', '1003', '1001']))
  // In a report of the engineer's own, each item must show the name of the record it is about.
  const [{ id }] = await list(engineer, { listType: '2' })
  for (const { associateName } of (await find(engineer, id)).workReportContentList) expect(associateName).toBeTruthy()
})

test('the filter narrows the reports down by all that it offers', async () => {
  // The unfiltered list is the yardstick: each filter on the server must give the same rows in the
  // same order as filtering this list here.
  const all = await list(manager)
  const [first, last] = periodDays(PERIOD.lastMonth)!
  const month = first.slice(0, 7)
  expect(new Set(all.map(({ createUser }) => createUser)).size).toBeGreaterThan(1)
  for (const [query, isIt] of [
    [{ reportType: '2' }, (row: ReplyData) => row.reportType === '2'],
    [{ reportState: '0' }, (row: ReplyData) => row.reportState === '0'],
    [{ submitUser: String(SALES) }, (row: ReplyData) => row.createUser === SALES],
    [{ submitTime: `${first}#_#${last}` }, (row: ReplyData) => row.createTime.startsWith(month)],
  ] as const) {
    const found = await list(manager, query)
    expect(found).toEqual(all.filter(isIt))
    // Without this check, a filter that finds nothing would pass whenever the yardstick has no
    // such rows either.
    expect(found.length).toBeGreaterThan(0)
  }
  const monthly = await list(manager, { reportDateScreen: `${first}#_#${last}`, reportType: '3' })
  expect(monthly.length).toBeGreaterThan(0)
  // A report is found when its period merely overlaps the range: one for the whole month also
  // turns up for the 10th to the 12th.
  expect(await list(manager, { reportDateScreen: `${month}-10#_#${month}-12`, reportType: '3' })).toEqual(monthly)
  for (const { id } of monthly)
    expect(await find(manager, id)).toMatchObject({ reportDate: dayjs(first).format('YYYY年M月') })
})

// The steps build on each other: the report is saved, reviewed, given a state by the reviewer,
// edited by its author and finally deleted.
test('a report is reviewed once, by its reviewer, and changed only by its author', async () => {
  const demand = (await sales.get('Api/demand/queryDropDownList')).data[0]
  const item = { businessCode: DEMANDS, businessId: demand.key, workReportContent: '送样' }
  const { data: id } = await save(sales, { workReportUserList: [{ userId: ENGINEER }], workReportContentList: [item] })
  // The reviewer and recipients of the report just saved come back, without its content.
  expect((await sales.get('Api/workReport/1/findBizWorkReport')).data).toEqual({
    reviewUser: MANAGER,
    deptId: [],
    workReportUserList: [{ userId: ENGINEER }],
  })
  expect((await list(engineer))[0]).toMatchObject({ id, reportState: '0', createUser: SALES })
  // Even the admin gets nothing, being neither author, reviewer nor recipient of this report.
  expect(await find(admin, id)).toBeUndefined()

  // The engineer may read the report but not review it. The manager succeeds once, and the second
  // attempt is refused because the state has changed.
  const review = (page: Browser) => page.form('Api/workReport/reviewWorkReport', { id: String(id) })
  expect((await review(engineer)).msg).toBe('您无权限批阅该报告')
  expect((await review(manager)).code).toBe(200)
  expect((await review(manager)).msg).toBe('该报告已批阅')

  // The stored item has an id and a first state of '1'; the id is needed below to address this
  // item.
  const [stored] = (await find(sales, id)).workReportContentList
  expect(stored).toMatchObject({ ...item, associateName: demand.value, reportContentState: '1' })
  const state = {
    id,
    workReportContentList: [{ id: stored.reportContentId, reportContentState: 3, reportExplain: '客户取消' }],
  }
  expect((await engineer.json('Api/workReport/editWorkReportContent', state)).code).toBe(500)
  expect((await manager.json('Api/workReport/editWorkReportContent', state)).code).toBe(200)

  // `stored` was read before the manager's change, so it still carries state '1'. The result below
  // must keep '3' and the explanation, which shows that an author's edit does not undo the
  // reviewer's entry. The second item has no id and is added as new.
  const edit = { id, workSummary: '完成', workReportContentList: [{ ...stored, workReportContent: '已送样' }, item] }
  expect((await manager.json('Api/workReport/edit', edit)).msg).toBe('只能修改自己的报告')
  expect((await sales.json('Api/workReport/edit', edit)).code).toBe(200)
  expect(await find(manager, id)).toMatchObject({
    workSummary: '完成',
    reportState: '1',
    workReportContentList: [
      { workReportContent: '已送样', reportContentState: '3', reportExplain: '客户取消' },
      { workReportContent: '送样', reportContentState: '1' },
    ],
  })
  // The reviewer cannot delete the report; its author can, even after the review.
  expect((await manager.json('Api/workReport/delete', { ids: [id] })).code).toBe(500)
  expect((await sales.json('Api/workReport/delete', { ids: [id] })).code).toBe(200)
  expect(await find(sales, id)).toBeUndefined()
})

test('a report covers the chosen period, and records that its author can see', async () => {
  // The first week and the first month offered supply the dates, so the test does not have to work
  // out periods itself.
  const [[week], [month]] = await Promise.all(
    ['findWeekList', 'findMonthList'].map(async (periods) => (await sales.get(`Api/workReport/${periods}`)).data),
  )
  for (const [reportType, { dateRange: reportDate, startDate: reportStartDate, endDate: reportEndDate, thWeek }] of [
    ['2', week],
    ['3', month],
  ]) {
    expect((await save(sales, { reportType, reportDate, reportStartDate, reportEndDate, thWeek })).code).toBe(200)
    expect(
      (await list(manager, { reportType, reportDateScreen: `${reportStartDate}#_#${reportEndDate}` }))[0].createUser,
    ).toBe(SALES)
  }
  const [demand] = (await sales.get('Api/demand/queryDropDownList')).data
  // This request names its demands in a list of their own and sends no content list, as
  // `undefined` is dropped from JSON. The reply must still show them as ordinary content items.
  const { data: older } = await save(sales, {
    workReportContentList: undefined,
    workReportDemandList: [{ demandId: demand.key }],
  })
  expect((await find(sales, older)).workReportContentList).toMatchObject([
    { businessCode: DEMANDS, associateName: demand.value },
  ])

  // A customer that the admin can see but that is in someone else's charge serves as a record the
  // author may not refer to.
  const foreign = (await admin.json('Api/customer/queryList', { page: 1, rows: 1000 })).data.list.find(
    ({ chargeUser }: ReplyData) => chargeUser !== SALES,
  )
  // Each case spoils one aspect of a valid report: an unreadable date, a period that ends six days
  // before it starts, one spanning thousands of years, an unknown type, a reviewer, a department,
  // and a record closed to the author. The JSON text in the assertion tells which case failed.
  for (const wrong of [
    { reportDate: '昨天' },
    { reportType: '2', reportStartDate: dayFromNow(0), reportEndDate: dayFromNow(-6) },
    { reportType: '2', reportStartDate: '0001-01-01', reportEndDate: '9999-12-31' },
    { reportType: '4' },
    { reviewUser: 201 },
    { deptId: [21] },
    { workReportContentList: [{ businessCode: '1003', businessId: foreign.id }] },
  ])
    expect((await save(sales, wrong)).code, JSON.stringify(wrong)).toBe(500)
})

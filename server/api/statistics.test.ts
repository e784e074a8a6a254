/*
 * Tests charts through the same requests that a page makes: find a chart's id by its title, then
 * ask for its points. The tests cover the order of points, the effect of new records and
 * decisions, the filters, and what users with fewer rights get. `idOf` and `points` do the lookups
 * for almost all of them.
 */
import { expect, test } from 'vitest'
import { PERIOD, periodDays } from '@/shared/dates'
import { demands } from '../data/demand'
import { boundDevices, restrictedTo } from '../data/people'
import { browser, signedIn, testApp, type Browser, type ReplyData } from '../testing'

/**
 * A chart that the user is not offered gives the text 'undefined', which the tests on rights below
 * expect.
 */
const idOf = async (page: Browser, title: string) =>
  String(
    (await page.get('Api/statis/queryAllStatis')).data.find(
      ({ statisticalTableTitle }: ReplyData) => statisticalTableTitle === title,
    )?.id,
  )
/**
 * Turns the points into an object from label to value. A chart without points has null as its
 * data, and `&&` passes that on.
 */
const points = async (page: Browser, title: string, conditionMap = {}): Promise<Record<string, number>> => {
  const { data } = await page.json('Api/statis/queryStatisData', { statisId: await idOf(page, title), conditionMap })
  return data && Object.fromEntries(data.statisData.map(({ x, y }: ReplyData) => [x, y]))
}

test('a ranking starts with the largest value', async () => {
  // Object keys that are not whole numbers keep their insertion order, so the values are still in
  // the order of the reply.
  const values = Object.values(await points(await signedIn(testApp(), 'admin'), '客户预计用量排行（K/年）'))
  expect(values.length).toBeGreaterThan(5)
  expect(values).toEqual(values.toSorted((a, b) => b - a))
})

test('charts follow the records: a new customer counts, and so does a decision', async () => {
  const admin = await signedIn(testApp(), 'admin')
  const [industries, today] = [await points(admin, '客户行业分布'), { createTime: '1' }]
  // With no match before the save, the same filter must afterwards count just the new customer.
  expect(await points(admin, '客户行业分布', today)).toBeNull()
  const { code } = await admin.json('Api/customer/save', {
    customerName: '新客户',
    customerIndustry: '汽车电子',
    cooperationState: '初访',
  })
  expect(code).toBe(200)
  expect(await points(admin, '客户行业分布')).toEqual({ ...industries, 汽车电子: industries.汽车电子 + 1 })
  expect(await points(admin, '客户行业分布', today)).toEqual({ 汽车电子: 1 })

  const results = await points(admin, '审批结果')
  const { list } = (await admin.get('Api/workBench/getToDoByUser')).data
  const { approvalId, flowId } = list.find(
    ({ approvalName, userName }: ReplyData) => approvalName === '出差申请' && userName === '程越',
  )
  await admin.json('Api/approval/flowAgree', { approvalId, flowId })
  // Agreeing to this request completes it, so one approval moves from one group to the other and
  // the remaining groups stay as they were.
  expect(await points(admin, '审批结果')).toEqual({
    ...results,
    审批中: results.审批中 - 1,
    已同意: results.已同意 + 1,
  })
})

test('every filter of a chart reduces its total, with options from the URL that it names', async () => {
  const admin = await signedIn(testApp(), 'admin')
  const total = (found: Record<string, number> | null) => Object.values(found ?? {}).reduce((sum, y) => sum + y, 0)
  const all = total(await points(admin, '需求进展'))
  const conditions: ReplyData[] = (
    await admin.json('Api/statis/queryStatisCondition', { statisId: await idOf(admin, '需求进展'), conditionMap: {} })
  ).data
  expect(conditions.map(({ fieldType }) => fieldType)).toEqual([3, 1000, 9, 5])
  for (const { fieldType, formCode, dictionaryList, apiRest } of conditions) {
    // Options come from the field's dictionary; a field without one starts with a single choice,
    // the range of last month.
    const choices: ReplyData[] = dictionaryList?.map(({ dicKey }: ReplyData) => dicKey) ?? [
      periodDays(PERIOD.lastMonth)!.join('#_#'),
    ]
    // The options behind the URL replace that single choice. `slice(1)` drops the leading slash,
    // and the reply is either a plain list with keys or a page of records with ids.
    if (apiRest) {
      const { data } = (await (await admin.request(apiRest.slice(1))).json()) as ReplyData
      choices.splice(
        0,
        1,
        ...(fieldType === 9 ? data.map(({ key }: ReplyData) => key) : data.list.map(({ id }: ReplyData) => id)),
      )
    }
    const found = await Promise.all(
      choices.map(async (choice) => total(await points(admin, '需求进展', { [formCode]: choice }))),
    )
    // Even the largest result must be below the unfiltered total, so no option may be ignored, and
    // at least one option must match something. `formCode` names the filter that failed.
    expect(Math.max(...found), formCode).toBeLessThan(all)
    expect(Math.max(...found), formCode).toBeGreaterThan(0)
  }
})

test('charts do not reveal the number of records that the user may not view', async () => {
  const app = testApp()
  const finance = browser(app)
  await finance.form('Api/login/login', { account: 'qiaoyi', password: 'velmor1', deviceId: boundDevices[112][0] })
  expect(await idOf(finance, '客户行业分布')).toBe('1')
  expect(await idOf(finance, '需求进展')).toBe('undefined')
  // Asks for a chart by its id, because leaving it out of the list is not enough: a user without
  // access, a user with other rights and a visitor who has not signed in must all be refused.
  for (const page of [finance, await signedIn(app, 'sales'), browser(app)]) {
    expect((await page.json('Api/statis/queryStatisData', { statisId: 3 })).code).not.toBe(200)
  }
})

test('charts do not add up fields that the user may not read', async () => {
  const [admin, manager] = await Promise.all(['admin', 'chengyue'].map((account) => signedIn(testApp(), account)))
  const field = demands.fields.find(({ formCode }) => formCode === 'productBatch')!
  const title = '客户预计用量排行（K/年）'
  // Shows that the manager gets this chart at first, so that its absence below is due to the
  // restriction.
  expect(await points(manager, title)).not.toBeNull()
  Object.assign(field, restrictedTo({ editors: [101] }))
  try {
    expect(await points(admin, title)).not.toBeNull()
    expect(await idOf(manager, title)).toBe('undefined')
  } finally {
    // The field definition belongs to the imported module and not to one app, so the restriction
    // would carry over to later tests if it were not removed, even after a failure.
    field.confAccountFieldAuthorityList = undefined
  }
})

/*
 * Checks that pages which report the same records in different groupings agree with each other.
 * The tests fetch rows through `rowsOf`, add up a column with `sum` and compare the totals, so
 * they depend on relations between pages and not on fixed amounts. Each test builds its own app,
 * and the one that saves a demand uses that app for both of its users.
 */
import { expect, test } from 'vitest'
import type { FieldConf } from '@/shared/fieldConf'
import { signedIn, testApp, type Browser, type ReplyData } from '../testing'

/**
 * Derived from the clock, so the forecasts asked for lie ahead of the current date: a run in 2026
 * asks for 2027-01-01.
 */
const nextYear = `${new Date().getFullYear() + 1}-01-01`

/**
 * Asks for up to 1000 rows at once, because a total over part of the rows would not match the
 * other reports. `body` is spread last, so a caller can override the paging.
 */
const rowsOf = async (page: Browser, path: string, body: object): Promise<ReplyData[]> =>
  (await page.json(path, { page: 1, rows: 1000, ...body })).data.list
const sum = (rows: ReplyData[], key: string) => rows.reduce((total, row) => total + row[key], 0)

test('forecasts have the same totals by salesperson, product, month and quarter', async () => {
  const admin = await signedIn(testApp(), 'admin')
  const business = await rowsOf(admin, 'Api/businessForecast/getList', { month: nextYear, createUserList: [] })
  const salespeople = (await admin.get('Api/businessForecast/getUserForAddPermission')).data.viewUserAuthorityList
  const bySalesperson = await Promise.all(
    salespeople.map(({ key }: ReplyData) =>
      rowsOf(admin, 'Api/businessForecast/getList', { month: nextYear, createUserList: [key] }),
    ),
  )
  // The lists come in different orders, so the ids are sorted before comparison. A row that is
  // missing, or that appears under two salespeople, makes this fail.
  expect(
    bySalesperson
      .flat()
      .map(({ id }) => id)
      .sort(),
  ).toEqual(business.map(({ id }) => id).sort())

  const summary = await rowsOf(admin, 'Api/summaryForecast/getList', { month: nextYear })
  const [{ productId, r2ForecastAmount: amount }] = summary
  expect(amount).toBe(
    sum(
      business.filter((row) => row.productId === productId),
      'r2ForecastAmount',
    ),
  )
  // Cash is compared with a tolerance of 0.05, since adding fractions in a different order can
  // give slightly different sums.
  expect(sum(summary, 'totalForecastTotalCash')).toBeCloseTo(sum(business, 'totalForecastTotalCash'), 1)

  const year = await rowsOf(admin, 'Api/summaryForecastYear/getList', { year: nextYear })
  // Three consecutive months, r1 to r3, must add up to the first quarter of the yearly report.
  const quarter = ['r1', 'r2', 'r3'].reduce((total, code) => total + sum(summary, `${code}ForecastAmount`), 0)
  expect(sum(year, 'r1ForecastAmount')).toBe(quarter)
})

test('a demand in production adds a forecast, which only users who can see its customer get', async () => {
  const app = testApp()
  const admin = await signedIn(app, 'admin')
  const sales = await signedIn(app, 'sales')
  const forecasts = (page: Browser) => rowsOf(page, 'Api/businessForecast/getList', { month: nextYear })
  // Comparing sets shows that the sales user gets at least one forecast and that all of them have
  // the same creator.
  expect(new Set((await forecasts(sales)).map(({ createUserName }) => createUserName))).toEqual(new Set(['陆知遥']))

  const [customer] = await rowsOf(admin, 'Api/customer/queryList', { chargeUser: [104] })
  const [product] = await rowsOf(admin, 'Api/product/queryList', {})
  await admin.json('Api/demand/save', {
    demandTitle: '新车型',
    customerId: customer.id,
    productId: product.id,
    productBatch: 120,
    demandState: '量产',
  })
  // Relies on the demand list starting with the newest record. The forecast of a demand carries
  // the demand's own id, which is how it is found below.
  const [{ id }] = await rowsOf(admin, 'Api/demand/queryList', {})
  expect((await forecasts(admin)).find((row) => row.id === id)).toMatchObject({
    customerName: customer.customerName,
    productModel: product.productModel,
  })
  expect((await forecasts(sales)).find((row) => row.id === id)).toBeUndefined()
})

test('the quantities to be returned are the same by product, packager and order, and match the orders', async () => {
  const admin = await signedIn(testApp(), 'admin')
  const plans = await Promise.all(
    ['105911', '105912', '105913'].map((tabType) => rowsOf(admin, 'Api/returnPlan/queryList', { tabType })),
  )
  const orders = await rowsOf(admin, 'Api/unonlineSummary/queryList', {})
  const due = sum(orders, 'orderAmount') - sum(orders, 'returnedAmount')
  // Without this, the comparisons below would also pass if nothing were due at all.
  expect(due).toBeGreaterThan(0)
  for (const plan of plans) {
    expect(sum(plan, 'dueAmount')).toBe(due)
    // The five weeks together must hold the whole quantity due, so nothing may fall outside them.
    expect(['week1', 'week2', 'week3', 'week4', 'week5'].reduce((total, week) => total + sum(plan, week), 0)).toBe(due)
  }
  const lots = await rowsOf(admin, 'Api/fzProgressSummary/queryList', { pageListType: '1' })
  expect(sum(lots, 'amount')).toBe(sum(orders, 'onLineAmount'))
})

test('forms link wafer lots as engineering batches, with their progress', async () => {
  const admin = await signedIn(testApp(), 'admin')
  const choices = (await admin.get('Api/engineerBatchProgress/queryDropDownList', { rows: '50', page: '1' })).data
  const [{ key, value }] = choices
  expect(choices).toHaveLength(50)
  const body = { authScope: '', fieldDataAuthorityList: [], engineeringBatchProgressTitle: value }
  expect((await admin.json('Api/engineeringBatchProgress/queryDropDownListJurisdiction', body)).data).toEqual([
    { key, value },
  ])

  const fields: FieldConf[] = (await admin.get('Api/engineerBatchProgress/queryFieldConf')).data
  const batch = (await admin.get(`Api/engineerBatchProgress/${key}/findEngineeringBatchProgress`)).data
  // Each configured field needs a truthy value in the batch; a zero or an empty text would be
  // listed here.
  expect(fields.filter(({ formCode }) => !batch[formCode])).toEqual([])
  const [lot] = (await rowsOf(admin, 'Api/fabData/queryList', { businessCode: '103101', showName: batch.fab })).filter(
    ({ id }) => id === key,
  )
  expect(batch).toMatchObject({
    waferLotNo: value,
    productModel: lot.productModel,
    layers: lot.layers,
    outDate: lot.outDate,
  })
})

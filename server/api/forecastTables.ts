/** Sales forecasts, calculated from the demands in production. */
import dayjs from 'dayjs'
import { customers } from '../data/customer'
import { demands, type Demand } from '../data/demand'
import { products, type Product } from '../data/product'
import type { Context } from '../store/area'
import { columns, group, keyOf, number, relation, select } from '../store/fields'
import { Random } from '../store/random'
import { visibleOwners } from '../store/rights'

/** What a salesperson expects to sell of one product to one customer. */
export interface Forecast {
  demand: Demand
  product: Product
  createUser: number
}

const IN_PRODUCTION = ['小批量', '量产'].map((state) => keyOf(demands.fields, 'demandState', state))

/** Returns the forecasts that the user can see. */
export function forecasts(ctx: Context): Forecast[] {
  const { world, user } = ctx
  const userIds = visibleOwners(ctx)
  return world
    .table(demands)
    .ofFirm(user.accKey)
    .flatMap((demand) => {
      const createUser = world.table(customers).find(demand.customerId)?.chargeUser
      const product = world.table(products).find(demand.productId)
      if (!IN_PRODUCTION.includes(demand.demandState) || !createUser || !product) return []
      return userIds && !userIds.has(createUser) ? [] : [{ demand, product, createUser }]
    })
}

/**
 * Returns the quantity expected in a month, such as "2027-01": a twelfth of the year's demand, with random variations.
 */
function amountIn({ demand }: Forecast, month: string) {
  if (month < demand.createTime.slice(0, 7)) return 0
  const season = new Random(`forecast ${demand.id} ${month}`).whole(60, 140) / 100
  return Math.round(((Number(demand.productBatch) * 10) / 12) * season) * 100
}

/**
 * Returns the share of a month's quantity that has been shipped: all of it for past months, and in proportion to the
 * days for the current one.
 */
function shippedShare(month: string) {
  const today = dayjs()
  const current = today.format('YYYY-MM')
  return month === current ? today.date() / today.daysInMonth() : Number(month < current)
}

/** A group of columns with the months that it adds up. */
interface Span {
  code: string
  name: string
  months: string[]
}

const monthsFrom = (first: string, count: number) =>
  Array.from({ length: count }, (_, i) => dayjs(first).add(i, 'month').format('YYYY-MM'))

/** The period of a forecast: a month and the five after it, or the quarters of a year. */
export interface ForecastPeriod {
  spans: Span[]
  month?: string
}

export const monthly = (first: string): ForecastPeriod => ({
  month: first.slice(0, 7),
  spans: monthsFrom(first, 6).map((month, i) => ({
    code: `r${i + 1}`,
    name: dayjs(month).format('YYYY年M月'),
    months: [month],
  })),
})

export const yearly = (first: string): ForecastPeriod => ({
  spans: [...'一二三四'].map((name, i) => ({
    code: `r${i + 1}`,
    name: `第${name}季度`,
    months: monthsFrom(first, 12).slice(3 * i, 3 * i + 3),
  })),
})

const sum = <T>(list: T[], of: (item: T) => number) => list.reduce((total, item) => total + of(item), 0)
const inCents = (amount: number) => Math.round(amount * 100) / 100

/** Returns a row that adds up forecasts of the same product. */
function rowOf(id: number, all: Forecast[], { spans, month }: ForecastPeriod) {
  const [{ demand, product, createUser }] = all
  const price = Number(product.unitPrice)
  const amounts = spans.map(({ months }) => sum(all, (forecast) => sum(months, (each) => amountIn(forecast, each))))
  const due = month ? amounts[0] : 0
  const shipped = month ? Math.round((due * shippedShare(month)) / 100) * 100 : 0
  const total = sum(amounts, (amount) => amount)
  return {
    id,
    createUser,
    customerId: demand.customerId,
    productId: product.id,
    productCategory: product.productCategory,
    productPrice: price,
    currentMonthAmount: due,
    currentMonthShip: shipped,
    currentMonthRemain: due - shipped,
    ...Object.fromEntries(
      spans.flatMap(({ code }, i) => [
        [`${code}ForecastAmount`, amounts[i]],
        [`${code}ForecastPrice`, price],
        [`${code}ForecastTotalCash`, inCents(amounts[i] * price)],
      ]),
    ),
    totalForecastAmount: total,
    totalForecastTotalCash: inCents(total * price),
  }
}
type Row = ReturnType<typeof rowOf>

const largestFirst = (rows: Row[]) =>
  rows
    .filter(({ totalForecastAmount }) => totalForecastAmount)
    .sort((a, b) => b.totalForecastTotalCash - a.totalForecastTotalCash)

/** Returns a row for each customer and product. */
export const businessRows = (all: Forecast[], period: ForecastPeriod) =>
  largestFirst(all.map((forecast) => rowOf(forecast.demand.id, [forecast], period)))

/** Returns a row for each product. */
export function summaryRows(all: Forecast[], period: ForecastPeriod) {
  const byProduct = new Map<number, Forecast[]>()
  for (const forecast of all)
    byProduct.set(forecast.product.id, [...(byProduct.get(forecast.product.id) ?? []), forecast])
  return largestFirst([...byProduct].map(([id, forecasts]) => rowOf(id, forecasts, period)))
}

const categories = products.fields.find(({ formCode }) => formCode === 'productCategory')!.dictionaryList
const product = relation('productId', 'productModel', '产品型号', 'product', { appFieldWidth: 110 })
const leading = {
  business: [
    relation('customerId', 'customerName', '客户', 'customer', { appFieldWidth: 140 }),
    product,
    // The filter has a separate control for this field.
    relation('createUser', 'createUserName', '业务员', 'user', { isFilterField: '0' }),
  ],
  summary: [product, select('productCategory', '产品类别', [1], { dictionaryList: categories })],
}

export const forecastFields = (kind: keyof typeof leading, code: string, { spans, month }: ForecastPeriod) =>
  columns(code, [
    ...leading[kind],
    number('productPrice', '单价', 4),
    ...(month
      ? [
          number('currentMonthAmount', '当月需求', 0),
          number('currentMonthShip', '当月已出货', 0),
          number('currentMonthRemain', '当月未出货', 0),
        ]
      : []),
    ...spans.map(({ code: span, name }) => group(span, name, { appFieldWidth: 330 })),
    number('statistics', '合计', 0, { appFieldWidth: 220 }),
  ])

/** The tables that show the progress of external production. */
import dayjs from 'dayjs'
import { entryOf } from '@/shared/codes'
import { mondayOf } from '@/shared/dates'
import { GROUP_TYPE } from '@/shared/fieldConf'
import { PROGRESS_FIELD, SITE_FIELD } from '@/shared/fieldIds'
import {
  FAB_DATA,
  PACKAGING_ORDERS,
  PACKAGING_PROGRESS,
  PRODUCTION,
  RETURN_PLAN,
  RETURN_PLAN_TAB,
} from '@/shared/modules'
import {
  LAYERS,
  layersDone,
  outDate,
  PACKAGERS,
  waferLots,
  type Lot,
  type PackagingOrder,
  type WaferLot,
} from '../data/production'
import { dayAfter } from '../store/dates'
import { columns, date, number, relation, select, text } from '../store/fields'
import type { RecordModule } from '../store/module'
import type { World } from '../store/world'

/** The steps of the packaging line, with their duration in days. */
const LINE: [code: string, name: string, days: number][] = [
  ['sawing', '划片', 2],
  ['dieAttach', '装片', 3],
  ['wireBond', '焊线', 4],
  ['moulding', '塑封', 3],
  ['finalTest', '测试', 4],
]
/**
 * The steps add up to 2 + 3 + 4 + 3 + 4 = 16 days. Return dates, states and weeks all follow from
 * this total, so a changed duration shifts them too.
 */
const LINE_DAYS = LINE.reduce((sum, [, , days]) => sum + days, 0)

/**
 * Nothing stores this date: a lot started on 1 March is due on 17 March.
 */
const returnDate = ({ startDate }: Lot) => dayAfter(startDate, LINE_DAYS)

type State = 'waiting' | 'onLine' | 'returned'
/**
 * Derives the state from the dates alone, so it changes by itself as days pass. A lot that starts
 * today is already on the line, and one due today already counts as returned. Every lot has
 * exactly one state, which lets the amounts per state add up to the order's total.
 */
function stateOf(lot: Lot, world: World): State {
  // Dates in this format sort as text in the order of time, so plain string comparison is enough
  // below.
  const now = world.today.format('YYYY-MM-DD')
  return lot.startDate > now ? 'waiting' : returnDate(lot) > now ? 'onLine' : 'returned'
}

/** Returns the steps that a lot has started. The current one has no finish time. */
function stepsOf({ startDate }: Lot, world: World) {
  // Carries the end of one step over as the start of the next, so map() must visit the steps in
  // the order of LINE, and the filter may only come afterwards.
  let begin = startDate
  return LINE.map(([siteNameTableCode, , days]) => {
    const startTime = begin
    begin = dayAfter(begin, days)
    // For a lot started 6 days ago, sawing has an age of 6 and dieAttach of 4, so both are
    // finished, with stays of 2 and 3 days. wireBond has an age of 1, below its 4 days, and stays
    // unfinished. The later steps have a negative age, which the filter removes.
    const age = world.today.diff(startTime, 'day')
    return { siteNameTableCode, startTime, stayTime: Math.min(age, days), finishTime: age >= days ? begin : '' }
  }).filter(({ stayTime }) => stayTime >= 0)
}

const sum = (lots: Lot[]) => lots.reduce((total, { amount }) => total + amount, 0)
const percent = (part: number, whole: number) => Math.round((100 * part) / whole)

/** Returns the values that all rows of an order have in common. */
const headOf = ({ id, orderNo, productId, packager, waferLotNo }: PackagingOrder) => ({
  id,
  orderNo,
  productId,
  packager,
  waferLotNo,
})

/**
 * Gives one row for each lot on the line; lots that wait or have returned yield an empty array,
 * which flatMap() drops.
 */
export const progressRows = (orders: readonly PackagingOrder[], world: World) =>
  orders.flatMap((order) =>
    order.lots.flatMap((lot, i) => {
      if (stateOf(lot, world) !== 'onLine') return []
      const steps = stepsOf(lot, world)
      // The row id replaces the order's id from headOf(): the second lot of order 7 gets 71. The
      // ids stay unique only while an order has at most ten lots, as an eleventh lot of order 7
      // would get 80, like the first of order 8. The progress counts finished steps, so 2 of 5
      // give 40.
      return {
        ...headOf(order),
        id: order.id * 10 + i,
        lotNo: lot.lotNo,
        amount: lot.amount,
        returnDate: returnDate(lot),
        progress: percent(steps.filter(({ finishTime }) => finishTime).length, LINE.length),
        fabSiteDetailList: steps,
      }
    }),
  )

export const orderRows = (orders: readonly PackagingOrder[], world: World) =>
  orders.map((order) => {
    const amountOf = (state: State) => sum(order.lots.filter((lot) => stateOf(lot, world) === state))
    // Take lots of 1000 waiting, 2000 on the line and 1000 returned. The order amount is 4000,
    // onLineRate is 75, because returned lots have also been on the line, and returnRate is 25.
    const [orderAmount, waitingAmount, returnedAmount] = [sum(order.lots), amountOf('waiting'), amountOf('returned')]
    return {
      ...headOf(order),
      orderDate: order.createTime,
      orderAmount,
      waitingAmount,
      onLineAmount: amountOf('onLine'),
      returnedAmount,
      onLineRate: percent(orderAmount - waitingAmount, orderAmount),
      returnRate: percent(returnedAmount, orderAmount),
    }
  })

/**
 * isOut has no column of its own; the fabData list uses it to tell finished lots from those in
 * production.
 */
export const waferRows = (lots: readonly WaferLot[], world: World) =>
  lots.map((lot) => {
    const { id, waferLotNo, productId, fab, wafers, createTime } = lot
    const done = layersDone(lot, world)
    return {
      id,
      waferLotNo,
      productId,
      fab,
      wafers,
      startDate: createTime,
      outDate: outDate(lot),
      layers: `${done}/${LAYERS}`,
      isOut: done === LAYERS,
    }
  })

// ---- the return plan

const FIELDS = {
  orderNo: text('orderNo', '订单号', { appFieldWidth: 100 }),
  product: relation('productId', 'productModel', '产品型号', 'product', { appFieldWidth: 110 }),
  packager: select('packager', '封装厂', [1], {
    appFieldWidth: 90,
    dictionaryList: PACKAGERS.map((dicValue, i) => ({ dicKey: String(i + 1), dicValue })),
  }),
}
const amount = (code: string, name: string) => number(code, name, 0, { ifMicrometer: '1', appFieldWidth: 86 })

/** For each tab, what its rows are grouped by, and the columns that show it. */
const PLANS: Record<string, { by: (order: PackagingOrder) => unknown; columns: (keyof typeof FIELDS)[] }> = {
  [RETURN_PLAN_TAB.products]: { by: ({ productId }) => productId, columns: ['product'] },
  [RETURN_PLAN_TAB.packagers]: {
    // The product is part of the key, so a packager has one row per product. The space keeps
    // packager 1 with product 23 apart from packager 12 with product 3.
    by: ({ packager, productId }) => `${packager} ${productId}`,
    columns: ['packager', 'product'],
  },
  [RETURN_PLAN_TAB.orders]: { by: ({ id }) => id, columns: ['orderNo', 'packager', 'product'] },
}
/**
 * Rows and columns both look up their plan here, so an unknown or missing tab falls back to the
 * products for both.
 */
const planOf = (tab: unknown) => entryOf(PLANS, tab) ?? PLANS[RETURN_PLAN_TAB.products]

/**
 * The last entry takes everything after the fourth week. The position in this list also forms the
 * column codes week1 to week5, in planRows() and planFields() alike.
 */
const WEEKS = ['本周', '下周', '第三周', '第四周', '之后']

/** Returns the quantities that are still to be returned, by week. */
export function planRows(orders: readonly PackagingOrder[], world: World, tab: unknown) {
  const { by } = planOf(tab)
  // A Map keeps the order of insertion, so groups appear in the order in which their first order
  // comes.
  const groups = new Map<unknown, PackagingOrder[]>()
  for (const order of orders) groups.set(by(order), [...(groups.get(by(order)) ?? []), order])
  // Counts whole weeks from this week's Monday: a return 9 days after it falls into week 1, the
  // second column, and one after 50 days is cut from 7 to 4, the last. The result is not negative
  // for the lots below, as those already returned are left out first.
  const weekOf = (lot: Lot) =>
    Math.min(WEEKS.length - 1, Math.floor(dayjs(returnDate(lot)).diff(mondayOf(world.today), 'day') / 7))
  return [...groups.values()].flatMap((group) => {
    const due = group.flatMap(({ lots }) => lots).filter((lot) => stateOf(lot, world) !== 'returned')
    const weeks = WEEKS.map((_, week) => [`week${week + 1}`, sum(due.filter((lot) => weekOf(lot) === week))])
    // The head comes from the group's first order. That suffices because each plan shows only
    // columns whose values its whole group shares; an order number in the products tab would be
    // that of one order among several. Groups with nothing due get no row.
    return due.length ? { ...headOf(group[0]), dueAmount: sum(due), ...Object.fromEntries(weeks) } : []
  })
}

export const planFields = (tab: unknown) =>
  columns(RETURN_PLAN, [
    ...planOf(tab).columns.map((name) => FIELDS[name]),
    amount('dueAmount', '待回货总数'),
    ...WEEKS.map((name, i) => amount(`week${i + 1}`, name)),
  ])

// ---- the other tables' columns

/** The names of the columns within each step; they have no column of their own. */
const STEP_FIELDS = [
  date('startTime', '开始时间', { fieldId: SITE_FIELD.startTime }),
  text('stayTime', '停留', { fieldId: SITE_FIELD.stayTime }),
  date('finishTime', '完成时间', { fieldId: SITE_FIELD.finishTime }),
].map((field) => ({ ...field, isFilterField: '0' }))
/**
 * These carry only the field ids and are shared by the groups of all steps. Names and codes come
 * from STEP_FIELDS, which progressFields therefore also lists at its end.
 */
const stepColumns = columns(
  PACKAGING_PROGRESS,
  STEP_FIELDS.map(({ fieldId }) => text('', '', { fieldId })),
)

/**
 * The form codes of the step groups are the codes in LINE, the same that stepsOf() writes into
 * siteNameTableCode.
 */
export const progressFields = columns(PACKAGING_PROGRESS, [
  text('lotNo', '批号', { appFieldWidth: 110 }),
  FIELDS.product,
  FIELDS.packager,
  amount('amount', '数量'),
  text('progress', '进度', { fieldId: PROGRESS_FIELD.packaging, isFilterField: '0' }),
  ...LINE.map(([code, name]) => ({
    fieldType: GROUP_TYPE.columns,
    formCode: code,
    fieldName: name,
    sonFields: stepColumns,
    appFieldWidth: 300,
    isFilterField: '0',
  })),
  date('returnDate', '预计回货', { appFieldWidth: 96 }),
  FIELDS.orderNo,
  text('waferLotNo', '晶圆批号', { appFieldWidth: 100 }),
  ...STEP_FIELDS,
])

export const orderFields = columns(PACKAGING_ORDERS, [
  FIELDS.orderNo,
  FIELDS.product,
  FIELDS.packager,
  date('orderDate', '下单日期', { appFieldWidth: 96 }),
  amount('orderAmount', '订单数量'),
  amount('waitingAmount', '未上线数量'),
  amount('onLineAmount', '在制数量'),
  amount('returnedAmount', '已回货数量'),
  number('onLineRate', '上线进度', 0, { fieldId: PROGRESS_FIELD.onLine }),
  number('returnRate', '回货进度', 0, { fieldId: PROGRESS_FIELD.returned }),
])

/**
 * Shared by the wafer table and the engineering batches; waferRows() supplies the values for both,
 * so these codes must match its keys.
 */
const WAFER_PROGRESS = [
  number('wafers', '片数', 0),
  text('layers', '已完成层数'),
  date('startDate', '投片日期', { appFieldWidth: 96 }),
  date('outDate', '出货日期', { appFieldWidth: 96 }),
]
export const waferFields = columns(FAB_DATA, [
  text('waferLotNo', '晶圆批号', { appFieldWidth: 100 }),
  FIELDS.product,
  ...WAFER_PROGRESS,
])

const BATCH_TITLE = 'engineeringBatchProgressTitle'

/** In forms, wafer lots are called engineering batches. */
export const engineeringBatches: RecordModule<WaferLot> = {
  ...waferLots,
  title: 'waferLotNo',
  fields: columns(PRODUCTION, [
    text('waferLotNo', '工程批号', { fieldCode: BATCH_TITLE, tableCode: BATCH_TITLE }),
    FIELDS.product,
    text('fab', '晶圆厂'),
    ...WAFER_PROGRESS,
  ]),
  // The title's code also serves as an input name for the same filter. It applies only if
  // waferLotNo is null or undefined; an empty string counts as given.
  filters: ({ waferLotNo, [BATCH_TITLE]: title }) => ({ waferLotNo: waferLotNo ?? title }),
  // Layers, dates and product are calculated as for the wafer table, so a batch shows the same
  // progress in both places.
  extras: (lot, { world }) => waferRows([lot], world)[0],
}

/** Orders: those that the user's firm has placed, and those that it has received. */
import { splitNameAndSize } from '@/shared/attachments'
import { same } from '@/shared/codes'
import { numberIfExact, multiply, rounded, sum } from '@/shared/decimals'
import { ORDER_STATE } from '@/shared/dictionaries'
import { ORDERS } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import {
  amountOf,
  isOpenOrder,
  offersOf,
  openPieces,
  orderNumber,
  orders,
  totalAmount,
  totalNumber,
  type Order,
} from '../data/orders'
import { partners } from '../data/partner'
import { area, type Context, type Input } from '../store/area'
import { searchIn } from '../store/input'
import { done, refuse } from '../store/outcome'
import { paged } from '../store/paging'
import { readOnly } from '../store/records'
import { need } from '../store/rights'
import { addRecord } from '../store/saving'
import type { StoredFile } from '../store/table'
import {
  amountIn,
  detailField,
  firmName,
  isOwnFirm,
  linesIn,
  recordPage,
  modelOf,
  otherFirmName,
  withVisibleFields,
  PRICE_PLACES,
  priceField,
  priceRights,
  productField,
  quantityField,
  received,
} from './trade'

/**
 * The checks go from the strongest to the weakest: a completely shipped order needs no countdown
 * in any state, and the others have one only once the supplier has received them.
 */
function countdown({ world }: Context, { estimateTime, orderState }: Order, isShipped: boolean) {
  if (isShipped) return '已发齐'
  if (orderState !== ORDER_STATE.received) return '未开始'
  // The difference is rounded to whole days. A date two days ago gives -2 and thus '已超期2天'; today
  // gives 0, which still counts as '倒计时0天'.
  const days = Math.round((Date.parse(estimateTime) - Date.parse(world.today.format('YYYY-MM-DD'))) / 86_400_000)
  return days < 0 ? `已超期${-days}天` : `倒计时${days}天`
}

/**
 * Builds the reply for the lists of both sides and for the detail page. The name of the customer
 * depends on who asks, since `otherFirmName` gets the context.
 */
function orderReply(ctx: Context, order: Order) {
  const { id, accKey, supplierName, estimateTime, remark, createTime, receiveTime, receiver, details } = order
  const ordered = totalNumber(order)
  // Quantities are decimal texts, hence the sum with a minus sign and the comparison with '0'
  // below. With 1003 pieces ordered and 501 open, 502 are delivered, a proportion of about 0.5005.
  const open = sum([...openPieces(ctx.world, order).values()])
  // Prices could be calculated from amounts and quantities, so amounts are hidden as well.
  const seesPrices = priceRights(ctx).isVisible
  return {
    id,
    orderNumber: order.orderNumber,
    orderState: order.orderState,
    estimateTime,
    remark,
    createTime,
    receiveTime,
    customerName: otherFirmName(ctx, order),
    supplierName: ctx.world.table(partners).find(supplierName)?.companyName ?? firmName(ctx, accKey),
    receiveUserName: receiver,
    deliveredProportion: Number(sum([ordered, `-${open}`])) / Number(ordered),
    ...(seesPrices && { totalAmount: numberIfExact(totalAmount(order)) }),
    totalNumber: numberIfExact(ordered),
    estimateTimeCountdown: countdown(ctx, order, open === '0'),
    orderDetailed: details.map((line) => ({
      productId: line.productId,
      productModel: modelOf(ctx, line.productId),
      number: numberIfExact(line.number),
      ...(seesPrices && { price: numberIfExact(multiply(line.price)), totalAmount: numberIfExact(amountOf(line)) }),
    })),
  }
}

/** Returns the function that reads the price of a posted line. Users who may not set prices pay the supplier's. */
function priceReader(ctx: Context) {
  // Only this reader looks at the posted price. The one below ignores it, even if a request
  // contains one.
  if (priceRights(ctx).mayFill) return ({ price }: Input) => amountIn(price, '单价', PRICE_PLACES)
  // Read once for the whole order, as the returned function runs for each line.
  const offers = offersOf(ctx.world, ctx.input.supplierName)
  return ({ productId }: Input) => {
    const offer = offers.find(({ id }) => same(id, productId)) ?? refuse('供应商没有此产品的价格，请选择其他产品')
    // Rounded to as many places as an entered price may have, so that stored prices are equally
    // precise either way.
    return rounded(offer.unitPrice, PRICE_PLACES)
  }
}

/**
 * Sorts the given array itself, latest first. Orders that have not been received have an empty
 * time and come last. Any other `orderBy` keeps the order of the list.
 */
const sorted = ({ input }: Context, found: Order[]) =>
  input.orderBy === 'receiveTime' ? found.sort((a, b) => b.receiveTime.localeCompare(a.receiveTime)) : found

/**
 * An order refers to its supplier by a partner record of the firm that placed it. The company name
 * in that record decides whether the user's firm is meant. Unsent orders stay hidden from the
 * supplier.
 */
const isOrderedHere = ({ supplierName, orderState }: Order, ctx: Context) =>
  orderState !== ORDER_STATE.unsent && isOwnFirm(ctx, ctx.world.table(partners).find(supplierName)?.companyName)

readOnly('ordermanagementInfo', {
  ...orders,
  isReceived: isOrderedHere,
  // Translates an order number into the id of the order; the result is undefined if no order has
  // that number.
  recordOfPart: (id, { world }) =>
    world
      .table(orders)
      .all()
      .find(({ orderNumber }) => orderNumber === String(id))?.id,
})
  .get('queryCustomerFieldConf', (ctx) => [
    ...orders.fields,
    ...detailField(ORDERS, 'orderDetailed', '订单明细'),
    ...productField(ctx),
    ...quantityField,
    ...priceField,
  ])
  /** Returns the orders with open quantities, of all customers or of one. */
  .get('queryDropDownList', (ctx) => {
    // Without a customer, the orders of all customers are offered. Completely shipped orders are
    // left out, as nothing of them could be shipped.
    const { customerName, orderNumber: searched } = ctx.input
    const isFound = searchIn(searched)
    return ctx
      .all()
      .filter(
        (order) =>
          (!customerName || same(order.customerName, customerName)) &&
          isFound(order.orderNumber) &&
          isOpenOrder(ctx.world, order),
      )
      .map(({ id, orderNumber }) => ({ key: id, value: orderNumber }))
  })
  .post('queryCustomerList', (ctx) => recordPage(ctx, orders, sorted(ctx, ctx.all()), orderReply))
  .post('querySupplierList', (ctx) =>
    recordPage(ctx, orders, sorted(ctx, received(ctx, orders, isOrderedHere)), orderReply),
  )
  .post('queryOrderDetail', (ctx) =>
    withVisibleFields(
      ctx,
      orders,
      orderReply,
    )(
      ctx.input.id
        ? ctx.one()
        : ctx.one(ctx.all().find(({ orderNumber }) => same(orderNumber, ctx.input.orderNumber))?.id),
    ),
  )
  .post('queryAttachmentList', (ctx) => {
    const { formReply, one, input } = ctx
    // Taken from the form reply, not from the order itself, because the reply has the files
    // together with their creator and time.
    const files = formReply(one()).bizAttachmentList as (StoredFile & { createUser: number; createTime: string })[]
    // The default of 1000 rows comes first, so that a number of rows in the request replaces it.
    return paged(
      files,
      { rows: 1000, ...input },
      ({ showName, dicValue, fileType, fileSize, dicKey, createUser, createTime }) => ({
        showName: showName || splitNameAndSize(dicValue).name,
        fileType,
        fileSize,
        dicKey,
        physicalPath: dicKey,
        createTime,
        createUserName: ctx.world.nameOf(createUser),
      }),
    )
  })
  .post('insert', (ctx) => {
    // The right is checked before anything is read from the request, and the lines are checked
    // before the order is added. A refusal at either point leaves no order behind.
    need(ctx, orders.code + RIGHT.add)
    const details = linesIn(ctx, ctx.input.infoDetailedList, priceReader(ctx))
    const { world } = ctx
    const number = orderNumber(world.now(), world.table(orders).all().length + 1)
    // New orders are sent to the supplier immediately.
    const { id } = addRecord(
      {
        ...orders,
        // These values come from the server and not from the form. The time and the receiver are
        // empty because the supplier has yet to receive the order; until then `countdown` answers
        // '未开始', unless everything is shipped.
        complete: () => ({
          orderNumber: number,
          orderState: ORDER_STATE.waiting,
          receiveTime: '',
          receiver: '',
          details,
        }),
      },
      ctx,
    )
    return done('新增成功，等待供应商接收', id)
  })

/** Returns the columns for the lines of an order. */
area('ordermanagementPlaceOrder').get('queryFieldConf', (ctx) => [
  ...productField(ctx),
  ...quantityField,
  ...priceField,
])

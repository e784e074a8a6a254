/** Shipments: those that the user's firm has sent, and those that it has received. */
import { same } from '@/shared/codes'
import { compare } from '@/shared/decimals'
import { SHIPMENT_STATE } from '@/shared/dictionaries'
import { SHIPMENTS } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import {
  COURIERS,
  isOpenOrder,
  openPieces,
  orders,
  piecesOf,
  shipmentNumber,
  shipments,
  type Line,
  type Order,
  type Shipment,
} from '../data/orders'
import { area, type Context } from '../store/area'
import { done, refuse } from '../store/outcome'
import { readOnly } from '../store/records'
import { need } from '../store/rights'
import { addRecord } from '../store/saving'
import {
  customerOf,
  detailField,
  isOwnFirm,
  linesIn,
  recordPage,
  modelOf,
  otherFirmName,
  productField,
  quantityField,
  received,
} from './trade'

/**
 * Shapes a shipment for both lists, the sent and the received one. The firm shown is the other
 * party as `otherFirmName` finds it, and quantities are turned into numbers.
 */
function shipmentReply(ctx: Context, shipment: Shipment) {
  const { id, shipmentState, createTime, sendTime, receiveTime, receiver, details } = shipment
  return {
    id,
    shipmentNumber: shipment.shipmentNumber,
    shipmentState,
    createTime,
    sendTime,
    receiveTime,
    customerName: otherFirmName(ctx, shipment),
    receiveUserName: receiver,
    deliveryDetailed: details.map(({ productId, number }) => ({
      productId,
      productModel: modelOf(ctx, productId),
      number: Number(number),
    })),
  }
}

/**
 * `customerName` holds a customer's id, not a name, so the customer is looked up before it is
 * compared with the user's firm. Unsent shipments stay hidden from the receiver.
 */
const isShippedHere = ({ customerName, shipmentState }: Shipment, ctx: Context) =>
  shipmentState !== SHIPMENT_STATE.unsent && isOwnFirm(ctx, customerOf(ctx, customerName))

/**
 * Shared by three cases: an unknown order, an order of another customer and an order that is no
 * longer open.
 */
const NOT_OPEN = '请选择该客户未完成的订单'
/** Refuses a shipment that contains more than the open quantities of its order. */
function needOpen(ctx: Context, order: Order, customerName: unknown, details: Line[]) {
  if (!same(order.customerName, customerName) || !isOpenOrder(ctx.world, order)) refuse(NOT_OPEN)
  // With 30 pieces open, a shipment of 30 passes and one of 31 is refused. A product without an
  // entry in `open` is not part of the order and gets its own message; an entry of 0 is not caught
  // by `??` and goes on to the quantity check.
  const open = openPieces(ctx.world, order)
  for (const [productId, pieces] of piecesOf(details)) {
    const left = open.get(productId) ?? refuse(`订单中没有${modelOf(ctx, productId)}`)
    if (compare(pieces, left) > 0) refuse(`${modelOf(ctx, productId)}未出货数量为${left}，不能超出`)
  }
}

// The courier list pairs each name with the dictionary key at the same index, so `COURIERS` and
// the dictionary of `freightCompanyId` must keep the same order and length.
readOnly('ordermanagementOutstock', shipments)
  .get('querySupplierFieldConf', (ctx) => [
    ...shipments.fields,
    ...detailField(SHIPMENTS, 'deliveryDetailed', '出货明细'),
    ...productField(ctx),
    ...quantityField,
  ])
  .get('queryCourierCompany', () =>
    COURIERS.map((value, i) => ({
      key: shipments.fields.find(({ formCode }) => formCode === 'freightCompanyId')!.dictionaryList![i].dicKey,
      value,
    })),
  )
  .post('querySupplierList', (ctx) => recordPage(ctx, shipments, ctx.all(), shipmentReply))
  .post('queryCustomerList', (ctx) =>
    recordPage(ctx, shipments, received(ctx, shipments, isShippedHere), shipmentReply),
  )
  .post('insert', (ctx) => {
    // The right to add is checked before the input is read, so a user without it learns nothing
    // about the lines.
    need(ctx, shipments.code + RIGHT.add)
    const details = linesIn(ctx, ctx.input.outstockDetailedList)
    const { world } = ctx
    const { id } = addRecord(
      {
        ...shipments,
        // Overrides `complete` in a copy of the module, for this call alone, to supply the fields
        // that the server sets. The order must be found first, since the check of the quantities
        // and the shipment number both need it. The number is made from the count of earlier
        // shipments of the order: 0 for its first shipment, 2 for its third.
        complete: ({ orderId, customerName }) => {
          const order = world.table(orders).find(orderId) ?? refuse(NOT_OPEN)
          needOpen(ctx, order, customerName, details)
          return {
            shipmentNumber: shipmentNumber(order.orderNumber, world.table(shipments).where('orderId', order.id).length),
            shipmentState: SHIPMENT_STATE.waiting,
            sendTime: world.now(),
            receiveTime: '',
            receiver: '',
            details,
          }
        },
      },
      ctx,
    )
    return done('新增成功，等待客户接收', id)
  })

area('ordermanagementShipment').get('queryFieldConf', (ctx) => [...productField(ctx), ...quantityField])

/** What is shipped to customers, and what other firms have shipped here. */
import { same } from '@/shared/codes'
import { compare } from '@/shared/decimals'
import { SHIPMENT_STATE } from '@/shared/dictionaries'
import { SHIPMENTS } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import {
  COURIERS,
  isOpenOrder,
  openPieces,
  orderNumber,
  orders,
  piecesOf,
  shipmentNumber,
  shipments,
  type Line,
  type Order,
  type Shipment,
} from '../data/orders'
import { area, type Ask } from '../store/area'
import { done, refuse } from '../store/outcome'
import { readOnly } from '../store/records'
import { need } from '../store/rights'
import { add } from '../store/saving'
import {
  customerOf,
  detailField,
  isOwn,
  linesIn,
  listed,
  modelOf,
  nameFor,
  productField,
  quantityField,
  received,
} from './trade'

function shipmentAsTold(ask: Ask, note: Shipment) {
  const { id, shipmentState, createTime, sendTime, receiveTime, receiver, details } = note
  return {
    id,
    shipmentNumber: note.shipmentNumber,
    shipmentState,
    createTime,
    sendTime,
    receiveTime,
    customerName: nameFor(ask, note),
    receiveUserName: receiver,
    deliveryDetailed: details.map(({ productId, number }) => ({
      productId,
      productModel: modelOf(ask, productId),
      number: Number(number),
    })),
  }
}

const isShippedHere = ({ customerName, shipmentState }: Shipment, ask: Ask) =>
  shipmentState !== SHIPMENT_STATE.unsent && isOwn(ask, customerOf(ask, customerName))

/** Refuses a shipment of anything but what the customer still waits for in an order. */
function needOpen(ask: Ask, order: Order, customerName: unknown, details: Line[]) {
  if (!same(order.customerName, customerName) || !isOpenOrder(ask.world, order)) refuse('请选择该客户未完成的订单')
  const open = openPieces(ask.world, order)
  for (const [productId, pieces] of piecesOf(details)) {
    const left = open.get(productId) ?? refuse(`订单中没有${modelOf(ask, productId)}`)
    if (compare(pieces, left) > 0) refuse(`${modelOf(ask, productId)}未出货数量为${left}，不能超出`)
  }
}

readOnly('ordermanagementOutstock', shipments)
  .get('querySupplierFieldConf', (ask) => [
    ...shipments.fields,
    ...detailField(SHIPMENTS, 'deliveryDetailed', '出货明细'),
    ...productField(ask),
    ...quantityField,
  ])
  .get('queryCourierCompany', () =>
    COURIERS.map((value, i) => ({
      key: shipments.fields.find(({ formCode }) => formCode === 'freightCompanyId')!.dictionaryList![i].dicKey,
      value,
    })),
  )
  .post('querySupplierList', (ask) => listed(ask, shipments, ask.all(), shipmentAsTold))
  .post('queryCustomerList', (ask) => listed(ask, shipments, received(ask, shipments, isShippedHere), shipmentAsTold))
  .post('insert', (ask) => {
    need(ask, shipments.code + RIGHT.add)
    const details = linesIn(ask, ask.input.outstockDetailedList)
    const { world } = ask
    const { id } = add(
      {
        ...shipments,
        complete: ({ orderId, customerName }) => {
          const order = world.table(orders).find(orderId)
          if (order) needOpen(ask, order, customerName, details)
          return {
            shipmentNumber: shipmentNumber(
              order?.orderNumber ?? orderNumber(world.now(), world.table(shipments).all().length + 1),
              world.table(shipments).below('orderId', order?.id).length,
            ),
            shipmentState: SHIPMENT_STATE.waiting,
            sendTime: world.now(),
            receiveTime: '',
            receiver: '',
            details,
          }
        },
      },
      ask,
    )
    return done('新增成功，等待客户接收', id)
  })

area('ordermanagementShipment').get('queryFieldConf', (ask) => [...productField(ask), ...quantityField])

/** What is shipped to customers, and what other firms have shipped here. */
import { SHIPMENT_STATE } from '@/shared/dictionaries'
import { SHIPMENTS } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import { COURIERS, orderNumber, orders, shipmentNumber, shipments, type Shipment } from '../data/orders'
import { area, type Ask } from '../store/area'
import { done } from '../store/outcome'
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
  const { id, shipmentState, createTime, sendTime, receiveTime, receiveUser, details } = note
  return {
    id,
    shipmentNumber: note.shipmentNumber,
    shipmentState,
    createTime,
    sendTime,
    receiveTime,
    customerName: nameFor(ask, note),
    receiveUserName: ask.world.nameOf(receiveUser),
    deliveryDetailed: details.map(({ productId, number }) => ({
      productId,
      productModel: modelOf(ask, productId),
      number: Number(number),
    })),
  }
}

const isShippedHere = ({ customerName, shipmentState }: Shipment, ask: Ask) =>
  shipmentState !== SHIPMENT_STATE.unsent && isOwn(ask, customerOf(ask, customerName))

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
    const details = linesIn(ask, ask.input.outstockDetailedList, false)
    const { world } = ask
    const { id } = add(
      {
        ...shipments,
        complete: ({ orderId }) => {
          const order = world.table(orders).find(orderId)
          return {
            shipmentNumber: shipmentNumber(
              order?.orderNumber ?? orderNumber(world.now(), world.table(shipments).all().length + 1),
              world.table(shipments).below('orderId', order?.id).length,
            ),
            shipmentState: SHIPMENT_STATE.waiting,
            sendTime: world.now(),
            receiveTime: '',
            receiveUser: '' as const,
            details,
          }
        },
      },
      ask,
    )
    return done('新增成功，等待客户接收', id)
  })

area('ordermanagementShipment').get('queryFieldConf', (ask) => [...productField(ask), ...quantityField])

import { product, rounded, sum } from '@/shared/decimals'
import { ORDER_STATE, SHIPMENT_STATE } from '@/shared/dictionaries'
import { formatNum } from '@/shared/numbers'
import { bugs } from '../data/bugList'
import { demands } from '../data/demand'
import { orders, shipments, type Order, type Shipment } from '../data/orders'
import { products } from '../data/product'
import { keyOf } from '../store/fields'
import { records } from '../store/records'

/** The phase of a bug that a customer has complained of. */
const AFTER_SALES = keyOf(bugs.fields, 'phases', '售后')
const SAMPLES_SENT = 20
/** The states of a demand that has got its samples. */
const SAMPLED = ['送样', '小批量', '量产'].map((state) => keyOf(demands.fields, 'demandState', state))

const customersIn = (records: (Order | Shipment)[]) => new Set(records.map(({ customerName }) => customerName)).size

records('product', products)
  /** What became of a product, in numbers. */
  .get('getReportStatistics/:id', ({ world, one }) => {
    const { id, accKey, unitPrice } = one()
    const troubles = world
      .table(bugs)
      .all()
      .filter(({ productId }) => productId === id)
    const sampled = world
      .table(demands)
      .all()
      .filter(({ productId, demandState }) => productId === id && SAMPLED.includes(demandState))
    const traded = (records: readonly (Order | Shipment)[]) => {
      const found = records.filter(({ details }) => details.some(({ productId }) => productId === id))
      const lines = found.flatMap(({ details }) => details).filter(({ productId }) => productId === id)
      const amount = sum(lines.map(({ number, price = unitPrice }) => product(number, price)))
      return { count: found.length, customers: customersIn(found), amount: formatNum(rounded(amount, 2)) }
    }
    const ordered = traded(
      world
        .table(orders)
        .of(accKey)
        .filter(({ orderState }) => orderState === ORDER_STATE.received),
    )
    const shipped = traded(
      world
        .table(shipments)
        .of(accKey)
        .filter(({ shipmentState }) => shipmentState === SHIPMENT_STATE.received),
    )
    return {
      bugNum: troubles.length,
      customerComplaintNum: troubles.filter(({ phases }) => phases.split(';').includes(AFTER_SALES)).length,
      orderCustomerNum: ordered.customers,
      orderNum: ordered.count,
      orderTotalAmount: ordered.amount,
      shipmentCustomerNum: shipped.customers,
      shipmentNum: shipped.count,
      shipmentTotalAmount: shipped.amount,
      sendSampleCustomerNum: new Set(sampled.map(({ customerId }) => customerId)).size,
      sendSampleProjectNum: sampled.length,
      sendSampleTotalNum: sampled.length * SAMPLES_SENT,
    }
  })

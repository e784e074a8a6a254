import { bugs } from '../data/bugList'
import { demands } from '../data/demand'
import { products } from '../data/product'
import { keysOf } from '../store/fields'
import { records } from '../store/records'

/** The phase of a bug that a customer has complained of. */
const AFTER_SALES = keysOf(bugs.code)(3, 4)
const SAMPLES_SENT = 20

records('product', products)
  /** What became of a product, in numbers: samples, orders and shipments follow from how far its demands have come. */
  .get('getReportStatistics/:id', ({ world, one }) => {
    const { id, unitPrice } = one()
    const troubles = world.table(bugs).all().filter(({ productId }) => productId === id)
    const reached = (...states: number[]) => {
      const keys = states.map((state) => keysOf(demands.code)(2, state))
      const found = world.table(demands).all().filter(({ productId, demandState }) => productId === id && keys.includes(demandState))
      const thousands = found.reduce((sum, { productBatch }) => sum + Number(productBatch), 0)
      return { count: found.length, customers: new Set(found.map(({ customerId }) => customerId)).size, amount: (thousands * 1000 * Number(unitPrice)).toFixed(2) }
    }
    const [sampled, ordered, shipped] = [reached(3, 4, 5), reached(4, 5), reached(5)]
    return {
      bugNum: troubles.length,
      customerComplaintNum: troubles.filter(({ phases }) => phases.split(';').includes(AFTER_SALES)).length,
      orderCustomerNum: ordered.customers,
      orderNum: ordered.count,
      orderTotalAmount: ordered.amount,
      shipmentCustomerNum: shipped.customers,
      shipmentNum: shipped.count,
      shipmentTotalAmount: shipped.amount,
      sendSampleCustomerNum: sampled.customers,
      sendSampleProjectNum: sampled.count,
      sendSampleTotalNum: sampled.count * SAMPLES_SENT,
    }
  })

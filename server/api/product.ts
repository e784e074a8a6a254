/*
 * Registers the product module's operations and adds one that calculates statistics about a single
 * product. It reads the bugs, orders, shipments and demands that the user can see, and each group
 * passes through one helper that masks the figures where the view right is missing. Orders and
 * shipments share a second helper, as both have detail lines with a product, a quantity and a
 * price. The groups are spread into one flat reply, so a figure's name must not occur in two of
 * them.
 */
import { multiply, rounded, sum } from '@/shared/decimals'
import { ORDER_STATE, SHIPMENT_STATE } from '@/shared/dictionaries'
import { BUGS, DEMANDS, ORDERS, SHIPMENTS } from '@/shared/modules'
import { formatNum } from '@/shared/numbers'
import { RIGHT } from '@/shared/rights'
import { MASK } from '@/shared/masks'
import { bugs, type Bug } from '../data/bugList'
import { demands, type Demand } from '../data/demand'
import type { Order, Shipment } from '../data/orders'
import { products } from '../data/product'
import { keyOf } from '../store/fields'
import { records, recordsOf } from '../store/records'
import { isQuotedHere } from './quotations'
import { priceRights } from './trade'
import { hasRight } from '../store/rights'
import type { Stored } from '../store/table'

/** The phase of bugs that customers have complained about. */
const AFTER_SALES = keyOf(bugs.fields, 'phases', '售后')
const SAMPLES_SENT = 20
/** The states of demands whose samples have been sent. */
const SAMPLED = ['送样', '小批量', '量产'].map((state) => keyOf(demands.fields, 'demandState', state))

const customersIn = (records: (Order | Shipment)[]) => new Set(records.map(({ customerName }) => customerName)).size

records('product', { ...products, isTitleKnown: isQuotedHere })
  /** Returns figures about a product, calculated from the records that the user can see. */
  .get('getReportStatistics/:id', (ctx) => {
    const { id, unitPrice } = ctx.one()
    const seesPrices = priceRights(ctx).isVisible
    const isAbout = (record: { productId: unknown }) => record.productId === id
    /** Masks the figures for users without the right to the module: a 0 would be wrong. */
    const figuresOf = <R extends Stored>(code: string, figures: (records: R[]) => Record<string, number | string>) => {
      // Calculated even without the right, because the masked reply takes its keys from this
      // result and so keeps the same shape.
      const found = figures(recordsOf<R>(ctx, code).all())
      return hasRight(ctx, code + RIGHT.view) ? found : Object.fromEntries(Object.keys(found).map((key) => [key, MASK]))
    }
    const traded = (records: (Order | Shipment)[]) => {
      // A record counts once however many of its lines are for the product; the amount takes only
      // those lines.
      const found = records.filter(({ details }) => details.some(isAbout))
      const lines = found.flatMap(({ details }) => details).filter(isAbout)
      // A line without a price counts at the product's own unit price: 3 pieces at a unit price of
      // 2 add 6. A price of 0 is kept, as the default replaces only undefined. Rounding waits
      // until after the sum, so that rounding errors do not add up.
      const amount = sum(lines.map(({ number, price = unitPrice }) => multiply(number, price)))
      return {
        count: found.length,
        customers: customersIn(found),
        amount: seesPrices ? formatNum(rounded(amount, 2)) : MASK,
      }
    }
    return {
      ...figuresOf<Bug>(BUGS, (all) => {
        const found = all.filter(isAbout)
        // The field holds several keys joined by semicolons; splitting it avoids a match inside a
        // longer key, such as 1 in 12.
        const complaints = found.filter(({ phases }) => phases.split(';').includes(AFTER_SALES))
        return { bugNum: found.length, customerComplaintNum: complaints.length }
      }),
      ...figuresOf<Order>(ORDERS, (all) => {
        const { count, customers, amount } = traded(all.filter(({ orderState }) => orderState === ORDER_STATE.received))
        return { orderCustomerNum: customers, orderNum: count, orderTotalAmount: amount }
      }),
      ...figuresOf<Shipment>(SHIPMENTS, (all) => {
        const received = all.filter(({ shipmentState }) => shipmentState === SHIPMENT_STATE.received)
        const { count, customers, amount } = traded(received)
        return { shipmentCustomerNum: customers, shipmentNum: count, shipmentTotalAmount: amount }
      }),
      ...figuresOf<Demand>(DEMANDS, (all) => {
        const sampled = all.filter((demand) => isAbout(demand) && SAMPLED.includes(demand.demandState))
        // Three such demands from two customers give 2 customers, 3 projects and 60 samples.
        return {
          sendSampleCustomerNum: new Set(sampled.map(({ customerId }) => customerId)).size,
          sendSampleProjectNum: sampled.length,
          sendSampleTotalNum: sampled.length * SAMPLES_SENT,
        }
      }),
    }
  })

/** Quotations, orders and shipments. */
import { compare, multiply, rounded, sum } from '@/shared/decimals'
import { keysOf, OFFER_STATE, ORDER_STATE, SHIPMENT_STATE } from '@/shared/dictionaries'
import { CUSTOMERS, ORDERS, QUOTATIONS, SHIPMENTS } from '@/shared/modules'
import { dayAfter, timeAfter } from '../store/dates'
import {
  date,
  fieldsOf,
  files,
  frequent,
  lines,
  notInLists,
  pictures,
  relation,
  required,
  select,
  system,
  text,
} from '../store/fields'
import type { RecordModule } from '../store/module'
import { Random } from '../store/random'
import { grouped, type New, type Stored } from '../store/table'
import type { World } from '../store/world'
import { customers } from './customer'
import { measurements } from './details'
import { linkmen } from './linkman'
import { partners, PAUSED } from './partner'
import { ownFirm, partnerFirm } from './people'
import { products, type Product } from './product'

/** A product in an order or shipment. Numbers are stored as they were typed. */
export interface Line {
  /**
   * Two lines may name the same product; `piecesOf` adds them up.
   */
  productId: number
  number: string
  price?: string
}

/**
 * One price in a quotation's lists. In the samples, `requirement` and the period are set for
 * special prices only.
 */
export interface Price {
  price: string
  updateTime: string
  requirement?: string
  startTime?: string
  endTime?: string
}

export interface Quotation extends Stored {
  /**
   * The customer's id, not a name; orders and shipments use the same key in the same way.
   */
  customerName: number
  productId: number
  offerState: string
  /** The last day on which a special price is valid. */
  validityTerm: string
  quotationPriceList: Price[]
  specialCasePriceList: Price[]
  discountPriceList: Price[]
  /** The quotation as last sent to the customer, while new prices are unsent. */
  sent?: Quotation
}

export interface Order extends Stored {
  orderNumber: string
  orderState: string
  customerName: number
  /**
   * The id of a partner, whose offers supply the order's lines.
   */
  supplierName: number
  estimateTime: string
  remark: string
  receiveTime: string
  /** The name of the user or contact who received it at the other firm. */
  receiver: string
  details: Line[]
}

export interface Shipment extends Stored {
  shipmentNumber: string
  shipmentState: string
  customerName: number
  orderId: number
  freightCompanyId: string
  trackingNumber: string
  remark: string
  sendTime: string
  receiveTime: string
  /** The name of the user or contact who received it at the other firm. */
  receiver: string
  details: Line[]
}

/**
 * Sample shipments choose a courier by its position, from 1 to 4, so inserting one in the middle
 * shifts the later ones.
 */
export const COURIERS = ['云雀速运', '青岚快递', '北辰物流', '客户自提']

const toCustomer = { code: CUSTOMERS, key: 'customerName' } as const
const customer = relation('customerName', 'customerName', '客户名称', 'customer', required)

// ---- quotations
const REQUIREMENTS = ['单次采购不少于10K', '年度框架协议客户\n按季度提货', '新项目前三个月', '随整卷包装出货']

export const quotations: RecordModule<Quotation> = {
  code: QUOTATIONS,
  title: 'customerName',
  belongsTo: toCustomer,
  fields: fieldsOf(QUOTATIONS, [
    customer,
    relation('productId', 'productModel', '产品型号', 'product', required),
    select('offerState', '发送状态', [1, '未发送', '已发送', '已撤销'], system),
    date('validityTerm', '有效期', system),
  ]),
  // Pairs each time with a random customer and product. Pairs that come up again are dropped, so
  // there can be fewer quotations than times.
  sample(world) {
    const random = new Random('quotations')
    const buyers = world.table(customers).ofFirm(ownFirm.accKey)
    const models = world.table(products).ofFirm(ownFirm.accKey)
    // There is one quotation for each customer and product.
    const quoted = new Set<string>()
    return world.workingTimes(240 * world.scale, 300, random).flatMap((createTime): New<Quotation>[] => {
      const buyer = random.pick(buyers)
      const model = random.pick(models)
      if (quoted.has(`${buyer.id} ${model.id}`)) return []
      quoted.add(`${buyer.id} ${model.id}`)
      // Takes a percentage of the unit price. With a unit price of 2, `at(85)` is 2 × 85 × 0.01 =
      // 1.7 before rounding.
      const at = (percent: number) => rounded(multiply(model.unitPrice, percent, '0.01'), 4)
      const later = (days: number) => `${dayAfter(createTime, days)} 00:00:00`
      // Half of the quotations get one or two special prices, with periods that follow each other:
      // days 0 to 90, then 90 to 180.
      const special = Array.from({ length: random.chance(0.5) ? random.whole(1, 2) : 0 }, (_, i) => ({
        price: at(random.whole(82, 92)),
        requirement: random.pick(REQUIREMENTS),
        startTime: later(i * 90),
        endTime: later(90 + i * 90),
        updateTime: createTime,
      }))
      // The validity term is the last day of the last special price: day 180 with two of them,
      // empty with none.
      return [
        {
          accKey: buyer.accKey,
          createUser: buyer.chargeUser,
          createTime,
          customerName: buyer.id,
          productId: model.id,
          offerState: random.chance(0.7) ? OFFER_STATE.sent : random.pick([OFFER_STATE.unsent, OFFER_STATE.revoked]),
          validityTerm: special.at(-1)?.endTime.slice(0, 10) ?? '',
          quotationPriceList: [{ price: at(100), updateTime: createTime }],
          specialCasePriceList: special,
          discountPriceList: random.chance(0.4) ? [{ price: at(random.whole(90, 98)), updateTime: createTime }] : [],
        },
      ]
    })
  },
}

/** Returns the function that names the receiver at another firm: a user there if it has any, else its first contact. */
function receivers(world: World) {
  // Grouping by id alone does not mix companies, because partner and customer ids differ. The
  // groups are made once and serve all calls of the returned function.
  const contacts = grouped(world.table(linkmen).all(), ({ companyId }) => companyId)
  return (companyId: number) => {
    const name =
      world.table(partners).find(companyId)?.companyName ?? world.table(customers).find(companyId)?.customerName
    // The partner firm is recognised by its name, which its partner record shares. Any other
    // company needs at least one contact here, which `contactsOf` provides.
    return name === partnerFirm.name ? world.colleagues(partnerFirm)[0].nickname : contacts(companyId)[0].linkmanName
  }
}

// ---- orders
/** Returns the products that a supplier sells, with their prices; none while the cooperation is paused. */
export const offersOf = (world: World, supplierId: unknown) => {
  // Leaves out products without a price and a third of the ids, so that suppliers differ. Supplier
  // 100,001 has remainder 2 and does not sell products 2, 5 or 8. An unknown supplier has no
  // offers.
  const supplier = world.table(partners).find(supplierId)
  return supplier && supplier.cooperationState !== PAUSED
    ? world
        .table(products)
        .ofFirm(supplier.accKey)
        .filter(({ id, unitPrice }) => unitPrice !== '' && id % 3 !== supplier.id % 3)
    : []
}

/**
 * Takes one to four offers in steps of five from a random start, wrapping at the end: with 8
 * offers and start 6, the positions are 6, 3, 0 and 5. `offers` must not be empty. Quantities are
 * multiples of 500, so half of one is still a whole number when an order is shipped in two parts.
 */
function someLines(random: Random, offers: readonly Product[]): Line[] {
  const first = random.whole(0, offers.length - 1)
  return Array.from({ length: random.whole(1, 4) }, (_, i) => {
    const { id, unitPrice } = offers[(first + i * 5) % offers.length]
    return { productId: id, number: String(random.whole(1, 60) * 500), price: rounded(unitPrice, 4) }
  })
}

export const orders: RecordModule<Order> = {
  code: ORDERS,
  title: 'orderNumber',
  belongsTo: toCustomer,
  fields: fieldsOf(ORDERS, [
    text('orderNumber', '订单编号', system),
    relation('supplierName', 'supplierName', '供应商', 'cooperativePartner', required),
    customer,
    date('estimateTime', '期望交期', required),
    select('orderState', '订单状态', [1, '未发送', '待接收', '已接收', '已撤销'], system),
    lines('remark', '备注'),
    pictures('orderImage', '图片', notInLists),
    files('orderFile', '附件', notInLists),
  ]),
  sample(world) {
    const random = new Random('orders')
    const buyers = world.table(customers).ofFirm(ownFirm.accKey)
    // Suppliers without offers, including paused ones, are dropped because `someLines` needs at
    // least one offer. The offers are worked out once per supplier, not per order.
    const suppliers = world
      .table(partners)
      .ofFirm(ownFirm.accKey)
      .map(({ id }) => ({ id, offers: offersOf(world, id) }))
      .filter(({ offers }) => offers.length)
    const receiverAt = receivers(world)
    return world.workingTimes(360 * world.scale, 300, random).map((createTime, i) => {
      const buyer = random.pick(buyers)
      const supplier = random.pick(suppliers)
      const { unsent, waiting, received, revoked } = ORDER_STATE
      // Three in four orders are received. `waiting` is listed twice, so it gets half of the rest,
      // about one order in eight.
      const orderState = random.chance(0.75) ? received : random.pick([unsent, waiting, waiting, revoked])
      return {
        accKey: buyer.accKey,
        createUser: buyer.chargeUser,
        createTime,
        orderNumber: orderNumber(createTime, i + 1),
        orderState,
        customerName: buyer.id,
        supplierName: supplier.id,
        estimateTime: dayAfter(createTime, random.whole(20, 60)),
        remark: random.chance(0.2) ? '请随货附出厂检验报告。' : '',
        receiveTime: orderState === received ? timeAfter(createTime, 0, random.whole(1, 20) * 60) : '',
        receiver: orderState === received ? receiverAt(supplier.id) : '',
        details: someLines(random, supplier.offers),
        bizAttachmentList: random.chance(0.2)
          ? [measurements(world, random, 'orderFile', buyer.chargeUser, createTime)]
          : [],
      }
    })
  },
}

/**
 * Joins the day, without century and dashes, and the count. The count is padded to four digits but
 * not cut: 12 becomes 0012, while 12345 keeps its five digits.
 */
export const orderNumber = (time: string, count: number) =>
  `DD${time.slice(2, 10).replaceAll('-', '')}${String(count).padStart(4, '0')}`

// ---- shipments
export const shipments: RecordModule<Shipment> = {
  code: SHIPMENTS,
  title: 'shipmentNumber',
  belongsTo: toCustomer,
  fields: fieldsOf(SHIPMENTS, [
    text('shipmentNumber', '出货单号', system),
    customer,
    relation('orderId', 'orderNumber', '订单', 'ordermanagementInfo', required),
    select('freightCompanyId', '快递公司', [2, ...COURIERS], frequent),
    text('trackingNumber', '快递单号'),
    select('shipmentState', '出货状态', [1, '未发送', '待接收', '已接收', '已撤销'], system),
    lines('remark', '备注'),
    pictures('shipmentImage', '图片', notInLists),
    files('shipmentFile', '附件', notInLists),
  ]),
  /** Most orders are shipped in one or two parts; the others are still open. */
  sample(world) {
    const random = new Random('shipments')
    const { unsent, waiting, received, revoked } = SHIPMENT_STATE
    const now = world.today.format('YYYY-MM-DD')
    // Days are compared as text, which works because year, month and day stand in that order.
    const recent = dayAfter(now, -6)
    const receiverAt = receivers(world)
    const found = world
      .table(orders)
      .ofFirm(ownFirm.accKey)
      .flatMap((order): New<Shipment>[] => {
        if (order.orderState !== ORDER_STATE.received) return []
        // No parts leaves the order fully open; one part ships it whole, and two parts ship half
        // each.
        const parts = random.pick([0, 1, 1, 2])
        return Array.from({ length: parts }, (_, part) => {
          // The offsets are 8 for the first part and 23 for the second. A second part that is not
          // yet due is dropped at the end, which leaves half of the order open.
          const createTime = timeAfter(order.createTime, 8 + part * 15)
          // Older shipments are settled, five in six received and the others revoked. Those of the
          // last days are still unsent or on their way.
          const shipmentState =
            createTime < recent
              ? random.pick([received, received, received, received, received, revoked])
              : random.pick([unsent, waiting, waiting])
          // Times and receiver follow from the state: an unsent shipment has no send time, and one
          // that is not received has no receive time or receiver. With two parts, an ordered 500
          // becomes 250 in each.
          return {
            accKey: order.accKey,
            createUser: 111,
            createTime,
            shipmentNumber: shipmentNumber(order.orderNumber, part),
            shipmentState,
            customerName: order.customerName,
            orderId: order.id,
            freightCompanyId: keysOf(SHIPMENTS)(2, random.whole(1, COURIERS.length)),
            trackingNumber: random.digits(12),
            remark: '',
            sendTime: shipmentState === unsent ? '' : createTime,
            receiveTime: shipmentState === received ? timeAfter(createTime, 2) : '',
            receiver: shipmentState === received ? receiverAt(order.customerName) : '',
            details: order.details.map(({ productId, number }) => ({
              productId,
              number: parts === 1 ? number : String(Number(number) / 2),
            })),
          }
        })
      })
    // `now` has no time of day, so a shipment of today sorts after it and is left out too. Sorting
    // is needed because a second part can be later than the first part of the next order.
    return found.filter(({ createTime }) => createTime < now).sort((a, b) => a.createTime.localeCompare(b.createTime))
  },
}

/**
 * Parts count from 0 but are numbered from 1: the first part of an order ending in 0012 gets a
 * number that starts with CH and ends in 0012-1.
 */
export const shipmentNumber = (order: string, part: number) => `${order.replace('DD', 'CH')}-${part + 1}`

// ---- what follows from the lines
export const amountOf = ({ number, price }: Line) => multiply(number, price)
export const totalAmount = ({ details }: Order) => sum(details.map(amountOf))
/**
 * Adds the quantities of different products together. They are strings, so `+` would join 500 and
 * 1500 to 5001500, while `sum` gives 2000.
 */
export const totalNumber = ({ details }: Order | Shipment) => sum(details.map(({ number }) => number))

/** Returns the total quantity of each product. */
export function piecesOf(lines: Line[]) {
  // Lines of 500 and 1000 for product 7 give one entry of 1500. For a product's first line `get`
  // returns undefined, so this relies on `sum` taking that as nothing.
  const pieces = new Map<number, string>()
  for (const { productId, number } of lines) pieces.set(productId, sum([pieces.get(productId), number]))
  return pieces
}

/** Returns the quantity of each product that is still to be shipped for an order. Revoked shipments do not count. */
export function openPieces(world: World, { id, customerName, details }: Order) {
  // Unsent shipments do not count either, nor do those whose customer is no longer the order's
  // customer.
  const shipped = piecesOf(
    world
      .table(shipments)
      .where('orderId', id)
      .filter(
        (shipment) =>
          [SHIPMENT_STATE.waiting, SHIPMENT_STATE.received].includes(shipment.shipmentState) &&
          shipment.customerName === customerName,
      )
      .flatMap((shipment) => shipment.details),
  )
  // Goes through the ordered products, so a shipped product that is not in the order has no
  // effect.
  const open = [...piecesOf(details)].map(([productId, ordered]): [number, string] => {
    // Subtracts by putting a minus before the shipped quantity: 1500 ordered and 500 shipped leave
    // 1000. If more was shipped than ordered, the result is '0', the exact text with which
    // `isOpenOrder` compares.
    const left = sum([ordered, `-${shipped.get(productId) ?? 0}`])
    return [productId, compare(left, 0) > 0 ? left : '0']
  })
  // Fully shipped products stay in the map with '0', so its size does not tell whether the order
  // is open.
  return new Map(open)
}

/** Whether part of an order is still to be shipped. */
export const isOpenOrder = (world: World, order: Order) =>
  [ORDER_STATE.waiting, ORDER_STATE.received].includes(order.orderState) &&
  [...openPieces(world, order).values()].some((left) => left !== '0')

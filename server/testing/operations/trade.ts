/** Operations on quotations, orders and shipments, both own ones and those received from another firm. */
import { OFFER_STATE, ORDER_STATE, SHIPMENT_STATE } from '@/shared/dictionaries'
import { ORDERS, PARTNERS, PRODUCTS, QUOTATIONS, SHIPMENTS } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import { customers } from '../../data/customer'
import { orders, quotations, shipments, type Order } from '../../data/orders'
import { partners } from '../../data/partner'
import { ownFirm } from '../../data/people'
import type { User } from '../../store/firm'
import { dayFromNow } from '..'
import { customer, outsider, partner, product, recordOf, SECRET } from './records'
import { all, byId, firmRecord, nothing, ownRecord, reads, view } from './rules'

/**
 * These three each fix a view right and the access 'own', then wait for a record maker, a request
 * and paths. Calling one returns a rule per path, to be spread into the list below.
 */
const seesOrders = ownRecord(view(ORDERS))
const seesShipments = ownRecord(view(SHIPMENTS))
const seesQuotations = ownRecord(view(QUOTATIONS))

/**
 * `customerName` holds a customer's id, not a name. The customer is created first and gets the
 * same owner, so the order never hangs on somebody else's record.
 */
const order = (user: User) =>
  recordOf(orders, user, { customerName: customer(user).id, orderState: ORDER_STATE.received })
const shipment = (user: User) => recordOf(shipments, user, { customerName: customer(user).id })
/**
 * Sets the state explicitly, because the copied sample may have another. The rule for `send` uses
 * this maker too, and so starts from an unsent quotation.
 */
const quotation = (user: User) =>
  recordOf(quotations, user, { customerName: customer(user).id, offerState: OFFER_STATE.unsent })

/** The user's firm as a supplier or customer of another firm. */
const asSupplier = () => recordOf(partners, outsider, { companyName: ownFirm.name }).id
const asCustomer = () => recordOf(customers, outsider, { customerName: ownFirm.name }).id
/**
 * These makers take no user: the records belong to `outsider` and carry the other firm's key. The
 * user's firm comes in only through the outsider's partner or customer record with its name, whose
 * id is stored here. No single colleague owns them, so their rules use `firmRecord`.
 */
const received = {
  order: () => recordOf(orders, outsider, { supplierName: asSupplier(), orderState: ORDER_STATE.waiting }),
  shipment: () => recordOf(shipments, outsider, { customerName: asCustomer(), shipmentState: SHIPMENT_STATE.waiting }),
  // The secret is placed in the special price's requirement, so a reply that includes the price
  // list reveals the quotation.
  quotation: () =>
    recordOf(quotations, outsider, {
      customerName: asCustomer(),
      offerState: OFFER_STATE.sent,
      specialCasePriceList: [{ price: '1', updateTime: '', requirement: SECRET }],
    }),
}

const lines = (user: User) => [{ productId: product(user).id, number: 5, price: 1 }]
/**
 * The id is that of the customer made by the rule. Partner and product are created here for the
 * same user, anew for each request.
 */
const newOrder = ({ id }: { id: number }, user: User) => ({
  customerName: id,
  supplierName: partner(user).id,
  estimateTime: dayFromNow(14),
  infoDetailedList: lines(user),
})
/**
 * Ships 1 unit of the order's first product. `order` sets no `details`, so they come from the
 * copied sample, which must have at least one line; otherwise reading `productId` throws.
 */
const newShipment = ({ id, customerName, details }: Order) => ({
  customerName,
  orderId: id,
  outstockDetailedList: [{ productId: details[0].productId, number: 1 }],
})
const newPrice = ({ id }: { id: number }, user: User) => ({
  customerName: id,
  productId: product(user).id,
  priceList: [{ price: 1 }],
})

/**
 * Each `reads` adds six rules, for example one for
 * `ordermanagementInfo/:id/findOrdermanagementInfoForApp`. The insert rules use `ownRecord`
 * although they add something, since their requests name an existing customer or order that must
 * be the user's own.
 */
export const tradeRules = [
  ...reads('ordermanagementInfo', ORDERS, order),
  ...seesOrders(order, all, 'ordermanagementInfo/queryCustomerList'),
  ...seesOrders(order, byId, 'ordermanagementInfo/queryOrderDetail', 'ordermanagementInfo/queryAttachmentList'),
  ...firmRecord(view(ORDERS))(received.order, all, 'ordermanagementInfo/querySupplierList'),
  ...ownRecord(ORDERS + RIGHT.add)(customer, newOrder, 'ordermanagementInfo/insert'),

  ...reads('ordermanagementOutstock', SHIPMENTS, shipment),
  ...seesShipments(shipment, all, 'ordermanagementOutstock/querySupplierList'),
  ...firmRecord(view(SHIPMENTS))(received.shipment, all, 'ordermanagementOutstock/queryCustomerList'),
  ...ownRecord(SHIPMENTS + RIGHT.add)(order, newShipment, 'ordermanagementOutstock/insert'),

  ...reads('ordermanagementShowPrice', QUOTATIONS, quotation),
  ...seesQuotations(quotation, all, 'ordermanagementShowPrice/queryListForSupplier'),
  ...seesQuotations(quotation, nothing, 'ordermanagementPrice/queryDropDownList'),
  ...seesQuotations(quotation, byId, 'ordermanagementShowPrice/queryPriceList'),
  ...firmRecord(view(QUOTATIONS))(received.quotation, all, 'ordermanagementShowPrice/queryListForTerminal'),
  ...ownRecord(QUOTATIONS + RIGHT.edit)(quotation, byId, 'ordermanagementShowPrice/send'),
  ...ownRecord(QUOTATIONS + RIGHT.add)(
    customer,
    newPrice,
    'ordermanagementPrice/insertSpecialCasePrice',
    'ordermanagementPrice/insertDiscountPrice',
  ),

  // These forms include the products to choose from.
  ...firmRecord(view(PRODUCTS))(
    product,
    nothing,
    'ordermanagementInfo/queryCustomerFieldConf',
    'ordermanagementOutstock/querySupplierFieldConf',
    'ordermanagementPlaceOrder/queryFieldConf',
    'ordermanagementShipment/queryFieldConf',
  ),
  ...firmRecord(view(PARTNERS))(
    product,
    (_, user) => ({ supplierName: partner(user).id }),
    'ordermanagementPrice/selectPriceProductBySupplierName',
  ),
]

/** The lists of orders and shipments: one state at a time, grouped by day. */
import type { Page } from '@/kit/page'
import type { Code } from '@/shared/codes'
import { ORDER_STATE, SHIPMENT_STATE } from '@/shared/dictionaries'
import { ORDERS, SHIPMENTS } from '@/shared/modules'
import { formatNum } from '@/shared/numbers'
import { contentOf, percent, type OrderInfo, type Outstock } from './trade'

/**
 * `key` is compared with the field that `state` names in the list. `terms` carries extra
 * conditions for one state, such as `orderBy: 'receiveTime'` for received orders.
 */
interface State {
  name: string
  key: string
  terms?: object
}

/** The content of a card. */
interface Card {
  title?: string
  text?: Code
  figure: string
  /**
   * A number from `percent`. Shipments leave it out, as their cards have no delivered part to
   * show.
   */
  share?: number
}

/**
 * The default row type has the fields of both records, so a list of either kind can be used as a
 * plain `TradeList`: its functions ask for no more than such a row offers.
 */
export interface TradeList<R = OrderInfo & Outstock> {
  code: string
  title: string
  rows: string
  /** The field that contains the state. */
  state: 'orderState' | 'shipmentState'
  states: State[]
  /**
   * Undefined in lists where the user cannot create a record.
   */
  add?: (page: Page) => void
  card: (row: R) => Card
  open: (page: Page, row: R) => void
}

const placedOrders: TradeList<OrderInfo> = {
  code: ORDERS,
  title: '订单列表',
  rows: 'Api/ordermanagementInfo/queryCustomerList',
  state: 'orderState',
  states: [
    { name: '已接收', key: ORDER_STATE.received, terms: { orderBy: 'receiveTime' } },
    { name: '待接收', key: ORDER_STATE.waiting },
    { name: '未发送', key: ORDER_STATE.unsent },
    { name: '已撤销', key: ORDER_STATE.revoked },
  ],
  add: (page) => page.openAdd(ORDERS),
  card: ({ customerName, orderNumber, totalAmount, deliveredProportion }) => ({
    title: customerName,
    text: orderNumber,
    figure: formatNum(totalAmount),
    share: percent(deliveredProportion),
  }),
  open: (page, data) => page.openWin('order_detail_win', { pageParam: { data } }),
}

const sentNotes: TradeList<Outstock> = {
  code: SHIPMENTS,
  title: '出货单列表',
  rows: 'Api/ordermanagementOutstock/querySupplierList',
  state: 'shipmentState',
  states: [
    { name: '待接收', key: SHIPMENT_STATE.waiting },
    { name: '已接收', key: SHIPMENT_STATE.received },
    { name: '未发送', key: SHIPMENT_STATE.unsent },
  ],
  add: (page) => page.openWin('common_shipment_add_win'),
  // The product and the total are not read from the note directly but derived by `contentOf`,
  // which the details page uses for its subtitle too.
  card(note) {
    const { firstPd, pdTotal } = contentOf(note)
    return { title: note.customerName, text: firstPd, figure: formatNum(pdTotal) }
  },
  open: (page, data) => page.openWin('order_supplier_detail_win', { pageParam: { data, winTitle: '出货单详情' } }),
}

/**
 * The received lists start as copies of the user's own, so the overrides have to follow the
 * spread. `add: undefined` must be written out, or the inherited function would remain. Without
 * the unsent state, received orders keep three: received, waiting and revoked.
 */
export const tradeLists = {
  placedOrders,
  /** Orders from other firms cannot be sent. */
  receivedOrders: {
    ...placedOrders,
    rows: 'Api/ordermanagementInfo/querySupplierList',
    add: undefined,
    states: placedOrders.states.filter(({ key }) => key !== ORDER_STATE.unsent),
  },
  sentNotes,
  receivedNotes: {
    ...sentNotes,
    title: '收货单列表',
    rows: 'Api/ordermanagementOutstock/queryCustomerList',
    add: undefined,
    states: [
      { name: '待接收', key: SHIPMENT_STATE.waiting },
      { name: '已接收', key: SHIPMENT_STATE.received },
      { name: '已撤销', key: SHIPMENT_STATE.revoked },
    ],
    // The inherited function would open the same window with the title of a sent note.
    open: (page: Page, data: Outstock) =>
      page.openWin('order_supplier_detail_win', { pageParam: { data, winTitle: '收货单详情' } }),
  },
} satisfies Record<string, TradeList<OrderInfo> | TradeList<Outstock>>

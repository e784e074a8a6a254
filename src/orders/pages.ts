/*
 * Maps the page names of quotations, orders and shipments to loaders, so that a page's component
 * and setup are fetched only when it is opened. Most names come in pairs: a `_win` page is the
 * window around the `_frm` page with the same stem, and both take the same parameters. Several
 * frames share one component and differ only in the setup that `withProps` adds from a lazily
 * imported module. Imports of those setup modules at the top must stay type-only, or they would be
 * loaded together with this table.
 */
import { panelPage } from '@/business/filter/pages'
import { listWindow } from '@/business/list/listPages'
import { withProps } from '@/host'
import { loadPage } from '@/host/registry'
import { windowOver, windowOverForm } from '@/kit/ui/windowOver'
import type { orderForms } from './orderForms'
import type * as tradeDetails from './tradeDetails'
import type { tradeLists } from './tradeLists'
import type { Pages } from '@/kit/pages'
import type { PanelParam } from '@/business/filter/panelSetups'
import type { OwnerParam } from './orderForms'
import type { OrderInfo, OrderRef, Outstock, ShowPrice } from './trade'

/**
 * Shared by both quotation lists and the filter panel. Repeated calls yield the same module, which
 * is evaluated once.
 */
const quotations = () => import('./quotations')

/**
 * The lists of orders and of shipments share one component; `name` picks the setup. Its type is
 * tied to the exports of `tradeLists`, so a misspelt name fails to compile.
 */
const tradeCards = (name: keyof typeof tradeLists) =>
  withProps(
    () => import('./TradeCards.vue'),
    async () => ({ trade: (await import('./tradeLists')).tradeLists[name] }),
  )
/**
 * Gives the window the same props as its frame, such as `trade`, plus the frame's name. The frame
 * must be registered under exactly that name by the time the window loads, because the result of
 * `loadPage` is used without a check.
 */
const tradeWindow = (frame: string) =>
  withProps(
    () => import('./TradeWindow.vue'),
    async () => ({ ...(await loadPage(frame))!.props, frame }),
  )
/**
 * The module's exports are themselves the setups here, so `name` indexes the module directly,
 * unlike in the two helpers around it.
 */
const tradeRecord = (name: keyof typeof tradeDetails) =>
  withProps(
    () => import('./TradeRecord.vue'),
    async () => ({ detail: (await import('./tradeDetails'))[name] }),
  )
/**
 * One component serves all four forms. The chosen `TradeForm` supplies the addresses, the fields
 * and the body that differ.
 */
const orderForm = (form: keyof typeof orderForms) =>
  withProps(
    () => import('./OrderForm.vue'),
    async () => ({ form: (await import('./orderForms')).orderForms[form] }),
  )

/**
 * The parameters that each page is opened with; `undefined` marks a page that takes none. A new
 * page needs an entry here as well as in the table below.
 */
interface OrderPages {
  order_list_win: undefined
  order_list_frm: undefined
  order_list_receive_win: undefined
  order_list_receive_frm: undefined
  order_supplier_list_win: undefined
  order_supplier_list_frm: undefined
  order_supplier_receive_list_win: undefined
  order_supplier_receive_list_frm: undefined

  order_price_list_win: undefined
  order_price_list_frm: undefined
  order_price_tm_list_win: undefined
  order_price_tm_list_frm: undefined
  order_mask_filter: PanelParam
  order_menu_frm: undefined
  order_overlay_msk_frm: { title: string; data: ShowPrice }
  order_price_detail_win: { data: ShowPrice }
  order_price_detail_frm: { data: ShowPrice }

  order_detail_win: { data: OrderInfo }
  order_detail_frm: { data: OrderInfo }
  /**
   * The title is passed by the caller along with the shipment, and it is required.
   */
  order_supplier_detail_win: { data: Outstock; winTitle: string }
  order_supplier_detail_frm: { data: Outstock; winTitle: string }
  order_comment_win: OrderRef
  order_comment_frm: OrderRef

  /**
   * The owner is optional in both of its properties, so these forms can also be opened for a
   * record that belongs to nothing.
   */
  common_order_add_win: OwnerParam
  common_order_add_frm: OwnerParam
  common_shipment_add_win: OwnerParam
  common_shipment_add_frm: OwnerParam
  common_price_add_win: OwnerParam
  common_price_add_frm: OwnerParam
  common_price_simp_add_win: OwnerParam
  common_price_simp_add_frm: OwnerParam
}
/**
 * Merges these pages into the application-wide `PageParams`, so that code elsewhere sees their
 * names and parameter types.
 */
declare module '@/kit/pages' {
  interface PageParams extends OrderPages {}
}

/**
 * `satisfies` checks the table against `OrderPages` while keeping the exact type of each entry.
 */
export default {
  order_list_win: tradeWindow('order_list_frm'),
  order_list_frm: tradeCards('placedOrders'),
  order_list_receive_win: tradeWindow('order_list_receive_frm'),
  order_list_receive_frm: tradeCards('receivedOrders'),
  order_supplier_list_win: tradeWindow('order_supplier_list_frm'),
  order_supplier_list_frm: tradeCards('sentNotes'),
  order_supplier_receive_list_win: tradeWindow('order_supplier_receive_list_frm'),
  order_supplier_receive_list_frm: tradeCards('receivedNotes'),

  order_price_list_win: listWindow('order_price_list_frm'),
  order_price_list_frm: withProps(
    () => import('./QuotationCards.vue'),
    async () => ({ listOf: (await quotations()).quotationList }),
  ),
  order_price_tm_list_win: listWindow('order_price_tm_list_frm'),
  order_price_tm_list_frm: withProps(
    () => import('./QuotationCards.vue'),
    async () => ({ listOf: (await quotations()).receivedQuotations }),
  ),
  order_mask_filter: panelPage(async () => (await quotations()).quotationPanel),
  // Pages without a setup to add need only the plain import.
  order_menu_frm: () => import('./order_menu_frm.vue'),
  order_overlay_msk_frm: () => import('./order_overlay_msk_frm.vue'),
  order_price_detail_win: windowOver('order_price_detail_frm', { title: '价格记录' }),
  order_price_detail_frm: () => import('./order_price_detail_frm.vue'),

  order_detail_win: windowOver('order_detail_frm', { title: '订单详情', action: 'menu' }),
  order_detail_frm: tradeRecord('orderDetail'),
  order_supplier_detail_win: windowOver('order_supplier_detail_frm', { title: '出货单详情' }),
  order_supplier_detail_frm: tradeRecord('shipmentDetail'),
  order_comment_win: windowOver('order_comment_frm', { title: '讨论' }),
  order_comment_frm: () => import('./order_comment_frm.vue'),

  common_order_add_win: windowOverForm('common_order_add_frm', { title: '新增订单' }),
  common_order_add_frm: orderForm('order'),
  common_shipment_add_win: windowOverForm('common_shipment_add_frm', { title: '新增出货' }),
  common_shipment_add_frm: orderForm('shipment'),
  common_price_add_win: windowOverForm('common_price_add_frm', { title: '新增特案价' }),
  common_price_add_frm: orderForm('specialPrice'),
  common_price_simp_add_win: windowOverForm('common_price_simp_add_frm', { title: '新增优惠价' }),
  common_price_simp_add_frm: orderForm('discount'),
} satisfies Pages<OrderPages>

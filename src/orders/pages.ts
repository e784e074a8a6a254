import { fill, type Pages } from '@/host'
import { loadPage } from '@/host/registry'
import { windowOver, windowOverForm } from '@/kit/ui/windowOver'
import type { orderForms } from './orderForms'
import type { tradeLists } from './tradeLists'

const lists = () => import('./tradeLists')
const tradeWindow = (frame: string, of: keyof typeof tradeLists): Pages[string] => async () => {
  const [{ default: block }, rows] = await Promise.all([import('./TradeWindow.vue'), lists(), loadPage(frame)])
  return { default: block, props: { frame, of: rows.tradeLists[of] } }
}
const tradeCards = (of: keyof typeof tradeLists): Pages[string] => async () => {
  const [{ default: block }, rows] = await Promise.all([import('./TradeCards.vue'), lists()])
  return { default: block, props: { of: rows.tradeLists[of] } }
}
const quotations = () => import('./quotations')
type QuotationLists = 'quotations' | 'receivedQuotations'
const quotationWindow = (frame: string, name: QuotationLists): Pages[string] => async () => {
  const [{ default: block }, rows] = await Promise.all([import('@/business/list/RecordListWindow.vue'), quotations(), loadPage(frame)])
  return { default: block, props: { frame, listOf: rows[name] } }
}
const quotationCards = (name: QuotationLists): Pages[string] => async () => {
  const [{ default: block }, rows] = await Promise.all([import('./QuotationCards.vue'), quotations()])
  return { default: block, props: { listOf: rows[name] } }
}
const orderForm = (name: keyof typeof orderForms): Pages[string] => async () => {
  const [{ default: block }, rows] = await Promise.all([import('./OrderForm.vue'), import('./orderForms')])
  return { default: block, props: { form: rows.orderForms[name] } }
}
const details = () => import('./tradeDetails')
const tradeRecord = (name: 'orderDetail' | 'shipmentDetail'): Pages[string] => async () =>
  fill(() => import('./TradeRecord.vue'), { of: (await details())[name] as never })()

export default {
  order_list_win: tradeWindow('order_list_frm', 'placedOrders'),
  order_list_frm: tradeCards('placedOrders'),
  order_list_receive_win: tradeWindow('order_list_receive_frm', 'receivedOrders'),
  order_list_receive_frm: tradeCards('receivedOrders'),
  order_supplier_list_win: tradeWindow('order_supplier_list_frm', 'sentNotes'),
  order_supplier_list_frm: tradeCards('sentNotes'),
  order_supplier_receive_list_win: tradeWindow('order_supplier_receive_list_frm', 'receivedNotes'),
  order_supplier_receive_list_frm: tradeCards('receivedNotes'),

  order_price_list_win: quotationWindow('order_price_list_frm', 'quotations'),
  order_price_list_frm: quotationCards('quotations'),
  order_price_tm_list_win: quotationWindow('order_price_tm_list_frm', 'receivedQuotations'),
  order_price_tm_list_frm: quotationCards('receivedQuotations'),
  order_mask_filter: async () => fill(() => import('@/business/filter/FilterPanel.vue'), { panel: (await quotations()).quotationPanel })(),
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
} satisfies Pages

/** The details of an order or shipment. The list passes the whole record; only the rights on its columns are loaded. */
import type { Page } from '@/kit/page'
import type { Code } from '@/shared/codes'
import type { ServerTime } from '@/shared/dates'
import {
  contentOf,
  inTenThousands,
  inThousands,
  money,
  percent,
  type Line,
  type OrderInfo,
  type Outstock,
} from './trade'

/**
 * A value that is shown only if the user may see this field. Totals depend on the price, because they would reveal it.
 */
export interface Restricted {
  code?: string
  tellsPrice?: true
}
type Text = Code | undefined
type Column = Restricted & { label: string; text: (line: Line) => Text; wide?: true }

export interface TradeDetail<R> {
  /** The path for the rights on the columns. */
  rights: string
  /** A line below the name. */
  subtitle: Restricted & { label: string; text: (record: R) => Text }
  figures?: (Restricted & { label: string; text: (record: R) => Text })[]
  started: { label: string; time: (record: R) => ServerTime | undefined }
  lines: (record: R) => Line[] | undefined
  columns: Column[]
  /** Links in the window's header. */
  links?: { label: string; open: (page: Page, record: R) => void }[]
}

const MODEL: Column = { wide: true, code: 'productModel', label: '产品型号', text: ({ productModel }) => productModel }
const COUNT: Column = { code: 'number', label: '数量', text: ({ number }) => number }

const about = ({ id, orderNumber }: OrderInfo) => ({
  pageParam: { vbusinessId: id, orderId: orderNumber === undefined ? undefined : String(orderNumber) },
})

export const orderDetail: TradeDetail<OrderInfo> = {
  rights: 'Api/ordermanagementPlaceOrder/queryFieldConf',
  subtitle: { label: '订单编号', text: ({ orderNumber }) => orderNumber },
  figures: [
    {
      label: '交期倒计时',
      text: ({ estimateTimeCountdown }) => String(estimateTimeCountdown ?? '').replace('倒计时', '') || '-',
    },
    { label: '已发货', text: ({ deliveredProportion }) => `${percent(deliveredProportion)}%` },
    { tellsPrice: true, label: '总金额', text: ({ totalAmount }) => inTenThousands(totalAmount) ?? totalAmount ?? 0 },
    { label: '总数量', text: ({ totalNumber }) => inThousands(totalNumber) ?? totalNumber ?? 0 },
  ],
  started: { label: '下单时间', time: ({ createTime }) => createTime },
  lines: ({ orderDetailed }) => orderDetailed,
  columns: [
    MODEL,
    { code: 'price', label: '价格', text: ({ price }) => money(price) },
    COUNT,
    { tellsPrice: true, label: '金额', text: ({ totalAmount }) => inTenThousands(totalAmount) ?? money(totalAmount) },
  ],
  links: [
    { label: '讨论', open: (page, order) => page.openWin('order_comment_win', about(order)) },
    { label: '资料', open: (page, order) => page.openWin('file_management_order_dtls_win', about(order)) },
  ],
}

export const shipmentDetail: TradeDetail<Outstock> = {
  rights: 'Api/ordermanagementShipment/queryFieldConf',
  subtitle: { code: MODEL.code, label: '产品型号', text: (note) => contentOf(note).firstPd },
  started: { label: '发出时间', time: ({ sendTime }) => sendTime },
  lines: ({ deliveryDetailed }) => deliveryDetailed,
  columns: [MODEL, COUNT],
}

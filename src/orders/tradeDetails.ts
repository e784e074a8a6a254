/** One order or shipment to be read. The list hands it over whole; only the columns depend on the person's rights. */
import type { Page } from '@/kit/page'
import { contentOf, inTenThousands, inThousands, money, percent, type Line, type OrderInfo, type Outstock } from './trade'

type Column = { label: string; text: (line: Line) => string | number | null | undefined; code?: string }

export interface TradeDetail<R> {
  /** Where the rights on the columns are told. */
  rights: string
  /** A line below the name; it goes when the column with this code is hidden. */
  subtitle: { label: string; text: (record: R) => string; code?: string }
  figures?: (record: R) => { label: string; text: string | number }[]
  started: { label: string; time: (record: R) => string | null | undefined }
  lines: (record: R) => Line[] | null | undefined
  columns: Column[]
  /** Leads on from the window's header. */
  ways?: { label: string; open: (page: Page, record: R) => void }[]
}

const MODEL: Column = { code: 'productModel', label: '产品型号', text: ({ productModel }) => productModel }
const COUNT: Column = { code: 'number', label: '数量', text: ({ number }) => number }

const about = ({ id, orderNumber }: OrderInfo) => ({ pageParam: { vbusinessId: id, orderId: orderNumber } })

export const orderDetail: TradeDetail<OrderInfo> = {
  rights: 'Api/ordermanagementPlaceOrder/queryFieldConf',
  subtitle: { label: '订单编号', text: ({ orderNumber }) => orderNumber },
  figures: ({ estimateTimeCountdown, deliveredProportion, totalAmount, totalNumber }) => [
    { label: '交期倒计时', text: estimateTimeCountdown?.replace('倒计时', '') || '-' },
    { label: '已发货', text: `${percent(deliveredProportion)}%` },
    { label: '总金额', text: inTenThousands(totalAmount) ?? totalAmount ?? 0 },
    { label: '总数量', text: inThousands(totalNumber) ?? totalNumber ?? 0 },
  ],
  started: { label: '下单时间', time: ({ createTime }) => createTime },
  lines: ({ orderDetailed }) => orderDetailed,
  columns: [
    MODEL,
    { code: 'price', label: '价格', text: ({ price }) => money(price) },
    COUNT,
    { label: '金额', text: ({ totalAmount }) => inTenThousands(totalAmount) ?? money(totalAmount) },
  ],
  ways: [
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

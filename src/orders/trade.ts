/** Quotations, orders and shipments as the server returns them, and figures calculated from them. */
import { compare, multiply, rounded, sum } from '@/shared/decimals'
import type { Code } from '@/shared/codes'
import type { ServerTime } from '@/shared/dates'

export interface OrderInfo {
  id: Code
  orderNumber?: Code
  customerName?: string
  createTime?: ServerTime
  receiveTime?: ServerTime
  receiveUserName?: string
  /** The delivered share: 1 when everything has been delivered. */
  deliveredProportion?: Amount
  totalAmount?: Amount
  totalNumber?: Amount
  estimateTimeCountdown?: Code
  orderDetailed?: Line[]
}

/** What identifies an order for its comments and files. */
export interface OrderRef {
  vbusinessId: Code
  /** The order number. */
  orderId?: string
}

export interface Outstock {
  id: Code
  customerName?: string
  createTime?: ServerTime
  sendTime?: ServerTime
  receiveTime?: ServerTime
  receiveUserName?: string
  deliveryDetailed?: Line[]
}

/** Sums that floating-point numbers cannot represent are sent as text. */
type Amount = number | string

/** A product of an order or a shipment. */
export interface Line {
  productModel?: string
  price?: Amount
  number?: Amount
  totalAmount?: Amount
}

export interface ShowPrice {
  id: Code
  customerName?: string
  productModel?: string
  offerState?: string
  updateTime?: ServerTime
  quotationPrice?: Amount
  discountPrice?: Amount
  specialCasePrice?: SpecialPrice[]
}
export interface SpecialPrice {
  price?: Amount
  requirement?: string
  startTime?: ServerTime
  endTime?: ServerTime
}

/**
 * Returns the lowest price of a quotation. A list price or discount of 0 counts as missing; a special price may be 0.
 */
export function lowestPrice({
  specialCasePrice,
  discountPrice,
  quotationPrice,
}: Pick<ShowPrice, 'specialCasePrice' | 'discountPrice' | 'quotationPrice'>) {
  const special = (specialCasePrice ?? []).flatMap(({ price }) => price ?? [])
  const usual = [discountPrice, quotationPrice].flatMap((price) => (price && Number(price) ? price : []))
  const prices = [...special, ...usual]
  return prices.length ? prices.reduce((lowest, price) => (compare(price, lowest) < 0 ? price : lowest)) : 0
}

/** A share in percent, rounded down to two decimals, so that 100 means complete. */
export const percent = (share?: Amount) => Math.floor(Number(multiply(share ?? 0, 10_000))) / 100

/** Formats large sums in thousands or tens of thousands, without rounding. */
const scaled = (limit: number, factor: string, unit: string) => (value?: Amount) =>
  compare(value ?? 0, limit) > 0 ? multiply(value, factor) + unit : undefined
export const inTenThousands = scaled(10_000, '0.0001', '万')
export const inThousands = scaled(1000, '0.001', 'k')
/** Formats an amount with two decimals, or more if the price has more. */
export function money(value?: Amount) {
  if (value === undefined || value === '') return ''
  const exact = sum([value])
  return rounded(exact, Math.max(2, exact.split('.')[1]?.length ?? 0))
}

/** Summarises a shipment: its first product and the number of products. */
export function contentOf({ deliveryDetailed }: Outstock) {
  const lines = deliveryDetailed ?? []
  const first = lines[0]?.productModel ?? ''
  return {
    firstPd: lines.length > 1 ? `${first}...${lines.length}个型号` : first,
    pdTotal: sum(lines.map(({ number }) => number)),
  }
}

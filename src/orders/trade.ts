/** Quotations, orders and shipments as the server tells them, and what is worked out from their numbers. */
import { compare, multiply, rounded, sum } from '@/shared/decimals'
import type { Code } from '@/shared/codes'

export interface OrderInfo {
  id: Code
  orderNumber?: Code
  customerName?: string
  createTime?: string
  receiveTime?: string
  receiveUserName?: string
  /** A share: 1 when all has gone out. */
  deliveredProportion?: Amount
  totalAmount?: Amount
  totalNumber?: Amount
  estimateTimeCountdown?: Code
  orderDetailed?: Line[]
}

/** An order as its discussion and its files know it. */
export interface OrderRef {
  vbusinessId: Code
  /** The order's number. */
  orderId?: string
}

export interface Outstock {
  id: Code
  customerName?: string
  createTime?: string
  sendTime?: string
  receiveTime?: string
  receiveUserName?: string
  deliveryDetailed?: Line[]
}

/** Sums that binary numbers would cut short come as texts. */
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
  updateTime?: string
  quotationPrice?: Amount
  discountPrice?: Amount
  specialCasePrice?: SpecialPrice[]
}
export interface SpecialPrice {
  price?: Amount
  requirement?: string
  startTime?: string
  endTime?: string
}

/** The lowest price that a quotation offers. A list price or a discount of 0 is none; what is special may cost nothing. */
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

/** A share in percent, rounded down to two places: 100 means that nothing is missing. */
export const percent = (share?: Amount) => Math.floor(Number(multiply(share ?? 0, 10_000))) / 100

/** Large sums are told in thousands or tens of thousands, to the last digit. */
const scaled = (limit: number, factor: string, unit: string) => (value?: Amount) =>
  compare(value ?? 0, limit) > 0 ? multiply(value, factor) + unit : undefined
export const inTenThousands = scaled(10_000, '0.0001', '万')
export const inThousands = scaled(1000, '0.001', 'k')
/** With two places, or as many as a price has: parts cost fractions of a cent. */
export function money(value?: Amount) {
  if (value === undefined || value === '') return ''
  const exact = sum([value])
  return rounded(exact, Math.max(2, exact.split('.')[1]?.length ?? 0))
}

/** What a shipment brings, in a few words: the first product, and how many there are. */
export function contentOf({ deliveryDetailed }: Outstock) {
  const lines = deliveryDetailed ?? []
  const first = lines[0]?.productModel ?? ''
  return {
    firstPd: lines.length > 1 ? `${first}...${lines.length}个型号` : first,
    pdTotal: sum(lines.map(({ number }) => number)),
  }
}

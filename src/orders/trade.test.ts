/*
 * Checks the figures calculated for quotations, orders and shipments, mainly at their limits:
 * missing or zero prices, sums exactly at a threshold, and shipments without lines. Amounts appear
 * both as numbers and as text, since the server sends either.
 */
import { expect, test } from 'vitest'
import { contentOf, inTenThousands, inThousands, lowestPrice, money, percent } from './trade'

const special = (...prices: (number | undefined)[]) => prices.map((price) => ({ price }))
// The result keeps its original form: '7.10' stays text. A zero wins only as a special price.
test.each([
  [{ specialCasePrice: special(5, 3), discountPrice: 4, quotationPrice: 2 }, 2],
  [{ specialCasePrice: special(5), discountPrice: 6 }, 5],
  [{ discountPrice: 0, quotationPrice: 7 }, 7],
  [{ discountPrice: '0.00', quotationPrice: '7.10' }, '7.10'],
  [{ specialCasePrice: special(0), discountPrice: 4 }, 0],
  [{ specialCasePrice: special(undefined, 3), quotationPrice: 4 }, 3],
  [{ specialCasePrice: special(undefined), quotationPrice: 4 }, 4],
  [{}, 0],
])('the lowest price of %j is %s', (quotation, lowest) => expect(lowestPrice(quotation)).toBe(lowest))

test('figures are shown without floating-point errors', () => {
  // 29,999 of 30,000 gives 99.99, since rounding up would report completion.
  expect([0.07, 0.5, 29_999 / 30_000, 1, undefined].map(percent)).toEqual([7, 50, 99.99, 100, 0])
  // The limit itself is not shortened, hence undefined for 10000.
  expect([10000, 30000, 12345.6].map(inTenThousands)).toEqual([undefined, '3万', '1.23456万'])
  expect([3, 12.5, 0.2485, '0.1', undefined].map(money)).toEqual(['3.00', '12.50', '0.2485', '0.10', ''])
  expect([1000, 1500, 2100].map(inThousands)).toEqual([undefined, '1.5k', '2.1k'])
})

test('a shipment is summarised by its products', () => {
  const note = (...lines: [string, number][]) =>
    contentOf({ deliveryDetailed: lines.map(([productModel, number]) => ({ productModel, number })) } as never)
  // 100 + 20 + 5 gives '125', as text.
  expect(note(['A', 100], ['B', 20], ['C', 5])).toEqual({ firstPd: 'A...3个型号', pdTotal: '125' })
  expect(note(['A', 5000])).toEqual({ firstPd: 'A', pdTotal: '5000' })
  expect(note()).toEqual({ firstPd: '', pdTotal: '0' })
})

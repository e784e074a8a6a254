/*
 * Checks that separators go only into the whole part of a number, and that unfinished or otherwise
 * written numbers are refused.
 */
import { expect, test } from 'vitest'
import { formatNum, isNumber } from './numbers'

test.each([
  [999, '999'],
  [1000, '1,000'],
  [-456, '-456'],
  [-4567, '-4,567'],
  ['9876543.2100', '9,876,543.2100'],
  [0, '0'],
  [undefined, ''],
])('%j is formatted as %s', (value, written) => expect(formatNum(value)).toBe(written))

test('only complete decimal numbers are accepted', () => {
  expect(['0', '12.50', '-0.5'].filter(isNumber)).toHaveLength(3)
  // `1,000` is refused, so text from `formatNum` cannot be passed to `isNumber` unchanged.
  expect(['', '5.', '.5', '-', '-0', '-0.00', '1e5', '1,000', ' 1'].filter(isNumber)).toEqual([])
})

/*
 * Checks which texts count as mobile numbers and which digits the fields for phones and SMS codes
 * keep from typed or pasted input.
 */
import { expect, test } from 'vitest'
import { checkPhone, codeDigits, phoneDigits } from './phones'

test('mobile numbers are recognised', () => {
  expect(['13800000000', '19900000000'].every(checkPhone)).toBe(true)
  expect(['12800000000', '1380000000', '138000000001', ''].some(checkPhone)).toBe(false)
})

// In the last row only ten digits follow the 86, so it stays: the prefix is dropped once eleven
// digits starting with 1 follow.
test.each([
  ['138 0013-8000', '13800138000'],
  ['+86 13800138000', '13800138000'],
  ['００８６１３８００１３８０００', '13800138000'],
  ['电话：13800138000 转 8', '13800138000'],
  ['0', ''],
  ['138a', '138'],
  ['861380013800', '861380013800'],
])('of %j, a phone field keeps %j', (typed, kept) => expect(phoneDigits(typed)).toBe(kept))

test('an SMS code keeps its leading zeros', () => expect(codeDigits(' 007 12３4')).toBe('007123'))

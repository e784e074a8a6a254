/*
 * Holds the decimal functions to exact texts, with samples that floating point would get wrong,
 * such as 0.1 + 0.2.
 */
import { expect, test } from 'vitest'
import { compare, numberIfExact, multiply, plainNumber, rounded, sum } from './decimals'

test('typed and pasted numbers are normalised, and ambiguous text is rejected', () => {
  expect(
    [
      '1,200.50',
      ' １２．５ ',
      '-7',
      '+3',
      '.5',
      '12.',
      '-',
      '.',
      '',
      '三万',
      '5万',
      '12abc',
      '1e5',
      '12,5',
      '1,2345',
    ].map(plainNumber),
  ).toEqual([
    '1200.50',
    '12.5',
    '-7',
    '3',
    '0.5',
    '12',
    undefined,
    undefined,
    undefined,
    undefined,
    undefined,
    undefined,
    undefined,
    undefined,
    undefined,
  ])
})

test('sums, products and rounding are exact', () => {
  // "007" stays text because the number 7 is written "7", and the long integer because a double
  // cannot hold its twenty digits.
  expect(['0.35', '', '12345678901234567890', '007'].map(numberIfExact)).toEqual([
    0.35,
    '',
    '12345678901234567890',
    '007',
  ])
  expect(sum(['0.1', 0.2, '', null, '1,000'])).toBe('1000.3')
  expect([multiply('1.1', '1.1'), multiply('123456789012345678', '3'), multiply('-2', '0.5', 0)]).toEqual([
    '1.21',
    '370370367037037034',
    '0',
  ])
  // For -2.5, -25 tenths minus 5 is -30, which gives -3. For -0.001, -1 minus 5 is -6, and
  // dividing by 10 truncates to 0, so no sign is left.
  expect([
    rounded('1.005', 2),
    rounded(1.005, 2),
    rounded('-2.5', 0),
    rounded('3', 2),
    rounded(0.0000001, 2),
    rounded('-0.001', 2),
  ]).toEqual(['1.01', '1.01', '-3', '3.00', '0.00', '0.00'])
  expect([compare('0.30', 0.3), compare('2', '10'), compare('-1', '-2')]).toEqual([0, -1, 1])
})

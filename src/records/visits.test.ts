import { expect, test } from 'vitest'
import { calcUseTime } from './visits'

test.each([
  [59, '1m'],
  [60, '1m'],
  [61, '2m'],
  [3599, '1h0m'],
  [3661, '1h2m'],
  [7199, '2h0m'],
  ['', '1m'],
])('a stay of %s seconds is shown as %s', (seconds, text) => {
  expect(calcUseTime(seconds)).toBe(text)
})

/*
 * Checks the query text for special characters, empty values and nested keys, whose brackets and
 * dots stay unencoded.
 */
import { expect, test } from 'vitest'
import { parseParam } from './query'

test('a record is converted to a query, also with lists and records in it', () => {
  expect(parseParam({ name: 'a&b=c+d 100%', empty: '' })).toBe('name=a%26b%3Dc%2Bd%20100%25&empty=')
  expect(parseParam({ ids: [1, { a: '微 尔' }], to: { x: 0 } })).toBe('ids[0]=1&ids[1].a=%E5%BE%AE%20%E5%B0%94&to.x=0')
})

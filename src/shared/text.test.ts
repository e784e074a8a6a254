/*
 * Checks what counts as blank, which symbols names may not contain, and how a search matches.
 */
import { expect, test } from 'vitest'
import { isBlank, matchesSearch, noSymbol } from './text'

test('zero and blanks are not empty', () => {
  expect([null, undefined, '', 'undefined', false, []].every(isBlank)).toBe(true)
  expect([0, '0', ' ', true, [0], {}].some(isBlank)).toBe(false)
})

test('symbols are recognised', () => {
  // All 128 ASCII characters are tried, so the expected string is the complete list of refused
  // ones. The space, `=` and the backslash are not in it and therefore pass.
  const ascii = Array.from({ length: 128 }, (_, code) => String.fromCharCode(code))
    .filter(noSymbol)
    .join('')
  expect(ascii).toBe('!"#$%&\'()*+,-./:;<>?@[]^_`{|}~')
  expect(['芯片，', '芯片—', '￥'].every(noSymbol)).toBe(true)
  expect(['微尔（中国）有限公司', 'a=b \\ 9', null].some(noSymbol)).toBe(false)
})

test('a search ignores case and surrounding blanks', () => {
  expect([matchesSearch(' vcc ', '电源 VCC 3.3V'), matchesSearch('', ''), matchesSearch('v cc', 'VCC')]).toEqual([
    true,
    true,
    false,
  ])
})

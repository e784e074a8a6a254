import { expect, test } from 'vitest'
import { checkPhone, codeDigits, getApprovalShowField, isBlank, matchesSearch, noSymbol, phoneDigits } from './text'

test('zero and blanks are not empty', () => {
  expect([null, undefined, '', 'undefined', false, []].every(isBlank)).toBe(true)
  expect([0, '0', ' ', true, [0], {}].some(isBlank)).toBe(false)
})

test('mobile numbers and symbols are recognised', () => {
  expect(['13800000000', '19900000000'].every(checkPhone)).toBe(true)
  expect(['12800000000', '1380000000', '138000000001', ''].some(checkPhone)).toBe(false)
  const ascii = Array.from({ length: 128 }, (_, code) => String.fromCharCode(code))
    .filter(noSymbol)
    .join('')
  expect(ascii).toBe('!"#$%&\'()*+,-./:;<>?@[]^_`{|}~')
  expect(['芯片，', '芯片—', '￥'].every(noSymbol)).toBe(true)
  expect(['微尔（中国）有限公司', 'a=b \\ 9', null].some(noSymbol)).toBe(false)
})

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

test('the stored summary of an approval is parsed, and invalid ones are empty', () => {
  expect(
    getApprovalShowField(
      JSON.stringify([
        { label: '客户', fieldName: 'x', value: '微尔', valueKey: 'x' },
        { fieldName: '数量', value: '', valueKey: 0 },
        { label: '备注' },
      ]),
    ),
  ).toEqual([
    { aprv_show_label: '客户:', aprv_show_value: '微尔' },
    { aprv_show_label: '数量:', aprv_show_value: '0' },
    { aprv_show_label: '备注:', aprv_show_value: '' },
  ])
  expect([undefined, '', '{}', 'no JSON'].map(getApprovalShowField)).toEqual([[], [], [], []])
})

test('a search ignores case and surrounding blanks', () => {
  expect([matchesSearch(' vcc ', '电源 VCC 3.3V'), matchesSearch('', ''), matchesSearch('v cc', 'VCC')]).toEqual([
    true,
    true,
    false,
  ])
})

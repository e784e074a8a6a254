import { expect, test } from 'vitest'
import {
  asMarkup,
  checkPhone,
  codeDigits,
  getApprovalShowField,
  getLine,
  getText,
  isBlank,
  matchesSearch,
  noSymbol,
  phoneDigits,
  stripMarkup,
  withBreaks,
} from './text'

test.each([
  ['a<div>b</div><div>c</div><div>d</div>', 'a\nb\nc\nd'],
  ['<div>a</div><div><br></div><div>b</div>', 'a\n\nb'],
  ['<p style="color: red">a<br/>b</p>c', 'a\nb\nc'],
  ['typed\nin an app', 'typed\nin an app'],
  ['R&amp;D&nbsp;&lt;5V &amp;lt; &QUOT;x&quot;', 'R&D <5V &lt; "x"'],
  ['x < 5, y > 3 <VCC> <script>alert(1)</script>', 'x < 5, y > 3 <VCC> <script>alert(1)</script>'],
  [undefined, ''],
  [2026, '2026'],
])('the text of %j keeps its lines and everything that is not markup', (markup, text) =>
  expect(getText(markup)).toBe(text),
)

test.each([
  '测试点<A>与<B>之间',
  '测试点<a>与<b>之间，见 </i>',
  'x < 5, y > 3 <VCC> &nbsp; <P>',
  '<b>急</b>',
  '<div>a</div><br>&#60;b&#62;',
  ' 第一行\n\n  第二行 ',
  'R&D &amp; <img src=x onerror=alert(1)>',
])('%j is read as it was typed, even from a field that may hold markup', (typed) => {
  expect(getText(asMarkup(typed))).toBe(typed)
  expect(stripMarkup(asMarkup(typed))).toBe(typed)
})

test('typed texts are only escaped if they would be misread as markup', () => {
  expect(['测试点<A>与<B>之间', '5 < 6 & 7', '<b>急</b>'].map(asMarkup)).toEqual([
    '测试点<A>与<B>之间',
    '5 < 6 & 7',
    '&#60;b&#62;急&#60;/b&#62;',
  ])
  expect([
    getLine('测试点<A>与\n<B>之间'),
    getLine('<b>急</b> 件'),
    getLine('<p><b>急</b><br/>件</p>'),
    withBreaks('<b>急</b><br>件<A>'),
  ]).toEqual(['测试点<A>与 <B>之间', '<b>急</b> 件', '急 件', '<b>急</b>\n件<A>'])
})

test('markup is removed, even if it was stored encoded', () => {
  expect(stripMarkup('&LT;b&GT;急&LT;/b&GT;<span class="x">件</span><!--[if !mso]>')).toBe('急件')
})

test('text with many unfinished tags is parsed quickly', () => {
  const start = performance.now()
  getText('<a<br <div '.repeat(50_000))
  expect(performance.now() - start).toBeLessThan(1000)
})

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

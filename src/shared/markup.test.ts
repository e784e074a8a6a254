/*
 * Checks that editor markup is converted, while typed text survives storage and display. Fixed
 * pairs cover the conversions, round trips through `asStored` cover typed text, and a time limit
 * covers the parsing.
 */
import { expect, test } from 'vitest'
import { asStored, getLine, getText, withBreaks, withEncodedText } from './markup'

// `getText` decodes entities before it looks for tags, so the encoded "b" tags around 急 vanish
// too.
test.each([
  ['a<div>b</div><div>c</div><div>d</div>', 'a\nb\nc\nd'],
  ['<div>a</div><div><br></div><div>b</div>', 'a\n\nb'],
  ['<p style="color: red">a<br/>b</p>c', 'a\nb\nc'],
  ['<p>测试点<b>A</b>与&lt;VCC&gt;</p>', '测试点A与<VCC>'],
  ['R&amp;D&nbsp;&lt;5V &amp;lt; &QUOT;x&quot;', 'R&D <5V &lt; "x"'],
  ['&LT;b&GT;急&LT;/b&GT;', '急'],
  [undefined, ''],
  [2026, '2026'],
])('the text of %j from the rich-text editor keeps its lines', (markup, text) => expect(getText(markup)).toBe(text))

test.each([
  '测试点<A>与<b>之间，见 </i>',
  'x < 5, y > 3 & <VCC> &nbsp; <P>',
  '<b>急</b> <script>alert(1)</script>',
  ' 第一行\n\n  第二行 ',
  '<img src=x onerror=alert(1)>',
])('%j is stored and shown as it was typed', (typed) => {
  expect([asStored(typed), getText(typed)]).toEqual([typed, typed])
  expect(getLine(typed)).toBe(typed.replace(/\s+/g, ' '))
})

// `getText` would change each of these, so `asStored` encodes them: "&#60;" becomes "&#38;#60;",
// which a single decoding pass turns back.
test.each(['R&amp;D', '<p>a</p>\n<p>b</p>', '&#60;', '<img src="x">'])(
  '%j is not taken for markup if it was typed',
  (typed) => {
    expect(getText(asStored(typed))).toBe(typed)
    expect(getLine(asStored(typed))).toBe(typed.replace('\n', ' '))
  },
)

test('a table shows markup in one line, and encoded tags as text', () => {
  // Unlike `getText`, `getLine` drops tags before it decodes entities, so "&lt;i&gt;" survives as
  // text.
  expect(getLine('<p><b>急</b><br/>&lt;i&gt;</p>\n<p>件</p>')).toBe('急 <i> 件')
  expect(withBreaks('<b>急</b><br>件<A>')).toBe('<b>急</b>\n件<A>')
})

test('the text between tags is encoded, so that browsers keep all of it', () => {
  expect(withEncodedText('<p class="a">R&D &lt; <b>5</b> <VCC 与<A></p>')).toBe(
    '<p class="a">R&#38;D &lt; <b>5</b> &#60;VCC 与&#60;A></p>',
  )
})

test('text with many unfinished tags is parsed quickly', () => {
  const start = performance.now()
  getText('<a<br <div '.repeat(50_000))
  // The final "<" makes the pattern for encoded text fail only after all 50,000 entities.
  getText('&lt;'.repeat(50_000) + '<')
  expect(performance.now() - start).toBeLessThan(1000)
})

/*
 * Checks the names of files for storage and display, with samples that have several dots, no
 * suffix, or characters of two UTF-16 units.
 */
import { expect, test } from 'vitest'
import { fileNanmeShorten, get_FileType, get_suffix, headAndTail, uploadObjectName } from './fileNames'

test('files in the object store get unique names that keep the suffix', () => {
  // The digits follow the pattern of a version 4 UUID without hyphens, and the suffix starts at
  // the last dot.
  expect(uploadObjectName('/data/com.app/图.v2.numbers-template')).toMatch(
    /^velmor_[\da-f]{12}4[\da-f]{3}[89ab][\da-f]{15}\.numbers-template$/,
  )
  expect(uploadObjectName('/data/com.app/f1', 1015)).toMatch(/^velmor_1015_[\da-f]{32}$/)
  expect(new Set(Array.from({ length: 100 }, () => uploadObjectName('a.jpg'))).size).toBe(100)
})

test('pictures are recognised by their suffix', () => {
  expect(['a.JPG', 'b.x.jpeg', 'c.bmp', 'd.pdf', 'png'].map((name) => get_FileType(get_suffix(name)))).toEqual([
    1, 1, 1, 2, 2,
  ])
})

test('long names are shortened in the middle without splitting characters', () => {
  expect([undefined, '', 'a'.repeat(50)].map(fileNanmeShorten)).toEqual(['未命名', '未命名', 'a'.repeat(50)])
  expect(fileNanmeShorten(`${'😀'.repeat(50)}.pdf`)).toBe(`${'😀'.repeat(10)}...${'😀'.repeat(6)}.pdf`)
})

// With a suffix, the tail is that suffix and the three characters before it, at most ten in all:
// "023" and ".pdf". If this would leave no head, as for "abc.txt", the whole name is the head.
test.each([
  ['季度报告2023.pdf', '季度报告2', '023.pdf'],
  ['archive.backup', 'arch', 'ive.backup'],
  ['x.longextension1', 'x.long', 'extension1'],
  ['样品😀😀照片.png', '样品😀', '😀照片.png'],
  ['.gitignore', '.gitignore', ''],
  ['abc.txt', 'abc.txt', ''],
  ['没有后缀', '没有后缀', ''],
])('the end of %s is never truncated', (name, head, tail) => {
  expect(headAndTail(name)).toEqual([head, tail])
})

/*
 * Checks the field settings of a new task by chaining the functions that change them and comparing
 * short strings. The cases start from the same six free fields, and `summary` turns each result
 * into one character per field, followed by a digit for each of the two checkboxes.
 */
import { expect, test } from 'vitest'
import { hideAll, mustShowCode, readSettings, requireAll, toggleField, type Settings } from './fieldSettings'

const confs = [...mustShowCode, 'taskImage', 'version'].map((fieldCode) => ({ fieldCode, fieldName: fieldCode }))
const start = readSettings(confs, [], { requiredCheckAll: false, hideFieldsAll: false })
/** The four fields that are always shown, the other two, and the checkboxes above: 必填, 隐藏. */
const summary = ({ fields, checkAll }: Settings) =>
  `${fields.map(({ authority }) => authority || '-').join('')} ${Number(checkAll.requiredCheckAll)}${Number(checkAll.hideFieldsAll)}`
const tap = (settings: Settings, to: '0' | '1', ...codes: string[]) =>
  codes.reduce((now, code) => toggleField(now, code, to), settings)

test('all fields can be required or hidden at once, except four that are never hidden', () => {
  const required = requireAll(start)
  // Hiding all fields also drops the requirement of `labelTag`, which is one of the four permanent
  // ones, so switching it off again leaves that field free.
  expect(
    [required, requireAll(required), hideAll(required), hideAll(hideAll(tap(start, '0', 'labelTag')))].map(summary),
  ).toEqual(['000000 10', '------ 00', '----11 01', '------ 00'])
})

test('the checkboxes for all fields follow the single ones', () => {
  const hidden = tap(start, '1', 'taskImage', 'version')
  const five = tap(start, '0', ...mustShowCode, 'taskImage')
  // Requiring `version` makes it visible and so clears 隐藏, while requiring `labelTag` keeps the
  // box checked, as that field was not hidden.
  expect(
    [hidden, tap(hidden, '0', 'version'), tap(hidden, '0', 'labelTag'), tap(hidden, '1', 'version')].map(summary),
  ).toEqual(['----11 01', '----10 00', '-0--11 01', '----1- 00'])
  expect(
    [
      five,
      tap(five, '0', 'version'),
      tap(five, '0', 'version', 'labelTag'),
      tap(requireAll(start), '1', 'version'),
    ].map(summary),
  ).toEqual(['00000- 00', '000000 10', '0-0000 00', '000001 00'])
})

test('earlier settings are applied to the current fields', () => {
  // The number 0 is read like the code '0', and `gone` is dropped because it is not among the
  // current fields.
  const before = [
    { fieldCode: 'version', authority: 0 },
    { fieldCode: 'gone', authority: '1' },
  ]
  expect(summary(readSettings(confs, before, start.checkAll))).toBe('-----0 00')
})

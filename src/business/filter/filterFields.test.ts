// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import type { Page } from '@/kit/page'
import { PROJECTS } from '@/shared/modules'
import { createFields } from '@/shared/fieldConf'
import { groupsOf, isFilterSet, toggled, withEnd, type FilterField } from './filterFields'
import { optionSource } from './optionSources'

const field = (formCode: string, fieldType: string, more: Partial<FilterField> = {}): FilterField =>
  createFields({ fieldCode: formCode, fieldName: formCode, fieldType, ...more })
/**
 * The keys are '0' to `count - 1`, as texts.
 */
const options = (count: number) =>
  Array.from({ length: count }, (_, i) => ({ dicKey: String(i), dicValue: `选项${i}` }))

// Each field left out fails for a different reason: `hidden` is not a filter field, `forNobody` is
// not visible, `barred` has an excluded id, `free` has no path for its texts, and `amount` is a
// number. `statistics` is a number too, but is offered by its code. The pair `few` and `many`
// marks the limit: 12 options still fit as chips, 13 need a drawer.
it('offers each field by its kind, in list order', () => {
  const groups = groupsOf([
    field('last', '5', { showSort: 9 }),
    field('hidden', '3', { isFilterField: '0', dictionaryList: options(2) }),
    field('forNobody', '3', { visibleState: 2, dictionaryList: options(2) }),
    field('few', '3', { dictionaryList: options(12) }),
    field('many', '3', { dictionaryList: options(13) }),
    field('record', '9'),
    field('barred', '9', { fieldId: 10032026 }),
    field('free', '1'),
    field('known', '1', { apiRest: '/Api/userConf/queryFieldValueList' }),
    field('amount', '8'),
    field('statistics', '8'),
    field('showType', '3'),
    field('area', '4'),
  ])
  // `last` comes first in the input, but its `showSort` of 9 moves it to the end; the others keep
  // their order.
  expect(groups.map(({ field: { formCode }, control }) => [formCode, control])).toEqual([
    ['few', 'chips'],
    ['many', 'drawer'],
    ['record', 'drawer'],
    ['known', 'drawer'],
    ['statistics', 'drawer'],
    ['showType', 'chips'],
    ['area', 'address'],
    ['last', 'date'],
  ])
})

// The columns are the field's rule, the value before, the tapped key and the value after. Keys
// match across types, so '2' finds 2 in the third row. In the last row an empty value must not
// count as the key 0, or the tap would clear the choice instead of making it.
it.each([
  [{}, undefined, 2, [2]],
  [{}, ['1', '2'], 2, ['1']],
  [{ isNotCancel: true }, [2], '2', [2]],
  [{ isSingle: true }, '1', '2', '2'],
  [{ isSingle: true }, '2', '2', ''],
  [{ isSingle: true, isNotCancel: true }, '2', '2', '2'],
  [{ isSingle: true }, '', 0, 0],
])('a tap on an option: %j %j + %j', (rule, before, key, after) => {
  expect(toggled({ ...field('any', '3'), ...rule }, before, key)).toEqual(after)
})

it('keeps the start before the end; both may be the same day', () => {
  // Choosing a day replaces the preset period '01' by the custom type, even while the other end is
  // still open.
  const start = withEnd({ type: '01' }, 'beginTime', '2026-03-05')
  expect(start).toEqual({ type: '08', beginTime: '2026-03-05 00:00:00', endTime: undefined })
  expect(withEnd(start as object, 'endTime', '2026-03-04')).toBe('结束时间不能小于开始时间')
  // The same day passes because the start gets the first second of the day and the end the last
  // one.
  expect(withEnd(start as object, 'endTime', '2026-03-05')).toEqual({
    type: '08',
    beginTime: '2026-03-05 00:00:00',
    endTime: '2026-03-05 23:59:59',
  })
  // The message depends on the end being changed, not on the one that was set earlier.
  expect(withEnd({ endTime: '2026-03-04 23:59:59' }, 'beginTime', '2026-03-05')).toBe('开始时间不能大于结束时间')
})

// 0 counts as a choice because it can be an option's key. Objects are judged by their contents, so
// a region with only undefined parts is empty.
it.each([
  ['', false],
  [[], false],
  [{}, false],
  [{ prov: undefined }, false],
  [0, true],
  [['a'], true],
  [{ type: '01' }, true],
])('%j restricts a list: %s', (value, expected) => {
  expect(isFilterSet(value)).toBe(expected)
})

// The key stays exactly as stored, markup included; only the shown value is converted.
it('offers the texts of projects as they were typed', async () => {
  const item = field('a'.repeat(32), '1', { apiRest: 'bbb' })
  const page = { ajaxPostForm: async () => ({ data: ['<p>R&amp;D</p>', '<b>急</b>'] }) } as unknown as Page
  expect(await optionSource({ item, businessCode: PROJECTS })(page)).toEqual([
    { key: '<p>R&amp;D</p>', value: 'R&D' },
    { key: '<b>急</b>', value: '<b>急</b>' },
  ])
})

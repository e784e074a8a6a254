// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { removeObsoletePrefs } from './prefs'

test('what only earlier versions read is removed; current drafts stay', () => {
  // The number of blanks decides: two after `customer` fit the obsolete pattern, while the three
  // or the single one in `current` do not.
  const obsolete = [
    'addressQueryAll',
    'draft 101 customer  ',
    'draft 101 linkman  12',
    'draft 101 Api/ordermanagementInfo/insert',
  ]
  const current = [
    'userInfo',
    'comment 101 1003 12',
    'draft 101 customer   ',
    'draft 101 linkman  1003 12',
    'draft 101 customer 12',
    'draft 101 record 1003 12',
    'draft 101 followUp 12 ',
    'draft 101 Api/ordermanagementInfo/insert  ',
  ]
  for (const key of [...obsolete, ...current]) localStorage.setItem(key, '{}')
  removeObsoletePrefs()
  // The order of keys in storage is not guaranteed, so both sides are sorted.
  expect(Object.keys(localStorage).sort()).toEqual(current.sort())
})

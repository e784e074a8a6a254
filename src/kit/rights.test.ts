// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { setPrefs } from './prefs'
import {
  getMenuAuthority,
  getPermission,
  getProjectAuthority,
  getReadPermission,
  hasRight,
  isClosed,
  noAuthorityToast,
  unknownRightsToast,
  whyClosed,
} from './rights'

// The test of `whyClosed` expects unknown rights at its start, although the tests before it store
// both lists, so nothing may carry over.
beforeEach(() => localStorage.clear())

test('modules are on or off according to the stored list, also after a change', () => {
  // With no list stored every module is off, except 1017, which `getMenuAuthority` answers before
  // it looks at the list.
  expect([getMenuAuthority(1001), getMenuAuthority('1017')]).toEqual([false, true])
  setPrefs('menuAuthority', ['1001'])
  // 1022 never appears in the stored list: it is looked up as 1001, so it switches on and off
  // together with that module.
  expect([1001, '1001', 1022, 1003].map(getMenuAuthority)).toEqual([true, true, true, false])
  setPrefs('menuAuthority', ['1003'])
  expect([1001, '1022', 1003].map(getMenuAuthority)).toEqual([false, false, true])
})

test('a right counts if the first entry of its module grants it', () => {
  expect([getPermission(1001, 10010002), getReadPermission(1001)]).toEqual([false, false])
  setPrefs('userPer', [
    {
      businessCode: '1001',
      menuFunList: [{ funId: '10010002' }, { funId: 10010003, ifEnabled: '0' }, { funId: 10010004, ifEnabled: '1' }],
    },
    { businessCode: '1001', menuFunList: [{ funId: 10010001 }] },
    { businessCode: '1003', menuFunList: [{ funId: 10030001, ifEnabled: '0' }] },
    { businessCode: '1005' },
  ])
  // An entry without `ifEnabled` counts as granted; only a 0 withdraws it. 10010001 is refused
  // because it stands in the second entry for 1001, which is skipped.
  expect([10010002, 10010003, '10010004', 10010001].map((right) => getPermission(1001, right))).toEqual([
    true,
    false,
    true,
    false,
  ])
  // The last three are refused for different reasons: 1003 holds only a withdrawn right, 1005 has
  // no list of rights, and 1006 has no entry at all.
  expect([1001, '1001', 1003, 1005, 1006].map(getReadPermission)).toEqual([true, true, false, false, false])
})

test('users are told that they have no right only once their rights are known', () => {
  expect(whyClosed()).toBe(unknownRightsToast)
  // Empty lists count as known, because `knowsRights` asks only whether both values are stored and
  // an empty array is truthy.
  setPrefs('menuAuthority', [])
  setPrefs('userPer', [])
  expect(whyClosed()).toBe(noAuthorityToast)
})

test('files are closed without rights, but open in firms that define none for them', () => {
  const rights = () => [isClosed(1018), getReadPermission(1018), hasRight(1018, 'add')]
  setPrefs('userPer', [{ businessCode: '1018', menuFunList: [] }])
  expect(rights()).toEqual([true, false, false])
  // A missing list differs from an empty one, and only for this module: it yields `EVERY_RIGHT`,
  // whose infinite size makes the module readable and not closed.
  setPrefs('userPer', [{ businessCode: '1018' }])
  expect(rights()).toEqual([false, true, true])
})

test('a project is open to its members', () => {
  const projects = [
    { projectId: 7, authUserList: [{ id: 4 }, { id: 415 }] },
    { projectId: 8, authUserList: undefined },
  ]
  expect(getProjectAuthority(projects, 7)).toBe(false)
  setPrefs('userId', '415')
  // An id matches as number or text. Project 8 has no list of users, and an empty or missing
  // project id is refused before any member is examined.
  expect([7, '7', 8, '', undefined].map((id) => getProjectAuthority(projects, id))).toEqual([
    true,
    true,
    false,
    false,
    false,
  ])
  expect([getProjectAuthority([], 7), getProjectAuthority(undefined, 7)]).toEqual([false, false])
})

/*
 * Checks the lookups by module code, path name and report type, including unknown input, and the
 * request paths built from module rows.
 */
import { expect, test } from 'vitest'
import { moduleCodeOf, moduleOf } from './modules'
import { findPath } from './modulePaths'
import { reportTypeName } from './reports'

test('modules are found by their code as a number or text, and not by other texts', () => {
  expect([moduleOf(1003), moduleOf('1003')].map((module) => module?.title)).toEqual(['customerName', 'customerName'])
  // Plain objects inherit "constructor", so the lookup must not accept inherited keys.
  expect([1, 'constructor', '', undefined].map(moduleOf)).toEqual(Array(4).fill(undefined))
})

test('modules are found by each of their names in paths', () => {
  // "original" matches through `linked.apiName`, so it shares the code 1004 with
  // "cooperativePartner".
  expect(['customer', 'cooperativePartner', 'original', 'agent', ''].map(moduleCodeOf)).toEqual([
    '1003',
    '1004',
    '1004',
    '10041',
    undefined,
  ])
})

test('records are requested by the usual path or by that of their module', () => {
  // Encoding the slash keeps the id "../3" within one path segment.
  expect([findPath('1005', 3), findPath(1013, 3), findPath('1002', '../3'), findPath('10041', 3)]).toEqual([
    'Api/bugList/3/findBugList',
    'Api/linkman/3/find?isAll=1',
    'Api/demand/..%2F3/findDemand',
    'Api/cooperativePartner/10041/3/findCooperativePartner',
  ])
})

test('unknown report types have an empty name', () => {
  expect([reportTypeName('2'), reportTypeName(2), reportTypeName('4')]).toEqual(['周报', '周报', ''])
})

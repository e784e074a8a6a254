import { expect, test } from 'vitest'
import { findPath, moduleOf } from './modules'
import { reportTypeName } from './reports'

test('a module is found by its code as a number or a text, and no other word finds one', () => {
  expect([moduleOf(1003), moduleOf('1003')].map((module) => module?.title)).toEqual(['customerName', 'customerName'])
  expect([1, 'constructor', '', undefined].map(moduleOf)).toEqual(Array(4).fill(undefined))
})

test("a record is read by its module's usual path or by its own", () => {
  expect([findPath('1005', 3), findPath(1013, 3), findPath('1002', '../3')]).toEqual([
    'Api/bugList/3/findBugList',
    'Api/linkman/3/find?isAll=1',
    'Api/demand/..%2F3/findDemand',
  ])
})

test('what a table does not know has an empty name', () => {
  expect([reportTypeName('2'), reportTypeName(2), reportTypeName('4')]).toEqual(['周报', '周报', ''])
})

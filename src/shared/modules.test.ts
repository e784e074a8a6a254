import { expect, test } from 'vitest'
import { businessCodeCopyMap, businessPostMap, businessTitleMap, commonBusinessData, getPageType, reportTypeName } from './modules'

test('a module is found by its code as a number or a text, and each table holds only what it knows', () => {
  const code: string | number = 1003
  expect(businessTitleMap[code]).toBe('customerName')
  expect(businessTitleMap['1003']).toBe('customerName')
  expect([businessCodeCopyMap, businessTitleMap, businessPostMap].map((table) => Object.keys(table).length)).toEqual([21, 12, 8])
  expect(businessCodeCopyMap[1017]).toBeUndefined()
})

test('the shared record pages know where each module is read and written', () => {
  expect(Object.keys(commonBusinessData)).toEqual(['1002', '1005', '1006', '1007'])
  expect(commonBusinessData[1005]).toEqual({
    find: 'Api/bugList/{id}/findBugList',
    edit: 'Api/bugList/edit',
    add: 'Api/bugList/save',
    followIdKey: 'bugListId',
    follow: 'Api/bugList/addBugListFollow',
    unfollow: 'Api/bugList/removeBugListFollow',
    delete: 'Api/bugList/delete',
    queryFieldConf: 'Api/bugList/queryFieldConf?fieldAuthType=1',
    titleKey: 'bugTitle',
    roleMap: { view: 10050001, edit: 10050003, delete: 10050004 },
  })
  expect(commonBusinessData[1002]?.unfollow).toBe('Api/demand/removeDemandFollow?demandId=')
  expect(commonBusinessData[1007]).toMatchObject({ titleKey: 'customerMaterialsNo', roleMap: { view: 10070001, add: 10070002 } })
})

test('what a table does not know has an empty name', () => {
  expect([getPageType('task_list_win'), getPageType('root')]).toEqual(['projectTask', ''])
  expect([reportTypeName('2'), reportTypeName(2), reportTypeName('4')]).toEqual(['周报', '周报', ''])
})

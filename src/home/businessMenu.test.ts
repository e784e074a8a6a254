import { expect, test } from 'vitest'
import { CUSTOMERS, DEMANDS, SUPPLIERS } from '@/shared/modules'
import { industryEntries, internalEntries } from './businessMenu'

test("the menu hides modules that are switched off, and the firm's own group", () => {
  const names = (entries: { showName?: string }[]) => entries.map(({ showName }) => showName)
  const customers = { showName: '客户', businessCode: CUSTOMERS, appIfEnabled: 1 }
  const demands = { showName: '需求', businessCode: DEMANDS, appIfEnabled: '0' }
  expect(names(internalEntries([customers, demands]))).toEqual(['签到', '客户', '库存'])

  const groups = ['原厂', '代理商', '供应商'].map((name) => ({ showName: name, menuName: name, appIfEnabled: '1' }))
  expect(names(industryEntries(groups, '1'))).toEqual(['代理商', '供应商'])
  expect(
    names(industryEntries([{ ...groups[2], accountMenuList: [{ businessCode: SUPPLIERS, appIfEnabled: 0 }] }])),
  ).toEqual([])
})

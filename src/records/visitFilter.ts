/*
 * Builds the filter panel for visits by laying its own filters, options path and periods over the
 * shared module panel, whose remaining settings stay in force because the spread comes first.
 */
import { dateFilter, modulePanel, recordFilter, type PanelSetup } from '@/business/filter/panelSetups'
import { periodNames } from '@/business/filter/filterFields'
import { PERIOD } from '@/shared/dates'

export const visitPanel: PanelSetup = {
  ...modulePanel,
  load: async () => [
    recordFilter('customerId', '客户名称', 'Api/customer/queryDropDownList'),
    dateFilter('arriveTime', '到达时间'),
    dateFilter('leaveTime', '离开时间'),
    recordFilter('createUser', '打卡人员', 'Api/user/queryDropDownListWithAuth'),
  ],
  fields: (fields) => fields,
  optionsPath: ({ apiRest }) => apiRest!,
  periods: () => periodNames(PERIOD.today, PERIOD.lastMonth),
}

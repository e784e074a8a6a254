import { dateFilter, modulePanel, type FilterPanel } from '@/business/filter/filterPanels'
import { periodNames } from '@/business/filter/filterSheet'
import { PERIOD } from '@/shared/dates'
import { createFields, FIELD_TYPE } from '@/shared/fieldConf'

const relation = (fieldCode: string, fieldName: string, apiRest: string) =>
  createFields({ fieldCode, fieldName, fieldType: FIELD_TYPE.relation, apiRest })

export const visitPanel: FilterPanel = {
  ...modulePanel,
  load: async () => [
    relation('customerId', '客户名称', 'Api/customer/queryDropDownList'),
    dateFilter('arriveTime', '到达时间'),
    dateFilter('leaveTime', '离开时间'),
    relation('createUser', '打卡人员', 'Api/user/queryDropDownListWithAuth'),
  ],
  fields: (fields) => fields,
  optionsPath: ({ apiRest }) => apiRest!,
  periods: () => periodNames(PERIOD.today, PERIOD.lastMonth),
}

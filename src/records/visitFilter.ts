import type { FilterPanel } from '@/business/filter/filterPanels'
import { periodNames } from '@/business/filter/filterSheet'
import { PERIOD } from '@/shared/dates'
import { createFields, FIELD_TYPE } from '@/shared/fieldConf'

const relation = (fieldCode: string, fieldName: string, apiRest: string) =>
  createFields({ fieldCode, fieldName, fieldType: FIELD_TYPE.relation, apiRest })
const time = (fieldCode: string, fieldName: string) =>
  createFields({ fieldCode, fieldName, fieldType: FIELD_TYPE.date })

export const visitPanel: FilterPanel = {
  load: async () => [
    relation('customerId', '客户名称', 'Api/customer/queryDropDownList'),
    time('arriveTime', '到达时间'),
    time('leaveTime', '离开时间'),
    relation('createUser', '打卡人员', 'Api/user/queryDropDownListWithAuth'),
  ],
  fields: (fields) => fields,
  optionsPath: ({ apiRest }) => apiRest!,
  several: false,
  periods: () => periodNames(PERIOD.today, PERIOD.lastMonth),
  period: Number,
  range: (start, end) => `${start}#_#${end}`,
}

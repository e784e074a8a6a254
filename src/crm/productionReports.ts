import { FAB_DATA, PACKAGING_PROGRESS, RETURN_PLAN } from '@/shared/modules'
import type { ListOf } from '@/business/list/recordLists'
import { NO_DROPS } from '@/business/list/pagedList'

/** A tab of a report table. */
interface FabModule {
  businessCode: string
  moduleName: string
}

export interface ReportParam {
  businessCode: string
  pageType: string
  showName: string
  fabModuleList: FabModule[]
}

/** The request parameters of the selected tab, by the table's code. */
const tabTerms: Record<string, ((tab: FabModule) => object) | undefined> = {
  [PACKAGING_PROGRESS]: ({ businessCode }) => ({ pageListType: businessCode }),
  [RETURN_PLAN]: ({ businessCode, moduleName }) => ({ tabType: businessCode, showName: moduleName, moduleName }),
}

/** The report tables for outsourced production. Their tabs show the same data in different ways. */
export const productionReport: ListOf<ReportParam> = ({
  businessCode: code,
  pageType: apiName,
  showName: title,
  fabModuleList: tabs,
}) => ({
  code,
  apiName,
  title,
  hasColumns: true,
  kinds: tabs.map((tab) => ({
    name: tab.moduleName,
    terms: tabTerms[code]?.(tab),
    columnTerms: { fieldAuthType: 1, tabType: tab.businessCode },
  })),
  drops: NO_DROPS,
})

/** The wafer data of a fab, in one table for each of its modules. */
export const fabData: ListOf<Pick<ReportParam, 'showName' | 'fabModuleList'>> = ({
  showName,
  fabModuleList: modules,
}) => ({
  code: FAB_DATA,
  apiName: 'fabData',
  hasColumns: true,
  kinds: modules.map(({ businessCode: code, moduleName: name }) => ({
    name,
    code,
    columns: `Api/fabData/${encodeURIComponent(code)}/queryFieldConf`,
    terms: { showName, moduleName: name, businessCode: code },
  })),
})

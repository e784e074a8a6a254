import { isClosed } from '@/kit/rights'
import { same, type Code } from '@/shared/codes'
import {
  AGENTS,
  BUSINESS_FORECASTS,
  CUSTOMERS,
  FORECASTS,
  moduleOf,
  OUTSOURCING,
  PACKAGING_ORDERS,
  PACKAGING_PROGRESS,
  PARTNERS,
  PRODUCTION,
  RETURN_PLAN,
  RETURN_PLAN_TAB,
  STOCK,
  SUMMARY_FORECASTS,
  SUPPLIERS,
  VISITS,
  WIKI,
} from '@/shared/modules'
import { firmKind, type FirmKind } from '@/shared/people'
import { PAGE_LIST_TYPE } from '@/shared/recordTypes'

/** An entry of the business menu. Entries for report tables have further keys for their window. */
export interface MenuEntry {
  showName?: string
  businessCode?: Code
  accountMenuList?: MenuEntry[]
  appIfEnabled?: Code
  menuName?: string
  /** The module whose icon is shown, if it differs from the entry's own. */
  picture?: string
  pageParam?: object
}

/** Returns the list that a top-level entry opens, or `undefined` for modules without a page yet. */
export function menuWindow(code?: Code) {
  const { list, menu } = moduleOf(code) ?? {}
  return menu === 'nowhere' ? undefined : list
}
/** Returns the list that an entry below a group or in the quick-access sheet opens. */
export const subMenuWindow = (code?: Code) => (moduleOf(code)?.menu ? undefined : moduleOf(code)?.list)

export const isComing = (entry: MenuEntry) => same(entry.businessCode, AGENTS)

export const SIGN_IN: MenuEntry = { showName: '签到', businessCode: VISITS }
const STOCK_ENTRY: MenuEntry = { showName: '库存', businessCode: STOCK }

/** The groups of the collaboration with suppliers and customers, which have names but no codes. */
const nameMap: Record<string, string> = {
  原厂: PARTNERS,
  代理商: AGENTS,
  供应商: SUPPLIERS,
  客户: CUSTOMERS,
  委外生产: OUTSOURCING,
  知识库: OUTSOURCING,
}
/** The icon's module for groups that share their code with another one. */
const PICTURES: Record<string, string | undefined> = { 知识库: WIKI }
/** The group that is hidden, because the firm itself belongs to it. */
const hiddenGroup: Record<FirmKind, string> = { maker: PARTNERS, agent: AGENTS, buyer: PARTNERS }

const isOn = (entry: MenuEntry) =>
  entry.accountMenuList?.length
    ? entry.accountMenuList.some((sub) => same(sub.appIfEnabled, 1))
    : same(entry.appIfEnabled, 1)

const MONTHLY_FORECASTS = [SUMMARY_FORECASTS, BUSINESS_FORECASTS]
const hasForecast = (entry: MenuEntry) =>
  entry.accountMenuList?.some((sub) => MONTHLY_FORECASTS.includes(String(sub.businessCode)))

/** The firm's own modules; the sign-in comes first, the stock last. */
export const internalEntries = (list: MenuEntry[] = []): MenuEntry[] => [
  SIGN_IN,
  ...list
    .filter(isOn)
    .map((entry) => ({ ...entry, businessCode: hasForecast(entry) ? FORECASTS : String(entry.businessCode || STOCK) })),
  STOCK_ENTRY,
]

export function industryEntries(list: MenuEntry[] = [], accType?: Code): MenuEntry[] {
  const kind = firmKind(accType)
  const hidden = kind && hiddenGroup[kind]
  return list
    .map((entry) => ({
      ...entry,
      businessCode: nameMap[entry.menuName ?? ''] ?? STOCK,
      picture: PICTURES[entry.menuName ?? ''],
    }))
    .filter((entry) => entry.businessCode === OUTSOURCING || (entry.businessCode !== hidden && isOn(entry)))
}

export function inPages<T>(entries: T[], size: number): T[][] {
  return Array.from({ length: Math.ceil(entries.length / size) }, (_, i) => entries.slice(i * size, (i + 1) * size))
}

const tabs = (...modules: [string, string][]) =>
  modules.map(([businessCode, moduleName]) => ({ businessCode, moduleName, moduleType: '' }))

/** The report tables for outsourced production. */
export const productionReports: MenuEntry[] = [
  {
    showName: '封装在制进度汇总表',
    businessCode: PACKAGING_PROGRESS,
    pageParam: {
      pageType: 'fzProgressSummary',
      fabModuleList: tabs([String(PAGE_LIST_TYPE.all), '全部'], [String(PAGE_LIST_TYPE.followed), '我关注的']),
    },
  },
  {
    showName: '回货计划表',
    businessCode: RETURN_PLAN,
    pageParam: {
      pageType: 'returnPlan',
      fabModuleList: tabs(
        [RETURN_PLAN_TAB.products, '汇总表'],
        [RETURN_PLAN_TAB.packagers, '对应厂商'],
        [RETURN_PLAN_TAB.orders, '对应订单'],
      ),
    },
  },
  {
    showName: '封装订单进度表',
    businessCode: PACKAGING_ORDERS,
    pageParam: { pageType: 'unonlineSummary', fabModuleList: tabs(['', '封装订单进度表']) },
  },
]

/** Whether an entry leads to anything that the user may read. */
export const hasContent = ({ businessCode = '', accountMenuList }: MenuEntry): boolean =>
  accountMenuList?.length
    ? accountMenuList.some(hasContent)
    : same(businessCode, PRODUCTION)
      ? productionReports.some(hasContent)
      : !isClosed(businessCode)

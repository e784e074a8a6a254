import {
  AGENTS,
  APPROVALS,
  BUGS,
  BUSINESS_FORECASTS,
  COLLEAGUES,
  COMPLAINTS,
  CONTACTS,
  CUSTOMERS,
  DEMANDS,
  FAB_DATA,
  FILES,
  FOLLOW_UPS,
  FORECASTS,
  moduleOf,
  ORDERS,
  OUTSOURCING,
  PACKAGING_ORDERS,
  PACKAGING_PROGRESS,
  PARTNERS,
  PRODUCTION,
  PRODUCTS,
  PROJECTS,
  QUOTATIONS,
  RETURN_PLAN,
  SETTINGS,
  SHIPMENTS,
  STATISTICS,
  STOCK,
  SUMMARY_FORECASTS,
  SUPPLIERS,
  SUPPORT_CASES,
  TASKS,
  VISITS,
  WIKI,
  WORK_REPORTS,
  WORKFLOWS,
  YEARLY_BUSINESS_FORECASTS,
  YEARLY_SUMMARY_FORECASTS,
  type ModuleCode,
} from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import type { Menu, Scope } from '../store/firm'

/** A text for each role, in the order of their ids, with a letter for each right (see `LETTERS`). */
type RoleRights = string[]
const LETTERS: Record<string, string> = {
  v: RIGHT.view,
  a: RIGHT.add,
  e: RIGHT.edit,
  d: RIGHT.delete,
  c: RIGHT.addContact,
  s: RIGHT.addCase,
}

const menu = (code: string, rights: RoleRights, name = NAMES[code] ?? moduleOf(code)!.name): Menu => ({
  code,
  name,
  inApp: !ONLY_ON_THE_WEB.includes(code),
  rights: Object.fromEntries(rights.map((letters, i) => [i + 1, [...letters].map((letter) => LETTERS[letter])])),
})
/** Modules with a different name in the menu. */
const NAMES: Record<string, string | undefined> = { [PRODUCTION]: '委外生产查询' }
const ONLY_ON_THE_WEB: string[] = [COMPLAINTS, SUPPORT_CASES]

/** The rights of each role; `undefined` for modules that are not in the menus and have no rights of their own. */
const MODULE_RIGHTS: Record<ModuleCode, RoleRights | undefined> = {
  //             admin   manager  sales   engineer product planner finance
  [VISITS]: undefined,
  [PROJECTS]: ['vaed', 'vaed', 'vaed', 'vaed', 'vaed', 'vaed', ''],
  [DEMANDS]: ['vaed', 'vaedc', 'vaec', 've', 'vaed', '', ''],
  [CUSTOMERS]: ['vaed', 'vaedc', 'vaec', 'v', 'v', 'v', 'v'],
  [PARTNERS]: ['vaed', 'v', 'v', '', 'v', '', ''],
  [AGENTS]: ['vaed', 'v', '', '', 'v', '', ''],
  [BUGS]: ['vaed', 'v', '', 'vaed', 'vaed', '', ''],
  [WIKI]: ['vaed', 'v', 'v', 'vaed', 'vaed', '', ''],
  [PRODUCTS]: ['vaed', 'v', 'v', 'vae', 'vaed', 'v', ''],
  [STATISTICS]: ['v', 'v', '', '', 'v', '', 'v'],
  [SETTINGS]: undefined,
  [WORK_REPORTS]: ['vaed', 'vae', 'vae', 'vae', 'vae', 'vae', 'v'],
  [TASKS]: ['vaed', 'vaed', 'vaed', 'vaed', 'vaed', 'vaed', ''],
  [FOLLOW_UPS]: ['vaed', 'va', 'va', 'va', 'va', 'va', ''],
  [CONTACTS]: ['vaedc', 'vaedc', 'vaec', 'v', 'v', '', ''],
  [COLLEAGUES]: undefined,
  [FILES]: ['vaed', 'vaed', 'vaed', 'vaed', 'vaed', 'v', ''],
  [APPROVALS]: ['vaed', 'vaed', 'vaed', 'vaed', 'vaed', 'vaed', 'v'],
  [WORKFLOWS]: undefined,
  [QUOTATIONS]: ['vaed', 'vaedc', 'vaec', '', 'v', '', 'v'],
  [ORDERS]: ['vaed', 'vaedc', 'vaec', '', 'v', 'v', 'v'],
  [SHIPMENTS]: ['vaed', 'v', 'v', '', 'v', 'vaed', 'v'],
  [SUPPLIERS]: ['v', 'v', '', '', 'v', 'vaed', ''],
  [COMPLAINTS]: ['vaeds', 'v', '', '', 'v', '', ''],
  [SUPPORT_CASES]: ['vaeds', 'v', '', 'vae', 'v', '', ''],
  [FORECASTS]: undefined,
  [PRODUCTION]: ['vaed', 'v', '', 'v', 'v', 'vaed', ''],
  [OUTSOURCING]: undefined,
  [STOCK]: undefined,
}

/** All modules of the firm, and the tables with separate rights. */
export const menus = [
  ...Object.entries(MODULE_RIGHTS).flatMap(([code, rights]) => (rights ? menu(code, rights) : [])),
  menu(FAB_DATA, ['v', 'v', '', 'v', 'v', 'v', ''], 'FAB数据'),
  menu(SUMMARY_FORECASTS, ['v', 'v', '', '', 'v', '', 'v'], '汇总Forecast月度'),
  menu(BUSINESS_FORECASTS, ['v', 'v', 'v', '', 'v', '', ''], '业务Forecast月度'),
  menu(YEARLY_SUMMARY_FORECASTS, ['v', 'v', '', '', 'v', '', 'v'], '汇总Forecast年度'),
  menu(YEARLY_BUSINESS_FORECASTS, ['v', 'v', 'v', '', 'v', '', ''], '业务Forecast年度'),
  menu(PACKAGING_PROGRESS, ['v', 'v', '', '', 'v', 'v', ''], '封装在制进度汇总表'),
  menu(RETURN_PLAN, ['v', 'v', '', '', 'v', 'v', ''], '回货计划表'),
  menu(PACKAGING_ORDERS, ['v', 'v', '', '', 'v', 'v', ''], '封装订单进度表'),
]

/** Whose customers, contacts, demands and follow-ups each role can see. */
export const scopes: Record<number, Scope> = { 1: 'all', 2: 'dept', 3: 'own', 4: 'all', 5: 'all', 6: 'all', 7: 'all' }

/** An entry of the business menu: a module, or a named group of modules. */
export type MenuGroup = string | { name: string; codes: string[] }
const codesIn = (entry: MenuGroup) => (typeof entry === 'string' ? [entry] : entry.codes)

const OWN_MENU: MenuGroup[] = [
  CUSTOMERS,
  DEMANDS,
  CONTACTS,
  FOLLOW_UPS,
  TASKS,
  WORK_REPORTS,
  BUGS,
  PRODUCTS,
  FILES,
  STATISTICS,
  QUOTATIONS,
  ORDERS,
  SHIPMENTS,
  {
    name: 'Forecast',
    codes: [SUMMARY_FORECASTS, BUSINESS_FORECASTS, YEARLY_SUMMARY_FORECASTS, YEARLY_BUSINESS_FORECASTS],
  },
]

export const industryMenu: MenuGroup[] = [
  { name: '原厂', codes: [PRODUCTS, DEMANDS] },
  { name: '供应商', codes: [FILES] },
  { name: '客户', codes: [CUSTOMERS, CONTACTS, DEMANDS, FOLLOW_UPS] },
  { name: '委外生产', codes: [PRODUCTION] },
  { name: '知识库', codes: [WIKI] },
]

const placed = [...OWN_MENU, ...industryMenu].flatMap(codesIn)
const isUnplaced = ({ code }: Menu) => {
  const { list, menu: place } = moduleOf(code) ?? {}
  return list && place !== 'nowhere' && !placed.includes(code)
}
/** The other modules with a list come last. */
export const internalMenu = [...OWN_MENU, ...menus.filter(isUnplaced).map(({ code }) => code)]

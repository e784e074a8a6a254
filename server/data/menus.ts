import {
  AGENTS,
  APPROVALS,
  BUGS,
  BUSINESS_FORECASTS,
  COMPLAINTS,
  CONTACTS,
  CUSTOMERS,
  DEMANDS,
  FAB_DATA,
  FILES,
  FOLLOW_UPS,
  ORDERS,
  PACKAGING_ORDERS,
  PACKAGING_PROGRESS,
  PARTNERS,
  PRODUCTION,
  PRODUCTS,
  PROJECTS,
  QUOTATIONS,
  RETURN_PLAN,
  SHIPMENTS,
  STATISTICS,
  SUMMARY_FORECASTS,
  SUPPLIERS,
  SUPPORT_CASES,
  TASKS,
  WIKI,
  WORK_REPORTS,
  YEARLY_BUSINESS_FORECASTS,
  YEARLY_SUMMARY_FORECASTS,
} from '@/shared/modules'
import type { Menu, Scope } from '../store/firm'

/** `rights` are the last digits of what each role may do there, the roles in the order of their ids. */
const menu = (code: string, rights: string[], name: string, inApp = true): Menu => ({
  code,
  name,
  inApp,
  rights: Object.fromEntries(rights.map((digits, i) => [i + 1, [...digits].map((digit) => `000${digit}`)])),
})

/** Every module of the firm: 1 allows to view, 2 to add, 3 to edit, 4 to delete. */
export const menus = [
  //             admin    manager  sales    engineer product  planner  finance
  menu(PROJECTS, ['1234', '1234', '1234', '1234', '1234', '1234', ''], '项目'),
  menu(DEMANDS, ['1234', '12346', '1236', '13', '1234', '', ''], '需求'),
  menu(CUSTOMERS, ['1234', '12346', '1236', '1', '1', '1', '1'], '客户'),
  menu(PARTNERS, ['1234', '1', '1', '', '1', '', ''], '原厂'),
  menu(AGENTS, ['1234', '1', '', '', '1', '', ''], '代理商'),
  menu(BUGS, ['1234', '1', '', '1234', '1234', '', ''], 'Buglist'),
  menu(WIKI, ['1234', '1', '1', '1234', '1234', '', ''], 'Wiki'),
  menu(PRODUCTS, ['1234', '1', '1', '123', '1234', '1', ''], '产品'),
  menu(STATISTICS, ['1', '1', '', '', '1', '', '1'], '统计'),
  menu(WORK_REPORTS, ['1234', '123', '123', '123', '123', '123', '1'], '工作报告'),
  menu(TASKS, ['1234', '1234', '1234', '1234', '1234', '1234', ''], '任务'),
  menu(FOLLOW_UPS, ['1234', '12', '12', '12', '12', '12', ''], '跟进记录'),
  menu(CONTACTS, ['12346', '12346', '1236', '1', '1', '', ''], '联系人'),
  menu(FILES, ['1234', '1234', '1234', '1234', '1234', '1', ''], '资料管理'),
  menu(APPROVALS, ['1234', '1234', '1234', '1234', '1234', '1234', '1'], '审批'),
  menu(QUOTATIONS, ['1234', '12346', '1236', '', '1', '', '1'], '报价'),
  menu(ORDERS, ['1234', '12346', '1236', '', '1', '1', '1'], '订单'),
  menu(SHIPMENTS, ['1234', '1', '1', '', '1', '1234', '1'], '出/收货'),
  menu(SUPPLIERS, ['1', '1', '', '', '1', '1234', ''], '供应商'),
  menu(FAB_DATA, ['1', '1', '', '1', '1', '1', ''], 'FAB数据'),
  menu(COMPLAINTS, ['12347', '1', '', '', '1', '', ''], '客服客诉', false),
  menu(SUPPORT_CASES, ['12347', '1', '', '123', '1', '', ''], '技术支持', false),
  menu(SUMMARY_FORECASTS, ['1', '1', '', '', '1', '', '1'], '汇总Forecast月度'),
  menu(BUSINESS_FORECASTS, ['1', '1', '1', '', '1', '', ''], '业务Forecast月度'),
  menu(YEARLY_SUMMARY_FORECASTS, ['1', '1', '', '', '1', '', '1'], '汇总Forecast年度'),
  menu(YEARLY_BUSINESS_FORECASTS, ['1', '1', '1', '', '1', '', ''], '业务Forecast年度'),
  menu(PRODUCTION, ['1234', '1', '', '1', '1', '1234', ''], '委外生产查询'),
  menu(PACKAGING_PROGRESS, ['1', '1', '', '', '1', '1', ''], '封装在制进度汇总表'),
  menu(RETURN_PLAN, ['1', '1', '', '', '1', '1', ''], '回货计划表'),
  menu(PACKAGING_ORDERS, ['1', '1', '', '', '1', '1', ''], '封装订单进度表'),
]

/** Whose customers, contacts, demands and follow-ups each role sees. */
export const scopes: Record<number, Scope> = { 1: 'all', 2: 'dept', 3: 'own', 4: 'all', 5: 'all', 6: 'all', 7: 'all' }

/** An entry of the business menu: a module, or a group of them under a name of its own. */
export type MenuGroup = string | { name: string; codes: string[] }

export const internalMenu: MenuGroup[] = [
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

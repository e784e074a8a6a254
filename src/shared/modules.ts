import { entryOf, type Code } from './codes'
import { RIGHT } from './rights'

/** The code of a module: "1003" and 1003 are the same. */
export type BusinessCode = Code

/**
 * The codes of the modules. They are the `businessCode` of records, files, comments, messages and menu entries, and the
 * first digits of the codes of rights, fields and dictionary values.
 */
export const VISITS = '999'
export const PROJECTS = '1001'
export const DEMANDS = '1002'
export const CUSTOMERS = '1003'
export const PARTNERS = '1004'
export const AGENTS = '10041'
/** Partners that are not agents, in the few paths that distinguish them. */
export const MANUFACTURERS = '10042'
export const BUGS = '1005'
export const WIKI = '1006'
export const PRODUCTS = '1007'
export const STATISTICS = '1008'
export const SETTINGS = '1009'
export const WORK_REPORTS = '1010'
export const TASKS = '1011'
export const FOLLOW_UPS = '1012'
export const CONTACTS = '1013'
/** Comments, in the `businessCode` of their files. */
export const COMMENTS = '1014'
export const COLLEAGUES = '1017'
export const FILES = '1018'
export const APPROVALS = '1021'
/** Projects as records. Menus and rights use `PROJECTS`. */
export const WORKFLOWS = '1022'
export const QUOTATIONS = '1024'
export const ORDERS = '1025'
export const SHIPMENTS = '1026'
export const SUPPLIERS = '1027'
export const FAB_DATA = '1031'
export const COMPLAINTS = '1032'
export const SUPPORT_CASES = '1033'
/** The menu entry that contains the four kinds of forecasts. */
export const FORECASTS = '1040'
export const SUMMARY_FORECASTS = '1042'
export const BUSINESS_FORECASTS = '1043'
export const YEARLY_SUMMARY_FORECASTS = '1046'
export const YEARLY_BUSINESS_FORECASTS = '1047'
export const PRODUCTION = '1051'
/** The report tables of outsourced production. */
export const PACKAGING_PROGRESS = '10571'
export const RETURN_PLAN = '10591'
export const PACKAGING_ORDERS = '10611'
/** The tabs of the return plan, which sum up by product, packager and order. */
export const RETURN_PLAN_TAB = { products: '105911', packagers: '105912', orders: '105913' } as const
/** The table of wafers that have left the fab. The other tables show those in production. */
export const WAFERS_OUT = '103102'
/** Entries of the business menu that are not modules. */
export const OUTSOURCING = '2001'
export const STOCK = '2002'

/** The names of modules on the public page for shared records. */
export type ShareType = 'customer' | 'need' | 'product' | 'wiki' | 'buglist' | 'project' | 'task' | 'record' | 'report'

/**
 * A module's row in the table below, which describes it to the whole app. To add a module:
 * 1. Add a constant for its code above, and its row. Omit what the module does not have (yet): without `list`, menus
 *    show 即将上线; without `detail`, its records cannot be opened.
 * 2. Add what the compiler then reports as missing: an icon in `kit/ui/ModuleIcon.vue`, and the roles' rights in
 *    `data/menus.ts` of the sample back-end.
 * 3. Add its windows and frames to the `pages.ts` of its area, with their parameters and components. Until then they
 *    show a notice. `listFrame(PRODUCTS)` is a complete list; exceptions are configured in `recordLists.ts`.
 * 4. Add its records to the server, see `server/store/records.ts`.
 *
 * Menus, the quick-access sheet, the columns, filter and search of its list, pickers, and rights need no further code,
 * nor do links to its records: they all use `openRecord`.
 */
export interface Module {
  /** The name shown to users. */
  name: string
  /** The module's name in operation paths: `Api/<apiName>/queryFieldConf`. */
  apiName?: string
  /** The field that holds a record's title. */
  title?: string
  /** The module whose rights apply, if it has none of its own. */
  rightsOf?: string

  /** The window with the list of records. */
  list?: string
  /** The levels of the business menu that link to the list; both by default. */
  menu?: 'first level' | 'nowhere'

  /**
   * The window that shows one record. Modules without a detail page of their own use `common_detail_win`, with `takes:
   * 'row'` and `common: true`.
   */
  detail?: string
  /**
   * The parameters of the detail window: only the record's `id` by default. "record": all its fields; "data": all its
   * fields under that key; "row": those of the detail page that several modules share. For the other kinds see
   * `kit/detailParams.ts`.
   */
  takes?: 'record' | 'row' | 'data' | 'task' | 'approval' | 'project'
  /** The path that returns one record, if it is not `Api/<apiName>/{id}/find<ApiName>`. */
  find?: string
  /** Whether lists and relations open its records in the tabbed page that several modules share. */
  common?: true
  shareType?: ShareType

  /** The form for a new record, if the list or the quick-access sheet can open one. */
  add?: string
  /** The last four digits of the right to add records, if it is not the usual one. */
  addRight?: string
  /** The title of the form for a new record, if it is not 新增 and the module's name. */
  formTitle?: string

  /** The names in the paths for following records, if they are not derived from `apiName`. */
  followed?: { id: string; as: string }
  /**
   * Set if fields can link the module's records, with what pickers need to know if it differs from the above.
   * `formsApiName` replaces `apiName` in the paths of the module's fields and of the plain list of its records.
   */
  linked?: { name?: string; apiName?: string; formsApiName?: string; find?: string }
  /** The codes of relation fields that offer the module's records. They offer nothing if the module is switched off. */
  fields?: readonly string[]
}

const MODULES = {
  [VISITS]: { name: '签到', list: 'sign_win', menu: 'first level' },
  [PROJECTS]: {
    name: '项目',
    apiName: 'project',
    title: 'workflowName',
    list: 'project_list_win',
    menu: 'nowhere',
    detail: 'project_detail_win',
    takes: 'project',
    add: 'project_fast_add_win',
    shareType: 'project',
    fields: ['workflowTitleName', 'workflowName'],
  },
  [DEMANDS]: {
    name: '需求',
    apiName: 'demand',
    title: 'demandTitle',
    list: 'need_list_win',
    detail: 'need_detail_win',
    common: true,
    add: 'common_add_new_win',
    shareType: 'need',
    linked: {},
    fields: ['demandTitle'],
  },
  [CUSTOMERS]: {
    name: '客户',
    apiName: 'customer',
    title: 'customerName',
    list: 'customer_list_win',
    detail: 'customer_detail_win',
    add: 'common_add_win',
    shareType: 'customer',
    linked: {},
    fields: ['customerName', 'customerId', 'companyId'],
  },
  [PARTNERS]: {
    name: '原厂',
    apiName: 'cooperativePartner',
    title: 'companyName',
    list: 'partner_list_win',
    menu: 'nowhere',
    detail: 'partner_detail_win',
    formTitle: '原厂',
    linked: { apiName: 'original', find: `Api/cooperativePartner/${MANUFACTURERS}/{id}/findCooperativePartner` },
    fields: ['companyName'],
  },
  [AGENTS]: {
    name: '代理商',
    apiName: 'agent',
    title: 'companyName',
    find: `Api/cooperativePartner/${AGENTS}/{id}/findCooperativePartner`,
    linked: {},
  },
  [BUGS]: {
    name: 'Buglist',
    apiName: 'bugList',
    title: 'bugTitle',
    list: 'bug_list_win',
    detail: 'bug_detail_win',
    takes: 'row',
    common: true,
    add: 'common_add_new_win',
    shareType: 'buglist',
    linked: { name: 'buglist' },
    fields: ['bugTitle'],
  },
  [WIKI]: {
    name: 'Wiki',
    apiName: 'wiki',
    title: 'wikiTitle',
    list: 'wiki_list_win',
    detail: 'wiki_detail_win',
    common: true,
    add: 'common_add_new_win',
    shareType: 'wiki',
    linked: { name: 'wiki' },
    fields: ['wikiTitle'],
  },
  [PRODUCTS]: {
    name: '产品',
    apiName: 'product',
    title: 'productModel',
    list: 'product_list_win',
    detail: 'product_detail_win',
    common: true,
    add: 'common_add_new_win',
    shareType: 'product',
    linked: {},
    fields: ['productModel', 'productId', 'productName'],
  },
  [STATISTICS]: {
    name: '统计',
    apiName: 'statis',
    list: 'chart_list_win',
    detail: 'chart_detail_win',
    takes: 'record',
    followed: { id: 'statisticaId', as: 'Statistical' },
  },
  [SETTINGS]: { name: '设置' },
  [WORK_REPORTS]: {
    name: '工作报告',
    apiName: 'workReport',
    list: 'report_list_win',
    detail: 'report_detail_win',
    add: 'report_add_win',
    addRight: RIGHT.view,
    shareType: 'report',
  },
  [TASKS]: {
    name: '任务',
    apiName: 'projectTask',
    title: 'taskContent',
    rightsOf: PROJECTS,
    list: 'task_list_win',
    detail: 'task_detail_win',
    takes: 'task',
    add: 'task_fast_add_win',
    shareType: 'task',
  },
  [FOLLOW_UPS]: {
    name: '跟进记录',
    apiName: 'routineFollowUpRecord',
    list: 'record_list_win',
    detail: 'record_detail_win',
    takes: 'record',
    add: 'record_add_win',
    shareType: 'record',
    find: 'Api/routineFollowUpRecord/{id}/findBizRoutineFollowUpRecord',
  },
  [CONTACTS]: {
    name: '联系人',
    apiName: 'linkman',
    title: 'linkmanName',
    list: 'linkman_list_win',
    detail: 'linkman_detail_win',
    takes: 'record',
    addRight: RIGHT.addContact,
    formTitle: '联系人',
    find: 'Api/linkman/{id}/find?isAll=1',
    linked: {},
    fields: ['linkmanName'],
  },
  [COLLEAGUES]: {
    name: '同事',
    apiName: 'user',
    title: 'btNickname',
    linked: {},
    fields: ['btNickname', 'nickname', 'nickName'],
  },
  [FILES]: { name: '资料管理', list: 'file_management_win' },
  [APPROVALS]: { name: '审批', detail: 'approval_detail_win', takes: 'approval' },
  [WORKFLOWS]: {
    name: '项目',
    apiName: 'workflow',
    title: 'workflowTitleName',
    rightsOf: PROJECTS,
    detail: 'project_detail_win',
    takes: 'project',
    linked: {},
  },
  [QUOTATIONS]: { name: '报价', list: 'order_price_list_win', menu: 'first level' },
  [ORDERS]: {
    name: '订单',
    apiName: 'ordermanagementInfo',
    list: 'order_list_win',
    menu: 'first level',
    detail: 'order_detail_win',
    takes: 'data',
    add: 'common_order_add_win',
  },
  [SHIPMENTS]: { name: '出/收货', list: 'order_supplier_list_win', menu: 'first level' },
  [SUPPLIERS]: { name: '供应商', title: 'supplierName' },
  [COMPLAINTS]: { name: '客服客诉', addRight: RIGHT.addCase },
  [SUPPORT_CASES]: { name: '技术支持', addRight: RIGHT.addCase },
  [FORECASTS]: { name: 'Forecast', list: 'forecast_list_win', menu: 'first level' },
  [PRODUCTION]: {
    name: '工程批进度表',
    apiName: 'engineeringBatchProgress',
    title: 'engineeringBatchProgressTitle',
    find: 'Api/engineerBatchProgress/{id}/findEngineeringBatchProgress',
    linked: { formsApiName: 'engineerBatchProgress' },
    fields: ['engineeringBatchProgressTitle'],
  },
  [OUTSOURCING]: { name: '委外生产' },
  [STOCK]: { name: '库存' },
} as const satisfies Record<string, Module>

export type ModuleCode = keyof typeof MODULES
/** The row of a module whose code is known at compile time. */
export type ModuleOf<C extends BusinessCode> = C extends ModuleCode ? (typeof MODULES)[C] : Module

/** Returns a module's row, by its code from a record or message. */
export const moduleOf = (code?: BusinessCode) => entryOf<Module>(MODULES, code)
export const moduleRows: [string, Module][] = Object.entries(MODULES)

/** Returns the code of a module by its name in paths. */
export const moduleCodeOf = (apiName: string) =>
  moduleRows.find(([, row]) => row.apiName === apiName || row.linked?.apiName === apiName)?.[0]

/** Returns the code of a module by its name on the public page for shared records. */
export const moduleCodeOfShareType = (type: unknown) =>
  moduleRows.find(([, { shareType }]) => shareType && shareType === type)?.[0]

/** Returns the codes of the rights for all modules whose list or detail page is one of these windows. */
export const modulesWith = (isIn: (window: string) => boolean) =>
  moduleRows
    .filter(([, { list, detail }]) => [list, detail].some((window) => window && isIn(window)))
    .map(([code, { rightsOf = code }]) => rightsOf)

/** Returns the title of the form for a new record. */
export function formTitle(apiName: string) {
  const module = moduleOf(moduleCodeOf(apiName))
  return module ? (module.formTitle ?? `新增${module.name}`) : ''
}

/** The module whose records a field with this code offers. If it is switched off, the field offers nothing. */
export const businessFieldCodeMap: Record<string, string | undefined> = Object.fromEntries(
  moduleRows.flatMap(([code, { fields = [] }]) => fields.map((field) => [field, code])),
)

import { entryOf, same, type Code } from './codes'
import { RIGHT } from './rights'

/** A module code: "1003" and 1003 are the same module. */
export type BusinessCode = Code

/**
 * The codes of the modules. They travel as `businessCode` of records, files, comments and messages, stand in the firm's menu,
 * and begin the codes of rights, fields and dictionary values.
 */
export const VISITS = '999'
export const PROJECTS = '1001'
export const DEMANDS = '1002'
export const CUSTOMERS = '1003'
export const PARTNERS = '1004'
export const AGENTS = '10041'
/** The partners that are no agents, where a path tells them apart. */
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
/** Comments, as the files in them name it. */
export const COMMENTS = '1014'
export const COLLEAGUES = '1017'
export const FILES = '1018'
export const APPROVALS = '1021'
/** The projects themselves, where the menu and the rights know them as `PROJECTS`. */
export const WORKFLOWS = '1022'
export const QUOTATIONS = '1024'
export const ORDERS = '1025'
export const SHIPMENTS = '1026'
export const SUPPLIERS = '1027'
export const FAB_DATA = '1031'
export const COMPLAINTS = '1032'
export const SUPPORT_CASES = '1033'
/** The menu entry above the four kinds of forecasts. */
export const FORECASTS = '1040'
export const SUMMARY_FORECASTS = '1042'
export const BUSINESS_FORECASTS = '1043'
export const YEARLY_SUMMARY_FORECASTS = '1046'
export const YEARLY_BUSINESS_FORECASTS = '1047'
export const PRODUCTION = '1051'
/** The report tables of the outsourced production. */
export const PACKAGING_PROGRESS = '10571'
export const RETURN_PLAN = '10591'
export const PACKAGING_ORDERS = '10611'
/** The tabs of the return plan add up by product, by packager and by order. */
export const RETURN_PLAN_TAB = { products: '105911', packagers: '105912', orders: '105913' } as const
/** The table of wafers that have left the fab; its other tables show those in work. */
export const WAFERS_OUT = '103102'
/** Entries of the business menu without a module of their own. */
export const OUTSOURCING = '2001'
export const STOCK = '2002'

/** What the public page for shared records calls their module. */
export type ShareType = 'customer' | 'need' | 'product' | 'wiki' | 'buglist' | 'project' | 'task' | 'record' | 'report'

/**
 * Every module of the business has its row below, from which the app takes all that is plain about it. A new one needs
 * 1. its code, a constant above, and its row. The row leaves out what the module does not have, or not yet: without a list
 *    the menus say 即将上线, without a detail window nothing opens its records;
 * 2. what the compiler asks for then: a picture in `kit/ui/ModuleIcon.vue`, and in the sample back-end, `data/menus.ts`, what
 *    each role may do;
 * 3. its windows and frames in the `pages.ts` of its area, each with its parameters and how it loads; until then a notice
 *    stands in for them. The ready-made list takes no more than its code: `listFrame(PRODUCTS)`. What it has otherwise stands
 *    in `recordLists.ts`;
 * 4. its records on the server: `server/store/records.ts` tells how.
 *
 * By themselves follow its places in the menus and the quick-access sheet, the columns, filter and search of its list, the
 * pickers of fields that link its records, the rights, and every way to a record: lists, relations, links, searches and
 * messages all go through `openRecord`.
 */
export interface Module {
  /** The name that people see. */
  name: string
  /** The module's word in the server's paths: `Api/<word>/queryFieldConf`. */
  word?: string
  /** The code of the field that holds a record's title. */
  title?: string
  /** The module whose rights hold here, when it has none of its own. */
  rightsOf?: string

  /** The window with the module's list. */
  list?: string
  /** Where the business menu leads to the list: from both its levels, unless it says otherwise. */
  menu?: 'first level' | 'nowhere'

  /**
   * The window that shows one record. A module without a page of its own names `common_detail_win`, takes the "row" and is
   * `common`.
   */
  detail?: string
  /**
   * What that window is opened with. Without it, the record's `id`; "record": all its fields; "data": them under that name;
   * "row": as the page takes it that some modules share. The others have their own way, see `kit/detailParams.ts`.
   */
  takes?: 'record' | 'row' | 'data' | 'task' | 'approval' | 'project'
  /** Where one record is read, when that is not `Api/<word>/{id}/find<Word>`. */
  find?: string
  /** Lists and relations open its records in the page with tabs that serves several modules. */
  common?: true
  shareType?: ShareType

  /** The window for a new record, where the list or the quick-access sheet can open one. */
  add?: string
  /** The right that this takes, when it is not the usual one, by its last four digits. */
  addRight?: string
  /** What the form for a new record is called, when that is not 新增 and the module's name. */
  formTitle?: string

  /** What its records are called where they are followed, when that is not the module's word. */
  followed?: { id: string; as: string }
  /**
   * Fields can link the module's records. What pickers call it and where they ask, as far as that differs from the above.
   * `formsWord` is the word under which forms read its fields and the plain list of its records.
   */
  linked?: { name?: string; word?: string; formsWord?: string; find?: string }
  /** Relation fields with these codes offer the module's records: only while the module is switched on. */
  fields?: readonly string[]
}

const MODULES = {
  [VISITS]: { name: '签到', list: 'sign_win', menu: 'first level' },
  [PROJECTS]: {
    name: '项目',
    word: 'project',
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
    word: 'demand',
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
    word: 'customer',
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
    word: 'cooperativePartner',
    title: 'companyName',
    list: 'partner_list_win',
    menu: 'nowhere',
    detail: 'partner_detail_win',
    formTitle: '原厂',
    linked: { word: 'original', find: `Api/cooperativePartner/${MANUFACTURERS}/{id}/findCooperativePartner` },
    fields: ['companyName'],
  },
  [AGENTS]: {
    name: '代理商',
    word: 'agent',
    title: 'companyName',
    linked: { find: `Api/cooperativePartner/${AGENTS}/{id}/findCooperativePartner` },
  },
  [BUGS]: {
    name: 'Buglist',
    word: 'bugList',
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
    word: 'wiki',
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
    word: 'product',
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
    word: 'statis',
    list: 'chart_list_win',
    detail: 'chart_detail_win',
    takes: 'record',
    followed: { id: 'statisticaId', as: 'Statistical' },
  },
  [SETTINGS]: { name: '设置' },
  [WORK_REPORTS]: {
    name: '工作报告',
    word: 'workReport',
    list: 'report_list_win',
    detail: 'report_detail_win',
    add: 'report_add_win',
    addRight: RIGHT.view,
    shareType: 'report',
  },
  [TASKS]: {
    name: '任务',
    word: 'projectTask',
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
    word: 'routineFollowUpRecord',
    list: 'record_list_win',
    detail: 'record_detail_win',
    takes: 'record',
    add: 'record_add_win',
    shareType: 'record',
    find: 'Api/routineFollowUpRecord/{id}/findBizRoutineFollowUpRecord',
  },
  [CONTACTS]: {
    name: '联系人',
    word: 'linkman',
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
    word: 'user',
    title: 'btNickname',
    linked: {},
    fields: ['btNickname', 'nickname', 'nickName'],
  },
  [FILES]: { name: '资料管理', list: 'file_management_win' },
  [APPROVALS]: { name: '审批', detail: 'approval_detail_win', takes: 'approval' },
  [WORKFLOWS]: {
    name: '项目',
    word: 'workflow',
    title: 'workflowTitleName',
    rightsOf: PROJECTS,
    detail: 'project_detail_win',
    takes: 'project',
    linked: {},
  },
  [QUOTATIONS]: { name: '报价', list: 'order_price_list_win', menu: 'first level' },
  [ORDERS]: {
    name: '订单',
    word: 'ordermanagementInfo',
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
    word: 'engineeringBatchProgress',
    title: 'engineeringBatchProgressTitle',
    find: 'Api/engineerBatchProgress/{id}/findEngineeringBatchProgress',
    linked: { formsWord: 'engineerBatchProgress' },
    fields: ['engineeringBatchProgressTitle'],
  },
  [OUTSOURCING]: { name: '委外生产' },
  [STOCK]: { name: '库存' },
} as const satisfies Record<string, Module>

export type ModuleCode = keyof typeof MODULES
/** The row of a module whose code is known to the compiler. */
export type ModuleOf<C extends BusinessCode> = C extends ModuleCode ? (typeof MODULES)[C] : Module

/** A module's row, by its code as it travels. */
export const moduleOf = (code?: BusinessCode) => entryOf<Module>(MODULES, code)
const rows: [string, Module][] = Object.entries(MODULES)

/** The module's code, by its word in the server's paths. */
export const moduleCodeOf = (word: string) => rows.find(([, row]) => row.word === word)?.[0]

/** The module's code, by what the public page for shared records calls it. */
export const moduleCodeOfShareType = (type: unknown) =>
  rows.find(([, { shareType }]) => shareType && shareType === type)?.[0]

/** The modules whose list or details are in one of these windows, by the code under which their rights are known. */
export const modulesWith = (isIn: (window: string) => boolean) =>
  rows
    .filter(([, { list, detail }]) => [list, detail].some((window) => window && isIn(window)))
    .map(([code, { rightsOf = code }]) => rightsOf)

/** What the form for a new record is called. */
export function formTitle(word: string) {
  const module = moduleOf(moduleCodeOf(word))
  return module ? (module.formTitle ?? `新增${module.name}`) : ''
}

/** The module that must be switched on before a field with this code offers anything to choose from. */
export const businessFieldCodeMap: Record<string, string | undefined> = Object.fromEntries(
  rows.flatMap(([code, { fields = [] }]) => fields.map((field) => [field, code])),
)

const capital = (word: string) => word.charAt(0).toUpperCase() + word.slice(1)
/** Where a module's records are read: "{id}" stands for the id. */
export const findPathPattern = ({ word = '', find = `Api/${word}/{id}/find${capital(word)}` }: Module) => find
export const findPath = (code: BusinessCode, id: Code) =>
  findPathPattern(moduleOf(code)!).replace('{id}', encodeURIComponent(id))

export interface FollowPaths {
  /** The form field that carries the record's id to `follow` and `unfollow`. */
  followIdKey: string
  follow: string
  /** A path that ends in "=" is a GET with the record's id appended, any other a form POST. */
  unfollow: string
}

/** Where a module's records are followed. */
export function followPaths(code: BusinessCode): FollowPaths {
  const { word = '', followed = { id: `${word}Id`, as: capital(word) } } = moduleOf(code)!
  const unfollow = `Api/${word}/remove${followed.as}Follow`
  return {
    followIdKey: followed.id,
    follow: `Api/${word}/add${followed.as}Follow`,
    unfollow: same(code, DEMANDS) ? `${unfollow}?demandId=` : unfollow,
  }
}

/** Where the records of a module are read and written, and the rights that this takes. */
export interface RecordPaths extends FollowPaths {
  edit: string
  add: string
  delete: string
  queryFieldConf: string
  /** The record field that a detail page shows as its title. */
  titleKey: string
  roleMap: { view: number; edit: number; delete: number; add?: number }
}

const roleMap = (code: string) => ({
  view: Number(code + RIGHT.view),
  edit: Number(code + RIGHT.edit),
  delete: Number(code + RIGHT.delete),
})

/** What one module does otherwise than the others. */
const SPECIAL_PATHS: Record<string, Partial<RecordPaths>> = {
  [PRODUCTS]: {
    titleKey: 'customerMaterialsNo',
    roleMap: { ...roleMap(PRODUCTS), add: Number(PRODUCTS + RIGHT.add) },
  },
}

/** The modules that share one add page, one detail page and one menu. */
export const commonBusinessData: Record<string, RecordPaths | undefined> = Object.fromEntries(
  rows
    .filter(([, { common }]) => common)
    .map(([code, { word = '', title = '' }]) => [
      code,
      {
        edit: `Api/${word}/edit`,
        add: `Api/${word}/save`,
        ...followPaths(code),
        delete: `Api/${word}/delete`,
        queryFieldConf: `Api/${word}/queryFieldConf?fieldAuthType=1`,
        titleKey: title,
        roleMap: roleMap(code),
        ...SPECIAL_PATHS[code],
      },
    ]),
)

/** What a record's window is called: a product without its customer's number goes by its model. */
export function titleOf(code: string, record: Record<string, unknown>) {
  const keys = [commonBusinessData[code]?.titleKey, 'name', moduleOf(code)?.title]
  return String(keys.map((key) => key && record[key]).find(Boolean) ?? '')
}

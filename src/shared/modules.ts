import { same, type Code } from './codes'

/** A module code: "1003" and 1003 are the same module. */
export type BusinessCode = Code

/** The modules that code speaks of by name. */
export const PROJECTS = '1001'
export const DEMANDS = '1002'
export const CUSTOMERS = '1003'
export const PARTNERS = '1004'
export const BUGS = '1005'
export const WIKI = '1006'
export const PRODUCTS = '1007'
export const STATISTICS = '1008'
export const WORK_REPORTS = '1010'
export const TASKS = '1011'
export const FOLLOW_UPS = '1012'
export const CONTACTS = '1013'
export const COLLEAGUES = '1017'
export const FILES = '1018'
export const APPROVALS = '1021'
/** The projects themselves, where the menu and the rights know them as `PROJECTS`. */
export const WORKFLOWS = '1022'
export const QUOTATIONS = '1024'
export const ORDERS = '1025'
export const SHIPMENTS = '1026'

/** What the public page for shared records calls their module. */
export type ShareType = 'customer' | 'need' | 'product' | 'wiki' | 'buglist' | 'project' | 'task' | 'record' | 'report'

/**
 * Every module of the business has its row below, from which the app takes all that is plain about it. A new one needs
 * 1. the row. It leaves out what the module does not have, or not yet: without a list the menus say 即将上线, without a
 *    detail window nothing opens its records;
 * 2. a picture in `kit/ui/ModuleIcon.vue`: the compiler asks for it;
 * 3. a line for each of its windows and frames in the `pages.ts` of its area; until then a notice stands in for them. The
 *    ready-made list takes no more than its code: `listFrame(PRODUCTS)`. What it has otherwise stands in `recordLists.ts`.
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

  /** The window that shows one record. */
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
  /** Fields can link the module's records. What pickers call it and where they ask, as far as that differs from the above. */
  linked?: { name?: string; word?: string; find?: string }
  /** Relation fields with these codes offer the module's records: only while the module is switched on. */
  fields?: string[]
}

const MODULES = {
  999: { name: '签到', list: 'sign_win', menu: 'first level' },
  1001: {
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
  1002: {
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
  1003: {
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
  1004: {
    name: '原厂',
    word: 'cooperativePartner',
    title: 'companyName',
    list: 'partner_list_win',
    menu: 'nowhere',
    detail: 'partner_detail_win',
    formTitle: '原厂',
    linked: { word: 'original', find: 'Api/cooperativePartner/10042/{id}/findCooperativePartner' },
    fields: ['companyName'],
  },
  10041: {
    name: '代理商',
    word: 'agent',
    title: 'companyName',
    linked: { find: 'Api/cooperativePartner/10041/{id}/findCooperativePartner' },
  },
  1005: {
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
  1006: {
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
  1007: {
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
  1008: {
    name: '统计',
    word: 'statis',
    list: 'chart_list_win',
    detail: 'chart_detail_win',
    takes: 'record',
    followed: { id: 'statisticaId', as: 'Statistical' },
  },
  1009: { name: '设置' },
  1010: {
    name: '工作报告',
    word: 'workReport',
    list: 'report_list_win',
    detail: 'report_detail_win',
    add: 'report_add_win',
    addRight: '0001',
    shareType: 'report',
  },
  1011: {
    name: '任务',
    word: 'projectTask',
    title: 'taskContent',
    rightsOf: '1001',
    list: 'task_list_win',
    detail: 'task_detail_win',
    takes: 'task',
    add: 'task_fast_add_win',
    shareType: 'task',
  },
  1012: {
    name: '跟进记录',
    word: 'routineFollowUpRecord',
    list: 'record_list_win',
    detail: 'record_detail_win',
    takes: 'record',
    add: 'record_add_win',
    shareType: 'record',
    find: 'Api/routineFollowUpRecord/{id}/findBizRoutineFollowUpRecord',
  },
  1013: {
    name: '联系人',
    word: 'linkman',
    title: 'linkmanName',
    list: 'linkman_list_win',
    detail: 'linkman_detail_win',
    takes: 'record',
    addRight: '0006',
    formTitle: '联系人',
    find: 'Api/linkman/{id}/find?isAll=1',
    linked: {},
    fields: ['linkmanName'],
  },
  1017: { name: '同事', word: 'user', title: 'btNickname', linked: {}, fields: ['btNickname', 'nickname', 'nickName'] },
  1018: { name: '资料管理', list: 'file_management_win' },
  1021: { name: '审批', detail: 'approval_detail_win', takes: 'approval' },
  1022: {
    name: '项目',
    word: 'workflow',
    title: 'workflowTitleName',
    rightsOf: '1001',
    detail: 'project_detail_win',
    takes: 'project',
    linked: {},
  },
  1024: { name: '报价', list: 'order_price_list_win', menu: 'first level' },
  1025: {
    name: '订单',
    word: 'ordermanagementInfo',
    list: 'order_list_win',
    menu: 'first level',
    detail: 'order_detail_win',
    takes: 'data',
    add: 'common_order_add_win',
  },
  1026: { name: '出/收货', list: 'order_supplier_list_win', menu: 'first level' },
  1027: { name: '供应商', title: 'supplierName' },
  1032: { name: '客服客诉', addRight: '0007' },
  1033: { name: '技术支持', addRight: '0007' },
  1040: { name: 'Forecast', list: 'forecast_list_win', menu: 'first level' },
  1051: {
    name: '工程批进度表',
    word: 'engineeringBatchProgress',
    title: 'engineeringBatchProgressTitle',
    find: 'Api/engineerBatchProgress/{id}/findEngineeringBatchProgress',
    linked: {},
    fields: ['engineeringBatchProgressTitle'],
  },
  2001: { name: '委外生产' },
  2002: { name: '库存' },
} satisfies Record<number, Module>

export type ModuleCode = keyof typeof MODULES

/** A module's row, by its code as it travels. */
export const moduleOf = (code?: BusinessCode | null) => (MODULES as Record<number, Module | undefined>)[Number(code)]
const rows: [string, Module][] = Object.entries(MODULES)

/** The module's code, by its word in the server's paths. */
export const codeOf = (word: string) => rows.find(([, row]) => row.word === word)?.[0]

/** What the form for a new record is called. */
export function formTitle(word: string) {
  const module = moduleOf(codeOf(word))
  return module ? (module.formTitle ?? `新增${module.name}`) : ''
}

/** The module that must be switched on before a field with this code offers anything to choose from. */
export const businessFieldCodeMap: Record<string, string | undefined> = Object.fromEntries(
  rows.flatMap(([code, { fields = [] }]) => fields.map((field) => [field, code])),
)

const capital = (word: string) => word.charAt(0).toUpperCase() + word.slice(1)
/** Where a module's records are read: "{id}" stands for the id. */
export const findOf = ({ word = '', find = `Api/${word}/{id}/find${capital(word)}` }: Module) => find
export const findPath = (code: BusinessCode, id: Code) =>
  findOf(moduleOf(code)!).replace('{id}', encodeURIComponent(id))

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
  view: Number(`${code}0001`),
  edit: Number(`${code}0003`),
  delete: Number(`${code}0004`),
})

/** What one module does otherwise than the others. */
const OWN_PATHS: Record<string, Partial<RecordPaths>> = {
  1007: { titleKey: 'customerMaterialsNo', roleMap: { ...roleMap('1007'), add: 10070002 } },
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
        ...OWN_PATHS[code],
      },
    ]),
)

const REPORT_TYPE_NAMES: Record<string, string | undefined> = { 1: '日报', 2: '周报', 3: '月报' }

export const reportTypeName = (reportType: string | number) => REPORT_TYPE_NAMES[reportType] ?? ''

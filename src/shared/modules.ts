import type { Code } from './codes'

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
export const TASKS = '1011'
export const FOLLOW_UPS = '1012'
export const CONTACTS = '1013'
export const COLLEAGUES = '1017'
export const APPROVALS = '1021'
/** The projects themselves, where the menu and the rights know them as `PROJECTS`. */
export const WORKFLOWS = '1022'
export const ORDERS = '1025'

interface Module {
  /** The name that people see. */
  name?: string
  /** The field code that holds a record's title. */
  title?: string
  /** The path word of the record look-up `Api/<word>/queryDropDownListJurisdiction`. */
  lookUp?: string
}

export const MODULES: Record<string, Module> = {
  1001: { name: '项目' },
  1002: { name: '需求', title: 'demandTitle', lookUp: 'demand' },
  1003: { name: '客户', title: 'customerName', lookUp: 'customer' },
  1004: { name: '原厂', title: 'companyName' },
  10041: { name: '代理商', title: 'companyName' },
  1005: { name: 'Buglist', title: 'bugTitle', lookUp: 'bugList' },
  1006: { name: 'Wiki', title: 'wikiTitle', lookUp: 'wiki' },
  1007: { name: '产品', title: 'productModel', lookUp: 'product' },
  1008: { name: '统计' },
  1009: { name: '设置' },
  1010: { name: '工作报告' },
  1011: { name: '任务' },
  1012: { name: '跟进记录' },
  1013: { name: '联系人', title: 'linkmanName', lookUp: 'linkman' },
  1017: { title: 'btNickname', lookUp: 'user' },
  1018: { name: '资料管理' },
  1021: { name: '审批' },
  1022: { title: 'workflowTitleName' },
  1024: { name: '报价' },
  1025: { name: '订单' },
  1026: { name: '出/收货' },
  1027: { name: '供应商', title: 'supplierName' },
  1051: { name: '工程批进度表', title: 'engineeringBatchProgressTitle', lookUp: 'engineeringBatchProgress' },
}

const column = (use: keyof Module): Record<string, string | undefined> =>
  Object.fromEntries(Object.entries(MODULES).flatMap(([code, module]) => module[use] ? [[code, module[use]]] : []))

export const businessCodeCopyMap = column('name')
export const businessTitleMap = column('title')
export const businessPostMap = column('lookUp')

/** The word that a page goes by, to its module. */
export const _OSS_CODE_ = {
  project: '1001',
  need: '1002',
  customer: '1003',
  partner: '1004',
  buglist: '1005',
  wiki: '1006',
  product: '1007',
  chart: '1008',
  setting: '1009',
  report: '1010',
  task: '1011',
  record: '1012',
  contact: '1013',
  linkman: '1013',
  engineeringBatchProgress: '1051',
}

/** The module that must be switched on before a field with this code offers anything to choose from. */
export const businessFieldCodeMap: Record<string, string | undefined> = {
  demandTitle: '1002',
  customerName: '1003',
  customerId: '1003',
  companyId: '1003',
  companyName: '1004',
  bugTitle: '1005',
  wikiTitle: '1006',
  productModel: '1007',
  productId: '1007',
  productName: '1007',
  linkmanName: '1013',
  btNickname: '1017',
  nickname: '1017',
  nickName: '1017',
  workflowTitleName: '1001',
  workflowName: '1001',
  engineeringBatchProgressTitle: '1051',
}

const LIST_PATH_WORDS: Record<string, string | undefined> = {
  need_list_win: 'demand',
  project_list_win: 'project',
  task_list_win: 'projectTask',
  customer_list_win: 'customer',
  partner_list_win: 'cooperativePartner',
  bug_list_win: 'bugList',
  wiki_list_win: 'wiki',
  report_list_win: 'workReport',
  chart_list_win: 'statis',
  record_list_win: 'routineFollowUpRecord',
  linkman_list_win: 'linkman',
  product_list_win: 'product',
}

/** The path word of the module that a list window shows; empty for any other window. */
export const getPageType = (winName: string) => LIST_PATH_WORDS[winName] ?? ''

/** Where the records of a module are read and written, and the rights that this takes. */
export interface RecordPaths {
  /** "{id}" stands for the record's id. */
  find: string
  edit: string
  add: string
  /** The form field that carries the record's id to `follow` and `unfollow`. */
  followIdKey: string
  follow: string
  /** A path that ends in "=" is a GET with the record's id appended, any other a form POST. */
  unfollow: string
  delete: string
  queryFieldConf: string
  /** The record field that a detail page shows as its title. */
  titleKey: string
  roleMap: { view: number; edit: number; delete: number; add?: number }
}

function recordPaths(code: number, word: string, titleKey: string): RecordPaths {
  const Word = word[0].toUpperCase() + word.slice(1)
  const right = (suffix: number) => code * 10_000 + suffix
  return {
    find: `Api/${word}/{id}/find${Word}`,
    edit: `Api/${word}/edit`,
    add: `Api/${word}/save`,
    followIdKey: `${word}Id`,
    follow: `Api/${word}/add${Word}Follow`,
    unfollow: `Api/${word}/remove${Word}Follow`,
    delete: `Api/${word}/delete`,
    queryFieldConf: `Api/${word}/queryFieldConf?fieldAuthType=1`,
    titleKey,
    roleMap: { view: right(1), edit: right(3), delete: right(4) },
  }
}

const product = recordPaths(1007, 'product', 'customerMaterialsNo')

/** The modules that share one add page, one detail page and one menu. */
export const commonBusinessData: Record<string, RecordPaths | undefined> = {
  1002: { ...recordPaths(1002, 'demand', 'demandTitle'), unfollow: 'Api/demand/removeDemandFollow?demandId=' },
  1005: recordPaths(1005, 'bugList', 'bugTitle'),
  1006: recordPaths(1006, 'wiki', 'wikiTitle'),
  1007: { ...product, roleMap: { ...product.roleMap, add: 10070002 } },
}

const REPORT_TYPE_NAMES: Record<string, string | undefined> = { 1: '日报', 2: '周报', 3: '月报' }

export const reportTypeName = (reportType: string | number) => REPORT_TYPE_NAMES[reportType] ?? ''

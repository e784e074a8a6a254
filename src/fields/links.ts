import { same } from '@/shared/codes'
import { WORKFLOWS, type BusinessCode } from '@/shared/modules'

interface LinkedModule {
  /** As pickers and hints call it: "选择客户", "请选择客户". */
  name: string
  /** The path word of the module's lists. */
  word: string
  /** Reads one record; "{id}" stands for its id. */
  find: string
}

/** The modules whose records a field can link. */
const LINKED_MODULES: Record<string, LinkedModule | undefined> = {
  1002: { name: '需求', word: 'demand', find: 'Api/demand/{id}/findDemand' },
  1003: { name: '客户', word: 'customer', find: 'Api/customer/{id}/findCustomer' },
  1004: { name: '原厂', word: 'original', find: 'Api/cooperativePartner/10042/{id}/findCooperativePartner' },
  10041: { name: '代理商', word: 'agent', find: 'Api/cooperativePartner/10041/{id}/findCooperativePartner' },
  1005: { name: 'buglist', word: 'bugList', find: 'Api/bugList/{id}/findBugList' },
  1006: { name: 'wiki', word: 'wiki', find: 'Api/wiki/{id}/findWiki' },
  1007: { name: '产品', word: 'product', find: 'Api/product/{id}/findProduct' },
  1013: { name: '联系人', word: 'linkman', find: 'Api/linkman/{id}/find?isAll=1' },
  1017: { name: '同事', word: 'user', find: 'Api/user/{id}/findUser' },
  1022: { name: '项目', word: 'workflow', find: '' },
  1051: { name: '工程批进度表', word: 'engineeringBatchProgress', find: 'Api/engineerBatchProgress/{id}/findEngineeringBatchProgress' },
}

export const linkedModule = (code?: BusinessCode | null) => LINKED_MODULES[String(code)]

/** A project is no record of a module: its fields carry their own ids, and its values come as a list. */
export const isProject = (code?: BusinessCode | null) => same(code, WORKFLOWS)

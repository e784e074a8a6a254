import { RIGHT } from '@/shared/rights'

const { view, add, edit, delete: remove } = RIGHT

/** Whose records a role sees in a module. */
type Scope = 'all' | 'dept' | 'own'

export interface Menu {
  code: string
  name: string
  /** Every right there is in the module. */
  rights: string[]
}

/** Modules that are used on the web but switched off in the app. */
export const notInApp = new Set(['1032', '1033'])

const full = [view, add, edit, remove]
const menu = (code: string, name: string, rights: string[] = full): Menu => ({ code, name, rights })

export const menus: Menu[] = [
  menu('1001', '项目'),
  menu('1002', '需求'),
  menu('1003', '客户'),
  menu('1004', '原厂'),
  menu('10041', '代理商'),
  menu('1005', 'Buglist'),
  menu('1006', 'Wiki'),
  menu('1007', '产品'),
  menu('1008', '统计', [view]),
  menu('1010', '工作报告', [view, ...full.slice(1)]),
  menu('1011', '任务'),
  menu('1012', '跟进记录'),
  menu('1013', '联系人', [...full, '0006']),
  menu('1018', '资料管理'),
  menu('1021', '审批'),
  menu('1024', '报价'),
  menu('1025', '订单'),
  menu('1026', '出/收货'),
  menu('1027', '供应商', [view]),
  menu('1031', 'FAB数据', [view]),
  menu('1032', '客服客诉', [...full, '0007']),
  menu('1033', '技术支持', [...full, '0007']),
  menu('1042', '汇总Forecast月度', [view]),
  menu('1043', '业务Forecast月度', [view]),
  menu('1046', '汇总Forecast年度', [view]),
  menu('1047', '业务Forecast年度', [view]),
  menu('1051', '委外生产查询'),
  menu('10571', '封装在制进度汇总表', [view]),
  menu('10591', '回货计划表', [view]),
  menu('10611', '封装订单进度表', [view]),
]

/** An entry of the business menu: a module, or a group of them under a name of its own. */
export type MenuGroup = string | { name: string; codes: string[] }

export const internalMenu: MenuGroup[] = [
  '1003', '1002', '1013', '1012', '1011', '1010', '1005', '1007', '1018', '1008', '1024', '1025', '1026',
  { name: 'Forecast', codes: ['1042', '1043', '1046', '1047'] },
]

export const industryMenu: MenuGroup[] = [
  { name: '原厂', codes: ['1007', '1002'] },
  { name: '代理商', codes: ['1003'] },
  { name: '供应商', codes: ['1018'] },
  { name: '客户', codes: ['1003', '1013', '1002', '1012'] },
  { name: '委外生产', codes: ['1051', '1031'] },
  { name: '知识库', codes: ['1006'] },
]

interface RoleRights {
  /** What the role may do, by module code. */
  rights: Record<string, string[]>
  /** Whose customers, contacts, demands and follow-ups the role sees. */
  scope: Scope
}

const everything = menus.map(({ code }) => code)
const may = (rights: string[], codes: string[]) => Object.fromEntries(codes.map((code) => [code, rights]))

const daily = {
  ...may(full, ['1001', '1011', '1012', '1018', '1021']),
  ...may([view, add, edit], ['1010']),
}

/** By role id. Administrators hold every right. */
export const roleRights: Record<number, RoleRights> = {
  1: { rights: Object.fromEntries(menus.map(({ code, rights }) => [code, rights])), scope: 'all' },
  2: {
    rights: {
      ...may([view], everything), ...daily,
      ...may([...full, '0006'], ['1002', '1003', '1013', '1024', '1025']),
    },
    scope: 'dept',
  },
  3: {
    rights: {
      ...daily, ...may([view, add, edit, '0006'], ['1002', '1003', '1013', '1024', '1025']),
      ...may([view], ['1004', '1006', '1007', '1026', '1043', '1047']),
    },
    scope: 'own',
  },
  4: {
    rights: {
      ...daily, ...may(full, ['1005', '1006']), ...may([view, add, edit], ['1007', '1033']), ...may([view, edit], ['1002']),
      ...may([view], ['1003', '1013', '1031', '1051']),
    },
    scope: 'all',
  },
  5: {
    rights: {
      ...may([view], everything), ...daily, ...may(full, ['1002', '1005', '1006', '1007']),
    },
    scope: 'all',
  },
  6: {
    rights: { ...daily, ...may(full, ['1026', '1027', '1051']), ...may([view], ['1007', '1018', '1025', '1031', '10571', '10591', '10611']) },
    scope: 'all',
  },
  7: { rights: may([view], ['1003', '1008', '1010', '1021', '1024', '1025', '1026', '1042', '1046']), scope: 'all' },
}

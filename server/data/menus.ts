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
  menu('1001', ['1234', '1234', '1234', '1234', '1234', '1234', ''], '项目'),
  menu('1002', ['1234', '12346', '1236', '13', '1234', '', ''], '需求'),
  menu('1003', ['1234', '12346', '1236', '1', '1', '1', '1'], '客户'),
  menu('1004', ['1234', '1', '1', '', '1', '', ''], '原厂'),
  menu('10041', ['1234', '1', '', '', '1', '', ''], '代理商'),
  menu('1005', ['1234', '1', '', '1234', '1234', '', ''], 'Buglist'),
  menu('1006', ['1234', '1', '1', '1234', '1234', '', ''], 'Wiki'),
  menu('1007', ['1234', '1', '1', '123', '1234', '1', ''], '产品'),
  menu('1008', ['1', '1', '', '', '1', '', '1'], '统计'),
  menu('1010', ['1234', '123', '123', '123', '123', '123', '1'], '工作报告'),
  menu('1011', ['1234', '1234', '1234', '1234', '1234', '1234', ''], '任务'),
  menu('1012', ['1234', '12', '12', '12', '12', '12', ''], '跟进记录'),
  menu('1013', ['12346', '12346', '1236', '1', '1', '', ''], '联系人'),
  menu('1018', ['1234', '1234', '1234', '1234', '1234', '1', ''], '资料管理'),
  menu('1021', ['1234', '1234', '1234', '1234', '1234', '1234', '1'], '审批'),
  menu('1024', ['1234', '12346', '1236', '', '1', '', '1'], '报价'),
  menu('1025', ['1234', '12346', '1236', '', '1', '1', '1'], '订单'),
  menu('1026', ['1234', '1', '1', '', '1', '1234', '1'], '出/收货'),
  menu('1027', ['1', '1', '', '', '1', '1234', ''], '供应商'),
  menu('1031', ['1', '1', '', '1', '1', '1', ''], 'FAB数据'),
  menu('1032', ['12347', '1', '', '', '1', '', ''], '客服客诉', false),
  menu('1033', ['12347', '1', '', '123', '1', '', ''], '技术支持', false),
  menu('1042', ['1', '1', '', '', '1', '', '1'], '汇总Forecast月度'),
  menu('1043', ['1', '1', '1', '', '1', '', ''], '业务Forecast月度'),
  menu('1046', ['1', '1', '', '', '1', '', '1'], '汇总Forecast年度'),
  menu('1047', ['1', '1', '1', '', '1', '', ''], '业务Forecast年度'),
  menu('1051', ['1234', '1', '', '1', '1', '1234', ''], '委外生产查询'),
  menu('10571', ['1', '1', '', '', '1', '1', ''], '封装在制进度汇总表'),
  menu('10591', ['1', '1', '', '', '1', '1', ''], '回货计划表'),
  menu('10611', ['1', '1', '', '', '1', '1', ''], '封装订单进度表'),
]

/** Whose customers, contacts, demands and follow-ups each role sees. */
export const scopes: Record<number, Scope> = { 1: 'all', 2: 'dept', 3: 'own', 4: 'all', 5: 'all', 6: 'all', 7: 'all' }

/** An entry of the business menu: a module, or a group of them under a name of its own. */
export type MenuGroup = string | { name: string; codes: string[] }

export const internalMenu: MenuGroup[] = [
  '1003',
  '1002',
  '1013',
  '1012',
  '1011',
  '1010',
  '1005',
  '1007',
  '1018',
  '1008',
  '1024',
  '1025',
  '1026',
  { name: 'Forecast', codes: ['1042', '1043', '1046', '1047'] },
]

export const industryMenu: MenuGroup[] = [
  { name: '原厂', codes: ['1007', '1002'] },
  { name: '供应商', codes: ['1018'] },
  { name: '客户', codes: ['1003', '1013', '1002', '1012'] },
  { name: '委外生产', codes: ['1051'] },
  { name: '知识库', codes: ['1006'] },
]

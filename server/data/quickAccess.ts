import { APPROVALS, moduleOf, PROJECTS } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import { approvalRows } from './approvalConfigs'
import { projectTemplates } from './projectTemplates'

const LIST = '0',
  LAUNCH = '1',
  TEMPLATE = '2',
  ADD = '100'

const item = (businessType: string, businessCode: string, businessName: string) => ({
  businessType,
  businessCode,
  businessName,
})
const launch = (name: string) => {
  const { id, approvalIcon } = approvalRows.find(({ approvalName }) => approvalName === name)!
  return { ...item(LAUNCH, String(id), name), businessIcon: approvalIcon }
}

/** The shortcuts of the sheet behind the home window's "+". */
export const quickAccess = [
  item(ADD, '1003', '新增客户'),
  item(ADD, '1002', '新增需求'),
  item(ADD, '1011', '新增任务'),
  item(ADD, '1012', '写跟进记录'),
  item(ADD, '1010', '写工作报告'),
  item(ADD, '1005', '新增Buglist'),
  item(ADD, '1025', '新增订单'),
  launch('出差申请'),
  launch('样品申请'),
  item(TEMPLATE, String(projectTemplates[0].id), projectTemplates[0].workflowName),
  item(LIST, '1001', '项目'),
  item(LIST, '1003', '客户'),
  item(LIST, '1002', '需求'),
  item(LIST, '1007', '产品'),
  item(LIST, '1008', '统计'),
  item(LIST, '10591', '回货计划表'),
  item(LIST, '1006', 'Wiki'),
]

/** The right without which a shortcut leads nowhere. */
export function neededFor({ businessType, businessCode }: (typeof quickAccess)[number]) {
  if (businessType === LAUNCH) return APPROVALS + RIGHT.view
  if (businessType === TEMPLATE) return PROJECTS + RIGHT.view
  const { rightsOf = businessCode, addRight = RIGHT.add } = moduleOf(businessCode) ?? {}
  return rightsOf + (businessType === ADD ? addRight : RIGHT.view)
}

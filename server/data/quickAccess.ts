import {
  APPROVALS,
  BUGS,
  CUSTOMERS,
  DEMANDS,
  FOLLOW_UPS,
  moduleOf,
  ORDERS,
  PRODUCTS,
  PROJECTS,
  RETURN_PLAN,
  STATISTICS,
  TASKS,
  WIKI,
  WORK_REPORTS,
} from '@/shared/modules'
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
  item(ADD, CUSTOMERS, '新增客户'),
  item(ADD, DEMANDS, '新增需求'),
  item(ADD, TASKS, '新增任务'),
  item(ADD, FOLLOW_UPS, '写跟进记录'),
  item(ADD, WORK_REPORTS, '写工作报告'),
  item(ADD, BUGS, '新增Buglist'),
  item(ADD, ORDERS, '新增订单'),
  launch('出差申请'),
  launch('样品申请'),
  item(TEMPLATE, String(projectTemplates[0].id), projectTemplates[0].workflowName),
  item(LIST, PROJECTS, '项目'),
  item(LIST, CUSTOMERS, '客户'),
  item(LIST, DEMANDS, '需求'),
  item(LIST, PRODUCTS, '产品'),
  item(LIST, STATISTICS, '统计'),
  item(LIST, RETURN_PLAN, '回货计划表'),
  item(LIST, WIKI, 'Wiki'),
]

/** The right without which a shortcut leads nowhere. */
export function neededFor({ businessType, businessCode }: (typeof quickAccess)[number]) {
  if (businessType === LAUNCH) return APPROVALS + RIGHT.view
  if (businessType === TEMPLATE) return PROJECTS + RIGHT.view
  const { rightsOf = businessCode, addRight = RIGHT.add } = moduleOf(businessCode) ?? {}
  return rightsOf + (businessType === ADD ? addRight : RIGHT.view)
}

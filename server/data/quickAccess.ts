/*
 * Builds the list of home page shortcuts and works out which right each one requires. The meaning
 * of `businessCode` depends on `businessType`: a module code for adding and listing, but the id of
 * an approval or template, as a string, for the other two. The right is therefore chosen by type
 * first.
 */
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
import { SHORTCUT } from '@/shared/quickAccess'
import { RIGHT } from '@/shared/rights'
import { approvalRows } from './approvalConfigs'
import { projectTemplates } from './projectTemplates'

const item = (businessType: string, businessCode: string, businessName: string) => ({
  businessType,
  businessCode,
  businessName,
})
const launch = (name: string) => {
  // The name must equal an `approvalName` exactly; otherwise the destructuring throws while the
  // module loads.
  const { id, approvalIcon } = approvalRows.find(({ approvalName }) => approvalName === name)!
  return { ...item(SHORTCUT.launch, String(id), name), businessIcon: approvalIcon }
}

/** The shortcuts behind the "+" of the home page. */
export const quickAccess = [
  item(SHORTCUT.add, CUSTOMERS, '新增客户'),
  item(SHORTCUT.add, DEMANDS, '新增需求'),
  item(SHORTCUT.add, TASKS, '新增任务'),
  item(SHORTCUT.add, FOLLOW_UPS, '写跟进记录'),
  item(SHORTCUT.add, WORK_REPORTS, '写工作报告'),
  item(SHORTCUT.add, BUGS, '新增Buglist'),
  item(SHORTCUT.add, ORDERS, '新增订单'),
  launch('出差申请'),
  launch('样品申请'),
  item(SHORTCUT.template, String(projectTemplates[0].id), projectTemplates[0].workflowName),
  item(SHORTCUT.list, PROJECTS, '项目'),
  item(SHORTCUT.list, CUSTOMERS, '客户'),
  item(SHORTCUT.list, DEMANDS, '需求'),
  item(SHORTCUT.list, PRODUCTS, '产品'),
  item(SHORTCUT.list, STATISTICS, '统计'),
  item(SHORTCUT.list, RETURN_PLAN, '回货计划表'),
  item(SHORTCUT.list, WIKI, 'Wiki'),
]

/** Returns the right that a shortcut needs. */
export function neededFor({ businessType, businessCode }: (typeof quickAccess)[number]) {
  // Launch and template shortcuts return early because their codes are record ids, which
  // `moduleOf` could not resolve.
  if (businessType === SHORTCUT.launch) return APPROVALS + RIGHT.view
  if (businessType === SHORTCUT.template) return PROJECTS + RIGHT.view
  // A module may borrow another module's rights or name its own right for adding; without these,
  // its own code and `RIGHT.add` apply.
  const { rightsOf = businessCode, addRight = RIGHT.add } = moduleOf(businessCode) ?? {}
  return rightsOf + (businessType === SHORTCUT.add ? addRight : RIGHT.view)
}

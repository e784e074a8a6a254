import { BUGS, CUSTOMERS, DEMANDS, PRODUCTS, WIKI, WORKFLOWS } from '@/shared/modules'
import { same } from '@/shared/codes'

/** An approval that users can launch. `approvalTemplates.ts` has its form and flow. */
export interface ApprovalConfig {
  id: number
  approvalName: string
}

interface Row extends ApprovalConfig {
  groupName: string
  /** The number of its icon, 100 to 157. */
  approvalIcon: string
  /** The modules from whose records it can be launched. */
  about: string[]
}

const row =
  (groupName: string) =>
  (id: number, approvalIcon: string, approvalName: string, ...about: string[]): Row => ({
    id,
    approvalName,
    groupName,
    approvalIcon,
    about,
  })
const sales = row('销售')
const quality = row('产品与品质')
const projects = row('项目')
const office = row('行政')

export const approvalRows = [
  sales(10021, '101', '样品申请', DEMANDS, PRODUCTS),
  sales(10022, '102', '特价申请', DEMANDS, CUSTOMERS),
  sales(10031, '103', '客户报备', CUSTOMERS),
  sales(10023, '104', '需求立项评审', DEMANDS),
  quality(10071, '110', '新品立项', PRODUCTS),
  quality(10072, '111', '产品变更通知', PRODUCTS),
  quality(10051, '112', '客诉处理单', BUGS),
  quality(10052, '113', '返工申请', BUGS),
  quality(10061, '114', '资料发布审批', WIKI),
  projects(10221, '120', '项目启动', DEMANDS),
  projects(10222, '121', '项目变更申请', WORKFLOWS),
  office(10211, '130', '采购申请'),
  office(10212, '131', '出差申请', CUSTOMERS),
  office(10213, '132', '请假申请'),
]

/** Returns the approvals that can be launched from a module's records. */
export const approvalConfigs = (businessCode: unknown): ApprovalConfig[] =>
  approvalRows
    .filter(({ about }) => about.some((code) => same(code, businessCode)))
    .map(({ id, approvalName }) => ({ id, approvalName }))

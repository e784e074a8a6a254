/** The approvals that the firm launches about the records of each module. */
const NAMES: Record<string, string[]> = {
  1002: ['样品申请', '特价申请', '需求立项评审'],
  1005: ['客诉处理单', '返工申请'],
  1006: ['资料发布审批'],
  1007: ['新品立项', '产品变更通知', '样品申请'],
}

export interface ApprovalConfig { id: number; approvalName: string }

export const approvalConfigs = (businessCode: unknown): ApprovalConfig[] =>
  (NAMES[String(businessCode)] ?? []).map((approvalName, i) => ({ id: Number(`${businessCode}${i + 1}`), approvalName }))

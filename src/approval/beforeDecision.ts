import type { useForm } from '@/business/form/useForm'
import type { Page } from '@/kit/page'
import { dataOf } from '@/kit/http'
import { APPROVAL_ACTION, type ApprovalAction } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import { newTitles } from './body'
import { editsBody } from './edits'
import { appointedUsers } from './flow'
import { deleteRow, removedRows, type ApprovalForm } from './form'
import { areTitlesFree, withProjects } from './launch'
import type { ApprovalDetail, ApprovalFlow } from './records'
import { linesOf, updatedSummaries } from './summary'
import type { useFlow } from './useFlow'

/** The state of an open approval. */
export interface Opened extends ApprovalForm {
  approval: ApprovalDetail
  decides: boolean
}

interface DecisionContext {
  form: ReturnType<typeof useForm<Opened>>
  flow: ReturnType<typeof useFlow>
  /** Loads the approval again. */
  ask: () => Promise<ApprovalDetail | undefined>
  /** Updates the flow to match the form. Returns false on failure. */
  follow: () => Promise<boolean>
}

/** The parts of an approval that other users may change in the meantime: the form, and the current node. */
const comparable = ({ fields, businessData, bizAttachmentList, status, flows }: ApprovalDetail) =>
  JSON.stringify([
    fields,
    businessData,
    bizAttachmentList,
    status,
    flows.map(({ status, userAuthorityList }) => [status, userAuthorityList]),
  ])

/**
 * The steps to complete before a decision is sent. Each returns whether it succeeded; otherwise the user has been
 * notified.
 */
export function beforeDecision(page: Page, { form, flow, ask, follow }: DecisionContext) {
  const opened = () => form.loaded.data.value!

  /**
   * Several approvers may edit the form and decide at the same time. The form is reloaded only if something has
   * changed.
   */
  async function mergeOtherChanges() {
    const newest = await ask()
    return !!newest && (comparable(newest) === comparable(opened().approval) || form.mergeOtherChanges())
  }

  /** Added nodes are shown among the others, and their approvers are chosen there. */
  const usersChosenFor = ({ id, users = [] }: ApprovalFlow) =>
    flow.flows.value.find((node) => same(node.configFlowId, id) || same(node.id, id))?.users ?? users

  return {
    /** Sends the current form, changed or not: the server expects it with each decision. */
    async saveEdits(action: ApprovalAction) {
      const isReady = await mergeOtherChanges()
      const { approval, decides } = opened()
      // Another approver has decided in the meantime; the server will say so when it receives the decision.
      if (!decides) return true
      if (!isReady) return false
      const fields = form.fields.value
      const values = form.values.value
      const titles = newTitles(fields, values)
      const before = newTitles(fields, form.saved.value).map(({ titleKey }) => titleKey)
      // A duplicate title does not prevent a refusal.
      const checked =
        action === APPROVAL_ACTION.agree ? titles : titles.filter(({ titleKey }) => !before.includes(titleKey))
      if (!(await follow()) || !(await areTitlesFree(page, checked))) return false
      const body = editsBody(approval, fields, values, form.saved.value)
      const businessData = await withProjects(page, body.businessData)
      if (!businessData) return false
      for (const row of removedRows(fields, form.saved.value, values))
        if (!(await deleteRow(page, { approvalId: approval.id }, row))) return false
      if (!(await page.ajaxPostJson('Api/approval/updateApproval', { ...body, businessData }))) return false
      form.begin(values)
      page.ajaxPostJson('Api/approval/updateShowFields', updatedSummaries(flow.flows.value, linesOf(fields, values)))
      return true
    },

    /** Lets the user choose the approvers of the next node, if the template requires that. */
    async chooseNextApprovers(node?: ApprovalFlow) {
      if (!node) return true
      const { id: approvalId, flows } = opened().approval
      const key = node.configFlowId ?? node.id
      const isSame = ({ configFlowId }: { configFlowId?: Code }) => same(configFlowId, key)
      let approvalFlowId = flows.find(isSame)?.id
      if (!approvalFlowId) {
        const added = await dataOf(
          page.ajaxPostJson<{ id: number; configFlowId: Code }[]>('Api/approval/addFlowsByApprovalId', {
            approvalId: String(approvalId),
            flows: (flow.appended.value ?? []).map((added) => ({ ...added, users: usersChosenFor(added) })),
          }),
        )
        if (added === undefined) return false
        approvalFlowId = added.find(isSame)?.id
      }
      return !!(await page.ajaxPostJson('Api/approvalFlow/changeUsers', {
        approvalFlowId: String(approvalFlowId ?? key),
        approvalId: String(approvalId),
        flowUserIdList: appointedUsers(node),
      }))
    },
  }
}

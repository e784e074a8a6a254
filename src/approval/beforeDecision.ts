import type { FormStart, useForm } from '@/business/form/useForm'
import type { Page } from '@/kit/page'
import { dataOf } from '@/kit/requests'
import { APPROVAL_ACTION, type ApprovalAction } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import { newTitles } from './body'
import { editsBody } from './edits'
import { appointedUsers } from './flow'
import { deleteRow, removedRows } from './form'
import { areTitlesFree, withProjects } from './launch'
import type { ApprovalDetail, ApprovalFlow } from './records'
import { linesOf, updatedSummaries } from './summary'
import type { useFlow } from './useFlow'

/** An approval as somebody has it open. */
export interface Opened extends FormStart {
  approval: ApprovalDetail
  decides: boolean
}

interface DecisionContext {
  form: ReturnType<typeof useForm<Opened>>
  flow: ReturnType<typeof useFlow>
  /** The approval as it stands now. */
  ask: () => Promise<ApprovalDetail | undefined>
  /** Brings the way in line with the form; whether it is. */
  follow: () => Promise<boolean>
}

/** What others may have changed meanwhile: the form, and whose turn it is. */
const comparable = ({ fields, businessData, bizAttachmentList, status, flows }: ApprovalDetail) =>
  JSON.stringify([
    fields,
    businessData,
    bizAttachmentList,
    status,
    flows.map(({ status, userAuthorityList }) => [status, userAuthorityList]),
  ])

/** What the server has to know before somebody's decision: each answers whether that is done. The person has been told if not. */
export function beforeDecision(page: Page, { form, flow, ask, follow }: DecisionContext) {
  const opened = () => form.loaded.data.value!

  /** Several people may decide at once, and fill in the same form. The form is only loaded again when something has changed. */
  async function mergeOtherChanges() {
    const newest = await ask()
    return !!newest && (comparable(newest) === comparable(opened().approval) || form.mergeOtherChanges())
  }

  /** Nodes that come in addition are shown, and get their approvers, among the others. */
  const usersChosenFor = ({ id, users = [] }: ApprovalFlow) =>
    flow.flows.value.find((node) => same(node.configFlowId, id) || same(node.id, id))?.users ?? users

  return {
    /** The form as it stands now: the server expects it with each decision, changed or not. */
    async saveEdits(action: ApprovalAction) {
      const isReady = await mergeOtherChanges()
      const { approval, decides } = opened()
      // Somebody else has decided meanwhile: the server says so when it is sent the decision.
      if (!decides) return true
      if (!isReady) return false
      const fields = form.fields.value
      const values = form.values.value
      const titles = newTitles(fields, values)
      const before = newTitles(fields, form.saved.value).map(({ titleKey }) => titleKey)
      // A request for a record that exists already can be refused, but nobody types such a title.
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

    /** Who decides at the next node, where it is left to the person to say so. */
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
        approvalFlowId = added?.find(isSame)?.id
      }
      return !!(await page.ajaxPostJson('Api/approvalFlow/changeUsers', {
        approvalFlowId: String(approvalFlowId ?? key),
        approvalId: String(approvalId),
        flowUserIdList: appointedUsers(node),
      }))
    },
  }
}

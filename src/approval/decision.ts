import { sendDecision, type DecisionOutcome } from '@/business/nodes/approvalDecision'
import { once } from '@/kit/once'
import type { Page } from '@/kit/page'
import { APPROVAL_ACTION, APPROVAL_OPERATION, type ApprovalAction } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import { newTitles } from './body'
import { checkBefore, commentTarget, type ApprovalParam, type Opinion } from './decide'
import { editsBody } from './edits'
import { deleteRow, removedRows } from './form'
import { areTitlesFree, withProjects } from './launch'
import { useNextApprovers } from './nextApprovers'
import { isCustomerReport, type ApprovalDetail } from './records'
import { currentNode } from './rights'
import { linesOf, updatedSummaries } from './summary'
import type { useApproval } from './useApproval'

const { agree, discuss, handOn } = APPROVAL_ACTION

/** The parts of an approval that other users may change in the meantime: the form, and who decides. */
const comparable = ({ fields, businessData, bizAttachmentList, status, flows }: ApprovalDetail) =>
  JSON.stringify([
    fields,
    businessData,
    bizAttachmentList,
    status,
    flows.map(({ status, userAuthorityList }) => [status, userAuthorityList]),
  ])

/**
 * What happens between a tap on 同意, 拒绝, 转交 or 讨论 and the last request:
 *
 * 1. `handleFns` checks what the user can correct, and opens the opinion page, which stores the opinion.
 * 2. `handleFn` merges the changes of other approvers, who may have decided in the meantime, and repeats the checks.
 * 3. Only then are the next approvers sent, the form, and finally the decision.
 *
 * A step returns false or `undefined` if the action must stop; the user has been notified.
 */
export function useDecision(page: Page<ApprovalParam>, approval: ReturnType<typeof useApproval>) {
  const { id } = page.pageParam
  const { form, shown, flow, ask, follow } = approval
  const approvers = useNextApprovers(page, approval)

  /** Servers expect "-1" if nobody has to decide. */
  const currentId = () => currentNode(flow.flows.value)?.id ?? '-1'

  /** Starts a decision or a comment. */
  const handleFns = once(async (action: ApprovalAction) => {
    if (action !== discuss && shown.value!.missing.length) return loadMissing()
    const flowId = currentId()
    if (!(action === agree ? await mayAgree() : await form.check(checkBefore(action, form.fields.value)))) return
    if (flowId !== currentId()) return page.toast('该审批已被处理')
    const target = commentTarget(flow.flows.value)
    page.openWin('approval_discuss_win', {
      pageParam: {
        ...page.opener,
        type: action,
        id: target?.businessId ?? '',
        approvalId: id,
        electronicSignatureState: action === discuss ? '' : target?.electronicSignatureState,
        ...reportedCustomer(),
      },
    })
  })

  /** Starts a transfer. It does not save the form, so the user is asked first. */
  async function chooseNewApprover() {
    if (!(await page.mayDiscardInput())) return
    page.openWin('approval_trans_member_win', {
      pageParam: {
        ...page.opener,
        sprArr: (currentNode(flow.flows.value)?.userAuthorityList ?? []).map(({ userId }) => String(userId)),
      },
    })
  }

  /** Continues after the opinion has been stored in the window `answerTo`, or after a new approver was chosen. */
  async function handleFn(action: ApprovalAction, given: Opinion | Code = {}, answerTo = 'approval_discuss_win') {
    if (action === discuss) return page.busy(showComment)
    if (action === handOn) {
      const what = { flowId: currentId(), type: APPROVAL_OPERATION.handOn, userId: given as Code }
      return page.saving(() => send('Api/approval/approvalOperation', what))
    }
    let ended: DecisionOutcome = 'unknown'
    try {
      ended = await page.saving(() => decide(action, given as Opinion))
    } finally {
      page.execScript(answerTo, 'approval_discuss_frm', 'actionEnded', ended)
    }
  }

  async function decide(action: ApprovalAction, opinion: Opinion): Promise<DecisionOutcome> {
    const flowId = currentId()
    const isMerged = await mergeOtherChanges()
    // If another approver has decided in the meantime, the server refuses the decision and says so.
    if (shown.value!.decides && flowId === currentId()) {
      const isReady = isMerged && (await (action === agree ? mayAgree() : follow()))
      const body = isReady && (await checkedForm(action))
      const isPrepared = body && (await approvers.send()) && (await saveForm(body))
      if (!isPrepared && !(await isDecided(flowId))) return 'refused'
    }
    return send(action === agree ? 'Api/approval/flowAgree' : 'Api/approval/flowRefuse', { flowId, ...opinion })
  }

  /** Unsaved input stays in the form, and so does a choice of approvers that depends on it. */
  async function showComment() {
    page.toast('添加讨论成功')
    if ((await follow()) && !approvers.isUnsaved()) await approvers.send()
    const newest = await ask()
    if (!newest) return
    if (isOutdated(newest)) await form.loaded.load()
    else flow.begin(newest.flows)
    if (!approvers.isUnsaved() && approvers.areSent()) flow.forgetChosen()
  }

  async function send(path: string, what: object) {
    const ended = await sendDecision(page, path, { approvalId: id, ...what })
    // If another approver has already decided, there is nothing left to do.
    if (ended === 'done' || ended === 'over') page.closeWin()
    return ended
  }

  // The steps

  /** Nobody decides on what they have not seen. */
  async function loadMissing() {
    await page.busy(form.loaded.load())
    if (!shown.value!.missing.length) page.toast('缺少的内容已加载，请查看后再审批')
  }

  async function isDecided(flowId: Code) {
    const newest = await ask()
    return !!newest && currentNode(newest.flows)?.id !== flowId
  }

  const isOutdated = (newest: ApprovalDetail) => comparable(newest) !== comparable(shown.value!.approval)
  /** The form is loaded again only if another user has changed something. */
  async function mergeOtherChanges() {
    const newest = await ask()
    return !!newest && (!isOutdated(newest) || form.mergeOtherChanges())
  }

  async function mayAgree() {
    if (!(await form.check(checkBefore(agree, form.fields.value))) || !(await follow())) return false
    // Another approver of the current node may have chosen them already.
    if (approvers.areMissing() && !((await mergeOtherChanges()) && (await follow()))) return false
    if (approvers.areMissing()) page.toast('您需要设置下个审批点的审批人')
    return !approvers.areMissing()
  }

  /** Returns the form as the server expects it with each decision, changed or not. */
  async function checkedForm(action: ApprovalAction) {
    const [fields, values, saved] = [form.fields.value, form.values.value, form.saved.value]
    // A refused approval creates no records.
    if (action === agree && !(await areTitlesFree(page, newTitles(fields, values)))) return
    const body = editsBody(shown.value!.approval, fields, values, saved)
    const businessData = await withProjects(page, body.businessData)
    return businessData && { ...body, businessData }
  }

  async function saveForm(body: object) {
    const [fields, values] = [form.fields.value, form.values.value]
    for (const row of removedRows(fields, form.saved.value, values))
      if (!(await deleteRow(page, { approvalId: id }, row))) return false
    if (!(await page.ajaxPostJson('Api/approval/updateApproval', body))) return false
    form.begin(values)
    page.ajaxPostJson('Api/approval/updateShowFields', updatedSummaries(flow.flows.value, linesOf(fields, values)))
    return true
  }

  /** Approvers of a reported customer are warned if the customer already has an owner. */
  function reportedCustomer() {
    const { approval } = shown.value!
    const [first] = approval.fields
    const values = form.values.value[String(first?.id)] as { customerName?: string } | undefined
    return isCustomerReport(approval) && same((first as { agentCheck?: Code }).agentCheck, 1)
      ? { customerName: values?.customerName }
      : {}
  }

  return { next: approvers.next, handleFns, handleFn, chooseNewApprover }
}

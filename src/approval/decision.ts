import { computed } from 'vue'
import { sendDecision, type DecisionOutcome } from '@/business/nodes/approvalDecision'
import { listOf } from '@/kit/http'
import { once } from '@/kit/once'
import type { Page } from '@/kit/page'
import { APPROVAL_ACTION, APPROVAL_OPERATION, type ApprovalAction } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import { newTitles } from './body'
import { checkBefore, commentTarget, nodeWithoutApprovers, type ApprovalParam, type Opinion } from './decide'
import { editsBody } from './edits'
import { appointedUsers, templateIdOf } from './flow'
import { deleteRow, removedRows } from './form'
import { areTitlesFree, withProjects } from './launch'
import type { ApprovalDetail, ApprovalFlow } from './records'
import { currentNode } from './rights'
import { linesOf, updatedSummaries } from './summary'
import type { useApproval } from './useApproval'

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
export function useDecision(
  page: Page<ApprovalParam>,
  { form, shown, flow, ask, follow }: ReturnType<typeof useApproval>,
) {
  const { id } = page.pageParam
  const approvalId = String(id)
  const currentId = () => currentNode(flow.flows.value)?.id ?? '-1'

  /** The node whose approvers the current approver must choose. */
  const next = computed(() => (shown.value?.decides ? nodeWithoutApprovers(flow.flows.value) : undefined))

  const isOutdated = (newest: ApprovalDetail) => comparable(newest) !== comparable(shown.value!.approval)
  /** The form is loaded again only if another user has changed something. */
  async function mergeOtherChanges() {
    const newest = await ask()
    return !!newest && (!isOutdated(newest) || form.mergeOtherChanges())
  }

  /** Another approver of the current node may have chosen them already. */
  async function hasNextApprovers() {
    if (!(await follow())) return false
    const isLacking = () => !!next.value && !appointedUsers(next.value).length
    if (isLacking() && !(await mergeOtherChanges())) return false
    if (isLacking()) page.toast('您需要设置下个审批点的审批人')
    return !isLacking()
  }

  const mayAgree = async () =>
    (await form.check(checkBefore(APPROVAL_ACTION.agree, form.fields.value))) && (await hasNextApprovers())

  /** Returns the form as the server expects it with each decision, changed or not. `undefined` if it must not be sent. */
  async function checkedForm(action: ApprovalAction) {
    const { approval } = shown.value!
    const [fields, values, saved] = [form.fields.value, form.values.value, form.saved.value]
    const titles = newTitles(fields, values)
    const before = newTitles(fields, saved).map(({ titleKey }) => titleKey)
    // A duplicate title does not prevent a refusal.
    const checked =
      action === APPROVAL_ACTION.agree ? titles : titles.filter(({ titleKey }) => !before.includes(titleKey))
    if (!(await areTitlesFree(page, checked))) return
    const body = editsBody(approval, fields, values, saved)
    const businessData = await withProjects(page, body.businessData)
    return businessData && { ...body, businessData }
  }

  /** Sends the approvers of the next node, unless the server has them. */
  async function sendNextApprovers() {
    const node = next.value
    if (!node) return true
    const templateId = templateIdOf(node)
    const isNode = (other: Pick<ApprovalFlow, 'id' | 'configFlowId'>) => templateIdOf(other) === templateId
    const stored = flow.own.value.find(isNode)
    const known = stored?.userAuthorityList ?? []
    const users = appointedUsers(node)
    if (users.length === known.length && users.every((id) => known.some(({ userId }) => same(userId, id)))) return true
    // A node that follows only from the form's values does not exist yet.
    const isNew = !stored && flow.appended.value.some(isNode)
    const nodes = isNew ? await addNodes() : flow.own.value
    if (!nodes) return false
    return !!(await page.ajaxPostJson('Api/approvalFlow/changeUsers', {
      approvalFlowId: String(nodes.find(isNode)?.id ?? templateId),
      approvalId,
      flowUserIdList: users,
    }))
  }
  const addNodes = () =>
    listOf(
      page.ajaxPostJson<Pick<ApprovalFlow, 'id' | 'configFlowId'>[]>('Api/approval/addFlowsByApprovalId', {
        approvalId,
        flows: flow.appended.value,
      }),
    )

  async function saveForm(body: object) {
    const [fields, values] = [form.fields.value, form.values.value]
    for (const row of removedRows(fields, form.saved.value, values))
      if (!(await deleteRow(page, { approvalId: id }, row))) return false
    if (!(await page.ajaxPostJson('Api/approval/updateApproval', body))) return false
    form.begin(values)
    page.ajaxPostJson('Api/approval/updateShowFields', updatedSummaries(flow.flows.value, linesOf(fields, values)))
    return true
  }

  async function send(path: string, what: object) {
    const ended = await sendDecision(page, path, { approvalId: id, ...what })
    // If another approver has already decided, there is nothing left to do.
    if (ended === 'done' || ended === 'over') page.closeWin()
    return ended
  }

  /** Starts a decision or a comment. */
  const handleFns = once(async (action: ApprovalAction) => {
    if (action !== APPROVAL_ACTION.discuss && shown.value!.missing.length) {
      await page.busy(form.loaded.load())
      if (!shown.value!.missing.length) page.toast('缺少的内容已加载，请查看后再审批')
      return
    }
    const flowId = currentId()
    const isReady =
      action === APPROVAL_ACTION.agree ? await mayAgree() : await form.check(checkBefore(action, form.fields.value))
    if (!isReady) return
    if (flowId !== currentId()) return page.toast('该审批已被处理')
    const target = commentTarget(flow.flows.value)
    page.openWin('approval_discuss_win', {
      pageParam: {
        ...page.opener,
        type: action,
        id: target?.businessId ?? '',
        approvalId: id,
        electronicSignatureState: action === APPROVAL_ACTION.discuss ? '' : target?.electronicSignatureState,
        ...reportedCustomer(),
      },
    })
  })

  /** Approvers of a reported customer are warned if the customer already has an owner. */
  function reportedCustomer() {
    const { fields, approvalCode } = shown.value!.approval
    const [first] = fields
    const values = form.values.value[String(first?.id)] as { customerName?: string } | undefined
    return approvalCode === 'khbb' && same((first as { agentCheck?: Code }).agentCheck, 1)
      ? { customerName: values?.customerName }
      : {}
  }

  /** The form is not saved, so the user is asked first. */
  async function chooseNewApprover() {
    if (!(await page.mayDiscardInput())) return
    page.openWin('approval_trans_member_win', {
      pageParam: {
        ...page.opener,
        sprArr: (currentNode(flow.flows.value)?.userAuthorityList ?? []).map(({ userId }) => String(userId)),
      },
    })
  }

  async function decide(action: ApprovalAction, opinion: Opinion): Promise<DecisionOutcome> {
    const flowId = currentId()
    const isMerged = await mergeOtherChanges()
    // If another approver has decided in the meantime, the server refuses the decision and says so.
    if (shown.value!.decides && flowId === currentId()) {
      const isReady = isMerged && (action !== APPROVAL_ACTION.agree || (await mayAgree())) && (await follow())
      const body = isReady && (await checkedForm(action))
      if (!body || !(await sendNextApprovers()) || !(await saveForm(body))) return 'refused'
    }
    const path = action === APPROVAL_ACTION.agree ? 'Api/approval/flowAgree' : 'Api/approval/flowRefuse'
    return send(path, { flowId, ...opinion })
  }

  /** Shows a new comment. The approvers that the user has chosen are sent, other input stays in the form. */
  async function showComment() {
    page.toast('添加讨论成功')
    const isSent = (await follow()) && (await sendNextApprovers())
    const newest = await ask()
    if (!newest) return
    if (isOutdated(newest)) await form.loaded.load()
    else flow.begin(newest.flows)
    if (isSent) flow.forgetChosen()
  }

  /** Continues after the opinion has been stored in the window `answerTo`, or after a new approver was chosen. */
  async function handleFn(action: ApprovalAction, given: Opinion | Code = {}, answerTo = 'approval_discuss_win') {
    if (action === APPROVAL_ACTION.discuss) return page.busy(showComment)
    if (action === APPROVAL_ACTION.handOn) {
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

  return { next, handleFns, handleFn, chooseNewApprover }
}

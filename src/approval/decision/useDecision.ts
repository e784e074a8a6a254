import { ref } from 'vue'
import { deleteOpinions, sendDecision, type DecisionOutcome } from '@/business/nodes/approvalDecision'
import type { Field, Values } from '@/fields/field'
import { isAttached, isEmpty, type FieldFilter } from '@/fields/kinds'
import { trackNewest } from '@/kit/once'
import type { Page } from '@/kit/page'
import { getUserId } from '@/kit/prefs'
import { APPROVAL_ACTION, DECISION, type ApprovalAction } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import { isCustomerReport, type ApprovalDetail, type FlowNode } from '../approval'
import { linesOf, updatedSummaries } from '../flow/summaries'
import { deleteRow, removedRows } from '../form/loadForm'
import { currentNode } from '../form/rights'
import { withProjects } from '../form/sentRecords'
import { areTitlesFree, newTitles } from '../form/uniqueTitles'
import { decisionBody } from './decisionBody'
import { commentTarget, type Opinion } from './opinion'
import type { ApprovalParam, useApproval } from './useApproval'
import { useNextApprovers } from './useNextApprovers'

const { agree, refuse, discuss, handOn } = APPROVAL_ACTION
/** How the flow shows a user's decision. */
const DECIDED = { [agree]: DECISION.agreed, [refuse]: DECISION.refused }

/** Without the signatures of file addresses, which differ with every request. */
const unsigned = (_: string, value: unknown) =>
  typeof value === 'string' && /^(https?:|\/)/.test(value) ? value.replace(/\?.*/s, '') : value
/** The parts of an approval that other users may change while the form is open. */
const comparable = ({ fields, businessData, bizAttachmentList }: ApprovalDetail) =>
  JSON.stringify([fields, businessData, bizAttachmentList], unsigned)

/** The replies of some servers may never be equal. */
const MOST_TRIES = 5

/**
 * What happens between a tap on 同意, 拒绝, 转交 or 讨论 and the last request:
 *
 * 1. `startAction` checks what the user can correct, and opens the page for the opinion or the comment
 *    (`approval_discuss_frm.vue`), which calls `handleFn`.
 * 2. `handleFn` merges what other approvers have changed, and sends the next approvers (`useNextApprovers.ts`), the
 *    opinion and the form (`decisionBody.ts`, with its records from `decisionEntries.ts`).
 * 3. Only then is the decision sent (`business/nodes/approvalDecision.ts`).
 *
 * A step returns false or `undefined` if the action must stop; the user has been notified.
 */
export function useDecision(page: Page<ApprovalParam>, approval: ReturnType<typeof useApproval>) {
  const { id } = page.pageParam
  const { form, shown, flow, loadNewest, mayDecide, follow } = approval
  const approvers = useNextApprovers(page, approval)

  /** The node that the user acts on. By the time of the decision, the next one may wait for the same user. */
  let flowId: Code
  /** Servers expect "-1" if nobody has to decide. */
  const currentId = () => currentNode(flow.flows.value)?.id ?? '-1'
  const isOpen = (approval: ApprovalDetail) => mayDecide(approval) && same(currentNode(approval.flows)?.id, flowId)

  const begin = trackNewest()
  /** An agreement waits for the flow that follows from the form. */
  const isWaiting = ref(false)
  /** Ends that agreement, because the user has tapped something else. */
  function interrupt() {
    begin()
    isWaiting.value = false
  }

  /** Starts a decision or a comment. */
  async function startAction(action: ApprovalAction) {
    const isNewest = begin()
    if (action !== discuss && shown.value!.missing.length) return loadMissing()
    flowId = currentId()
    if (!(await form.check(checkBefore(action, form.fields.value)))) return
    if (action === agree) {
      isWaiting.value = true
      // Another approver of the same node may have chosen the next ones.
      const isKnown = (await follow()) && (!approvers.areMissing() || !!(await loadNewest()))
      if (!isNewest()) return
      isWaiting.value = false
      // The approval may have been deleted in the meantime.
      if (!shown.value || !isKnown || lacksApprovers()) return
    }
    if (flowId !== currentId()) {
      page.toast('该审批已被处理')
      return form.loaded.load()
    }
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
  }

  /** Starts a transfer. It does not save the form, so the user is asked first. */
  async function chooseNewApprover() {
    flowId = currentId()
    if (!(await page.mayDiscardInput())) return
    page.openWin('approval_trans_member_win', {
      pageParam: {
        ...page.opener,
        sprArr: (currentNode(flow.flows.value)?.userAuthorityList ?? []).map(({ userId }) => String(userId)),
      },
    })
  }

  /** Continues with the entered opinion or the new approver. Returns how a decision has ended. */
  async function handleFn(action: ApprovalAction, given: Opinion | Code = {}) {
    if (action === discuss) return showComment()
    return page.saving(() => (action === handOn ? transfer(given as Code) : decide(action, given as Opinion)))
  }

  async function transfer(userId: Code) {
    const newest = await loadNewest()
    return newest
      ? closeAfter(await sendDecision(page, handOn, { approvalId: id, flowId, userId }, newest.flows))
      : 'open'
  }

  async function decide(action: keyof typeof DECIDED, { comment, ...signature }: Opinion) {
    const ready = await newestForm(action)
    const replies = ready && (await Promise.all([saveOpinion(ready.flows, comment), saveForm(ready.body)]))
    if (!replies?.every(Boolean)) {
      // After a refusal, the page loads again.
      await form.loaded.settled()
      if (shown.value && isOpen(shown.value.approval)) return 'open'
    }
    // If another approver has decided in the meantime, the server refuses the decision and says so.
    const ended = await sendDecision(page, action, { approvalId: id, flowId, ...signature })
    if (ended === 'done' || ended === 'open' || !(await form.loaded.settled())) return closeAfter(ended)

    const node = shown.value?.approval.flows.find((node) => same(node.id, flowId))
    const stored = node?.userAuthorityList?.find(({ userId }) => same(userId, getUserId()))?.status
    // An earlier attempt may have been stored without a reply.
    if (same(stored, DECIDED[action])) return closeAfter('done')
    if (!Object.values(DECIDED).some((status) => same(status, stored))) await deleteOpinions(page, node)
    return closeAfter(ended)
  }

  function closeAfter(ended: DecisionOutcome) {
    if (ended === 'done') approvers.forgetSent()
    if (ended === 'done' || ended === 'late') page.closeWin()
    return ended
  }

  /** Unsaved input stays in the form, and so does a choice of approvers that depends on it. */
  async function showComment() {
    page.toast('添加讨论成功')
    await form.loaded.load()
    if (!(await follow()) || approvers.isUnsaved()) return
    if (!approvers.areSent() && (await approvers.send())) await form.loaded.load()
    if (approvers.areSent()) flow.forgetChosen()
  }

  // The steps

  /** Nobody decides on what they have not seen. */
  async function loadMissing() {
    await page.busy(form.loaded.load())
    if (shown.value?.missing.length === 0) page.toast('缺少的内容已加载，请查看后再审批')
  }

  function lacksApprovers() {
    if (approvers.areMissing()) page.toast('您需要设置下个审批点的审批人')
    return approvers.areMissing()
  }

  /**
   * Returns the form as the server expects it with each decision, changed or not, and the newest flow. Whatever takes
   * requests of its own comes first: what others store between reading the newest form and sending this one would be
   * lost.
   */
  async function newestForm(action: ApprovalAction) {
    let sent: Code[] | undefined
    for (let tries = 0; shown.value; tries++) {
      const { approval } = shown.value
      const [fields, values, saved] = [form.fields.value, form.values.value, form.saved.value]
      if (!(await isReady(action, fields, values, saved))) return

      const body = decisionBody(approval, fields, values, saved)
      const [newest, businessData] = await Promise.all([loadNewest(), withProjects(page, body.businessData)])
      if (!newest || !businessData) return
      if (!isOpen(newest) || (tries < MOST_TRIES && comparable(newest) !== comparable(approval))) {
        if (!(await form.mergeOtherChanges()) || !isOpen(newest)) return
        continue
      }
      if (action === agree && lacksApprovers()) return
      if (approvers.areSent(sent)) return { flows: newest.flows, body: { ...body, businessData } }
      // That takes a while, so the form is read once more. Another approver may have sent a choice at the same time.
      sent = await approvers.send()
      if (!sent) return
    }
  }

  /** Checks the form, and deletes the rows that the user has removed. */
  async function isReady(action: ApprovalAction, fields: Field[], values: Values, saved: Values) {
    if (action === agree && !(await form.check(checkBefore(agree, fields)))) return false
    if (!(await follow())) return false
    // A refused approval creates no records.
    if (action === agree && !(await areTitlesFree(page, newTitles(fields, values)))) return false
    for (const row of removedRows(fields, saved, values))
      if (!(await deleteRow(page, { approvalId: id }, row))) return false
    return true
  }

  /** Saves an opinion in place of those on earlier attempts. */
  const saveOpinion = async (flows: FlowNode[], comment?: object) =>
    (!comment || (await page.ajaxPostJson('Api/comment/save', comment))) && deleteOpinions(page, currentNode(flows))

  async function saveForm(body: object) {
    const [fields, values] = [form.fields.value, form.values.value]
    form.noteAttempt()
    if (!(await page.ajaxPostJson('Api/approval/updateApproval', body))) return false
    form.begin(values)
    const summaries = updatedSummaries(flow.flows.value, linesOf(fields, values))
    page.ajaxPostJson('Api/approval/updateShowFields', summaries, { silent: true })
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

  return { next: approvers.next, isWaiting, interrupt, startAction, handleFn, chooseNewApprover }
}

/**
 * Returns which fields must be filled in and valid before an action. Agreeing requires all of them. Refusing and
 * commenting require only the approval's own fields, without files, rows and records; a refusal saves the form, too.
 */
export const checkBefore =
  (action: ApprovalAction, fields: Field[]): FieldFilter =>
  (field, value) =>
    action === APPROVAL_ACTION.agree ||
    (isEmpty(field, value) ? fields.includes(field) && !isAttached(field.kind) : action === APPROVAL_ACTION.refuse)

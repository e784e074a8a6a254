import { computed, watch } from 'vue'
import { useForm } from '@/business/form/useForm'
import { http } from '@/kit/http'
import { dataOf } from '@/kit/reply'
import type { Page } from '@/kit/page'
import { getUserId } from '@/kit/prefs'
import { APPROVAL_LIST, APPROVAL_STATE, type ApprovalList } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import type { ApprovalDetail } from '../approval'
import { conditionValues, upcomingConditionKeys } from '../flow/conditions'
import { mergeActiveFlow, upcomingNodes } from '../flow/flowNodes'
import { useFlow } from '../flow/useFlow'
import { loadForm, type ApprovalForm } from '../form/loadForm'
import { mustDecide, viewRights } from '../form/rights'
import { withOwnChoice } from './useNextApprovers'

/** The parameters of an approval's window. */
export interface ApprovalParam {
  id: Code
  /** What the opener already knows about it. */
  data?: { userName?: string; portraitUrl?: string }
  /** "陆知遥提交的样品申请" */
  pageTitle: string
  type?: ApprovalList
  /** The page to notify of the result. */
  fromLink?: string
  /** "msg": read-only. */
  fromLinkType?: string
}

interface Shown extends ApprovalForm {
  approval: ApprovalDetail
  /** Whether the current user must decide now. */
  decides: boolean
}

const DETAILS = 'Api/approval/getApprovalDetails'
/** Servers omit empty lists. */
const complete = (found?: ApprovalDetail): ApprovalDetail | undefined =>
  found && { ...found, fields: found.fields ?? [], flows: found.flows ?? [] }

/** A launched approval on the screen: its form, and the flow that follows from it. */
export function useApproval(page: Page<ApprovalParam>) {
  const { id, type = APPROVAL_LIST.waiting, fromLinkType } = page.pageParam
  const me = getUserId() || ''

  /** Whether the user can and must decide now. The nodes of a revoked approval keep their status. */
  const mayDecide = ({ status, flows }: ApprovalDetail) =>
    same(type, APPROVAL_LIST.waiting) &&
    fromLinkType !== 'msg' &&
    !same(status, APPROVAL_STATE.revoked) &&
    mustDecide(flows, me)

  const form = useForm(
    page,
    async (): Promise<Shown | undefined> => {
      const approval = complete(await page.find<ApprovalDetail>(DETAILS, (path) => http.form(path, { id })))
      if (!approval) return
      const decides = mayDecide(approval)
      const start = (await loadForm(page, approval.fields, {
        rights: viewRights(type, approval, me, decides),
        owner: { approvalId: id },
        approval,
        reload: () => page.busy(form.loaded.load()),
      }))!
      // A record that the user sees, and may have changed, stays if it cannot be loaded again.
      if (shown.value && start.missing.some((id) => !shown.value!.missing.includes(id))) return
      return { ...start, approval, decides }
    },
    `decision ${id}`,
    () => '请完善带*项',
  )
  const shown = computed(() => form.loaded.data.value)

  const conditions = () => {
    const keys = upcomingConditionKeys(shown.value!.approval.configFields, upcomingNodes(flow.flows.value))
    return conditionValues(form.fields.value, form.values.value, keys)
  }
  const flow = useFlow(page, form, {
    nodes: () => shown.value?.approval.flows ?? [],
    conditions,
    from: (flows) => ({ approvalId: String(id), configFlowId: upcomingNodes(flows)[0] ?? '' }),
    merge(nodes, next) {
      const flows = mergeActiveFlow(nodes, next)
      return shown.value?.decides ? withOwnChoice(flows, id) : flows
    },
  })
  /** Updates the flow to match the form. Only current approvers can change values on which it depends. */
  const follow = async () => !shown.value?.decides || !conditions().length || flow.follow()
  watch(shown, follow)

  return {
    form,
    shown,
    flow,
    follow,
    mayDecide,
    /** Loads the approval without its form, and shows its flow, which other approvers may have changed. */
    async loadNewest() {
      const newest = complete(await dataOf(page.ajaxPostForm<ApprovalDetail>(DETAILS, { id })))
      if (newest && shown.value) {
        const approval = { ...shown.value.approval, flows: newest.flows }
        form.loaded.data.value = { ...shown.value, approval, decides: mayDecide(newest) }
      }
      return newest
    },
  }
}

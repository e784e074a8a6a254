import { computed } from 'vue'
import { listOf } from '@/kit/http'
import type { Page } from '@/kit/page'
import { same } from '@/shared/codes'
import { nodeWithoutApprovers } from './decide'
import { appointedUsers, templateIdOf } from './flow'
import type { ApprovalFlow } from './records'
import type { useApproval } from './useApproval'

type NodeIds = Pick<ApprovalFlow, 'id' | 'configFlowId'>
const isNode = (node: NodeIds) => (other: NodeIds) => templateIdOf(other) === templateIdOf(node)

/** The approvers of the next node, if the template lets the current approver choose them. */
export function useNextApprovers(page: Page, { shown, flow }: ReturnType<typeof useApproval>) {
  const next = computed(() => (shown.value?.decides ? nodeWithoutApprovers(flow.flows.value) : undefined))
  const appointed = () => (next.value ? appointedUsers(next.value) : [])
  /** The node as the server has it. One that follows only from the form's values does not exist yet. */
  const nodes = () => shown.value!.approval.flows
  const stored = () => next.value && nodes().find(isNode(next.value))

  function areSent() {
    const known = stored()?.userAuthorityList ?? []
    const users = appointed()
    return users.length === known.length && users.every((id) => known.some(({ userId }) => same(userId, id)))
  }

  const addNodes = (approvalId: string) =>
    listOf(
      page.ajaxPostJson<NodeIds[]>('Api/approval/addFlowsByApprovalId', { approvalId, flows: flow.appended.value }),
    )

  return {
    next,
    areMissing: () => !!next.value && !appointed().length,
    /** Whether the node depends on unsaved input. */
    isUnsaved: () => !!next.value && !stored(),
    areSent,

    /** Sends the approvers, unless the server has them. Returns false on failure. */
    async send() {
      const node = next.value
      if (!node || areSent()) return true
      const approvalId = String(shown.value!.approval.id)
      const isNew = !stored() && flow.appended.value.some(isNode(node))
      const known = isNew ? await addNodes(approvalId) : nodes()
      if (!known) return false
      return !!(await page.ajaxPostJson('Api/approvalFlow/changeUsers', {
        approvalFlowId: String(known.find(isNode(node))?.id ?? templateIdOf(node)),
        approvalId,
        flowUserIdList: appointed(),
      }))
    },
  }
}

import { computed } from 'vue'
import { listOf } from '@/kit/reply'
import type { Page } from '@/kit/page'
import { getPrefs, getUserId, removePrefs, setPrefs } from '@/kit/prefs'
import { same, type Code } from '@/shared/codes'
import { templateIdOf, type FlowNode } from '../approval'
import { chosenUsers, idsOf, userOf, usersOf, withChosen } from '../flow/chosenUsers'
import { nodeWithoutApprovers } from '../flow/flowNodes'
import type { ApprovalParam, useApproval } from './useApproval'

declare module '@/kit/prefs' {
  interface Prefs {
    /** The next approvers whom a user has sent before a decision, maybe without a reply. */
    [approvers: `approvers ${string}`]: Code[]
  }
}
const sentKey = (approvalId: Code) => `approvers ${getUserId()} ${approvalId}` as const

const isIn = (users: Code[], id: Code) => users.some((user) => same(user, id))

/**
 * Returns the flow with the next approvers whom this user has sent as their choice, which they can still change. Those of
 * other approvers are fixed.
 */
export function withOwnChoice(flows: FlowNode[], approvalId: Code) {
  const sent = getPrefs(sentKey(approvalId)) || []
  const next = nodeWithoutApprovers(flows)
  const users = next?.userAuthorityList ?? []
  const own = users.filter(({ userId }) => isIn(sent, userId))
  if (!next || !own.length) return flows
  const node = { ...withChosen(next, own.map(userOf)), userAuthorityList: users.filter((user) => !own.includes(user)) }
  return flows.map((each) => (each === next ? node : each))
}

type NodeIds = Pick<FlowNode, 'id' | 'configFlowId'>
const isNode = (node: NodeIds) => (other: NodeIds) => templateIdOf(other) === templateIdOf(node)

/** The approvers of the next node, if the template lets the current approver choose them. */
export function useNextApprovers(page: Page<ApprovalParam>, { shown, flow }: ReturnType<typeof useApproval>) {
  const { id } = page.pageParam
  const next = computed(() => (shown.value?.decides ? nodeWithoutApprovers(flow.flows.value) : undefined))
  /** Returns the ids of its users, the chosen ones first. */
  const approvers = () => (next.value ? [...new Set(idsOf([...chosenUsers(next.value), ...usersOf(next.value)]))] : [])
  /** The node as the server has it. One that follows only from the form's values does not exist yet. */
  const nodes = () => shown.value!.approval.flows
  const stored = () => next.value && nodes().find(isNode(next.value))

  /** The next approvers that the server has. */
  const known = () => (stored()?.userAuthorityList ?? []).map(({ userId }) => userId)
  /** Whether the server has the approvers. `sent` are those that it has just received, which some servers do not return. */
  const areSent = (sent?: Code[]) =>
    [known(), sent].some((users) => users?.length === approvers().length && approvers().every((id) => isIn(users, id)))

  const addNodes = () =>
    listOf(
      page.ajaxPostJson<NodeIds[]>('Api/approval/addFlowsByApprovalId', {
        approvalId: String(id),
        flows: flow.appended.value,
      }),
    )

  return {
    next,
    areMissing: () => !!next.value && !approvers().length,
    /** Whether the node depends on unsaved input. */
    isUnsaved: () => !!next.value && !stored(),
    areSent,

    /** Sends the approvers, unless the server has them. Returns them, or `undefined` on failure. */
    async send() {
      const [node, users] = [next.value, approvers()]
      if (!node || areSent()) return users
      const key = sentKey(id)
      setPrefs(key, [...(getPrefs(key) || []), ...users.filter((id) => !isIn(known(), id))])
      const isNew = !stored() && flow.appended.value.some(isNode(node))
      const flows = isNew ? await addNodes() : nodes()
      const reply =
        flows &&
        (await page.ajaxPostJson('Api/approvalFlow/changeUsers', {
          approvalFlowId: String(flows.find(isNode(node))?.id ?? templateIdOf(node)),
          approvalId: String(id),
          flowUserIdList: users,
        }))
      return reply && users
    },
    /** Forgets who was sent, because the flow has moved on. */
    forgetSent: () => removePrefs(sentKey(id)),
  }
}

import type { useForm } from '@/business/form/useForm'
import { APPROVER, FLOW_NODE } from '@/shared/approvals'
import { same } from '@/shared/codes'
import { templateIdOf, type FlowNode, type NodeUser, type UserDecision } from '../approval'

/** Whether users are chosen from a list. Other nodes use the picker for all colleagues. */
export const hasRange = ({ choseRange }: FlowNode) => ['APPOINT', 'ALL', 'ROLE'].includes(choseRange ?? '')

/** Whether the creator, or the approver of the previous node, chooses the users. */
export const isChosenByUser = ({ approvalType }: FlowNode) =>
  approvalType === APPROVER.chosenAtLaunch || approvalType === APPROVER.chosenBefore
export const takesMore = (node: FlowNode) =>
  isChosenByUser(node) || (node.type === FLOW_NODE.copied && same(node.allowChoseCopier, 1))
/** Whether users are chosen among the node's own candidates: its `userList` contains them, chosen or not. */
const hasCandidates = (node: FlowNode) => isChosenByUser(node) && node.choseRange === 'APPOINT'

export const idsOf = (users: NodeUser[]) => users.map(({ id }) => id)
const holds = (users: NodeUser[], { id }: NodeUser) => users.some((user) => same(user.id, id))

/** Returns the users whom the template names for a node, or whom a user has chosen. */
export function chosenUsers(node: FlowNode): NodeUser[] {
  // The server's proposals do not count, see `withoutProposals`.
  if (node.approvalType === APPROVER.chosenBefore && !node.users?.length) return []
  return (node.userList ?? []).filter(({ selected }) => selected || !hasCandidates(node))
}

/**
 * Returns all users of a node that are known so far: the fixed ones and the chosen ones. Where only one user is allowed,
 * a chosen one replaces the fixed one.
 */
export function usersOf(node: FlowNode): NodeUser[] {
  const chosen = chosenUsers(node)
  const isReplaced = node.choseType === 'SINGLE' && chosen.length > 0
  const fixed = isChosenByUser(node) && !isReplaced ? (node.userAuthorityList ?? []).map(userOf) : []
  return [...fixed.filter((user) => !holds(chosen, user)), ...chosen]
}
export const userOf = ({ userId: id, nickname, portraitUrl }: UserDecision): NodeUser => ({ id, nickname, portraitUrl })

/**
 * Returns the node with the users that were chosen for it. Its candidates, and those whom the template informs, may have
 * changed since.
 */
export function withChosen(node: FlowNode, chosen?: NodeUser[]): FlowNode {
  if (!chosen || !takesMore(node)) return node
  const given = node.userList ?? []
  if (hasCandidates(node)) {
    const userList = given.map((user) => ({ ...user, selected: holds(chosen, user) }))
    return { ...node, userList, users: idsOf(userList.filter(({ selected }) => selected)) }
  }
  if (isChosenByUser(node)) return { ...node, userList: chosen, users: idsOf(chosen) }
  const userList = [...given, ...chosen.filter((user) => !holds(given, user))]
  return { ...node, userList, users: idsOf(userList), originUsers: given }
}

/** The form's value for the users chosen for each node. */
const CHOSEN_USERS = 'chosenUsers'
type ChosenUsers = Record<string, NodeUser[] | undefined>
export type FlowForm = Pick<ReturnType<typeof useForm>, 'values' | 'saved'>

/** The users chosen for the nodes of a flow. They are input like any other, and part of the form's draft. */
export function useChosenUsers(form: FlowForm) {
  const chosen = () => (form.values.value[CHOSEN_USERS] ?? {}) as ChosenUsers
  return {
    withUsers: (nodes: FlowNode[]) => nodes.map((node) => withChosen(node, chosen()[templateIdOf(node)])),
    choose(node: FlowNode, users: NodeUser[]) {
      form.values.value = { ...form.values.value, [CHOSEN_USERS]: { ...chosen(), [templateIdOf(node)]: users } }
    },
    /** Forgets them, because the server has them. */
    forgetChosen() {
      for (const values of [form.values, form.saved]) values.value = { ...values.value, [CHOSEN_USERS]: undefined }
    },
  }
}

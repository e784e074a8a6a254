import type { useForm } from '@/business/form/useForm'
import { APPROVER, FLOW_NODE } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import { templateIdOf, type FlowNode, type NodeUser } from '../approval'

/** Whether users are chosen among the node's own candidates. */
export const isAppointed = ({ choseRange }: FlowNode) => choseRange === 'APPOINT'
/** Whether users are chosen from a list. Other nodes use the picker for all colleagues. */
export const hasRange = ({ choseRange }: FlowNode) => ['APPOINT', 'ALL', 'ROLE'].includes(choseRange ?? '')

/** Whether the creator, or the approver of the previous node, chooses the users. */
export const isChosenByUser = ({ approvalType }: FlowNode) =>
  approvalType === APPROVER.chosenAtLaunch || approvalType === APPROVER.chosenBefore
export const takesMore = (node: FlowNode) =>
  isChosenByUser(node) || (node.type === FLOW_NODE.copied && same(node.allowChoseCopier, 1))

export const chosenUsers = (node: FlowNode, users: NodeUser[]) =>
  isAppointed(node) ? users.filter(({ selected }) => selected) : users

const holds = (users: NodeUser[], { id }: NodeUser) => users.some((user) => same(user.id, id))

/** Returns the fixed users of a node. Where only one user is allowed, a chosen one replaces them. */
export const lockedUsers = (node: FlowNode, chosen: Code[]): NodeUser[] =>
  !isChosenByUser(node) || (node.choseType === 'SINGLE' && chosen.length)
    ? []
    : (node.userAuthorityList ?? [])
        .filter(({ userId }) => !chosen.some((id) => same(id, userId)))
        .map(({ userId: id, nickname, portraitUrl }) => ({ id, nickname, portraitUrl }))

/** Returns all users of a node that are known so far. */
export function settledUsers(node: FlowNode, users: NodeUser[] = []) {
  const chosen = chosenUsers(node, users)
  const ids = chosen.map(({ id }) => id)
  return [...lockedUsers(node, ids), ...chosen]
}

/** Returns the node's users after a choice. Candidates stay in the list, chosen or not. */
export function afterChoice(node: FlowNode, users: NodeUser[], chosen: NodeUser[]) {
  if (!isAppointed(node)) return chosen
  const marked = node.choseType === 'SINGLE' ? chosen.slice(0, 1) : chosen
  return users.map((user) => ({ ...user, selected: holds(marked, user) }))
}

export const withoutUser = (node: FlowNode, users: NodeUser[], removed: NodeUser) =>
  isAppointed(node)
    ? users.map((user) => (user === removed ? { ...user, selected: false } : user))
    : users.filter((user) => user !== removed)

/**
 * Returns the node with the users that were chosen for it. Its candidates, and those whom the template informs, may have
 * changed since.
 */
export function withChosen<N extends FlowNode>(node: N, chosen?: NodeUser[]): N {
  if (!chosen || !takesMore(node)) return node
  const given = node.userList ?? []
  const added = chosen.filter((user) => !holds(given, user))
  const userList = isAppointed(node)
    ? afterChoice(node, given, chosenUsers(node, chosen))
    : isChosenByUser(node)
      ? chosen
      : [...given, ...added]
  return {
    ...node,
    userList,
    users: chosenUsers(node, userList).map(({ id }) => id),
    ...(!isChosenByUser(node) && { originUsers: given }),
  }
}

/** The form's value for the users chosen for each node. */
const CHOSEN_USERS = 'chosenFlowUsers'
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

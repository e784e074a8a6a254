import { APPROVER, FLOW_NODE } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'

export interface FlowUser {
  id: Code
  nickname?: string
  portraitUrl?: string
  /** Marks the chosen candidates of an "APPOINT" node. */
  selected?: boolean
}

/** The properties of a node that affect the choice of its users. */
export interface FlowNode {
  id: number
  type?: string
  approvalType?: string
  /**
   * Where users are chosen from: "APPOINT" the node's own candidates, "ALL" all colleagues, "ROLE" users with its
   * roles.
   */
  choseRange?: string
  /** "SINGLE" or "MUlTI". */
  choseType?: string
  /** "1": the creator may add users to inform. */
  allowChoseCopier?: Code
  userList?: FlowUser[]
  /** The ids of the chosen users. */
  users?: Code[]
  /** The users whom the template informs. Others were added to `userList`. */
  originUsers?: FlowUser[]
  /** Users who always belong to the node. */
  userAuthorityList?: { userId: Code; nickname?: string; portraitUrl?: string }[]
  roleIds?: Code[]
  roleId?: Code[] | Code
}

const NODE_NAMES: Record<string, string | undefined> = { FQR: '发起人', SPR: '审批人', CSR: '抄送人' }
export const flowNodeName = (type?: string) => NODE_NAMES[String(type)] ?? ''

/** Whether users are chosen among the node's own candidates. */
export const isAppointed = ({ choseRange }: FlowNode) => choseRange === 'APPOINT'
/** Whether users are chosen from a list. Other nodes use the picker for all colleagues. */
export const hasRange = ({ choseRange }: FlowNode) => ['APPOINT', 'ALL', 'ROLE'].includes(choseRange ?? '')

/** Whether the creator, or the approver of the previous node, chooses the users. */
export const isChosenByUser = ({ approvalType }: FlowNode) =>
  approvalType === APPROVER.chosenAtLaunch || approvalType === APPROVER.chosenBefore
export const takesMore = (node: FlowNode) =>
  isChosenByUser(node) || (node.type === FLOW_NODE.copied && same(node.allowChoseCopier, 1))

export const chosenUsers = (node: FlowNode, users: FlowUser[]) =>
  isAppointed(node) ? users.filter(({ selected }) => selected) : users

const holds = (users: FlowUser[], { id }: FlowUser) => users.some((user) => same(user.id, id))

/** Returns the fixed users of a node. Where only one user is allowed, a chosen one replaces them. */
export const lockedUsers = (node: FlowNode, chosen: Code[]): FlowUser[] =>
  !isChosenByUser(node) || (node.choseType === 'SINGLE' && chosen.length)
    ? []
    : (node.userAuthorityList ?? [])
        .filter(({ userId }) => !chosen.some((id) => same(id, userId)))
        .map(({ userId: id, nickname, portraitUrl }) => ({ id, nickname, portraitUrl }))

/** Returns all users of a node that are known so far. */
export function settledUsers(node: FlowNode, users: FlowUser[] = []) {
  const chosen = chosenUsers(node, users)
  const ids = chosen.map(({ id }) => id)
  return [...lockedUsers(node, ids), ...chosen]
}

/** Returns the node's users after a choice. Candidates stay in the list, chosen or not. */
export function afterChoice(node: FlowNode, users: FlowUser[], chosen: FlowUser[]) {
  if (!isAppointed(node)) return chosen
  const marked = node.choseType === 'SINGLE' ? chosen.slice(0, 1) : chosen
  return users.map((user) => ({ ...user, selected: holds(marked, user) }))
}

export const withoutUser = (node: FlowNode, users: FlowUser[], removed: FlowUser) =>
  isAppointed(node)
    ? users.map((user) => (user === removed ? { ...user, selected: false } : user))
    : users.filter((user) => user !== removed)

/**
 * Returns the node with the users that were chosen for it. Its candidates, and those whom the template informs, may have
 * changed since.
 */
export function withChosen<N extends FlowNode>(node: N, chosen?: FlowUser[]): N {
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

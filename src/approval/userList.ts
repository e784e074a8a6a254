import { APPROVER, FLOW_NODE } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'

export interface FlowUser {
  id: Code
  nickname?: string
  portraitUrl?: string
  /** Marks the chosen ones among the candidates of an "APPOINT" node. */
  selected?: boolean
}

/** A node of an approval's flow, as far as choosing its users goes. */
export interface FlowNode {
  id: number
  type?: string
  approvalType?: string
  /** Whom to choose from: "APPOINT" the node's own candidates, "ALL" everybody, "ROLE" those who hold its roles. */
  choseRange?: string
  /** "SINGLE" or "MUlTI". */
  choseType?: string
  /** "1": whoever starts the approval may add people to be informed. */
  allowChoseCopier?: Code
  userList?: FlowUser[]
  /** Users who always belong to the node. */
  userAuthorityList?: { userId: Code; nickname?: string; portraitUrl?: string }[]
  roleIds?: Code[]
  roleId?: Code[] | Code
}

const NODE_NAMES: Record<string, string | undefined> = { FQR: '发起人', SPR: '审批人', CSR: '抄送人' }
export const flowNodeName = (type?: string) => NODE_NAMES[String(type)] ?? ''

const isAppointed = ({ choseRange }: FlowNode) => choseRange === 'APPOINT'
/** Chosen from a list; others are chosen among all the firm's people, with a picker of their own. */
export const hasRange = ({ choseRange }: FlowNode) => ['APPOINT', 'ALL', 'ROLE'].includes(choseRange ?? '')

/** Chosen by who starts the approval, or by who approved before. */
export const isChosenByUser = ({ approvalType }: FlowNode) =>
  approvalType === APPROVER.chosenAtLaunch || approvalType === APPROVER.chosenBefore
export const takesMore = (node: FlowNode) =>
  isChosenByUser(node) || (node.type === FLOW_NODE.copied && same(node.allowChoseCopier, 1))

export const chosenUsers = (node: FlowNode, users: FlowUser[]) =>
  isAppointed(node) ? users.filter(({ selected }) => selected) : users

/**
 * Returns the users who decide at a node besides those who are chosen for it. Where one user is to be chosen, they give way to
 * that one.
 */
export const lockedUsers = (node: FlowNode, chosen: Code[]): FlowUser[] =>
  !isChosenByUser(node) || (node.choseType === 'SINGLE' && chosen.length)
    ? []
    : (node.userAuthorityList ?? [])
        .filter(({ userId }) => !chosen.some((id) => same(id, userId)))
        .map(({ userId: id, nickname, portraitUrl }) => ({ id, nickname, portraitUrl }))

/** Returns all who decide or are informed at a node, as far as that is settled. */
export function settledUsers(node: FlowNode, users: FlowUser[] = []) {
  const chosen = chosenUsers(node, users)
  const ids = chosen.map(({ id }) => id)
  return [...lockedUsers(node, ids), ...chosen]
}

/** The node's users once these were chosen. Candidates stay, chosen or not: they can still be chosen later. */
export function withChosen(node: FlowNode, users: FlowUser[], chosen: FlowUser[]) {
  if (!isAppointed(node)) return chosen
  const marked = node.choseType === 'SINGLE' ? chosen.slice(0, 1) : chosen
  return users.map((user) => ({ ...user, selected: marked.some(({ id }) => same(id, user.id)) }))
}

export const withoutUser = (node: FlowNode, users: FlowUser[], gone: FlowUser) =>
  isAppointed(node)
    ? users.map((user) => (user === gone ? { ...user, selected: false } : user))
    : users.filter((user) => user !== gone)

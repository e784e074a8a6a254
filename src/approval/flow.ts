import { APPROVER, DECISION, FLOW_NODE } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import type { ApprovalFlow } from './records'
import { flowNodeName, isChosenByUser, lockedUsers, takesMore } from './userList'

/** The nodes that the server returns for the form's values: the following ones, and additional ones. */
export interface NextFlows {
  nextAllConfigFlowList?: ApprovalFlow[]
  appendConfigFlowList?: ApprovalFlow[]
}

const inOrder = (nodes: ApprovalFlow[]) =>
  nodes.map((node, i): ApprovalFlow => ({ ...node, approvalOrder: String(i + 1) }))

/** Of nodes with the same id the last one counts. Sorted by whole numbers. */
const known = (nodes: ApprovalFlow[]) =>
  Object.values(
    Object.fromEntries(
      nodes.map((node) => [node.id, { ...node, isPost: true, columeAuthorities: node.fieldsAuthorities ?? [] }]),
    ),
  )

/** Keeps the users chosen for a node; otherwise uses the server's suggestions. */
const withChosen = (node: ApprovalFlow, before?: ApprovalFlow): ApprovalFlow =>
  before?.users && takesMore(node) ? { ...node, users: before.users, userList: before.userList } : node

const refreshed = (node: ApprovalFlow, { columeAuthorities, choseType, choseRange, users, userList }: ApprovalFlow) =>
  withChosen({ ...node, columeAuthorities, choseType, choseRange, users, userList }, node)

/**
 * Updates the flow of a new approval after the form has changed. The template's nodes and their chosen approvers stay;
 * nodes that depend on the form's values follow them.
 */
export function mergeNewFlow(shown: ApprovalFlow[], next: ApprovalFlow[]) {
  const given = known(next)
  const own = shown
    .filter(({ isPost }) => !isPost)
    .map((node) => {
      const newer = given.find(({ id }) => same(id, node.id))
      return newer ? refreshed(node, newer) : node
    })
  const added = given
    .filter(({ id }) => !own.some((node) => same(node.configFlowId ?? node.id, id)))
    .map((node) =>
      withChosen(
        node,
        shown.find(({ id }) => same(id, node.id)),
      ),
    )
  return inOrder([...own, ...added])
}

/**
 * The same for an active approval: decided nodes and the current one stay, the following nodes are replaced. `loaded`
 * contains the nodes stored on the server.
 */
export function mergeActiveFlow(shown: ApprovalFlow[], next: ApprovalFlow[], loaded: ApprovalFlow[]) {
  const given = known(next)
  const current = shown.findIndex(({ status }) => same(status, DECISION.open))
  const kept = shown.slice(0, current < 0 ? undefined : current + 1).map((node) => {
    const newer = given.find(({ id }) => same(id, node.configFlowId))
    return newer ? refreshed(node, newer) : node
  })
  const added = given
    .filter(({ id }) => !kept.some(({ configFlowId }) => same(configFlowId, id)))
    .map((node) => {
      const counterpart = loaded.find(({ configFlowId }) => same(configFlowId, node.id))
      const before = shown.find(({ id }) => same(id, node.id))
      const users = [
        ...(isChosenByUser(node) ? [] : (node.users ?? [])),
        ...(counterpart?.userAuthorityList ?? []).map(({ userId }) => userId),
        ...(before?.users ?? []),
      ]
      return {
        ...node,
        users: distinct(users),
        userAuthorityList: counterpart ? counterpart.userAuthorityList : node.userAuthorityList,
        userList: before?.userList ?? node.userList,
      }
    })
  return inOrder([...kept, ...added])
}

/** Returns the ids of the current and the next node, as the template's conditions name them. */
export function upcomingNodes(flows: ApprovalFlow[]): string[] {
  const current = flows.findIndex(({ status }) => same(status, DECISION.open))
  if (current < 0) return []
  const keyOf = ({ configFlowId, id }: ApprovalFlow) => String(configFlowId ?? id)
  const behind = flows.slice(current + 1)
  // Skips nodes that only inform, and those whose approvers are chosen during the flow.
  const stop = behind.findIndex(
    ({ type, approvalType }) => type !== FLOW_NODE.copied && approvalType !== APPROVER.chosenBefore,
  )
  const passed = behind.slice(0, stop < 0 ? undefined : stop).at(-1)
  return [keyOf(flows[current]), passed ? keyOf(passed) : String(flows[current].nexts ?? '')]
}

const distinct = (ids: Code[]) => ids.filter((id, i) => ids.findIndex((other) => same(other, id)) === i)

/** Returns the approvers of a node: the chosen ones and the fixed ones. */
export function appointedUsers(node: ApprovalFlow) {
  const chosen = distinct((node.users ?? []).filter(Boolean))
  return [...chosen, ...lockedUsers(node, chosen).map(({ id }) => id)]
}

/** Returns the error that prevents the flow from starting. */
export function flowError(flows: ApprovalFlow[]) {
  if (flows.length < 2) return '未找到审批流程，请确认表单信息或联系公司管理员'
  const lacking = flows.find(
    (node) =>
      node.type !== FLOW_NODE.launcher && node.approvalType === APPROVER.chosenAtLaunch && !appointedUsers(node).length,
  )
  if (!lacking) return ''
  return lacking.userList?.length ? `请选择对应节点的${flowNodeName(lacking.type)}` : '请确认提交的人员不能为空'
}

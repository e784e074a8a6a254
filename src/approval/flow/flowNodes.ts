import { APPROVER, DECISION, FLOW_NODE } from '@/shared/approvals'
import { same } from '@/shared/codes'
import { nodeName, templateIdOf, type FlowNode } from '../approval'
import { usersOf } from './chosenUsers'

/** The nodes that the server returns for the form's values: the following ones, and additional ones. */
export interface NextFlows {
  nextAllConfigFlowList?: FlowNode[]
  appendConfigFlowList?: FlowNode[]
}

const inOrder = (nodes: FlowNode[]) => nodes.map((node, i): FlowNode => ({ ...node, approvalOrder: String(i + 1) }))

/** Of nodes with the same id the last one counts. Sorted by whole numbers. */
const known = (nodes: FlowNode[]) =>
  Object.values(
    Object.fromEntries(
      nodes.map((node) => [
        node.id,
        { ...node, isPost: true, columeAuthorities: node.fieldsAuthorities ?? node.columeAuthorities },
      ]),
    ),
  )

/** Updates a node with what the server says about it for the form's values. */
function refreshed(node: FlowNode, newer: FlowNode): FlowNode {
  const { columeAuthorities = node.columeAuthorities, users = node.users, userList = node.userList } = newer
  return { ...node, columeAuthorities, choseType: newer.choseType, choseRange: newer.choseRange, users, userList }
}

/**
 * Returns the flow of a new approval: the template's nodes, and those that depend on the form's values. `next` is what
 * the server has returned for these, if it has been asked.
 */
export function mergeNewFlow(template: FlowNode[], next?: FlowNode[]) {
  if (!next) return template
  const given = known(next)
  const nodes = template.map((node) => {
    const newer = given.find(({ id }) => same(id, node.id))
    return newer ? refreshed(node, newer) : node
  })
  return inOrder([...nodes, ...given.filter(({ id }) => !nodes.some((node) => same(templateIdOf(node), id)))])
}

/**
 * Returns the flow of an active approval: decided nodes and the current one stay, the following nodes are replaced.
 * `stored` contains the approval's nodes.
 */
export function mergeActiveFlow(stored: FlowNode[], next?: FlowNode[]) {
  if (!next) return stored
  const given = known(next)
  const current = stored.findIndex(({ status }) => same(status, DECISION.open))
  const kept = stored.slice(0, current < 0 ? undefined : current + 1).map((node) => {
    const newer = given.find(({ id }) => same(id, node.configFlowId))
    return newer ? refreshed(node, newer) : node
  })
  const following = given
    .filter(({ id }) => !kept.some(({ configFlowId }) => same(configFlowId, id)))
    .map((node) => {
      const counterpart = stored.find(({ configFlowId }) => same(configFlowId, node.id))
      return counterpart ? { ...node, userAuthorityList: counterpart.userAuthorityList } : node
    })
  return inOrder([...kept, ...following])
}

/** Returns the ids of the current and the next node, as the template's conditions name them. */
export function upcomingNodes(flows: FlowNode[]): string[] {
  const current = flows.findIndex(({ status }) => same(status, DECISION.open))
  if (current < 0) return []
  const behind = flows.slice(current + 1)
  // Skips nodes that only inform, and those whose approvers are chosen during the flow.
  const stop = behind.findIndex(
    ({ type, approvalType }) => type !== FLOW_NODE.copied && approvalType !== APPROVER.chosenBefore,
  )
  const passed = behind.slice(0, stop < 0 ? undefined : stop).at(-1)
  return [templateIdOf(flows[current]), passed ? templateIdOf(passed) : String(flows[current].nexts ?? '')]
}

/** Returns the error that prevents the flow from starting. */
export function flowError(flows: FlowNode[]) {
  if (flows.length < 2) return '未找到审批流程，请确认表单信息或联系公司管理员'
  const lacking = flows.find(
    (node) =>
      node.type !== FLOW_NODE.launcher && node.approvalType === APPROVER.chosenAtLaunch && !usersOf(node).length,
  )
  if (!lacking) return ''
  return lacking.userList?.length ? `请选择对应节点的${nodeName(lacking.type)}` : '请确认提交的人员不能为空'
}

/** Returns the node whose approvers the current approver must choose. */
export const nodeWithoutApprovers = (flows: FlowNode[]) =>
  flows.find(
    (node, i) =>
      i > 0 &&
      node.approvalType === APPROVER.chosenBefore &&
      same(flows.slice(1, i).findLast(({ type }) => type !== FLOW_NODE.copied)?.status, DECISION.open),
  )

/*
 * Checks how a flow is assembled from the template's or stored nodes and the server's answer, and
 * when it may start. The functions under test are pure, so each case passes plain nodes and
 * compares the result, mostly in the short notation of `described`. Where approvers matter,
 * `usersOf` is applied to the merged nodes, because `users` alone does not decide who approves.
 */
import { expect, test } from 'vitest'
import type { FlowNode } from '../approval'
import { idsOf, usersOf } from './chosenUsers'
import { flowError, mergeActiveFlow, mergeNewFlow } from './flowNodes'

/**
 * A node counts as its own template node unless `configFlowId` is overridden, as for stored nodes
 * such as 101, which stems from 10.
 */
const node = (id: number, more: Partial<FlowNode> = {}): FlowNode => ({
  id,
  configFlowId: id,
  type: 'SPR',
  ...more,
})
const free = { approvalType: 'AP290004', choseRange: 'ALL' }
const user = (id: number) => ({ id, nickname: String(id) })
/**
 * For example, '3:30 4' is the third node, with id 30 and user 4.
 */
const described = (flows: FlowNode[]) =>
  flows.map(({ id, approvalOrder, users }) => `${approvalOrder}:${id}${users?.length ? ` ${users}` : ''}`)

test("nodes that depend on form values follow the template's nodes, and disappear with those values", () => {
  const template = [node(1, { type: 'FQR' }), node(10)]
  expect(mergeNewFlow(template)).toEqual(template)
  // The server's order 30, 20 does not matter: whole-number keys of an object are iterated in
  // ascending order.
  expect(described(mergeNewFlow(template, [node(30), node(20), node(10)]))).toEqual(['1:1', '2:10', '3:20', '4:30'])
  expect(described(mergeNewFlow(template, [node(10), node(40)]))).toEqual(['1:1', '2:10', '3:40'])
})

test('the candidates of a node are not its approvers until they are chosen', () => {
  const userList = [user(4), { ...user(5), selected: true }]
  const choice = node(10, { approvalType: 'AP290004', choseRange: 'APPOINT', users: [4, 5], userList })
  // The three ways into a flow: untouched, refreshed by the server's node, and added.
  const flows = [mergeNewFlow([choice]), mergeNewFlow([choice], [choice]), mergeNewFlow([], [choice])]
  expect(flows.map(([merged]) => idsOf(usersOf(merged)))).toEqual([[5], [5], [5]])
})

test('nodes keep their rights if the server does not send them again', () => {
  const columeAuthorities = [{ fieldId: 'price', authority: 'W' as const }]
  const [kept, added] = mergeNewFlow([node(10, { columeAuthorities })], [node(10), node(20, { columeAuthorities })])
  expect([kept, added].map((each) => each.columeAuthorities)).toEqual([columeAuthorities, columeAuthorities])
})

test('in an active approval, all nodes up to the current one stay', () => {
  const stored = [
    node(1, { type: 'FQR', status: '3' }),
    node(101, { configFlowId: 10, status: 2 }),
    node(102, { configFlowId: 20, status: '1' }),
    node(103, { configFlowId: 30, userAuthorityList: [{ userId: 5, nickname: '' }] }),
  ]
  // Node 101 is the current one, so 102 and 103 go. Node 30 replaces 103 but takes over its fixed
  // user 5.
  const chosen = { approvalType: 'AP290006', users: [4], userList: [user(4)] }
  const next = mergeActiveFlow(stored, [node(10), node(30, chosen)])
  expect(described(next)).toEqual(['1:1', '2:101', '3:30 4'])
  expect(idsOf(usersOf(next[2]))).toEqual([5, 4])
})

test.each<[string, FlowNode[], string]>([
  ['no approvers', [node(1, { type: 'FQR' })], '未找到审批流程，请确认表单信息或联系公司管理员'],
  ['a node without people', [node(1, { type: 'FQR' }), node(2, { ...free, users: [''] })], '请确认提交的人员不能为空'],
  ['ids without their users', [node(1, { type: 'FQR' }), node(2, { ...free, users: [4] })], '请确认提交的人员不能为空'],
  [
    'no candidate chosen',
    [node(1, { type: 'FQR' }), node(2, { ...free, choseRange: 'APPOINT', users: [4], userList: [user(4)] })],
    '请选择对应节点的审批人',
  ],
  [
    'a node whose locked user is enough',
    [node(1, { type: 'FQR' }), node(2, { ...free, users: [], userAuthorityList: [{ userId: 5 }] })],
    '',
  ],
  ['people named later', [node(1, { type: 'FQR' }), node(2, { approvalType: 'AP290006' })], ''],
])('%s', (_, flows, error) => expect(flowError(flows)).toBe(error))

/**
 * Approvals, and who knows of them. They are launched by `approvalLaunch.ts` and decided by `approvalDecisions.ts`.
 *
 * A project's plan asks for some of them. `joinProject(ask, approvalId, project.id)` makes an approval one of the project's,
 * `approvalInfoOf(approval)` is what its node tells of it, and `afterApproval((ask, approval) => …)` is called when one ends:
 * with the `status` that it has then.
 */
import { APPROVAL_STATE, DECISION, FLOW_NODE, type ApprovalState } from '@/shared/approvals'
import { same } from '@/shared/codes'
import { APPROVALS } from '@/shared/modules'
import type { Context } from '../store/area'
import type { RecordModule } from '../store/module'
import { refuse } from '../store/outcome'
import type { Stored } from '../store/table'
import type { World } from '../store/world'
import { valuesIn, type Form } from './approvalAnswers'
import { isPartOf, mustDecide, activeNodes, type FlowNode } from './approvalFlow'
import { launches } from './plan'

export interface Approval extends Stored, Form {
  configId: number
  approvalName: string
  approvalNumber: string
  /** How others know it: "陆知遥提交的样品申请". */
  title: string
  status: ApprovalState
  /** From a project's plan, or from anywhere else. */
  source: 'WORKFLOW' | 'CUSTOMER'
  deptId: number | ''
  /** The project whose plan asked for it. */
  workflowId: number | ''
  nodes: FlowNode[]
  /** Tells a body that arrives twice. */
  fingerprint: string
}

/** Whether a user decides in a project's plan about the result of an approval. */
const decidesOnResult = (world: World, { id, workflowId }: Approval, userId: number) =>
  !!workflowId &&
  world
    .table(launches)
    .where('workflowId', workflowId)
    .some(
      ({ approvalId, points }) =>
        approvalId === id && points.some(({ pointUsers }) => pointUsers.some((user) => user.userId === userId)),
    )

/**
 * The steps through which a user knows an approval. Those still ahead do not know of it yet. Users who decide about its
 * result know it as its launcher does.
 */
export const stepsOf = (world: World, approval: Approval, userId: number) =>
  approval.nodes
    .filter((node) =>
      node.step.type === FLOW_NODE.launcher
        ? approval.createUser === userId || decidesOnResult(world, approval, userId)
        : node.status !== DECISION.ahead && isPartOf(node, userId),
    )
    .map(({ step }) => step)

export const approvals: RecordModule<Approval> = {
  code: APPROVALS,
  title: 'title',
  fields: [],
  isVisible: (approval, { world, user }) => stepsOf(world, approval, user.id).length > 0,
  // Each step has a discussion of its own.
  recordOfPart: (nodeId, { world, user }) =>
    world
      .table(approvals)
      .ofFirm(user.accKey)
      .find(({ nodes }) => nodes.some(({ id }) => same(id, nodeId)))?.id,
}

export const activeNodesOf = (approval: Approval) => activeNodes(approval.nodes, valuesIn(approval))
export const currentNode = ({ status, nodes }: Approval) =>
  status === APPROVAL_STATE.underWay ? nodes.find((node) => node.status === DECISION.open) : undefined

/** The same request as its launcher sends it: who can decide follows from who asks. */
export const asLauncher = (ctx: Context, { createUser }: Approval): Context => ({
  ...ctx,
  user: ctx.world.user(createUser)!,
})

/** Whether the user still has to decide at a node, which is named by its id. */
export const hasToDecide = ({ world, user }: Context, nodeId: unknown) =>
  world
    .table(approvals)
    .ofFirm(user.accKey)
    .some(({ nodes }) => nodes.some((node) => same(node.id, nodeId) && mustDecide(node, user.id)))

/** The record that an approval is to change, together with the rights on it, for a user who decides on that approval now. */
export function recordToDecide({ world, user }: Context, code: string, id: unknown) {
  for (const approval of world.table(approvals).ofFirm(user.accKey)) {
    const node = currentNode(approval)
    const carried = approval.carried.find(
      ({ field, recordId }) => field.mode === 'EDIT' && field.type === code && same(recordId, id),
    )
    if (carried && mustDecide(node, user.id)) return { field: carried.field, rights: node!.step.rights }
  }
}

type EndListener = (ctx: Context, approval: Approval) => void
export const endListeners: EndListener[] = []
export const onApprovalEnd = (sequel: EndListener) => void endListeners.push(sequel)

export function linkToProject({ world, user }: Context, approvalId: unknown, workflowId: number) {
  const approval = world.table(approvals).find(approvalId)
  if (approval?.createUser !== user.id) refuse('审批不存在')
  if (approval!.workflowId) refuse('审批已关联项目')
  return Object.assign(approval!, { workflowId, source: 'WORKFLOW' })
}

export const approvalInfoReply = (approval: Approval) => ({
  id: approval.id,
  status: Number(approval.status),
  flows: activeNodesOf(approval).map(({ id, status }) => ({ id, status: Number(status) })),
})

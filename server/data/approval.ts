/**
 * Approvals and who can see them. `approvalLaunch.ts` launches them, `approvalDecisions.ts` decides them.
 *
 * Some belong to a project's plan: `linkToProject(ctx, approvalId, project.id)` links an approval to a project,
 * `approvalInfoReply(approval)` is sent with the plan's node, and `onApprovalEnd((ctx, approval) => …)` adds a function
 * that runs when an approval has ended, with its final `status`.
 */
import { APPROVAL_STATE, DECISION, FLOW_NODE, type ApprovalState } from '@/shared/approvals'
import { same } from '@/shared/codes'
import { APPROVALS } from '@/shared/modules'
import type { Context } from '../store/area'
import type { RecordModule } from '../store/module'
import { refuse } from '../store/outcome'
import type { Stored } from '../store/table'
import { edit } from '../store/transaction'
import type { World } from '../store/world'
import { valuesIn, type Form } from './approvalAnswers'
import { activeNodes, isPartOf, mustDecide, type FlowNode } from './approvalFlow'
import { launches } from './plan'

export interface Approval extends Stored, Form {
  configId: number
  approvalName: string
  approvalNumber: string
  /** Shown to other users: "陆知遥提交的样品申请". */
  title: string
  status: ApprovalState
  /** Launched from a project's plan, or elsewhere. */
  source: 'WORKFLOW' | 'CUSTOMER'
  deptId: number | ''
  /** The project that the approval belongs to, if any. */
  workflowId: number | ''
  nodes: FlowNode[]
}

/** Whether a user approves the result of this approval in the project's plan. */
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
 * Returns the steps through which a user can see an approval. Steps ahead do not count. Users who approve its result
 * see what the launcher sees.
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
  // Each step has its own comments.
  recordOfPart: (nodeId, { world, user }) =>
    world
      .table(approvals)
      .ofFirm(user.accKey)
      .find(({ nodes }) => nodes.some(({ id }) => same(id, nodeId)))?.id,
}

export const activeNodesOf = (approval: Approval) => activeNodes(approval.nodes, valuesIn(approval))
export const currentNode = ({ status, nodes }: Approval) =>
  status === APPROVAL_STATE.ongoing ? nodes.find((node) => node.status === DECISION.open) : undefined

/** Returns the context with the launcher as its user: the possible approvers depend on the launcher. */
export const asLauncher = (ctx: Context, { createUser }: Approval): Context => ({
  ...ctx,
  user: ctx.world.user(createUser)!,
})

/**
 * Returns the record that an approval will change, with the step's rights on it, if the user has to decide that
 * approval now.
 */
export function recordToDecide({ world, user }: Context, code: string, id: unknown) {
  for (const approval of world.table(approvals).ofFirm(user.accKey)) {
    const node = currentNode(approval)
    const entry = approval.entries.find(
      ({ field, recordId }) => field.mode === 'EDIT' && field.type === code && same(recordId, id),
    )
    if (entry && mustDecide(node, user.id)) return { field: entry.field, rights: node!.step.rights }
  }
}

type EndListener = (ctx: Context, approval: Approval) => void
export const endListeners: EndListener[] = []
export const onApprovalEnd = (listener: EndListener) => void endListeners.push(listener)

export function linkToProject({ world, user }: Context, approvalId: unknown, workflowId: number) {
  const approval = world.table(approvals).find(approvalId)
  if (approval?.createUser !== user.id) refuse('审批不存在')
  if (approval.workflowId) refuse('审批已关联项目')
  return Object.assign(edit(approval), { workflowId, source: 'WORKFLOW' })
}

export const approvalInfoReply = (approval: Approval) => ({
  id: approval.id,
  status: Number(approval.status),
  flows: activeNodesOf(approval).map(({ id, status }) => ({ id, status: Number(status) })),
})

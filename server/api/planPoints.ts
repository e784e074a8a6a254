/** Approval points: the decisions about the result of a node in a project's plan. A refusal sends the node back. */
import { APPROVAL_STATE, DECISION } from '@/shared/approvals'
import { same } from '@/shared/codes'
import { MESSAGE } from '@/shared/messages'
import { MEMBER_TYPE, PROJECT_STATE } from '@/shared/nodes'
import { linkToProject, onApprovalEnd, type Approval } from '../data/approval'
import { launches } from '../data/plan'
import { pointCard } from '../data/planMessages'
import { isTask, type PlanNode } from '../data/planNodes'
import { memberTypeOf, projects, type Project } from '../data/project'
import { area, type Context } from '../store/area'
import { done, refuse } from '../store/outcome'
import { recordsOf } from '../store/records'
import { edit } from '../store/transaction'
import { continuePlan, finish, sendNodeMessage, sendPointMessage, sendProjectMessage } from './planProgress'
import { answersIn, needComplete, needWellFormed } from './projectAnswers'
import { leads } from './projectForms'
import { moveTo, nodeOfPoint } from './projectPlans'
import { logEvent } from './trends'

/** Returns the requested point with the user's part in it; refuses users who have nothing to decide there. */
function pointToDecide(ctx: Context) {
  const { user, input } = ctx
  const node = nodeOfPoint(ctx, input.pointId) ?? refuse('审批点不存在或已被删除')
  const project = recordsOf<Project>(ctx, projects.code).one(node.workflowId)
  const point = node.points.find(({ id }) => same(id, input.pointId))!
  if (project.workflowState !== PROJECT_STATE.ongoing) refuse('项目不在进行中，无法审批')
  if (point.pointState !== DECISION.open) refuse('该审批已被处理')
  // Handing on leaves `status` open, so `resultCode` has to be checked as well. A user who gets a
  // decision back has two entries, and this skips the old one.
  const approver =
    point.pointUsers.find(
      ({ userId, status, resultCode }) =>
        userId === user.id && status === DECISION.open && resultCode !== DECISION.handedOn,
    ) ?? refuse('您不是当前审批人')
  return { node, project, point, approver }
}

const workerOf = (node: PlanNode) => (isTask(node) ? node.taskExecutor : node.starterId)

/** Reopens a refused node. Its points are decided again once it is finished. */
function sendBack(node: PlanNode) {
  // The refused point keeps its state, so the caller must set that state before calling this.
  // Points that were already agreed lose their result.
  for (const point of node.points) if (point.pointState !== DECISION.refused) edit(point).pointState = DECISION.ahead
  // A task goes on being worked on, while a launch needs a new approval and therefore waits again.
  // With the end date cleared, the project's key figures count a task's days up to today again.
  Object.assign(moveTo(node, isTask(node) ? 'DOING' : 'WAITING'), { endDate: '' })
  // If the old id stayed, linking that approval again would be taken for a repeated request and
  // the node would keep waiting.
  if (!isTask(node)) edit(node).approvalId = undefined
}

/**
 * Both answers take this path: check the user's part, store answers sent along, record the
 * decision, then settle the point if this decision was enough. Whatever the result, the point's
 * users are told of the change.
 */
function decide(ctx: Context, isAgreed: boolean) {
  const { node, project, point, approver } = pointToDecide(ctx)
  const { input } = ctx
  if (input.data !== undefined) {
    // The point opens single fields for writing. `answersIn` gets this test, so an approver cannot
    // change the rest of the form.
    const isOpen = (id: string) =>
      point.authorities.some(({ fieldId, authority }) => fieldId === id && authority === 'W')
    needWellFormed(project, input.data)
    const answers = answersIn(ctx, project, input.data, leads(project, ctx), isOpen)
    // Only agreeing requires the open fields to be filled in. They are checked together with the
    // stored data, so a value entered earlier need not be sent again.
    if (isAgreed) needComplete({ ...project, data: { ...project.data, ...answers } }, ({ id }) => isOpen(id))
    edit(project).data = { ...project.data, ...answers }
  }
  // This has to come before the check below whether all users have agreed, which counts this user
  // too.
  edit(approver).status = isAgreed ? DECISION.agreed : DECISION.refused
  logEvent(ctx, project, isAgreed ? 'agreed' : 'refused', { pointName: point.pointName })
  const notifyWorker = (notice: string, more: object = {}) =>
    sendNodeMessage(
      ctx,
      project,
      node,
      isTask(node) ? MESSAGE.taskToDecide : MESSAGE.launchToDecide,
      [workerOf(node)],
      notice,
      {
        ...pointCard(point),
        ...more,
      },
    )

  if (!isAgreed) {
    // `sendBack` resets each point that is not marked as refused, so this one is marked first.
    edit(point).pointState = DECISION.refused
    sendBack(node)
    notifyWorker(`审批被拒绝：${point.pointName}`, { isRollback: 1 })
  } else if (
    point.approvalWay === 'OR' ||
    point.pointUsers.every(({ status, resultCode }) => status === DECISION.agreed || resultCode === DECISION.handedOn)
  ) {
    // With `OR` the first agreement gets here. Otherwise each user must have agreed or handed on:
    // with entries agreed, handed on and open, the point stays open until the third user agrees.
    edit(point).pointState = DECISION.agreed
    notifyWorker(`审批已同意：${point.pointName}`)
    // The plan goes on only past settled points, so the new state is set first.
    continuePlan(ctx, project)
  }
  // The others are told as well, since a refusal or an `OR` agreement takes the open decision away
  // from them.
  ctx.world.notices.sendChange(point.pointUsers.map(({ userId }) => userId))
  return done(isAgreed ? '已同意' : '已拒绝')
}

area('workflow/link/node/point')
  .postForm('approval', (ctx) => decide(ctx, true))
  .post('approvalWithFormData', (ctx) => decide(ctx, true))
  .postForm('reject', (ctx) => decide(ctx, false))
  .post('rejectWithFormData', (ctx) => decide(ctx, false))
  /** Transfers the decision to a colleague. They join the project, if necessary, so that they can read it. */
  .postForm('turn', (ctx) => {
    const { node, project, point, approver } = pointToDecide(ctx)
    const colleague =
      ctx.world.colleagues(ctx.user).find(({ id }) => same(id, ctx.input.userId)) ?? refuse('请选择成员')
    // Someone who has handed the decision on may get it back. If A hands on to B and B returns it,
    // the point has three entries: A and B as handed on, and A as open.
    if (point.pointUsers.some(({ userId, resultCode }) => userId === colleague.id && resultCode !== DECISION.handedOn))
      refuse('该用户已是当前审批人')
    // The entry stays in the list and keeps its open `status`. This code alone marks it as settled
    // when the agreements are counted.
    edit(approver).resultCode = DECISION.handedOn
    ctx.world.notices.sendChange([ctx.user.id])
    edit(point).pointUsers = [...point.pointUsers, { userId: colleague.id, status: DECISION.open, isTurned: 1 }]
    if (!memberTypeOf(project, colleague)) {
      edit(project).participators = [
        ...project.participators,
        { participator: colleague.id, participatorType: MEMBER_TYPE.member, fromConfig: null },
      ]
      sendProjectMessage(ctx, project, MESSAGE.joined, [colleague.id], '您已加入项目', {
        operatorName: ctx.user.nickname,
        userName: colleague.nickname,
      })
    }
    logEvent(ctx, project, 'handedOn', { pointName: point.pointName, detail: colleague.nickname })
    sendPointMessage(ctx, project, node, point, [colleague.id])
    return done('转交成功')
  })

area('workflow/link/node')
  /** Links a launched approval to the node that required it. */
  .postForm('linkNodeWithApprovalInfo', (ctx) => {
    const { world, user, input } = ctx
    const launch =
      world
        .table(launches)
        .ofFirm(user.accKey)
        .find(({ nodeId }) => same(nodeId, input.nodeId)) ?? refuse('节点不存在或已被删除')
    const project = recordsOf<Project>(ctx, projects.code).one(launch.workflowId)
    // Comes before the check for a repeated request, so that only the starter can get its success
    // reply.
    if (launch.starterId !== user.id) refuse('您不是该审批的发起人')
    // The app repeats a request whose reply was lost.
    if (same(launch.approvalId, input.approvalInfoId)) return done('审批已关联项目')
    // A launch takes an approval only while it waits: before that, earlier nodes are unfinished,
    // and afterwards another approval is linked.
    if (launch.nodeState !== 'WAITING') refuse(launch.nodeState === 'NOTBEGIN' ? '前面的节点尚未完成' : '审批已经发起')
    const approval = linkToProject(ctx, input.approvalInfoId, project.id)
    // Must be set before `continueAfterApproval` runs, which finds the launch by this id.
    edit(launch).approvalId = approval.id
    Object.assign(moveTo(launch, 'DOING'), { startDate: world.now() })
    logEvent(ctx, project, 'launched', { detail: launch.nodeName })
    // An ongoing approval reports its end later through `onApprovalEnd`. One that has already
    // ended is handled at once; if it was refused, the launch goes straight back to waiting.
    if (approval.status !== APPROVAL_STATE.ongoing) continueAfterApproval(ctx, approval)
    world.notices.sendChange([user.id])
    return done('审批已关联项目')
  })

/** Continues the plan after an approval. If it was refused or revoked, it has to be launched again. */
function continueAfterApproval(ctx: Context, { id, status, workflowId }: Approval) {
  const launch = ctx.world
    .table(launches)
    .where('workflowId', workflowId)
    .find(({ approvalId }) => approvalId === id)
  // An approval may belong to no launch, or to one that was sent back and has dropped its id. Its
  // end then changes nothing in a plan.
  if (!launch) return
  const project = ctx.world.table(projects).find(launch.workflowId)!
  if (status === APPROVAL_STATE.approved) return finish(ctx, project, launch)
  // Linking accepts only a waiting launch, so this is what lets the starter link a new approval.
  moveTo(launch, 'WAITING')
  sendNodeMessage(
    ctx,
    project,
    launch,
    MESSAGE.toLaunch,
    [launch.starterId],
    status === APPROVAL_STATE.revoked ? '审批已撤销，请重新发起' : '审批被拒绝，请重新发起',
  )
}
// Registered when the module loads, so that the approval code can continue a plan without calling
// this module by name.
onApprovalEnd(continueAfterApproval)

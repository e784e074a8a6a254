/** Sample approvals. They are launched and decided by the same code as real ones. */
import { APPROVAL_STATE, DECISION, FLOW_NODE } from '@/shared/approvals'
import { COMMENT_TYPE } from '@/shared/recordTypes'
import type { Context, Input, SessionActions } from '../store/area'
import { comments } from '../store/comments'
import { timeAfter, timeText } from '../store/dates'
import { messages } from '../store/messages'
import { Random } from '../store/random'
import type { World } from '../store/world'
import { approvals, asLauncher, currentNode, linkToProject, type Approval } from './approval'
import type { OnMissing } from './approvalAnswers'
import { chooseApprovers, decide, revoke, transfer } from './approvalDecisions'
import { launchApproval } from './approvalLaunch'
import { urgeApproval } from './approvalMessages'
import { postOf } from './approvalPosts'
import { freeTitles, SAMPLE_ANSWERS, subjectFor } from './approvalSampleAnswers'
import { templates } from './approvalTemplates'
import { candidates, CHOSEN_APPROVERS } from './approvers'
import { launches, type Launch } from './plan'
import { projects, type Project } from './project'

/** How many decisions were taken, and how the last one ended; the launcher may also have revoked the approval. */
type Outcome = [decisions: number, then?: 'refused' | 'handedOn' | 'revoked']
/**
 * More decisions than the sample flows are meant to need: `proceed` stops by itself once no step
 * has an open user, so the rest of the nine goes unused.
 */
const ALL: Outcome = [9]

/**
 * `days` counts back from today. The rows may stand in any order, since `plan` sorts them by time.
 * An outcome of `[2, 'refused']` means one agreement and then a refusal, while `[3]` means three
 * agreements and then waiting, if the flow has further steps.
 */
const SAMPLES: [approvalName: string, userId: number, days: number, outcome: Outcome][] = [
  ['出差申请', 102, 41, ALL],
  ['样品申请', 102, 38, ALL],
  ['特价申请', 102, 36, ALL],
  ['请假申请', 103, 33, ALL],
  ['新品立项', 109, 31, ALL],
  ['采购申请', 103, 30, ALL],
  ['客诉处理单', 103, 29, ALL],
  ['产品变更通知', 109, 28, ALL],
  ['返工申请', 103, 26, ALL],
  ['样品申请', 105, 24, [2, 'refused']],
  ['特价申请', 105, 21, [3, 'refused']],
  ['需求立项评审', 102, 19, ALL],
  ['出差申请', 103, 17, ALL],
  ['返工申请', 101, 15, ALL],
  ['请假申请', 102, 13, [0, 'revoked']],
  ['产品变更通知', 110, 12, [1, 'refused']],
  ['新品立项', 109, 10, [3]],
  ['客户报备', 102, 9, [1]],
  ['项目启动', 102, 9, [1]],
  ['样品申请', 102, 8, [1]],
  ['采购申请', 102, 7, [1]],
  ['特价申请', 102, 6, [2]],
  ['需求立项评审', 105, 6, [1]],
  ['产品变更通知', 109, 5, [0]],
  ['产品变更通知', 110, 4, ALL],
  ['客诉处理单', 103, 5, [1]],
  ['项目变更申请', 103, 5, [0]],
  ['采购申请', 103, 4, [1]],
  ['返工申请', 108, 4, [0]],
  ['请假申请', 103, 3, [1, 'handedOn']],
  ['客户报备', 106, 3, [1, 'refused']],
  ['出差申请', 105, 2, ALL],
  ['出差申请', 104, 2, [0]],
  ['客诉处理单', 107, 2, [0]],
  ['特价申请', 106, 2, [0]],
  ['样品申请', 105, 1, ALL],
  ['样品申请', 106, 1, [0]],
  ['资料发布审批', 101, 1, [0]],
  ['资料发布审批', 103, 1, ALL],
]

/**
 * The empty texts stand for decisions without an opinion; no comment is stored for them.
 */
const AGREE = ['同意，按计划执行。', '同意。', '', '', '数据没有问题，同意。']
const REFUSE = ['理由不充分，请补充数据后重新提交。', '本季度预算已用完，请下季度再提。']

// No session exists while sample data are created.
const NO_SESSION = undefined as unknown as SessionActions

/**
 * Fills a queue with launches, then runs it in order of time, while each launch or decision may
 * queue the next one. Reminders and read marks follow only when the queue is empty, because they
 * depend on the state in which the approvals ended up.
 */
export function addSampleApprovals(world: World) {
  const contextOf = (userId: number, input: Input = {}): Context => ({
    world,
    user: world.user(userId)!,
    input,
    session: NO_SESSION,
    clientAddress: '',
    fileUrl: (name) => name,
  })
  /** The planned actions of all approvals, latest first, so that the next is the last. */
  const actions: { at: string; act: () => void }[] = []
  // Moves forward from the end past all earlier times: adding 10:00 to [12:00, 09:00] of one day
  // gives [12:00, 10:00, 09:00]. Times are compared as text, so they need a format that sorts by
  // time. Of two equal times, the one planned last runs first.
  function plan(at: string, act: () => void) {
    let place = actions.length
    while (place && actions[place - 1].at < at) place--
    actions.splice(place, 0, { at, act })
  }

  /**
   * If a template later requires a field that the samples lack, the server must still start: the approval continues,
   * and the log names what to add to `SAMPLE_ANSWERS`.
   */
  const reported = new Set<string>()
  // The launch and every later decision of an approval report through this, and several approvals
  // share a template, so the set keeps each message to one line in the log.
  const reportMissing =
    (approvalName: string): OnMissing =>
    ({ label }) => {
      const text = `Sample approvals of "${approvalName}" leave the required field "${label}" empty.`
      if (!reported.has(text)) console.warn(text)
      reported.add(text)
    }

  // Shared by both launchers below, so that a fixed sample and a planned approval cannot claim the
  // same title.
  const freeTitle = freeTitles(world)

  /** Returns a function that launches an approval and plans the decisions that follow. */
  function launcher(random: Random) {
    const later = (act: () => void) => plan(timeAfter(world.now(), 0, random.whole(20, 70)), act)

    // Takes one decision and plans its own next call with the count reduced by one. For `[3,
    // 'refused']` the calls see 3, 2 and 1: agree, agree, refuse; the call with 0 stops.
    function proceed(approval: Approval, decisions: number, then?: Outcome[1]) {
      const node = currentNode(approval)
      const userId = node?.users.find(({ status }) => status === DECISION.open)?.userId
      // Tested before the count, so a revocation happens at the first call, whatever number stands
      // in the outcome.
      if (then === 'revoked') return revoke(contextOf(approval.createUser), approval)
      // Ends the chain when no step is current, nobody is left to decide, or the planned decisions
      // are used up. In the last case the approval stays as it is.
      if (!node || !userId || !decisions) return
      const ctx = contextOf(userId)
      const isLast = decisions === 1
      // The step passes to user 101 and nothing more is planned, so the approval keeps waiting
      // there.
      if (isLast && then === 'handedOn') return transfer(ctx, approval, node.id, 101)
      const verdict = isLast && then === 'refused' ? DECISION.refused : DECISION.agreed
      const opinion = random.pick(verdict === DECISION.agreed ? AGREE : REFUSE)
      if (opinion) {
        world.table(comments).add({
          accKey: ctx.user.accKey,
          createUser: userId,
          createTime: world.now(),
          businessCode: approvals.code,
          businessIdStr: String(node.id),
          commentContent: opinion,
          commentType: COMMENT_TYPE.opinion,
        })
      }
      // Some steps get their approvers from an earlier approver. They are filled before `decide`,
      // which could otherwise move the approval on to a step without users. Candidates are worked
      // out from the launcher's point of view, although the current approver does the choosing.
      const withoutApprovers = approval.nodes.find(
        ({ step, users }) => CHOSEN_APPROVERS.includes(step.approvalType!) && !users.length,
      )
      if (withoutApprovers)
        chooseApprovers(
          ctx,
          approval,
          withoutApprovers.id,
          random.some(
            candidates(asLauncher(ctx, approval), withoutApprovers.step).map(({ id }) => id),
            2,
          ),
        )
      decide(
        ctx,
        approval,
        node.id,
        verdict,
        node.step.needsSignature ? 'velmor_sample-signature-1.svg' : '',
        reportMissing(approval.approvalName),
      )
      later(() => proceed(approval, decisions - 1, then))
    }

    return (name: string, userId: number, outcome: Outcome, project?: Project) => {
      const template = templates.find(({ approvalName }) => approvalName === name)!
      // Users are proposed for every step of the template. Launchers are filtered out so that they
      // do not approve their own request.
      const flows = template.steps.map((step) => ({
        id: step.id,
        users: random.some(
          candidates(contextOf(userId), step)
            .map(({ id }) => id)
            .filter((id) => id !== userId),
          step.type === FLOW_NODE.copied ? 1 : 2,
        ),
      }))
      // The subject is built at launch time and may be missing, as may the answers. Then there is
      // no approval, and no decision is planned.
      const subject = subjectFor(world, random, freeTitle, userId, project)
      const entered = subject && SAMPLE_ANSWERS[name](subject)
      if (!entered) return
      const approval = launchApproval(
        contextOf(userId, { ...postOf(template, entered), flows, workflowId: project?.id }),
        reportMissing(name),
      )
      later(() => proceed(approval, ...outcome))
      return approval
    }
  }

  // Fixed samples and planned approvals each have their own `Random`, so draws for one group do
  // not use up those of the other.
  const chance = new Random('approvals')
  const launch = launcher(chance)
  for (const [name, userId, days, outcome] of SAMPLES) {
    plan(timeText(world.today.subtract(days, 'day').add(chance.whole(9 * 60, 15 * 60), 'minute')), () =>
      launch(name, userId, outcome),
    )
  }

  // Approvals that project plans have asked for so far.
  const planned = new Map<Launch, Approval>()
  const launchPlanned = launcher(new Random('planned approvals'))
  for (const node of world
    .table(launches)
    .all()
    .filter(({ nodeState }) => nodeState === 'FINISH')) {
    // The approval is launched when its plan step started, with the step's own project as the
    // subject. Nothing is recorded if the launch yields no approval.
    plan(node.startDate, () => {
      const approval = launchPlanned(
        node.approvalConfig!.approvalName,
        node.starterId,
        ALL,
        world.table(projects).find(node.workflowId),
      )
      if (approval) planned.set(node, linkToProject(contextOf(node.starterId), approval.id, node.workflowId))
    })
  }

  // Takes the next action afresh each time instead of looping over the array, because a running
  // action may insert further ones through `plan`.
  for (let next = actions.pop(); next; next = actions.pop()) world.runAt(next.at, next.act)
  for (const [node, approval] of planned) node.approvalId = approval.id

  // Launchers have sent a reminder after some days of waiting.
  const longAgo = timeText(world.today.subtract(6, 'day'))
  // Approvals that were decided or revoked, or are at most six days old, get no reminder.
  for (const approval of world.table(approvals).all()) {
    if (approval.status === APPROVAL_STATE.ongoing && approval.createTime < longAgo)
      world.runAt(timeText(world.today.subtract(14, 'hour')), () =>
        urgeApproval(contextOf(approval.createUser), approval),
      )
  }

  // Messages older than a week have been read.
  const lastWeek = timeText(world.today.subtract(7, 'day'))
  // Steps go by their own last update and messages by their creation, so a step of an old approval
  // that changed this week is left alone.
  const copies = world
    .table(approvals)
    .all()
    .flatMap(({ nodes }) => nodes)
    .filter(({ updateTime }) => updateTime < lastWeek)
  for (const user of copies.flatMap(({ users }) => users)) user.isRead = '0'
  for (const message of world.table(messages).all())
    if (message.card.approvalId && message.createTime < lastWeek) message.isRead = '1'
}

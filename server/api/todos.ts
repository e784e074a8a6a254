/** The user's to-do list: tasks, approvals to launch, and decisions about projects and approvals. */
import { APPROVAL_LIST, DECISION } from '@/shared/approvals'
import { same } from '@/shared/codes'
import { PROJECT_STATE } from '@/shared/nodes'
import type { Approval } from '../data/approval'
import type { FlowNode } from '../data/approvalFlow'
import { summaryOf } from '../data/approvalSummary'
import { launches } from '../data/plan'
import { isTask, type PlanNode } from '../data/planNodes'
import { projects, type Project } from '../data/project'
import { tasks, type Task } from '../data/task'
import { area, type Context } from '../store/area'
import { recordsOf } from '../store/records'
import { approvalsIn } from './approval'
import { alarmOf, nodeReply } from './projectPlans'

/**
 * One node can give several entries: one TASK or COMPONENT entry for the user's own work, plus one
 * POINT entry for each decision that waits for them. A POINT entry still carries the node that
 * holds the point, and `point` is set only for that type.
 */
interface PlanTodo {
  type: 'TASK' | 'COMPONENT' | 'POINT'
  /** The id of the node or of the point. */
  id: number
  /** When it is due, or since when it has been waiting. */
  date: string
  node: PlanNode
  project: Project
  point?: Task['points'][number]
}

/** Returns what the user has to do in projects that are in progress. */
function planTodosOf({ world, user }: Context, workflowId?: unknown) {
  // Only the user's own firm is covered. A falsy `workflowId` switches the project filter off, so
  // the work bench gets the entries of all projects.
  const nodes = [...world.table(tasks).ofFirm(user.accKey), ...world.table(launches).ofFirm(user.accKey)].filter(
    (node) => !workflowId || same(node.workflowId, workflowId),
  )
  return nodes.flatMap((node): PlanTodo[] => {
    // Each node needs a project that exists in the table; a missing one would throw on the next
    // line.
    const project = world.table(projects).find(node.workflowId)!
    if (project.workflowState !== PROJECT_STATE.ongoing) return []
    // A task stays on its executor's list while it is waiting or in progress. A launch leaves its
    // starter's list as soon as it is no longer waiting.
    const isOwn = isTask(node)
      ? node.taskExecutor === user.id && ['WAITING', 'DOING'].includes(node.nodeState)
      : node.starterId === user.id && node.nodeState === 'WAITING'
    // Points are checked apart from `isOwn`, because a user can be asked to decide on a node that
    // someone else carries out. The point and the user's own entry in it must both be open. A user
    // who handed the decision on is skipped even if that entry is still open: with 102 handed on
    // and 103 open, only 103 sees the point.
    const points = node.points.filter(
      ({ pointState, pointUsers }) =>
        pointState === DECISION.open &&
        pointUsers.some(
          ({ userId, status, resultCode }) =>
            userId === user.id && status === DECISION.open && resultCode !== DECISION.handedOn,
        ),
    )
    // A task of the user with two open points for them gives three entries. The task is dated by
    // when it is due, the points by when they started.
    return [
      ...(isOwn
        ? [
            {
              node,
              project,
              type: isTask(node) ? ('TASK' as const) : ('COMPONENT' as const),
              id: node.nodeId,
              date: node.previewOvertimeDate,
            },
          ]
        : []),
      ...points.map((point) => ({ node, project, type: 'POINT' as const, id: point.id, date: point.startDate, point })),
    ]
  })
}

/** Sorts by date; entries without one come last. */
const byDate = <T>(todos: { date: string; reply: T }[]) =>
  todos.sort((a, b) => (a.date || '9999').localeCompare(b.date || '9999')).map(({ reply }) => reply)

/**
 * Both endpoints build on this reply. It has no `id` or `businessId`, so spreading it after those
 * fields does not replace them.
 */
const approvalReply = (ctx: Context, { approval, node }: { approval: Approval; node: FlowNode }) => ({
  approvalId: String(approval.id),
  flowId: String(node.id),
  approvalName: approval.approvalName,
  createUserId: approval.createUser,
  userName: ctx.world.nameOf(approval.createUser),
  showFieldsAll: summaryOf(ctx, approval, node.step),
})

area('workflow')
  /** Returns the to-do list of one project. */
  .postForm('getMyTodo', (ctx) => {
    // A missing id must not reach `planTodosOf`, which would take it as no filter and gather the
    // entries of all projects.
    const { workflowId } = ctx.input
    if (!workflowId) return []
    // The stored id is used from here on, since approvals are compared with `===` below and an id
    // posted as text would not match.
    const { id } = recordsOf<Project>(ctx, projects.code).one(workflowId)
    // `date` serves only the sorting and is dropped by `byDate`. Due dates and waiting times share
    // one order: an approval waiting since 1 May comes before a task due on 3 May.
    return byDate<object>([
      ...planTodosOf(ctx, id).map(({ type, id: businessId, date, node, project, point }) => ({
        date,
        reply: {
          type,
          businessId,
          nodeId: node.nodeId,
          startDate: point?.startDate ?? node.startDate,
          updateTime: project.updateTime,
          ...(!isTask(node) && { approvalConfig: node.approvalConfig }),
          data: { ...nodeReply(ctx, project, node), workflowName: project.workflowName },
        },
      })),
      ...approvalsIn(ctx, APPROVAL_LIST.waiting)
        .filter(({ approval }) => approval.workflowId === id)
        .map((each) => {
          // The summary moves into the single entry of `approvalFlows`; the other fields stay
          // directly in `approvalInfo`.
          const { showFieldsAll, ...about } = approvalReply(ctx, each)
          const { updateTime } = each.node
          return {
            date: updateTime,
            reply: {
              type: 'APPROVAL_FLOW',
              businessId: about.flowId,
              startDate: updateTime,
              updateTime,
              approvalInfo: { ...about, approvalFlows: [{ id: about.flowId, showFieldsAll }] },
            },
          }
        }),
    ])
  })

area('workBench')
  /** Returns the whole to-do list, with the number of entries of each kind. */
  .get('getToDoByUser', (ctx) => {
    const planTodos = planTodosOf(ctx).map(({ type: toDoType, id, date, node, project, point }) => ({
      date,
      reply: {
        toDoType,
        id,
        businessId: id,
        nodeId: node.nodeId,
        workflowId: project.id,
        workflowRelId: project.relId,
        workflowName: project.workflowName,
        nodeState: node.nodeState,
        alarmState: alarmOf(node),
        previewOvertimeDate: node.previewOvertimeDate,
        startDate: point?.startDate ?? node.startDate,
        updateTime: project.updateTime,
        ...(isTask(node)
          ? { nodeType: 'TASK', taskContent: node.taskContent, taskExecutor: node.taskExecutor }
          : {
              nodeType: 'COMPONENT',
              starterId: node.starterId,
              approvalConfigId: node.approvalConfig?.id,
              approvalConfigName: node.approvalConfig?.approvalName,
            }),
        nodePointAuthorityToDoList: point?.authorities,
      },
    }))
    // The list and `stayApprovalNum` share this result, so the number matches the entries shown.
    const waiting = approvalsIn(ctx, APPROVAL_LIST.waiting)
    const count = (
      type: PlanTodo['type'],
      isCounted: (todo: (typeof planTodos)[number]['reply']) => boolean = () => true,
    ) => planTodos.filter(({ reply }) => reply.toDoType === type && isCounted(reply)).length
    // The alarm numbers are parts of the running total, not additions to it: three tasks in
    // progress, one in ALARM and one in OVERTIME, give 3, 1 and 1.
    const running = (alarmState?: string) =>
      count('TASK', (task) => task.nodeState === 'DOING' && (!alarmState || task.alarmState === alarmState))
    return {
      list: byDate<object>([
        ...planTodos,
        ...waiting.map((each) => ({
          date: each.node.updateTime,
          reply: {
            toDoType: 'APPROVAL',
            id: each.node.id,
            businessId: each.node.id,
            ...approvalReply(ctx, each),
            startDate: each.node.updateTime,
            updateTime: each.approval.updateTime,
          },
        })),
      ]),
      statistical: {
        doingTaskNum: running(),
        taskAlarmNum: running('ALARM'),
        taskOvertimeNum: running('OVERTIME'),
        notBeginTaskNum: count('TASK', ({ nodeState }) => nodeState === 'WAITING'),
        componentNum: count('COMPONENT'),
        projectTaskComponentNum: count('TASK') + count('COMPONENT'),
        stayApprovalNum: waiting.length,
      },
    }
  })

/** What there is to do for a person: tasks to carry out, approvals to launch, results of projects and approvals to decide about. */
import { same } from '@/shared/codes'
import type { Approval } from '../data/approval'
import type { Node } from '../data/approvalFlow'
import { summaryOf } from '../data/approvalSummary'
import { launches, type Launch } from '../data/plan'
import { GOING_ON, projects, type Project } from '../data/project'
import { tasks, type Task } from '../data/task'
import { area, type Ask } from '../store/area'
import { recordsOf } from '../store/records'
import { approvalsIn } from './approval'
import { isTask } from '../data/planNews'
import { alarmOf, nodeAsTold } from './projectPlans'

interface Planned {
  type: 'TASK' | 'COMPONENT' | 'POINT'
  /** The place in the plan, or the point. */
  id: number
  /** Until when, or since when, it waits. */
  date: string
  step: Task | Launch
  project: Project
  point?: Task['points'][number]
}

/** Only projects that go on ask for anything. */
function planned({ world, user }: Ask, workflowId?: unknown) {
  const steps = [...world.table(tasks).of(user.accKey), ...world.table(launches).of(user.accKey)].filter(
    (step) => !workflowId || same(step.workflowId, workflowId),
  )
  return steps.flatMap((step): Planned[] => {
    const project = world.table(projects).find(step.workflowId)!
    if (project.workflowState !== GOING_ON) return []
    const isOwn = isTask(step)
      ? step.taskExecutor === user.id && ['WAITING', 'DOING'].includes(step.nodeState)
      : step.starterId === user.id && step.nodeState === 'WAITING'
    const points = step.points.filter(
      ({ pointState, pointUsers }) =>
        pointState === '2' &&
        pointUsers.some(({ userId, status, resultCode }) => userId === user.id && status === 2 && resultCode !== 5),
    )
    return [
      ...(isOwn
        ? [
            {
              step,
              project,
              type: isTask(step) ? ('TASK' as const) : ('COMPONENT' as const),
              id: step.nodeId,
              date: step.previewOvertimeDate,
            },
          ]
        : []),
      ...points.map((point) => ({ step, project, type: 'POINT' as const, id: point.id, date: point.startDate, point })),
    ]
  })
}

/** What has waited longest, or is due first, comes first. */
const inOrder = <T>(todos: { date: string; told: T }[]) =>
  todos.sort((a, b) => a.date.localeCompare(b.date)).map(({ told }) => told)

const approvalAsTold = (ask: Ask, { approval, node }: { approval: Approval; node: Node }) => ({
  approvalId: String(approval.id),
  flowId: String(node.id),
  approvalName: approval.approvalName,
  createUserId: approval.createUser,
  userName: ask.world.nameOf(approval.createUser),
  showFieldsAll: summaryOf(ask, approval, node.step),
})

area('workflow')
  /** What one project asks for. */
  .post('getMyTodo', (ask) => {
    const { workflowId } = ask.input
    if (!workflowId) return []
    const { id } = recordsOf<Project>(ask, projects.code).one(workflowId)
    return inOrder<object>([
      ...planned(ask, id).map(({ type, id: businessId, date, step, project, point }) => ({
        date,
        told: {
          type,
          businessId,
          nodeId: step.nodeId,
          startDate: point?.startDate ?? step.startDate,
          updateTime: project.updateTime,
          ...(!isTask(step) && { approvalConfig: step.approvalConfig }),
          data: { ...nodeAsTold(ask, project, step), workflowName: project.workflowName },
        },
      })),
      ...approvalsIn(ask, 0)
        .filter(({ approval }) => approval.workflowId === id)
        .map((each) => {
          const { showFieldsAll, ...about } = approvalAsTold(ask, each)
          const { updateTime } = each.node
          return {
            date: updateTime,
            told: {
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
  /** What there is in all, and how much of each kind. */
  .get('getToDoByUser', (ask) => {
    const steps = planned(ask).map(({ type: toDoType, id, date, step, project, point }) => ({
      date,
      told: {
        toDoType,
        id,
        businessId: id,
        nodeId: step.nodeId,
        workflowId: project.id,
        workflowRelId: project.relId,
        workflowName: project.workflowName,
        nodeState: step.nodeState,
        alarmState: alarmOf(step),
        previewOvertimeDate: step.previewOvertimeDate,
        startDate: point?.startDate ?? step.startDate,
        updateTime: project.updateTime,
        ...(isTask(step)
          ? { nodeType: 'TASK', taskContent: step.taskContent, taskExecutor: step.taskExecutor }
          : {
              nodeType: 'COMPONENT',
              starterId: step.starterId,
              approvalConfigId: step.approvalConfig?.id,
              approvalConfigName: step.approvalConfig?.approvalName,
            }),
        nodePointAuthorityToDoList: point?.authorities,
      },
    }))
    const waiting = approvalsIn(ask, 0)
    const count = (type: Planned['type'], fits: (todo: (typeof steps)[number]['told']) => boolean = () => true) =>
      steps.filter(({ told }) => told.toDoType === type && fits(told)).length
    const running = (alarmState?: string) =>
      count('TASK', (task) => task.nodeState === 'DOING' && (!alarmState || task.alarmState === alarmState))
    return {
      list: inOrder<object>([
        ...steps,
        ...waiting.map((each) => ({
          date: each.node.updateTime,
          told: {
            toDoType: 'APPROVAL',
            id: each.node.id,
            businessId: each.node.id,
            ...approvalAsTold(ask, each),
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
        stayApprovalNum: waiting.length,
      },
    }
  })

/** What the plans of projects ask of a person: tasks to carry out, approvals to launch, results to decide about. */
import { same } from '@/shared/codes'
import { launches, type Launch } from '../data/plan'
import { GOING_ON, projects, type Project } from '../data/project'
import { tasks, type Task } from '../data/task'
import { area, type Ask } from '../store/area'
import { recordsOf } from '../store/records'
import { isTask } from './planSteps'
import { alarmOf, nodeAsTold } from './projectPlans'

interface Todo {
  type: 'TASK' | 'COMPONENT' | 'POINT'
  /** The task, the approval's place in the plan, or the point. */
  id: number
  step: Task | Launch
  project: Project
  point?: Task['points'][number]
}

/** Only projects that go on ask for anything. What is due first comes first. */
function todosOf(ask: Ask, workflowId?: unknown) {
  const { world, user } = ask
  const steps = [...world.table(tasks).of(user.accKey), ...world.table(launches).of(user.accKey)].filter((step) => !workflowId || same(step.workflowId, workflowId))
  return steps.flatMap((step): Todo[] => {
    const about = { step, project: world.table(projects).find(step.workflowId)! }
    if (about.project.workflowState !== GOING_ON) return []
    const isOwn = isTask(step) ? step.taskExecutor === user.id && ['WAITING', 'DOING'].includes(step.nodeState) : step.starterId === user.id && step.nodeState === 'WAITING'
    const points = step.points.filter(({ pointState, pointUsers }) =>
      pointState === '2' && pointUsers.some(({ userId, status, resultCode }) => userId === user.id && status === 2 && resultCode !== 5))
    return [
      ...isOwn ? [isTask(step) ? { ...about, type: 'TASK' as const, id: step.id } : { ...about, type: 'COMPONENT' as const, id: step.nodeId }] : [],
      ...points.map((point) => ({ ...about, type: 'POINT' as const, id: point.id, point })),
    ]
  }).sort((a, b) => a.step.previewOvertimeDate.localeCompare(b.step.previewOvertimeDate))
}

area('workflow')
  /** What one project asks for. */
  .post('getMyTodo', (ask) => {
    const { workflowId } = ask.input
    if (workflowId) recordsOf<Project>(ask, projects.code).one(workflowId)
    return todosOf(ask, workflowId).map(({ type, id, step, project, point }) => ({
      type, id, businessId: id, nodeId: step.nodeId, workflowId: project.id, startDate: point?.startDate ?? step.startDate, updateTime: project.updateTime,
      ...!isTask(step) && { approvalConfig: step.approvalConfig },
      data: { ...nodeAsTold(ask, project, step), workflowName: project.workflowName, ...point && { points: [point] } },
    }))
  })

area('workBench')
  /** What all projects ask for, and how much it is. */
  .get('getToDoByUser', (ask) => {
    const list = todosOf(ask).map(({ type: toDoType, id, step, project, point }) => ({
      toDoType, id, businessId: id, nodeId: step.nodeId, isProject: 1, workflowId: project.id, workflowRelId: project.relId, workflowName: project.workflowName,
      nodeState: step.nodeState, alarmState: alarmOf(step), previewOvertimeDate: step.previewOvertimeDate, startDate: point?.startDate ?? step.startDate, updateTime: project.updateTime,
      ...isTask(step) ? { nodeType: 'TASK', taskContent: step.taskContent, taskExecutor: step.taskExecutor }
        : { nodeType: 'COMPONENT', starterId: step.starterId, approvalConfigId: step.approvalConfig?.id, approvalConfigName: step.approvalConfig?.approvalName },
      nodePointAuthorityToDoList: point?.authorities,
    }))
    const count = (type: Todo['type'], fits: (todo: (typeof list)[number]) => boolean = () => true) => list.filter((todo) => todo.toDoType === type && fits(todo)).length
    return {
      list,
      statistical: {
        doingTaskNum: count('TASK', ({ nodeState }) => nodeState === 'DOING'),
        notBeginTaskNum: count('TASK', ({ nodeState }) => nodeState === 'WAITING'),
        taskAlarmNum: count('TASK', ({ alarmState }) => alarmState === 'ALARM'),
        taskOvertimeNum: count('TASK', ({ alarmState }) => alarmState === 'OVERTIME'),
        componentNum: count('COMPONENT'),
        stayApprovalNum: count('POINT'),
        projectTaskComponentNum: list.length,
      },
    }
  })

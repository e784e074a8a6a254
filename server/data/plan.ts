import { DECISION, type Decision } from '@/shared/approvals'
import { PROJECT_STATE, type NodeState } from '@/shared/nodes'
import { dayAfter, calendarDays, timeText } from '../store/dates'
import { Random } from '../store/random'
import type { New, Stored } from '../store/table'
import { defineTable, type World } from '../store/world'
import type { ApprovalConfig } from './approvalConfigs'
import { MAX_DELAY, memberFor, projects, type Project } from './project'
import { templateOf } from './projectTemplates'
import type { NodeTemplate, PointTemplate } from './templateParts'

/** What some people decide about a node's result. */
interface WorkflowPoint {
  id: number
  pointName: string
  pointState: Decision
  /** Everybody decides, or any one of them. */
  approvalWay: 'AND' | 'OR'
  pointUsers: { userId: number; status: Decision; isTurned?: 1; resultCode?: typeof DECISION.handedOn }[]
  /** What may be done meanwhile with the fields of the project's form: "W" fill in, "R" read. */
  authorities: { fieldId: string; authority: 'W' | 'R' }[]
  startDate: string
}

/** What every node of a project's plan has. */
export interface PlannedNode {
  nodeId: number
  workflowId: number
  workflowLinkId: number
  /** Its place in the plan. */
  sort: number
  nodeState: NodeState
  /** "1" when the template laid it down. */
  fromConfig: string
  isMilestone: string
  previewStartDate: string
  previewOvertimeDate: string
  startDate: string
  endDate: string
  points: WorkflowPoint[]
}

/** An approval that somebody launches when the project has come so far. */
export interface Launch extends Stored, PlannedNode {
  nodeName: string
  starterId: number
  approvalConfig?: ApprovalConfig
  /** The launched approval: `undefined` until then, and when the work is to be done again. */
  approvalId?: number
}

export const launches = defineTable<Launch>({
  code: 'launch',
  sample: (world) =>
    world
      .table(projects)
      .all()
      .flatMap((project) => plannedLaunches(world, project)),
})

/** The approvals that a project's template wants launched. */
export const plannedLaunches = (world: World, project: Project): New<Launch>[] =>
  plannedNodes(world, project, 'COMPONENT').map(({ template, planned }) => ({
    nodeName: template.name,
    starterId: memberFor(project, template.by),
    approvalConfig: template.approvalConfig,
    ...planned,
  }))

/** How it stands with the next step of a project that does not go on. */
const IDLE_STATES: Record<string, NodeState | undefined> = {
  [PROJECT_STATE.notBegun]: 'NOTBEGIN',
  [PROJECT_STATE.paused]: 'SUSPEND',
}
const STARTED: NodeState[] = ['DOING', 'SUSPEND', 'FINISH']

/** The nodes of one type that a project's template has laid down: one after the other, as far on as the dates say. */
export function plannedNodes(world: World, project: Project, nodeType: NodeTemplate['nodeType']) {
  const { id: workflowId, accKey, createUser, createTime, workflowState } = project
  const random = new Random(`plan ${workflowId}`)
  const delay = random.chance(0.6) ? 0 : random.whole(1, MAX_DELAY)
  const day = (place: number, time: string) => `${dayAfter(project.plannedBeginDate, calendarDays(place))} ${time}`

  const steps = stepsOf(project)
  const isArchived = workflowState === PROJECT_STATE.archived
  const now = timeText(world.start)
  const past = steps.filter(({ last }) => day(last + delay, '18:00:00') < now).length
  const done = isArchived ? steps.length : Math.min(past, steps.length - 1)
  // Nobody goes on until the last result is agreed to, and an approval waits until it is launched.
  const isDecided = isArchived || !steps[done - 1]?.template.points || random.chance(0.4)
  const next =
    IDLE_STATES[workflowState] ??
    (!isDecided
      ? 'NOTBEGIN'
      : steps[done]?.template.nodeType === 'COMPONENT' || random.chance(0.3)
        ? 'WAITING'
        : 'DOING')

  return steps.flatMap(({ template, workflowLinkId, first, last }, sort) => {
    if (template.nodeType !== nodeType) return []
    const nodeState = sort < done ? 'FINISH' : sort === done ? next : 'NOTBEGIN'
    const endDate = nodeState === 'FINISH' ? day(last + delay, '17:20:00') : ''
    const pointState = sort >= done ? DECISION.ahead : sort === done - 1 && !isDecided ? DECISION.open : DECISION.agreed
    const planned: PlannedNode & Pick<Stored, 'accKey' | 'createUser' | 'createTime'> = {
      accKey,
      createUser,
      createTime,
      workflowId,
      workflowLinkId,
      sort,
      nodeState,
      endDate,
      nodeId: world.nextId(),
      fromConfig: '1',
      isMilestone: template.isMilestone ?? '0',
      previewStartDate: day(first, '09:00:00'),
      previewOvertimeDate: day(last, '18:00:00'),
      startDate: STARTED.includes(nodeState) ? day(first + delay, '09:30:00') : '',
      points: (template.points ?? []).map((point) => pointOf(point, project, world.nextId(), pointState, endDate)),
    }
    return [{ template, planned }]
  })
}

/** The steps of a project's template, each with the working days from `first` to `last` that it takes. */
function stepsOf(project: Project) {
  let days = 0
  return templateOf(project).links.flatMap(({ nodes }, i) =>
    nodes.map((template) => {
      const first = days
      days += template.days
      return { template, workflowLinkId: project.links[i].id, first, last: days - 1 }
    }),
  )
}

const pointOf = (
  point: PointTemplate,
  project: Project,
  id: number,
  pointState: Decision,
  startDate: string,
): WorkflowPoint => ({
  id,
  pointName: point.pointName,
  pointState,
  approvalWay: point.approvalWay,
  startDate,
  authorities: authoritiesAt(point, project),
  pointUsers: point.by.map((job) => ({
    userId: memberFor(project, job),
    status: pointState === DECISION.agreed ? DECISION.agreed : DECISION.open,
  })),
})

/** The same in all projects of a template. Whoever fills in a group fills in all that belongs to it. */
const known = new Map<PointTemplate, WorkflowPoint['authorities']>()
function authoritiesAt(point: PointTemplate, project: Project) {
  const authorities =
    known.get(point) ??
    templateOf(project).fields.flatMap(({ id, detailFields = [] }) =>
      [id, ...detailFields.map((below) => below.id)].map((fieldId) => ({
        fieldId,
        authority: point.writes.includes(id) ? ('W' as const) : ('R' as const),
      })),
    )
  known.set(point, authorities)
  return authorities
}

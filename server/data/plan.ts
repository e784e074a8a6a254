import { DECISION, type Decision } from '@/shared/approvals'
import { PROJECT_STATE, type NodeState } from '@/shared/nodes'
import { calendarDays, dayAfter, timeText } from '../store/dates'
import { Random } from '../store/random'
import type { New, Stored } from '../store/table'
import { defineTable, type World } from '../store/world'
import type { ApprovalConfig } from './approvalConfigs'
import { MAX_DELAY, memberFor, projects, type Project } from './project'
import { templateOf } from './projectTemplates'
import type { NodeTemplate, PointTemplate } from './templateParts'

/** An approval of a node's result. */
interface WorkflowPoint {
  id: number
  pointName: string
  pointState: Decision
  /** Whether all approvers must agree, or one is enough. */
  approvalWay: 'AND' | 'OR'
  pointUsers: { userId: number; status: Decision; isTurned?: 1; resultCode?: typeof DECISION.handedOn }[]
  /** The approvers' rights to the fields of the project's form: "W" write, "R" read. */
  authorities: { fieldId: string; authority: 'W' | 'R' }[]
  startDate: string
}

/** The common properties of all nodes in a project's plan. */
export interface PlannedNode {
  nodeId: number
  workflowId: number
  workflowLinkId: number
  /** Its position in the plan. */
  sort: number
  nodeState: NodeState
  /** "1" for nodes from the template. */
  fromConfig: string
  isMilestone: string
  previewStartDate: string
  previewOvertimeDate: string
  startDate: string
  endDate: string
  points: WorkflowPoint[]
}

/** A node at which a user has to launch an approval. */
export interface Launch extends Stored, PlannedNode {
  nodeName: string
  starterId: number
  approvalConfig?: ApprovalConfig
  /** The launched approval; `undefined` before the launch, and when the work has to be repeated. */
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

/** Returns the nodes of a project's template at which an approval is launched. */
export const plannedLaunches = (world: World, project: Project): New<Launch>[] =>
  plannedNodes(world, project, 'COMPONENT').map(({ template, planned }) => ({
    nodeName: template.name,
    starterId: memberFor(project, template.by),
    approvalConfig: template.approvalConfig,
    ...planned,
  }))

/** The state of the next node, for projects that are not in progress. */
const IDLE_STATES: Record<string, NodeState | undefined> = {
  [PROJECT_STATE.notStarted]: 'NOTBEGIN',
  [PROJECT_STATE.paused]: 'SUSPEND',
}
const STARTED: NodeState[] = ['DOING', 'SUSPEND', 'FINISH']

/** Returns a project's nodes of one type. They follow each other, and their states follow from their dates. */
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
  // The next node starts when the last result is approved; an approval waits until it is launched.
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
    const startDate = day(first + delay, '09:30:00')
    const isAhead = startDate > now
    const nodeState = sort < done ? 'FINISH' : sort > done ? 'NOTBEGIN' : next === 'DOING' && isAhead ? 'WAITING' : next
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
      startDate: STARTED.includes(nodeState) && !isAhead ? startDate : '',
      points: (template.points ?? []).map((point) => pointOf(point, project, world.nextId(), pointState, endDate)),
    }
    return [{ template, planned }]
  })
}

/** Returns the steps of a project's template, with the first and last working day of each. */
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

/** The rights are the same in all projects of a template. The right to a group includes its fields. */
const authoritiesByPoint = new Map<PointTemplate, WorkflowPoint['authorities']>()
function authoritiesAt(point: PointTemplate, project: Project) {
  const authorities =
    authoritiesByPoint.get(point) ??
    templateOf(project).fields.flatMap(({ id, detailFields = [] }) =>
      [id, ...detailFields.map((below) => below.id)].map((fieldId) => ({
        fieldId,
        authority: point.writes.includes(id) ? ('W' as const) : ('R' as const),
      })),
    )
  authoritiesByPoint.set(point, authorities)
  return authorities
}

/*
 * Answers requests for projects, their plans and the tasks in them. A project is sent with its
 * form and its plan, whose nodes are grouped by link; a task is sent as a node of its project's
 * plan. How much a user gets depends on what they can read: `get` has a reduced reply for
 * approvers, and `taskNode` chooses between three replies. Most handlers find a record first, then
 * check access, and only then build the reply.
 */
import { recordToDecide } from '../data/approval'
import { fieldsBelow } from '../data/approvalRecords'
import { nodesOf } from '../data/planNodes'
import { same } from '@/shared/codes'
import { PROJECT_WITH_PROGRESS } from '@/shared/recordTypes'
import { memberTypeOf, projects, type Project } from '../data/project'
import { templateOf } from '../data/projectTemplates'
import { tasks, type Task } from '../data/task'
import type { Context } from '../store/area'
import { searchIn } from '../store/input'
import { refuse } from '../store/outcome'
import { moduleList, readOnly, recordsOf } from '../store/records'
import { formOf } from './projectForms'
import { discussedNode, nodeReply, progressOf, projectState } from './projectPlans'
import { relatedRecords } from './taskRelations'

/** The working days and hours of all projects. Saturdays and Sundays are free. */
export const WORK_TIME = {
  restDayType: '1',
  workStartTime: '09:00',
  workEndTime: '18:00',
  restStartTime: '12:00',
  restEndTime: '13:30',
}

const list = (ctx: Context) => moduleList(ctx, projects.code)

// Extends the project module instead of changing it, so the progress and the lookup of nodes apply
// to the records served here.
readOnly('workflow', {
  ...projects,
  extras(project, ctx) {
    const { workflowProgressBar, lastMilestone } = progressOf(ctx, project)
    return {
      relId: project.relId,
      type: PROJECT_WITH_PROGRESS,
      workflowDetailVo: { workflowProgressBar, milestoneInfo: { lastMilestoneName: lastMilestone } },
    }
  },
  // Leads from a node of a plan to the project it belongs to, and gives undefined if there is no
  // such node.
  recordOfPart: (id, ctx) => discussedNode(ctx, id)?.workflowId,
})
  /** Returns a project with its plan and its form. Some linked records contain only the project id (`relId`). */
  .post('get', (ctx) => {
    const { world, user, input, one, canRead } = ctx
    const requestedId = String(input.id)
    const all = world.table(projects).ofFirm(user.accKey)
    // All projects are searched by `relId` before any is searched by `id`, because the same number
    // can occur as both. For a request for 12, the project with `relId` 12 wins over another with
    // `id` 12.
    const project =
      all.find(({ relId }) => String(relId) === requestedId) ?? all.find(({ id }) => String(id) === requestedId)
    // The reduced form is tried only for a project that the user cannot read. If there is no
    // change to decide, `formToDecide` returns undefined and the request continues with `one`, as
    // for everybody else.
    return (project && !canRead(project) && formToDecide(ctx, project)) || workflowOf(ctx, one(project?.id))
  })
  .get('getFieldsByWorkflowId', (ctx) => formOf(ctx, ctx.one(ctx.input.workflowId)).fields)

  .post('getWorkflowList', list)
  .post('getWorkflowListJurisdiction', list)
  .postForm('reportGetList', list)
  .get('getAllWorkFlow', ({ all }) => all().map(({ id, workflowName }) => ({ key: id, value: workflowName })))

  /** Returns tasks as nodes of their projects' plans. */
  .post('link/node/', (ctx) =>
    moduleList<Task>(ctx, tasks.code, ({ nodeId, id }, row) => ({ ...row, id: nodeId, businessId: id })),
  )
  .postForm('link/node/get', (ctx) => taskNode(ctx, ({ nodeId }) => same(nodeId, ctx.input.nodeId)))
  .postForm('link/node/getByBusinessId', (ctx) => taskNode(ctx, ({ id }) => same(id, ctx.input.businessId)))

/**
 * Returns the form of a project for approvers of its change, who need not be members: only the fields that the approval
 * shows.
 */
function formToDecide(ctx: Context, project: Project) {
  // Finds something only while the user has to decide on an approval that edits this project, so
  // this way of access ends with the decision.
  const change = recordToDecide(ctx, projects.code, project.id)
  if (!change) return
  // The rights are keyed by the field's id followed directly by the id of the field that contains
  // it: field 5 below field 20 has the key "520". Fields marked 'H' are dropped; a field without
  // an entry stays.
  const shown = fieldsBelow(change.field)
    .map(({ fieldId }) => String(fieldId))
    .filter((id) => change.rights.get(id + change.field.id) !== 'H')
  const { fields, formData } = formOf(ctx, project)
  const { id, configId, workflowName } = project
  // Both the fields and the data are filtered by `shown`. Filtering the fields alone would still
  // send the values of the others.
  return {
    id,
    configId,
    workflowName,
    fields: (fields as { id?: string }[]).filter((field) => shown.includes(String(field.id))),
    formData: { data: Object.fromEntries(Object.entries(formData.data).filter(([key]) => shown.includes(key))) },
  }
}

/**
 * Later entries replace earlier ones with the same key, so the values listed after the spreads
 * take precedence over those of the form. Callers must have checked access to the project, as this
 * function does not.
 */
export function workflowOf(ctx: Context, project: Project) {
  const { world, user } = ctx
  // Read once for the whole plan and then divided among the links by `workflowLinkId`. Links
  // without nodes get an empty list.
  const nodes = nodesOf(world, project)
  return {
    ...recordsOf<Project>(ctx, projects.code).formReply(project),
    ...WORK_TIME,
    ...formOf(ctx, project),
    relId: project.relId,
    workflowState: projectState(world, project),
    isConfirm: project.isConfirm,
    power: memberTypeOf(project, user),
    lastMilestone: progressOf(ctx, project).lastMilestone,
    links: project.links.map((link) => ({
      ...link,
      workflowId: project.id,
      nodes: nodes
        .filter(({ workflowLinkId }) => workflowLinkId === link.id)
        .map((node) => nodeReply(ctx, project, node)),
    })),
  }
}

/**
 * The caller decides how the task is recognised, by its `nodeId` or by its own id. The search is
 * limited to the user's firm.
 */
function taskNode(ctx: Context, isWanted: (task: Task) => boolean) {
  const { world, user } = ctx
  const task = world.table(tasks).ofFirm(user.accKey).find(isWanted) ?? refuse('任务不存在或已被删除')
  // Relies on every task belonging to an existing project; the assertion does not check it.
  const project = world.table(projects).find(task.workflowId)!
  const node = nodeReply(ctx, project, task)
  const { canRead, formReply } = recordsOf<Task>(ctx, tasks.code)
  // Users who cannot see the project must not learn where the masked task belongs.
  if (!recordsOf<Project>(ctx, projects.code).canRead(project))
    return { ...formReply(task), nodeType: 'TASK', task: formReply(task) }
  // Users who can see the project but not the task get the bare node, without related records or
  // project details.
  return !canRead(task)
    ? node
    : {
        ...node,
        ...WORK_TIME,
        workflowName: project.workflowName,
        workflowConfigId: project.configId,
        workflowConfigName: templateOf(project).workflowName,
        workflowState: projectState(world, project),
        workflowActualBeginDate: project.actualBeginDate,
        fileTime: project.fileTime,
        power: memberTypeOf(project, user),
        relativeData: relatedRecords(ctx, task),
      }
}

/** Searches projects and tasks by name. */
export function searchProjects(ctx: Context) {
  // One matcher serves both searches. Projects come before tasks in the result, and `businessCode`
  // tells them apart. For projects, `projectId` is the `relId` and `workflowId` is the `id`.
  const named = searchIn(ctx.input.searchKey)
  return [
    ...recordsOf<Project>(ctx, projects.code)
      .all()
      .filter(({ workflowName }) => named(workflowName))
      .map(({ id, relId, configId, workflowName, workflowState, createTime }) => ({
        id,
        businessCode: projects.code,
        workflowName,
        createTime,
        projectId: relId,
        workflowId: id,
        workflowConfigId: configId,
        workflowState,
      })),
    ...recordsOf<Task>(ctx, tasks.code)
      .all()
      .filter(({ taskContent }) => named(taskContent))
      .map(({ id, nodeId, taskContent, createTime }) => ({
        id,
        businessCode: tasks.code,
        workflowLinkNodeName: taskContent,
        createTime,
        workflowLinkNodeId: nodeId,
      })),
  ]
}

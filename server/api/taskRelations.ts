/** The records that are linked to tasks: those of other modules, and subprojects. */
import { same } from '@/shared/codes'
import { demands } from '../data/demand'
import { projects } from '../data/project'
import { templateOf } from '../data/projectTemplates'
import { relations } from '../data/relations'
import { tasks, type Task } from '../data/task'
import { area, type Context } from '../store/area'
import { done, refuse } from '../store/outcome'
import { recordsOf } from '../store/records'
import { projectState } from './projectPlans'
import { relatedTo, relativesOf } from './relations'
import { needRight, requestedTask } from './taskRights'

/** Returns the records that are linked to a task, by module. The app reads the owner of a demand from `initiator`. */
export const relatedRecords = (ctx: Context, { id }: Task) =>
  Object.fromEntries(
    Object.entries(relatedTo(ctx, tasks.code, id))
      .filter(([code]) => code !== projects.code)
      .map(([code, records = []]) => [
        code,
        code === demands.code ? records.map((record) => ({ ...record, initiator: record.chargeUser })) : records,
      ]),
  )

/**
 * Also used when a subproject has no parent task, so both cases read the same to the user.
 */
const GONE = '关联不存在或已被删除'

/** Removes a link from a task. Links that are older than the archiving of the project are kept. */
function unrelate(ctx: Context, taskId: unknown, code: unknown, id: unknown) {
  // Rights and archiving are judged by the task's own project, even if the linked record is itself
  // a project.
  const { task, project, rights } = requestedTask(ctx, (each) => same(each.id, taskId))
  needRight(rights.fields)
  // `end` is the far side of a link, as a pair of module code and record id. Both must match,
  // since ids of different modules may coincide.
  const { relation } =
    relativesOf(ctx, [tasks.code, task.id]).find(({ end }) => same(end[0], code) && same(end[1], id)) ?? refuse(GONE)
  // Links made at or after the time of archiving can still be removed. A project without a
  // `fileTime` skips the check.
  if (project.fileTime && relation.createTime < project.fileTime) refuse('项目已归档，不能删除归档前的关联')
  // Only the link goes; the task and the record at its other end stay.
  ctx.world.table(relations).remove(relation)
  return done('删除成功')
}

area('bizRelative').post('delete', (ctx) => {
  const { mainBusinessCode, mainBusinessId, relativeBusinessCode, relativeBusinessId } = ctx.input
  if (!same(mainBusinessCode, tasks.code)) refuse('只能删除任务的关联')
  return unrelate(ctx, mainBusinessId, relativeBusinessCode, relativeBusinessId)
})

area('workflow')
  .post('', (ctx) => {
    const { world, input } = ctx
    const { id } = recordsOf(ctx, tasks.code).one(input.taskId)
    // The related records serve only to supply ids. The stored projects are fetched because the
    // state and the template are derived from them.
    const list = (relatedTo(ctx, tasks.code, id)[projects.code] ?? []).map((one) => world.table(projects).find(one.id)!)
    return {
      list: list.map((project) => ({
        id: project.id,
        workflowName: project.workflowName,
        workflowState: projectState(world, project),
        workflowConfigName: templateOf(project).workflowName,
        chargeUser: project.chargeUser,
        createTime: project.createTime,
      })),
    }
  })
  .postForm('deleteSubWorkflowRel', (ctx) => {
    const { id: workflowId } = recordsOf(ctx, projects.code).one(ctx.input.workflowId)
    // The request names only the subproject, so its links are searched from that side for the one
    // that leads to a task.
    const parent = relativesOf(ctx, [projects.code, workflowId]).find(({ end: [code] }) => code === tasks.code)
    // Continues from the parent task, so the user needs rights on that task, and the archiving of
    // its project counts, not that of the subproject.
    return unrelate(ctx, (parent ?? refuse(GONE)).end[1], projects.code, workflowId)
  })

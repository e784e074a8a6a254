import { entryOf, same } from '@/shared/codes'
import { followUps, type FollowUp } from '../data/followUp'
import { projects, type Project } from '../data/project'
import { visitReply, visits } from '../data/visits'
import type { Context } from '../store/area'
import { discussionOf } from '../store/comments'
import { recordIn } from '../store/input'
import { titlesOf } from '../store/module'
import { refuse } from '../store/outcome'
import { paged } from '../store/paging'
import { moduleList, records, recordsOf } from '../store/records'
import { authorOf } from '../store/users'

/** The filters by users, customers and projects: the key in the record, and the API name for the titles. */
const FILTERS = {
  initiator: ['createUser', 'user'],
  customerId: ['customerId', 'customer'],
  projectId: ['associatedProjects', 'workflow'],
} as const

/** Returns a page of the records that the user can see; within one of their projects, all records of the project. */
function queryPage(ctx: Context) {
  const { customerIdList, projectIdList, projectId, condition, ...input } = ctx.input
  const { initiator, createTime } = recordIn(condition || {}, '筛选条件')
  const filters = {
    ...input,
    createTime,
    createUser: initiator,
    customerId: customerIdList ?? input.customerId,
    associatedProjects: projectIdList,
  }
  if (!projectId) return moduleList({ ...ctx, input: filters }, followUps.code)
  const project =
    recordsOf<Project>(ctx, projects.code)
      .all()
      .find(({ relId }) => same(relId, projectId)) ?? refuse('项目不存在或您不是项目成员')
  return moduleList({ ...ctx, input: { ...filters, associatedProjects: project.id } }, followUps.code, undefined, true)
}

records('routineFollowUpRecord', {
  ...followUps,
  extras({ id, createUser, createTime, associatedProjects, signinId, voiceRecordList }, ctx) {
    const project = ctx.world.table(projects).find(associatedProjects)
    const visit = ctx.world.table(visits).find(signinId)
    return {
      ...authorOf(ctx, createUser),
      createTime,
      associatedProjectsId: associatedProjects,
      projectList: project ? [{ id: project.relId, projectName: project.workflowName, workflowId: project.id }] : [],
      voiceRecordList: voiceRecordList.map((note) => ({ ...note, voiceName: ctx.fileUrl(note.voiceName) })),
      bizSignIns: visit ? [visitReply(visit)] : [],
      ...discussionOf(ctx, followUps.code, id),
    }
  },
})
  .get(':id/findBizRoutineFollowUpRecord', ({ one, displayReply }) => displayReply(one()))
  .get('queryPage', queryPage)
  .post('queryPage', queryPage)
  /** Returns the user's own visits to a customer, newest first. */
  .get(
    'queryLocation/:page/:rows/:customerId',
    ({ world, user, input }) =>
      paged(
        world
          .table(visits)
          .where('customerId', Number(input.customerId))
          .filter(({ createUser }) => createUser === user.id)
          .reverse(),
        input,
        visitReply,
      ).list,
  )
  /**
   * Returns the users, customers or projects that the records refer to; without `fieldCode`, the records themselves.
   */
  .get('queryDropDownList', (ctx) => {
    const [key, apiName] = entryOf(FILTERS, ctx.input.fieldCode) ?? []
    if (!key) return ctx.all().map(({ id, followContent }: FollowUp) => ({ key: id, value: followContent }))
    const titles = titlesOf(ctx)
    const named = [...new Set(ctx.all().map((record) => record[key]))].map((id) => ({
      key: id,
      value: titles(apiName, id),
    }))
    return named.filter(({ value }) => value)
  })

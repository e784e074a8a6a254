/*
 * Answers requests for project templates, their classes and groups, and the number of projects
 * made from each template. The listing routes and the paged count all narrow the templates through
 * templatesIn, so class and group filters mean the same everywhere here. Looking up one template
 * by id refuses when nothing matches, and mayAddTo relies on that lookup. The template data comes
 * from imported arrays, while projects are read through the request's context.
 */
import { same, type Code } from '@/shared/codes'
import { mayCreateProject, projects, type Project } from '../data/project'
import { classifications, projectTemplates } from '../data/projectTemplates'
import { area, type Context, type Input } from '../store/area'
import { refuse } from '../store/outcome'
import { paged } from '../store/paging'
import { recordsOf } from '../store/records'
import { RIGHT } from '@/shared/rights'
import { hasRight } from '../store/rights'
import { projectState } from './projectPlans'
import { PROJECTS } from '@/shared/modules'
import { PROJECT_STATE } from '@/shared/nodes'

/** Returns the templates of a class or of one of its groups; without either, all templates. */
function templatesIn({ classificationId, groupId }: Input) {
  const groups = classifications
    .filter(({ id }) => !classificationId || same(id, classificationId))
    .flatMap((one) => one.groups)
  // Only groups of the chosen class are left at this point, so a group id from another class gives
  // an empty list and not an error.
  const ids = groups.filter(({ id }) => !groupId || same(id, groupId)).map(({ id }) => id)
  return projectTemplates.filter((template) => ids.includes(template.groupId))
}
const names = ({ input }: Context) => templatesIn(input).map(({ id, workflowName }) => ({ id, workflowName }))

export const projectTemplateBy = (id: unknown) =>
  projectTemplates.find((template) => same(template.id, id)) ?? refuse('项目模板不存在或已停用')

/** Whether the user can create projects from a template. */
export const mayAddTo = (ctx: Context, id: unknown) =>
  hasRight(ctx, PROJECTS + RIGHT.add) && mayCreateProject(projectTemplateBy(id), ctx.user)

area('workflow')
  .get('config/getTemplateFromWorkflow', names)
  .get('config/getTemplateFromWorkflowSimple', names)
  .get('config/getTemplateFromWorkflowSimple/:classificationId', names)
  .get('config/getTemplateFromWorkflowSimple/:classificationId/:groupId', names)
  .get('config/getTemplateForAuthority', (ctx) => names(ctx).filter(({ id }) => mayAddTo(ctx, id)))
  .get('config/getUserIdsById/:id', (ctx) => mayAddTo(ctx, ctx.input.id))
  .get('config/getAllClassification', () =>
    classifications.map(({ id, classificationName }) => ({ id, classificationName })),
  )
  .post('config/queryWorkConfigList', ({ input }) => ({
    bizProjectTemplateGroupList: classifications.find(({ id }) => same(id, input.id))?.groups ?? [],
  }))
  .postForm('config/get/fe', ({ input }) => projectTemplateBy(input.id))

/**
 * A project counts under a key when its state is among that key's codes. Of five projects with two
 * ongoing, one overdue and two in other states, the counts are 2, 0 and 1, while projectNum is 5.
 */
const COUNTED: Record<string, Code[]> = {
  projectDoingNum: [PROJECT_STATE.ongoing],
  projectAlarmNum: [PROJECT_STATE.warned],
  projectOverTimeNum: [PROJECT_STATE.overdue],
}

area('projectTemplate')
  /** Returns the number of projects of each template, in total and by state. */
  .post('getPageByClassificationIdAndGroupId', (ctx) => {
    // States are worked out once per request, before paging, so that each template's row only has
    // to filter this list.
    const all = recordsOf<Project>(ctx, projects.code)
      .all()
      .map((project) => ({ project, state: projectState(ctx.world, project) }))
    return paged(templatesIn(ctx.input), ctx.input, ({ id, workflowName }) => {
      // A template without projects gets an empty list, hence zeros in every count and no missing
      // keys.
      const states = all.filter(({ project }) => project.configId === id).map(({ state }) => state)
      const counts = Object.entries(COUNTED).map(([key, counted]) => [
        key,
        states.filter((state) => counted.includes(state)).length,
      ])
      return {
        workflowConfigId: id,
        workflowConfigName: workflowName,
        projectNum: states.length,
        ...Object.fromEntries(counts),
      }
    })
  })

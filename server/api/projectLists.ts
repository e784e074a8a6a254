/** The list of a template's projects, and the options of its filters. */
import { same } from '@/shared/codes'
import { MASK } from '@/shared/masks'
import { projects, type Project } from '../data/project'
import { templateOf } from '../data/projectTemplates'
import { tasks, type Task } from '../data/task'
import { area, type Context, type Input } from '../store/area'
import { recordIn } from '../store/input'
import { paged } from '../store/paging'
import { recordsOf } from '../store/records'
import { testsOf } from '../store/search'
import { formOf } from './projectForms'
import { progressOf, projectState } from './projectPlans'

/**
 * Answers the project list and the choices its filters offer, starting from the user's projects of
 * one template, or of all templates if no `configId` is given. The list request first builds its
 * tests from the input, then keeps the projects that pass all of them and hands these to `paged`
 * with `rowOf` as the row builder. The option requests collect distinct values from the same
 * projects through `textsIn` and `usersIn`. Both sides read milestones from `progressOf` and
 * answers from `formOf`, so an option offered to a user is the same text that the filter later
 * compares.
 */
const projectsFor = (ctx: Context, configId = ctx.input.configId) =>
  recordsOf<Project>(ctx, projects.code)
    .all()
    .filter((project) => !configId || same(project.configId, configId))

function rowOf(ctx: Context, project: Project) {
  const { id, relId, workflowName, chargeUser, isConfirm, actualBeginDate, createTime, updateTime } = project
  const {
    workflowProgressBar,
    lastMilestone: lastMilestoneName,
    lastMilestoneContinuousTime,
  } = progressOf(ctx, project)
  // `workflowState` is not the stored value: `projectState` reports an ongoing project as overdue
  // or warned if one of its nodes is late or nearly so.
  return {
    id,
    relId,
    workflowName,
    chargeUser,
    isConfirm,
    actualBeginDate,
    createTime,
    updateTime,
    workflowProgressBar,
    workflowState: projectState(ctx.world, project),
    milestoneInfo: { lastMilestoneName, lastMilestoneContinuousTime },
  }
}

/**
 * The keys are compared with the posted `type` exactly as they are spelled here, so renaming one
 * changes what a request has to send.
 */
const KINDS: Record<string, (project: Project, userId: number) => boolean> = {
  all: () => true,
  reponse: ({ chargeUser }, userId) => chargeUser === userId,
  attention: ({ followers }, userId) => followers.includes(userId),
}

/** Returns a test for the texts that are chosen in a filter; if none are, all texts pass. */
function choiceTest(wanted: unknown) {
  // Anything but a list counts as no choice. Texts must match in full: with "A" and "B" chosen,
  // "A" passes and "AB" does not.
  const chosen = new Set(Array.isArray(wanted) ? wanted : [])
  return (text: string) => !chosen.size || chosen.has(text)
}

/** Returns the filter by the template's own fields. Masked answers do not match, so that they cannot be guessed. */
function answersTest(ctx: Context, form: Input): (project: Project) => boolean {
  // Without conditions, no form has to be built for any project.
  if (!Object.keys(form).length) return () => true
  return (project) => {
    // These are the answers as the user sees them, so a linked record is compared by its title and
    // not by its id.
    const { data } = formOf(ctx, project).formData
    // Read for each project, because a list without a `configId` can mix templates. The fields are
    // put into the shape that `testsOf` takes.
    const confs = templateOf(project).fields.map(({ id, type }) => ({ formCode: id, fieldType: type }))
    return testsOf<object>(ctx, confs, form).every((test) => test(data))
  }
}

/**
 * Missing values become empty texts and are dropped together with masks, so "A", "", a mask and
 * "A" give just one option, "A".
 */
const textsIn = (ctx: Context, text: (project: Project) => unknown) =>
  [...new Set(projectsFor(ctx).map((project) => String(text(project) ?? '')))].filter(
    (found) => found && found !== MASK,
  )

/**
 * Duplicates are removed by user id, so two users with the same name both remain.
 */
const usersIn = (ctx: Context, userId: (project: Project) => number) =>
  [...new Set(projectsFor(ctx).map(userId))].map((userId) => ({ userId, nickName: ctx.world.nameOf(userId) }))

area('workflow')
  .post('queryListByOptimize', (ctx) => {
    const { user, input } = ctx
    // The keys named here are handled separately below; only `rest` goes to the general field
    // tests.
    const { configId, type, workflowName, workflowNameMultiple, lastMilestoneName, actualBeginDate, form, ...rest } =
      input
    // A missing `type` becomes the text "undefined", which is no key of `KINDS`, so all projects
    // qualify.
    const isOfKind = KINDS[String(type)] ?? KINDS.all
    // The three inputs must stay in the order of the three names on the left, since they are
    // matched by position.
    const [matchesName, matchesStart, matchesMilestone] = [
      workflowNameMultiple,
      actualBeginDate,
      lastMilestoneName,
    ].map(choiceTest)
    const matchesAnswers = answersTest(ctx, recordIn(form ?? {}, '筛选条件'))
    // Later entries win: what `filters` returns replaces the raw input, and `workflowName` is
    // added back last. It goes through the field tests, whereas `workflowNameMultiple` is a list
    // of complete names.
    const tests = testsOf<Project>(ctx, projects.fields, { ...rest, ...projects.filters!(rest), workflowName })
    // The tests that need the plan or the whole form come last, so they are skipped for projects
    // that have already failed a simpler one.
    const found = projectsFor(ctx, configId).filter(
      (project) =>
        isOfKind(project, user.id) &&
        tests.every((test) => test(project)) &&
        matchesName(project.workflowName) &&
        matchesStart(project.actualBeginDate) &&
        matchesMilestone(progressOf(ctx, project).lastMilestone) &&
        matchesAnswers(project),
    )
    const { list, ...pages } = paged(found, input, (project) => rowOf(ctx, project))
    return { data: list, ...pages }
  })

  // The options of the filters: the values that occur in the projects of a template.
  .postForm('queryWorkflowNameTxtValue', (ctx) => textsIn(ctx, ({ workflowName }) => workflowName))
  .postForm('queryMilestonesTxtValue', (ctx) => textsIn(ctx, (project) => progressOf(ctx, project).lastMilestone))
  .postForm('queryFieldTypeTxtValue', (ctx) => {
    const code = String(ctx.input.configFieldId)
    // Two columns of the list that are not fields of the form. Any other code is looked up among
    // the shown answers, and one without answers gives no options.
    const ofPlan: Record<string, (project: Project) => string> = {
      lastMilestoneName: (project) => progressOf(ctx, project).lastMilestone,
      actualBeginDate: (project) => project.actualBeginDate,
    }
    return textsIn(ctx, ofPlan[code] ?? ((project) => formOf(ctx, project).formData.data[code]))
  })
  .post('queryWorkflowCreateUserList', (ctx) => usersIn(ctx, ({ createUser }) => createUser))
  .post('queryWorkflowChargeUserList', (ctx) => usersIn(ctx, ({ chargeUser }) => chargeUser))

  // The projects, stages and tasks to which a file can belong.
  .post('list', (ctx) => ({ list: projectsFor(ctx).map(({ id, workflowName }) => ({ id, workflowName })) }))
  .post('link/queryWorkflowLinkMap', (ctx) =>
    projectsFor(ctx)
      .filter(({ id }) => same(id, ctx.input.workflowId))
      .flatMap(({ links }) => links.map(({ id, linkName }) => ({ [id]: linkName }))),
  )
  .post('link/node/queryWorkflowLinNodeTxtValue', (ctx) =>
    recordsOf<Task>(ctx, tasks.code)
      .all()
      .filter(({ workflowLinkId }) => same(workflowLinkId, ctx.input.workflowLinkId))
      .map(({ id, taskContent }) => ({ [id]: taskContent })),
  )

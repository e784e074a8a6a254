/** The projects of a template as its list shows them, and what the list can be filtered by. */
import { same } from '@/shared/codes'
import { MASK } from '@/shared/text'
import { projects, type Project } from '../data/project'
import { templateOf } from '../data/projectTemplates'
import { tasks, type Task } from '../data/task'
import { area, type Ask, type Input } from '../store/area'
import { recordIn } from '../store/input'
import { paged } from '../store/paging'
import { recordsOf } from '../store/records'
import { testsOf } from '../store/search'
import { formOf } from './projectForms'
import { progressOf, projectState } from './projectPlans'

const projectsFor = (ask: Ask, configId = ask.input.configId) =>
  recordsOf<Project>(ask, projects.code)
    .all()
    .filter((project) => !configId || same(project.configId, configId))

function rowOf({ world }: Ask, project: Project) {
  const { id, relId, workflowName, chargeUser, isConfirm, actualBeginDate, createTime, updateTime } = project
  const {
    workflowProgressBar,
    lastMilestone: lastMilestoneName,
    lastMilestoneContinuousTime,
  } = progressOf(world, project)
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
    workflowState: projectState(world, project),
    milestoneInfo: { lastMilestoneName, lastMilestoneContinuousTime },
  }
}

const KINDS: Record<string, (project: Project, userId: number) => boolean> = {
  all: () => true,
  reponse: ({ chargeUser }, userId) => chargeUser === userId,
  attention: ({ followers }, userId) => followers.includes(userId),
}

/** Returns the test whether a text is among those chosen in the filter; without a choice, all are. */
function isChosen(wanted: unknown) {
  const texts = new Set(Array.isArray(wanted) ? wanted : [])
  return (text: string) => !texts.size || texts.has(text)
}

/** The filter over the template's own fields. Nobody finds a project by what they may not read of it. */
function answersTest(ask: Ask, form: Input): (project: Project) => boolean {
  if (!Object.keys(form).length) return () => true
  return (project) => {
    const { data } = formOf(ask, project).formData
    const confs = templateOf(project).fields.map(({ id, type }) => ({ formCode: id, fieldType: type }))
    return testsOf<object>(ask, confs, form).every((test) => test(data))
  }
}

const texts = (ask: Ask, text: (project: Project) => unknown) =>
  [...new Set(projectsFor(ask).map((project) => String(text(project) ?? '')))].filter(
    (found) => found && found !== MASK,
  )

const people = (ask: Ask, person: (project: Project) => number) =>
  [...new Set(projectsFor(ask).map(person))].map((userId) => ({ userId, nickName: ask.world.nameOf(userId) }))

area('workflow')
  .post('queryListByOptimize', (ask) => {
    const { world, user, input } = ask
    const { configId, type, workflowName, workflowNameMultiple, lastMilestoneName, actualBeginDate, form, ...rest } =
      input
    const isOfKind = KINDS[String(type)] ?? KINDS.all
    const [isNamed, hasBegun, isNext] = [workflowNameMultiple, actualBeginDate, lastMilestoneName].map(isChosen)
    const fits = answersTest(ask, recordIn(form ?? {}, '筛选条件'))
    const tests = testsOf<Project>(ask, projects.fields, { ...rest, ...projects.filters!(rest), workflowName })
    const found = projectsFor(ask, configId).filter(
      (project) =>
        isOfKind(project, user.id) &&
        tests.every((test) => test(project)) &&
        isNamed(project.workflowName) &&
        hasBegun(project.actualBeginDate) &&
        isNext(progressOf(world, project).lastMilestone) &&
        fits(project),
    )
    const { list, ...pages } = paged(found, input, (project) => rowOf(ask, project))
    return { data: list, ...pages }
  })

  // What the projects of a template hold, to choose from in a filter.
  .postForm('queryWorkflowNameTxtValue', (ask) => texts(ask, ({ workflowName }) => workflowName))
  .postForm('queryMilestonesTxtValue', (ask) => texts(ask, (project) => progressOf(ask.world, project).lastMilestone))
  .postForm('queryFieldTypeTxtValue', (ask) => {
    const code = String(ask.input.configFieldId)
    const ofPlan: Record<string, (project: Project) => string> = {
      lastMilestoneName: (project) => progressOf(ask.world, project).lastMilestone,
      actualBeginDate: (project) => project.actualBeginDate,
    }
    return texts(ask, ofPlan[code] ?? ((project) => formOf(ask, project).formData.data[code]))
  })
  .post('queryWorkflowCreateUserList', (ask) => people(ask, ({ createUser }) => createUser))
  .post('queryWorkflowChargeUserList', (ask) => people(ask, ({ chargeUser }) => chargeUser))

  // The projects, stages and tasks that files can be filed under.
  .post('list', (ask) => ({ list: projectsFor(ask).map(({ id, workflowName }) => ({ id, workflowName })) }))
  .post('link/queryWorkflowLinkMap', (ask) =>
    projectsFor(ask)
      .filter(({ id }) => same(id, ask.input.workflowId))
      .flatMap(({ links }) => links.map(({ id, linkName }) => ({ [id]: linkName }))),
  )
  .post('link/node/queryWorkflowLinNodeTxtValue', (ask) =>
    recordsOf<Task>(ask, tasks.code)
      .all()
      .filter(({ workflowLinkId }) => same(workflowLinkId, ask.input.workflowLinkId))
      .map(({ id, taskContent }) => ({ [id]: taskContent })),
  )

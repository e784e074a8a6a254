/** How users create, start and change projects. */
import dayjs from 'dayjs'
import { mondayOf } from '@/shared/dates'
import { MESSAGE } from '@/shared/messages'
import { PROJECTS } from '@/shared/modules'
import { PROJECT_NAME, PROJECT_STATE } from '@/shared/nodes'
import { RIGHT } from '@/shared/rights'
import { demands } from '../data/demand'
import { membersOf, projectOwnedBy, projects, type Project } from '../data/project'
import { launches, plannedLaunches } from '../data/plan'
import { addRelations, initialRelations } from '../data/relations'
import { plannedTasks, tasks } from '../data/task'
import { fieldId } from '../data/templateParts'
import { area, type Context, type Input } from '../store/area'
import { isDate, timeText } from '../store/dates'
import { textIn } from '../store/input'
import { done, refuse } from '../store/outcome'
import { recordsOf } from '../store/records'
import { need } from '../store/rights'
import { edit } from '../store/transaction'
import type { World } from '../store/world'
import { continuePlan, sendProjectMessage } from './planProgress'
import { answersIn, needComplete, needWellFormed } from './projectAnswers'
import { leads } from './projectForms'
import { mayAddTo, projectTemplateBy } from './projectTemplates'
import { logEvent } from './trends'

/**
 * Takes a project from an empty form to a saved, started and changed one, and lets its leaders add
 * stages. The `new` request reserves an id, and `save` accepts that id once as a new project and
 * afterwards as a correction, until the project starts. Posted answers pass through
 * `needWellFormed`, `answersIn` and `needComplete` in this order before `addProject` or
 * `changeProject` stores them. `update` leads either to `begin` or to `fillIn`, depending on
 * whether a start date is posted.
 */
const MAY_EDIT = PROJECTS + RIGHT.edit

/**
 * The name is a column of the project and not an answer. `answersIn` and `needComplete` both skip
 * it, so an empty one has to be refused here.
 */
const nameIn = (posted: unknown) => textIn(posted, '项目名称', 200) || refuse('项目名称为必填项')

const projectOf = (ctx: Context, id = ctx.input.id) => recordsOf<Project>(ctx, projects.code).one(id)

/** Returns the project to which the user wants to add a stage; refuses if they do not lead it, or if it is archived. */
function projectToExtend(ctx: Context) {
  // Requests about stages send the project as `workflowId`, since `id` is the default that
  // `projectOf` would read.
  const project = projectOf(ctx, ctx.input.workflowId)
  if (!leads(project, ctx)) refuse('只有项目负责人可以新增环节')
  if (project.workflowState === PROJECT_STATE.archived) refuse('项目已归档，不能新增环节')
  return project
}

function begin(ctx: Context, project: Project) {
  const { user, input } = ctx
  // Stricter than `leads`: sub-owners and administrators cannot start a project that they do not
  // own.
  if (project.chargeUser !== user.id) refuse('只有项目负责人可以开始项目')
  // Keeps a repeated request from starting the plan and sending the messages twice.
  if (project.workflowState !== PROJECT_STATE.notStarted) refuse('项目已经开始')
  const startDate = String(input.startDate)
  if (!isDate(startDate)) refuse('开始时间有误')
  // The earlier of the two, compared as texts. A project planned for the 13th and started on the
  // 8th is now planned for the 8th; if it starts on the 15th, the 13th stays.
  const plannedBeginDate = [project.plannedBeginDate, startDate].sort()[0]
  Object.assign(edit(project), {
    workflowState: PROJECT_STATE.ongoing,
    isConfirm: '1',
    actualBeginDate: startDate,
    plannedBeginDate,
  })
  logEvent(ctx, project, 'begun')
  // Goes to all members except the user who has just started the project.
  sendProjectMessage(
    ctx,
    project,
    MESSAGE.started,
    membersOf(project)
      .map(({ participator }) => participator)
      .filter((id) => id !== user.id),
    '项目已开始',
  )
  // Comes after the project has been marked as ongoing and has its start date, so that the plan
  // continues from a started project.
  continuePlan(ctx, project)
  return done('项目已开始')
}

function fillIn(ctx: Context, project: Project) {
  const { input } = ctx
  // Users with this right may change the form without leading the project; `answersIn` then drops
  // the private fields they post.
  need(ctx, MAY_EDIT)
  if (project.workflowState === PROJECT_STATE.archived) refuse('项目已归档，不能修改')
  // Has to see the answers as posted, because `answersIn` puts the id of this project on new files
  // itself.
  needWellFormed(project, input.data)
  const answers = answersIn(ctx, project, input.data, leads(project, ctx))
  // Checks only fields that were posted, so an older gap does not block other changes. If required
  // texts a and b are stored as "x" and empty, posting a alone succeeds, but posting an empty b is
  // refused.
  needComplete({ ...project, data: { ...project.data, ...answers } }, ({ id }) => id in answers)
  // A request without a name keeps the current one, while an empty name is refused.
  changeProject(
    ctx,
    project,
    answers,
    input.workflowName === undefined ? project.workflowName : nameIn(input.workflowName),
  )
  return done('修改成功')
}

/** Returns the customer that a project's form names, or else the customer of its demand. */
const customerOf = (world: World, data: Input) =>
  Number(data[fieldId('customer')]) || world.table(demands).find(data[fieldId('demand')])?.customerId

/** Changes answers in the form of a project, and logs which. */
export function changeProject(ctx: Context, project: Project, answers: Input, workflowName = project.workflowName) {
  // Must run before the edit below, as it compares with the old values. Lists and rows are
  // compared by content through their JSON text. A field that had no answer and now gets an empty
  // text does not count as changed.
  const changed = projectTemplateBy(project.configId).fields.filter(({ id }) =>
    id === PROJECT_NAME
      ? workflowName !== project.workflowName
      : id in answers && JSON.stringify(answers[id]) !== JSON.stringify(project.data[id] ?? ''),
  )
  const data = { ...project.data, ...answers }
  // If neither the form nor its demand names a customer, the project keeps the one it has.
  Object.assign(edit(project), { workflowName, data, customerId: customerOf(ctx.world, data) || project.customerId })
  if (changed.length) logEvent(ctx, project, 'filledIn', { detail: changed.map(({ label }) => label).join('、') })
}

/** Adds a project that belongs to the current user, with the plan of its template. */
export function addProject(
  ctx: Context,
  { id, configId, data, workflowName }: Pick<Project, 'id' | 'configId' | 'data' | 'workflowName'>,
) {
  const { world, user } = ctx
  // The values from the template and owner come first, so those listed after them take precedence.
  // The planned start is 9:00 on the Monday of next week: on Wednesday the 8th, `mondayOf` gives
  // the 6th, and seven days later is the 13th.
  const project = world.table(projects).add({
    ...projectOwnedBy(world, projectTemplateBy(configId), user),
    id,
    accKey: user.accKey,
    createUser: user.id,
    createTime: world.now(),
    workflowName,
    data,
    customerId: customerOf(world, data) || 0,
    plannedBeginDate: timeText(mondayOf(dayjs().startOf('day')).add(7, 'day').hour(9)),
  })
  // The tasks and launches are derived from the stored project, so it has to be added first. They
  // exist before the project starts; `begin` sets them going.
  for (const task of plannedTasks(world, project)) world.table(tasks).add(task)
  for (const launch of plannedLaunches(world, project)) world.table(launches).add(launch)
  addRelations(world, initialRelations.project(project))
  logEvent(ctx, project, 'created')
  return project
}

area('workflow')
  /** Returns the form of a new project. Its id is assigned now, so that a repeated request does not save it twice. */
  .postForm('new', (ctx) => {
    const { world, user, input } = ctx
    const { id: configId, fields } = projectTemplateBy(input.workflowConfigId)
    // Checked before an id is reserved, so a refused request does not use one up.
    if (!mayAddTo(ctx, configId)) refuse('您没有该模板的新增权限或该模板已停用')
    const audit = { createTime: world.now(), createUser: user.id, updateTime: world.now(), updateUser: user.id }
    // Fields below another field are sent in one flat list, right after their parent: a question q
    // with a and b below it becomes q, a, b, where a and b have q as `parentId`.
    return {
      id: world.table(projects).reserve(),
      accKey: user.accKey,
      configId,
      ...audit,
      state: '1',
      workflowName: '',
      fields: fields.flatMap(({ detailFields = [], ...field }) => [
        field,
        ...detailFields.map((below) => ({ ...below, parentId: field.id })),
      ]),
    }
  })
  /** Adds a project. If the reply was lost, the form is sent again, perhaps with corrections: it is still one project. */
  .post('save', (ctx) => {
    const { world, user, input } = ctx
    const table = world.table(projects)
    const id = Number(input.id)
    const stored = table.find(id)
    // A known id must belong to a project that this user created, and an unknown one must have
    // been reserved by `new`.
    if (stored ? stored.createUser !== user.id : !table.isReserved(id)) refuse('项目编号有误，请重新填写')
    // From the start on, `save` no longer replaces answers; changes go through `update`.
    if (stored && stored.workflowState !== PROJECT_STATE.notStarted) refuse('项目已保存并开始，请在项目信息中修改')
    if (!mayAddTo(ctx, input.configId)) refuse('您没有该模板的新增权限或该模板已停用')
    // The draft has no earlier answers, so files and links are treated as new even when the form
    // is sent again.
    const draft = { id, configId: projectTemplateBy(input.configId).id, data: {} as Input }
    needWellFormed(draft, input.data, true)
    // The user will own the project, so private answers are accepted as from a leader.
    draft.data = answersIn(ctx, draft, input.data, true)
    // Without a second argument, fields that were not posted are checked too, unlike in `fillIn`.
    needComplete(draft)
    const workflowName = nameIn(input.workflowName)
    // A form that is sent again changes the stored project, so its tasks, launches and relations
    // are not added a second time.
    if (stored) changeProject(ctx, stored, draft.data, workflowName)
    else addProject(ctx, { ...draft, workflowName })
    return done('新增成功')
  })
  /** Starts a project, or changes its form. */
  .post('update', (ctx) => {
    const project = projectOf(ctx)
    Object.assign(edit(project), { updateUser: ctx.user.id, updateTime: ctx.world.now() })
    // With a start date, the project is only started: `begin` does not read posted answers or a
    // new name.
    return ctx.input.startDate === undefined ? fillIn(ctx, project) : begin(ctx, project)
  })

  .postForm('link/new', (ctx) => ({ id: null, workflowId: projectToExtend(ctx).id, linkName: '', nodes: [] }))
  .post('link/add', (ctx) => {
    const project = projectToExtend(ctx)
    const linkName = String(ctx.input.linkName ?? '')
    if (!linkName.trim()) refuse('环节名称不能为空')
    // Spaces at the ends count as well, since the name is stored as it was typed.
    if (linkName.length > 20) refuse('环节名称长度不能超过20')
    // The new stage goes to the end of the plan and has no tasks or launches yet.
    edit(project).links = [...project.links, { id: ctx.world.nextId(), linkName }]
    logEvent(ctx, project, 'extended', { detail: linkName })
    return done('新增成功')
  })

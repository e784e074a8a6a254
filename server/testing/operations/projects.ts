/** Operations on projects, the nodes of their plans, and the approval of results. */
import { PRODUCTS, PROJECTS, TASKS, WORKFLOWS } from '@/shared/modules'
import { PROJECT_NAME, PROJECT_STATE } from '@/shared/nodes'
import { RIGHT } from '@/shared/rights'
import { projects } from '../../data/project'
import { projectTemplates } from '../../data/projectTemplates'
import type { Relation } from '../../data/relations'
import type { Task } from '../../data/task'
import { fieldId } from '../../data/templateParts'
import { trends } from '../../data/trend'
import type { User } from '../../store/firm'
import { dayFromNow } from '..'
import {
  approval,
  approvalPoint,
  boss,
  launch,
  product,
  project,
  recordOf,
  related,
  SECRET,
  secretUser,
  task,
  world,
} from './records'
import { all, byId, idAs, newRecord, only, ownRecord, reads, view, type Make } from './rules'

const seesProjects = ownRecord(view(PROJECTS))
const seesTasks = ownRecord(view(TASKS))
/**
 * Adding uses newRecord because the project does not exist before the request; its makers supply a
 * product or a form instead.
 */
const addsProjects = newRecord(PROJECTS + RIGHT.add)

// The user owns the first of these projects and is an ordinary member of the others.
const ownProject = (user: User) => project(user)
/**
 * The user is in the member list and boss is the owner, so paired with ownProject this separates
 * ownership from mere membership.
 */
const bossProject = (user: User) => project(boss, [user])
/**
 * The owner is neither the user nor boss, so lists of creators, persons in charge and
 * participators have someone else to show.
 */
const secretaryProject = (user: User) => project(secretUser, [user])
/**
 * Setting a start date needs projects that have not started, unlike the other rule for
 * workflow/update, which requires the edit right. The cast is needed because TypeScript would
 * otherwise infer an array of unknown length and not a pair.
 */
const newProjects = [
  (user: User) => project(user, [], { workflowState: PROJECT_STATE.notStarted }),
  (user: User) => project(boss, [user], { workflowState: PROJECT_STATE.notStarted }),
] as [Make<ReturnType<typeof project>>, Make<ReturnType<typeof project>>]

const ownTask = (user: User) => task(user)
/**
 * The project is open to the user as a member, but the task is the boss's own. A difference from
 * ownTask therefore comes from the task and not from being shut out of the project.
 */
const bossTask = (user: User) => task(boss, bossProject(user))
/** The user is the executor, but neither owns the project nor created the task. */
const givenTask = (user: User) => task(user, bossProject(user))
/**
 * This wraps another maker: it makes the task, sets the state on that same object and returns it.
 * Starting is tested with waiting(ownTask) and waiting(bossTask), so both records differ only in
 * whose task it is.
 */
const waiting =
  (made: Make<Task>): Make<Task> =>
  (user) =>
    Object.assign(made(user), { nodeState: 'WAITING' })
/**
 * Passing undefined leaves the project to the default of task, so that the third argument can be
 * reached. The mark is the text '1', not a number or a boolean.
 */
const milestone = (user: User) => task(user, undefined, { isMilestone: '1' })
/**
 * The task id is cleared, so the trend belongs to the project as a whole, and it is found through
 * workflowId.
 */
const trend = (user: User) =>
  recordOf(trends, user, { workflowId: project(user).id, taskName: SECRET, taskId: undefined, ifHide: 0 })

/**
 * The task is the main end and the project the relative one. The rules read mainBusinessId as a
 * task and relativeBusinessId as a project, so swapping the ends would send each id as the other.
 * The project is the user's own in both cases, which leaves the parent task as the only
 * difference.
 */
const subproject =
  (parent: Make<Task>): Make<Relation> =>
  (user) =>
    related(TASKS, parent(user), WORKFLOWS, project(user))
/**
 * The ends follow the same order as in subproject. Here the whole relation is sent back as input,
 * so its type codes go along with the ids.
 */
const productOf =
  (parent: Make<Task>): Make<Relation> =>
  (user) =>
    related(TASKS, parent(user), PRODUCTS, product(user))

/**
 * The search runs once as the module loads. If no template had this name, reading its id would
 * throw at once and no rule would be built.
 */
const template = projectTemplates.find(({ workflowName }) => workflowName === '样品申请')!.id
/**
 * The project is not stored yet: this object is itself the input for saving. Its id is reserved on
 * each call and not at load, and the data is keyed by the template's field ids, with one sample of
 * a product obtained for the same user.
 */
const newProject = (user: User) => ({
  id: world.table(projects).reserve(),
  configId: template,
  workflowName: '新',
  data: { [fieldId('product')]: product(user).id, [fieldId('sampleNum')]: 1 },
})
/**
 * The day is fixed when the module loads, so the start date and the end date in the rules below
 * are the same one.
 */
const today = dayFromNow(0)

/**
 * The prefix has no trailing slash because the rules add their own. One of them is the prefix with
 * just a slash, and operationsAt compares paths exactly, so that slash counts.
 */
const NODE = 'workflow/link/node'

/**
 * A project has two ids and each operation expects a particular one. With id 5 and relId 8,
 * workflow/link/new receives 5 as workflowId, while project/addProjectFollow and newTaskNode
 * receive 8 as projectId. Tasks are alike: starting and finishing take nodeId, while editing the
 * task takes id. Deletion pairs ownTask with givenTask, so being the executor is set against
 * having created the task. For linking an approval, the approval is made in the input maker with
 * the user as launcher, whoever owns the node.
 */
export const projectRules = [
  ...reads('workflow', PROJECTS, ownProject),
  ...seesProjects(ownProject, all, 'workflow/getWorkflowList', 'workflow/getWorkflowListJurisdiction'),
  ...seesProjects(ownProject, all, 'workflow/reportGetList', 'workflow/getAllWorkFlow', 'workflow/list'),
  ...seesProjects(ownProject, all, 'workflow/queryListByOptimize', 'workflow/queryWorkflowNameTxtValue'),
  ...seesProjects(ownProject, all, 'project/queryPage', 'project/queryDropDownList'),
  ...seesProjects(ownProject, () => ({ configFieldId: PROJECT_NAME }), 'workflow/queryFieldTypeTxtValue'),
  ...seesProjects(ownProject, only('configId'), 'workflow/getProjectByConfigIdForUser'),
  ...seesProjects(ownProject, (_, user) => ({ projectParticipator: user.id }), 'project/queryParticipateList'),
  ...seesProjects(secretaryProject, all, 'workflow/queryWorkflowCreateUserList'),
  ...seesProjects(secretaryProject, all, 'workflow/queryWorkflowChargeUserList'),
  ...seesProjects(milestone, all, 'workflow/queryMilestonesTxtValue'),

  ...seesProjects(ownProject, byId, 'workflow/get'),
  ...seesProjects(ownProject, idAs('workflowId'), 'workflow/getProject', 'workflow/getFieldsByWorkflowId'),
  ...seesProjects(ownProject, idAs('workflowId'), 'workflow/link/queryWorkflowLinkMap', 'overview/findOverview'),
  ...seesProjects(ownTask, only('workflowId'), 'workflow/getMyTodo'),
  ...seesProjects(trend, only('workflowId'), 'trends/queryPage'),
  ...seesProjects(ownProject, ({ relId: id }) => ({ id }), 'project/:id/findProject'),
  ...seesProjects(secretaryProject, ({ relId: id }) => ({ id }), 'project/queryParticipator'),
  ...seesProjects(ownProject, ({ relId }) => ({ projectId: relId }), 'project/addProjectFollow'),
  ...seesProjects(ownProject, ({ relId }) => ({ projectId: relId }), 'project/removeProjectFollow'),

  ...addsProjects(product, () => ({ workflowConfigId: template }), 'workflow/new'),
  ...addsProjects(newProject, (form) => form, 'workflow/save'),
  ...ownRecord(PROJECTS + RIGHT.edit)(ownProject, ({ id }) => ({ id, data: {} }), 'workflow/update'),
  ...seesProjects(newProjects, ({ id }) => ({ id, startDate: today }), 'workflow/update'),
  ...seesProjects([ownProject, bossProject], idAs('workflowId'), 'workflow/link/new'),
  ...seesProjects([ownProject, bossProject], ({ id }) => ({ workflowId: id, linkName: '新' }), 'workflow/link/add'),
  ...seesProjects(
    [ownProject, bossProject],
    ({ relId: id }) => ({ id, workflowProjectParticipatorList: [{ participator: boss.id }] }),
    'project/updateWorkflowParticipator',
  ),
  ...seesProjects(
    [ownProject, bossProject],
    ({ relId: id }) => ({ id, projectParticipator: secretUser.id }),
    'project/removeParticipator',
  ),

  ...reads('projectTask', TASKS, ownTask),
  ...seesTasks(ownTask, all, `${NODE}/`),
  ...ownRecord(view(TASKS), view(PROJECTS))(ownTask, only('nodeId'), `${NODE}/get`),
  ...ownRecord(view(TASKS), view(PROJECTS))(ownTask, idAs('businessId'), `${NODE}/getByBusinessId`),
  ...seesTasks(ownTask, only('workflowLinkId'), `${NODE}/queryWorkflowLinNodeTxtValue`),
  ...seesTasks(ownTask, idAs('taskId'), 'projectTask/:projectId/:taskId/queryTaskParticipator'),
  ...seesTasks(ownTask, only('nodeId'), 'projectTask/sendUrge'),
  ...seesProjects(
    ownProject,
    ({ relId, links }) => ({ projectId: relId, workflowLinkId: links[0].id, taskContent: '新' }),
    `${NODE}/newTaskNode`,
  ),
  ...seesTasks([waiting(ownTask), waiting(bossTask)], only('nodeId'), `${NODE}/start`),
  ...seesTasks([ownTask, bossTask], only('nodeId'), `${NODE}/finishTaskNode`),
  ...seesTasks([ownTask, givenTask], only('nodeId'), `${NODE}/deleteTaskNode`),
  ...seesTasks(
    [ownTask, bossTask],
    ({ nodeId: id }) => ({ id, endDate: today }),
    `${NODE}/changeTaskNodeWithAdventure`,
  ),
  ...seesTasks([ownTask, bossTask], ({ id }) => ({ id, taskRemark: '新' }), 'projectTask/edit'),
  ...seesTasks(
    [ownTask, bossTask],
    ({ id }, user) => ({ taskId: id, participator: user.id }),
    'projectTask/addTaskParticipator',
    'projectTask/removeTaskParticipator',
  ),
  ...seesTasks(subproject(ownTask), ({ mainBusinessId: taskId }) => ({ taskId }), 'workflow/'),
  ...seesTasks(
    [subproject(ownTask), subproject(bossTask)],
    ({ relativeBusinessId: workflowId }) => ({ workflowId }),
    'workflow/deleteSubWorkflowRel',
  ),
  ...seesTasks([productOf(ownTask), productOf(bossTask)], (ends) => ({ ...ends }), 'bizRelative/delete'),

  ...seesProjects(
    [approvalPoint, (user) => approvalPoint(boss, user)],
    (pointId) => ({ pointId, userId: secretUser.id }),
    `${NODE}/point/approval`,
    `${NODE}/point/approvalWithFormData`,
    `${NODE}/point/reject`,
    `${NODE}/point/rejectWithFormData`,
    `${NODE}/point/turn`,
  ),
  ...seesProjects(
    [launch, (user) => launch(boss, user)],
    ({ nodeId }, user) => ({ nodeId, approvalInfoId: approval(boss, user).id }),
    `${NODE}/linkNodeWithApprovalInfo`,
  ),
]

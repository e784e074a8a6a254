/*
 * Runs projects through the workflow API as the users who have to act, and checks states, lists of
 * open work and refusals. The helpers build on each other: `as` signs a user in, `post` sends a
 * request, `done` also expects it to succeed, and `doNext` moves a project on by one step. Where a
 * test needs a certain starting point, it edits the records of the app directly. All tests share
 * one app, so the changes of one test remain for the next.
 */
import { expect, onTestFinished, test } from 'vitest'
import { approvals } from '../data/approval'
import { launches, type Launch } from '../data/plan'
import { isTask, nodesOf } from '../data/planNodes'
import { products } from '../data/product'
import { projects, type Project } from '../data/project'
import { projectTemplates } from '../data/projectTemplates'
import { tasks, type Task } from '../data/task'
import { fieldId } from '../data/templateParts'
import { messages } from '../store/messages'
import { dayFromNow, signedIn, testApp, type Browser, type ReplyData } from '../testing'

const OWNER = 102
const app = testApp()
const browsers = new Map<number, Promise<Browser>>()
/**
 * The map keeps the promise, not its result, so that calls made before the first sign-in has ended
 * share it too.
 */
const as = (userId: number) => {
  const browser = browsers.get(userId) ?? signedIn(app, app.world.user(userId)!.account)
  browsers.set(userId, browser)
  return browser
}
/**
 * These paths take a JSON body; `post` sends all others as a form. A path must be listed exactly
 * as it is passed to `post`.
 */
const TAKE_JSON = ['save', 'update', 'link/node/newTaskNode', 'link/node/point/approvalWithFormData']
const post = async (userId: number, path: string, body: Record<string, ReplyData>) =>
  (await as(userId))[TAKE_JSON.includes(path) ? 'json' : 'form'](`Api/workflow/${path}`, body)
const done = async (userId: number, path: string, body: Record<string, ReplyData>) => {
  // The reply's message is passed to `expect`, so a failure shows why the server refused.
  const { code, msg, data } = await post(userId, path, body)
  expect(code, msg).toBe(200)
  return data
}
const todos = async (userId: number, workflowId: number): Promise<string[]> =>
  (await done(userId, 'getMyTodo', { workflowId })).map(({ type, nodeId }: ReplyData) => `${type} ${nodeId}`)

const product = app.world.table(products).all()[0].id
const sample = projectTemplates.find(({ workflowName }) => workflowName === '样品申请')!
const answers = { [fieldId('product')]: product, [fieldId('sampleNum')]: 20, [fieldId('sendTo')]: '' }

async function create() {
  const { id, configId } = await done(OWNER, 'new', { workflowConfigId: sample.id })
  const body = { id, configId, workflowName: '新样品', data: answers }
  // Without answers the required fields are empty and the save is refused. The same id can still
  // be saved afterwards.
  expect((await post(OWNER, 'save', { ...body, data: {} })).msg).toBe('请完善带*项')
  // The app repeats a request whose reply was lost.
  await done(OWNER, 'save', body)
  await done(OWNER, 'save', body)
  // The tests keep this record and read its state again after later requests.
  return app.world.table(projects).find(id)!
}

/** Does what the project waits for, as the user who has to do it. */
async function doNext(project: Project) {
  // Takes the first node in plan order that can move. The test for open points is needed because a
  // finished node may still wait for a decision, which holds up the nodes after it.
  const node = nodesOf(app.world, project).find(
    ({ nodeState, points }) =>
      nodeState === 'WAITING' || nodeState === 'DOING' || points.some(({ pointState }) => pointState === '2'),
  )!
  // An open point goes first. Each call makes one decision, so a point that needs two users takes
  // two calls.
  const deciding = node.points.find(({ pointState }) => pointState === '2')
  if (deciding) {
    const user = deciding.pointUsers.find(({ status }) => status === '2')!
    return done(user.userId, 'link/node/point/approval', { pointId: deciding.id })
  }
  if (isTask(node)) {
    // Removes what the task requires before it can be finished.
    Object.assign(node, { taskPictureType: 0, taskAttachmentType: 0, authorities: [] })
    // A task takes two calls: the first starts it, the next one finds it in `DOING` and finishes
    // it.
    await done(node.taskExecutor, node.nodeState === 'WAITING' ? 'link/node/start' : 'link/node/finishTaskNode', {
      nodeId: node.nodeId,
    })
  } else await launch(node)
}

/** Launches an approval that a plan requires. Approvals have their own tests, so an approved one is linked. */
async function launch(node: Launch) {
  // Only an approval without a project will do, so the sample data needs a free approved one for
  // each launch in the plan.
  const approval = app.world
    .table(approvals)
    .ofFirm(node.accKey)
    .find(({ status, workflowId }) => status === '3' && !workflowId)!
  // The starter becomes the creator, so that they link an approval of their own.
  approval.createUser = node.starterId
  // Another user must be refused. If the owner is the starter, user 103 tries instead, so the
  // sender is never the starter.
  expect(
    (
      await post(OWNER === node.starterId ? 103 : OWNER, 'link/node/linkNodeWithApprovalInfo', {
        nodeId: node.nodeId,
        approvalInfoId: approval.id,
      })
    ).code,
  ).toBe(500)
  // The approval is already approved, so the first call also finishes the launch. The second finds
  // the same approval linked and must succeed, although the node no longer waits.
  const link = () =>
    done(node.starterId, 'link/node/linkNodeWithApprovalInfo', { nodeId: node.nodeId, approvalInfoId: approval.id })
  await link()
  // The reply was lost.
  await link()
}

test('a project runs from its form to the archive, and each user sees what they have to do', async () => {
  const project = await create()
  expect(nodesOf(app.world, project)).toHaveLength(sample.links.flatMap(({ nodes }) => nodes).length)
  // Without a start date nobody has anything to do yet. Setting one, even tomorrow's, puts the
  // first task on the owner's list.
  expect(await todos(OWNER, project.id)).toEqual([])

  await done(OWNER, 'update', { id: project.id, startDate: `${dayFromNow(1)} 09:00:00` })
  const [first] = nodesOf(app.world, project)
  expect(await todos(OWNER, project.id)).toEqual([`TASK ${first.nodeId}`])
  const overview = await (await as(OWNER)).form('Api/overview/findOverview', { workflowId: project.id })
  // `toMatchObject` compares the length of arrays, so this also proves that no other task is
  // waiting.
  expect(overview.data.taskWaitingList).toMatchObject([{ id: first.nodeId }])

  // The archive waits for tasks that users have added, too.
  await done(OWNER, 'link/node/newTaskNode', {
    projectId: project.relId,
    workflowLinkId: project.links[0].id,
    taskContent: '通知客户',
    taskExecutor: OWNER,
  })
  // Each round does one step. The limit of 30 ends the test if a step leaves the project where it
  // was, which would otherwise loop forever.
  for (let count = 0; project.workflowState !== '10'; count++) {
    expect(count).toBeLessThan(30)
    await doNext(project)
  }
  expect(nodesOf(app.world, project).every(({ nodeState }) => nodeState === 'FINISH')).toBe(true)
  // An archived project accepts no more answers, not even from its owner.
  expect((await post(OWNER, 'update', { id: project.id, data: { [fieldId('conclusion')]: '晚了' } })).code).toBe(500)

  const { content, totalElements } = (
    await (await as(OWNER)).json('Api/trends/queryPage', { workflowId: project.id, page: 1, rows: 100 })
  ).data
  // All events must fit on this page, because the next checks take the last entry as the oldest
  // and the first as the newest.
  expect(content).toHaveLength(totalElements)
  expect(content.at(-1)).toMatchObject({ type: 1, title: '新建项目', content: '陆知遥新建了项目' })
  expect(content[0].title).toBe('项目归档')
})

test('the form of a template may consist of the name alone', async () => {
  const template = { ...sample, id: 900, fields: sample.fields.slice(0, 1) }
  projectTemplates.push(template)
  // Later test files create their sample projects from the same templates.
  onTestFinished(() => void projectTemplates.pop())
  const { id, configId } = await done(OWNER, 'new', { workflowConfigId: template.id })
  // The name is sent as `workflowName`, outside `data`, so empty answers are complete here, unlike
  // in `create`.
  await done(OWNER, 'save', { id, configId, workflowName: '新项目', data: {} })
  expect(nodesOf(app.world, app.world.table(projects).find(id)!).length).toBeGreaterThan(0)
})

test('refused work is done and decided again, without users who have transferred their decision', async () => {
  const planOf = ({ workflowId }: Task) => nodesOf(app.world, app.world.table(projects).find(workflowId)!)
  // Looks for a task of an ongoing project that has a node after it and an undecided point on
  // which two users must agree. The node after it shows whether the plan goes on.
  const node = app.world
    .table(tasks)
    .all()
    .find(
      (task) =>
        planOf(task).at(-1) !== task &&
        app.world.table(projects).find(task.workflowId)!.workflowState === '05' &&
        task.points.some(
          ({ approvalWay, pointState, pointUsers }) =>
            approvalWay === 'AND' && pointState === '1' && pointUsers.length === 2,
        ),
    )!
  const project = app.world.table(projects).find(node.workflowId)!
  const plan = planOf(node)
  // Earlier nodes are finished and lose their points, so that only the chosen task can hold up the
  // plan.
  for (const before of plan.slice(0, plan.indexOf(node))) Object.assign(before, { nodeState: 'FINISH', points: [] })
  Object.assign(node, {
    nodeState: 'DOING',
    taskPictureType: 0,
    taskAttachmentType: 0,
    authorities: [],
  } satisfies Partial<Task>)
  const finish = () => done(node.taskExecutor, 'link/node/finishTaskNode', { nodeId: node.nodeId })
  const [point] = node.points
  const [one, other] = point.pointUsers.map(({ userId }) => userId)
  const decide = (userId: number, how: string, more: Record<string, ReplyData> = {}) =>
    post(userId, `link/node/point/${how}`, { pointId: point.id, ...more })
  const next = plan[plan.indexOf(node) + 1]

  await finish()
  // Finishing the task opens its point, but the next node has to wait for the decision.
  expect(next.nodeState).toBe('NOTBEGIN')
  // One refusal is enough, even where both users must agree. The task is open again, and the
  // second user comes too late.
  expect((await decide(one, 'reject')).code).toBe(200)
  expect([node.nodeState, point.pointState]).toEqual(['DOING', '4'])
  expect((await decide(other, 'approval')).msg).toBe('该审批已被处理')

  await finish()
  // The chosen colleague is not yet part of the project, so the transfer also has to let them in.
  const stranger = app.world
    .colleagues({ accKey: project.accKey })
    .find(
      ({ id, roleId }) =>
        roleId !== 1 &&
        ![project.chargeUser, ...project.participators.map(({ participator }) => participator)].includes(id),
    )!.id
  expect((await decide(other, 'turn', { userId: stranger })).code).toBe(200)
  expect((await decide(other, 'approval')).msg).toBe('您不是当前审批人')
  expect(await todos(stranger, project.id)).toEqual([`POINT ${node.nodeId}`])
  const message = app.world.table(messages).all().at(-1)!
  // The card names the first user and the new one. The user who handed the decision on is missing
  // from it.
  expect([message.userId, message.card.pointUsers]).toMatchObject([stranger, [{ userId: one }, { userId: stranger }]])

  // Only the fields that the point opens are stored.
  const [open, closed] = [point.authorities.find(({ authority }) => authority === 'W')!.fieldId, fieldId('product')]
  const before = project.data[closed]
  // The request succeeds although it contains a field that the point does not open; that field
  // keeps its former value.
  expect((await decide(one, 'approvalWithFormData', { data: { [open]: '可以继续', [closed]: product } })).code).toBe(
    200,
  )
  // The first user has agreed, but the new one has not, so the point stays open and the next node
  // does not start.
  expect([project.data[open], project.data[closed], point.pointState, next.nodeState]).toEqual([
    '可以继续',
    before,
    '2',
    'NOTBEGIN',
  ])
  // Now one user has agreed, one has handed on and the new one agrees, which settles the point and
  // lets the next node wait for its start.
  expect((await decide(stranger, 'approval')).code).toBe(200)
  expect([point.pointState, next.nodeState]).toEqual(['3', 'WAITING'])
})

test('users who decide about the result of an approval can read it, other members of the project cannot', async () => {
  // A refused request has no `data` and counts as 0 fields, so the number tells whether the user
  // can read the approval.
  const read = async (userId: number, id?: number) =>
    (await (await as(userId)).form('Api/approval/getApprovalDetails', { id: String(id) })).data?.fields.length ?? 0
  const { approvalId, points } = app.world
    .table(launches)
    .all()
    .find((node) => node.approvalId && node.points.length)!
  const { nodes, createUser } = app.world.table(approvals).find(approvalId)!
  // This user neither created the approval nor decides in it, so those roles cannot give access.
  const [other] = app.world.users.filter(
    ({ id, roleId }) =>
      roleId !== 1 && id !== createUser && !nodes.some(({ users }) => users.some(({ userId }) => userId === id)),
  )
  points[0].pointUsers = []
  expect(await read(other.id, approvalId)).toBe(0)
  // Only the entry among the point's users differs between the two reads, so it alone must open
  // the approval.
  points[0].pointUsers = [{ userId: other.id, status: '2' }]
  expect(await read(other.id, approvalId)).toBeGreaterThan(0)
})

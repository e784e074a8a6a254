/*
 * The tests sign in as different users, call the task endpoints and compare reply codes, messages
 * and stored records. One app serves them all, so what a test changes in its world stays changed
 * for the tests after it. Records are picked by conditions on a task and its project, and some are
 * then altered directly in the table to set up a case. Requests go through helpers that take the
 * acting user first, which lets one test play an executor, another member and an outsider in turn.
 */
import { beforeAll, expect, test } from 'vitest'
import { PROJECT_STATE } from '@/shared/nodes'
import { ENGINEERS } from '../data/people'
import { membersOf, projects, type Project } from '../data/project'
import { customTaskFields, tasks, type Task } from '../data/task'
import { fieldId } from '../data/templateParts'
import { messages } from '../store/messages'
import { signedIn, testApp, type Browser, type ReplyData, type TestApp } from '../testing'

/**
 * Assigned in `beforeAll`, so the helpers may read it only when they are called from within a
 * test.
 */
let app: TestApp
/**
 * Holds promises instead of finished browsers, so a second request for a user whose sign-in is
 * still running joins it and does not start another.
 */
const browsers = new Map<number, Promise<Browser>>()
beforeAll(() => {
  app = testApp()
})

/**
 * The promise is stored before anyone awaits it; later calls for the same user get the same
 * session.
 */
const as = (userId: number) => {
  const browser = browsers.get(userId) ?? signedIn(app, app.world.user(userId)!.account)
  browsers.set(userId, browser)
  return browser
}
/**
 * Counts only memberships of type '1'. This is narrower than `members`, which takes every type.
 */
const isMember = (project: Project, userId: number) =>
  membersOf(project).some(({ participator, participatorType }) => participator === userId && participatorType === '1')
const projectOf = ({ workflowId }: Task) => app.world.table(projects).find(workflowId)!
/**
 * `filter` makes a new array, so sorting it in place does not reorder the list that `all` returns.
 */
const planOf = ({ id }: Project) =>
  app.world
    .table(tasks)
    .all()
    .filter(({ workflowId }) => workflowId === id)
    .sort((a, b) => a.sort - b.sort)
/**
 * Returns the first fitting record itself, not a copy, so tests can change it and see what the
 * handlers changed. Without a match the result is undefined despite the assertion, and the test
 * fails where it first uses it.
 */
const task = (fits: (task: Task, project: Project) => boolean) =>
  app.world
    .table(tasks)
    .all()
    .find((each) => fits(each, projectOf(each)))!
/**
 * Keeps the order of `membersOf`; the test of new tasks relies on it when it takes the first id as
 * the owner.
 */
const members = (project: Project) => membersOf(project).map(({ participator }) => participator)
/**
 * Finds a user of the same firm who is not in the project, so a refusal comes from the missing
 * membership and not from the firm. Users with role 1 are left out.
 */
const stranger = (project: Project) =>
  app.world.users.find(
    ({ id, accKey, roleId }) => accKey === project.accKey && roleId !== 1 && !members(project).includes(id),
  )!.id

/**
 * Node endpoints address a task by its `nodeId`, which is a different number from the `id` that
 * `edit` uses. Forms carry texts, hence the conversion.
 */
const node = async (userId: number, operation: string, { nodeId }: Task) =>
  (await as(userId)).form(`Api/workflow/link/node/${operation}`, { nodeId: String(nodeId) })
/**
 * The project id is a fixed 1, whatever project the task is in: the handler finds the task by `id`
 * and leaves `projectId` out of its check of rights.
 */
const edit = async (userId: number, { id }: Task, change: object) =>
  (await as(userId)).json('Api/projectTask/edit', { id, projectId: 1, ...change })
const messagesOf = (type: number) =>
  app.world
    .table(messages)
    .all()
    .filter((message) => message.type === String(type))

test('only its executor can start and finish a task, and only with all that it requires', async () => {
  // The task must have a successor in the plan, so the one that gets finished here is not the last
  // in its project.
  const doing = task(
    (each, project) =>
      each.nodeState === 'DOING' &&
      project.workflowState === PROJECT_STATE.ongoing &&
      !!planOf(project)[planOf(project).indexOf(each) + 1],
  )
  const { taskExecutor: executor } = doing
  const project = projectOf(doing)
  const other = members(project).find((id) => id !== executor)!
  // Rewinds the task directly in the table. The picture and the remark are now the two things that
  // block finishing: no attachment is required, and there are no points. Authority '0' on the
  // empty remark makes it a required field.
  Object.assign(doing, {
    nodeState: 'WAITING',
    taskPictureType: 1,
    taskAttachmentType: 0,
    points: [],
    bizAttachmentList: [],
    taskRemark: '',
    authorities: [{ fieldCode: 'taskRemark', authority: '0' }],
  })

  // The other member is in the project but is not the executor, which is enough for a refusal.
  expect((await node(other, 'start', doing)).code).toBe(500)
  expect((await node(executor, 'finishTaskNode', doing)).msg).toBe('任务尚未开始')
  expect((await node(executor, 'start', doing)).code).toBe(200)
  // The first start moved the task to DOING, so the same request now fails on its state.
  expect((await node(executor, 'start', doing)).msg).toBe('任务已经开始')

  // The missing picture is reported before the missing remark, so the two are supplied one after
  // the other, with an attempt to finish after each.
  expect((await node(executor, 'finishTaskNode', doing)).msg).toBe('请上传图片后才能完成任务')
  const picture = { dicKey: 'velmor_sample-board-1.svg', dicValue: '图片', fieldCode: 'taskImage', fileType: '3' }
  expect((await edit(executor, doing, { bizAttachmentVoList: [picture] })).code).toBe(200)
  expect((await node(executor, 'finishTaskNode', doing)).msg).toBe('请完善带*项')
  expect((await edit(executor, doing, { taskRemark: '已复测' })).code).toBe(200)
  expect((await node(executor, 'finishTaskNode', doing)).code).toBe(200)
  expect((await node(executor, 'finishTaskNode', doing)).msg).toBe('任务已经完成')

  const { data } = await node(executor, 'get', doing)
  expect(data).toMatchObject({
    nodeState: 'FINISH',
    task: { taskState: '2', bizAttachmentList: [{ fieldCode: 'taskImage' }] },
  })
  expect(data.endDate).not.toBe('')
  expect(messagesOf(10).some(({ card }) => card.nodeId === doing.nodeId)).toBe(true)
})

test("each change of a task requires its right, but all users who see the task can fill in the firm's own fields", async () => {
  // The executor has to be an ordinary member, since the table below expects them to be refused
  // some changes. More than three members leave room for a second member without a role in the
  // task.
  const testTask = task(
    (each, project) =>
      each.nodeState === 'DOING' &&
      project.workflowState === PROJECT_STATE.ongoing &&
      !each.ifHide &&
      isMember(project, each.taskExecutor) &&
      members(project).length > 3,
  )
  const project = projectOf(testTask)
  // Not being executor, creator or participant, this user has nothing but membership in the
  // project to draw rights from.
  const member = members(project).find(
    (id) =>
      isMember(project, id) && ![testTask.taskExecutor, testTask.createUser, ...testTask.participants].includes(id),
  )!
  // The codes stand for the executor, the other member and the stranger. The last two rows fail
  // even for the executor, because `edit` accepts neither an executor nor a state; those have
  // endpoints of their own.
  const changes: [change: object, executor: number, member: number, stranger: number][] = [
    [{ taskContent: '第一行<br>第二行' }, 200, 500, 500],
    [{ labelColor: 3 }, 200, 500, 500],
    [{ version: '更新' }, 200, 200, 500],
    [{ ifHide: 1 }, 500, 500, 500],
    [{ taskExecutor: 101 }, 500, 500, 500],
    [{ nodeState: 'FINISH' }, 500, 500, 500],
  ]
  for (const [change, ...codes] of changes) {
    const answers = []
    // The requests run one after another in the order of the expected codes, so the answers can be
    // compared as a list.
    for (const userId of [testTask.taskExecutor, member, stranger(project)])
      answers.push((await edit(userId, testTask, change)).code)
    expect(answers, JSON.stringify(change)).toEqual(codes)
  }
  // The colour was posted as the number 3 and is read back as a text.
  expect((await node(testTask.taskExecutor, 'get', testTask)).data.task).toMatchObject({
    taskContent: '第一行<br>第二行',
    labelColor: '3',
  })
})

test("the options of the firm's own fields are posted as texts, which may be keys of others", async () => {
  const version = customTaskFields.find(({ formCode }) => formCode === 'version')!
  const { dictionaryList } = version
  // Gives key 1 the text '2' and key 2 the text '1'. The posted '1' is thus both the text of the
  // second option and the key of the first; the expected 2 shows that the text wins.
  version.dictionaryList = ['2', '1'].map((dicValue, i) => ({ dicKey: i + 1, dicValue }))
  const testTask = task((_, project) => project.workflowState === PROJECT_STATE.ongoing)
  await edit(101, testTask, { version: '1' })
  expect((await node(101, 'get', testTask)).data.version).toBe(2)
  // The field definitions belong to the imported module and not to the test app, so the former
  // options are put back.
  version.dictionaryList = dictionaryList
})

test('a new task is in its stage and can be started; if two users claim it, the first one gets it', async () => {
  const project = app.world
    .table(projects)
    .all()
    .find((each) => each.workflowState === PROJECT_STATE.ongoing && members(each).length > 3)!
  const [owner, first, second, third] = members(project)
  const body = {
    projectId: project.relId,
    templateId: 1,
    workflowLinkId: project.links[1].id,
    taskContent: '补测温升',
    projectTaskParticipatorList: [{ participator: third }],
  }
  const create = async (userId: number, more: object = {}) =>
    (await as(userId)).json('Api/workflow/link/node/newTaskNode', { ...body, ...more })
  expect((await create(stranger(project))).code).toBe(500)
  // A line break tag and white space alone do not count as content.
  expect((await create(owner, { taskContent: ' <br>\n' })).msg).toBe('请输入任务内容')
  expect((await create(owner, { taskExecutor: stranger(project) })).msg).toBe('请选择项目成员')
  // The end is 15 hours before the start, so the pair is refused, while the start alone is
  // accepted below.
  const [startTime, endTime] = ['2040-01-03 09:00:00', '2040-01-02 18:00:00']
  expect((await create(owner, { startTime, endTime })).msg).toBe('结束时间不能早于开始时间')
  expect((await create(owner, { startTime })).code).toBe(200)

  const { links } = (await (await as(first)).json('Api/workflow/get', { id: project.id, taskParam: null })).data
  expect(links[1].nodes.at(-1)).toMatchObject({
    nodeState: 'WAITING',
    // It has no deadline.
    alarmState: 'NORMAL',
    fromConfig: '0',
    task: { taskContent: '补测温升' },
  })
  // New records are appended, so the last one is the task just created. It has no executor yet,
  // which the claims below need.
  const created = app.world.table(tasks).all().at(-1)!
  // Moves only the end; it is refused because it lies before the start that was stored on
  // creation.
  const move = { id: created.nodeId, endDate: endTime }
  expect((await (await as(owner)).json('Api/workflow/link/node/changeTaskNodeWithAdventure', move)).code).toBe(500)

  const claim = async (userId: number): Promise<ReplyData> =>
    (await as(userId)).form('Api/projectTask/addTaskParticipator', {
      taskId: String(created.id),
      projectId: String(project.relId),
      participator: String(userId),
      participatorRole: '1',
    })
  // A user who may assign executors is not turned away when a task is taken, so a member of type
  // '5' is passed over and the next two members make the claims.
  const isLeader = membersOf(project)[1].participatorType === '5'
  const [one, other] = isLeader ? [second, third] : [first, second]
  // Array elements are evaluated from left to right, so the first claim is complete before the
  // second is sent.
  expect([(await claim(one)).code, (await claim(other)).msg]).toEqual([200, '任务已有执行者'])
  expect(created.taskExecutor).toBe(one)

  const urge = async (userId: number) =>
    (await as(userId)).json('Api/projectTask/sendUrge', { projectId: project.relId, nodeId: created.nodeId })
  expect((await urge(other)).code).toBe(200)
  expect(messagesOf(23).at(-1)).toMatchObject({ userId: one, card: { taskContent: '补测温升' } })
  expect((await node(other, 'deleteTaskNode', created)).code).toBe(500)
  expect((await node(owner, 'deleteTaskNode', created)).code).toBe(200)
  // The owner could read the task before, so this refusal shows that it is gone.
  expect((await node(owner, 'get', created)).code).toBe(500)
})

test('an archived project keeps its tasks and links as they are; other links can be removed', async () => {
  const old = task((each, project) => project.workflowState === PROJECT_STATE.archived && !!each.taskExecutor)
  // Set to DOING so that the state of the task would allow finishing and only the project stands
  // in the way.
  old.nodeState = 'DOING'
  expect((await node(old.taskExecutor, 'finishTaskNode', old)).msg).toBe('项目已归档无法修改任务状态')

  // Narrows the choice to milestones of engineers in projects with a demand field, where a linked
  // demand can be expected.
  const milestone = (state: string) =>
    task(
      (each, project) =>
        each.isMilestone === '1' &&
        project.workflowState === state &&
        fieldId('demand') in project.data &&
        ENGINEERS.includes(each.taskExecutor),
    )
  // Linked records are grouped by module code. A module without links has no entry, which counts
  // as an empty list.
  const demands = async (related: Task): Promise<ReplyData[]> =>
    (await node(related.taskExecutor, 'get', related)).data.relativeData[1002] ?? []
  const unrelate = async (userId: number, { id }: Task, demand: ReplyData) =>
    (await as(userId)).json('Api/bizRelative/delete', {
      mainBusinessCode: '1011',
      mainBusinessId: id,
      relativeBusinessCode: '1002',
      relativeBusinessId: demand.id,
    })
  const [running, archived] = [milestone(PROJECT_STATE.ongoing), milestone(PROJECT_STATE.archived)]
  const [demand] = await demands(running)
  expect((await unrelate(stranger(projectOf(running)), running, demand)).code).toBe(500)
  expect((await unrelate(running.taskExecutor, running, demand)).code).toBe(200)
  // The link is already removed, so repeating the request is refused and does not pass as a
  // success.
  expect((await unrelate(running.taskExecutor, running, demand)).msg).toBe('关联不存在或已被删除')
  expect(await demands(running)).toEqual([])
  expect((await unrelate(archived.taskExecutor, archived, (await demands(archived))[0])).msg).toBe(
    '项目已归档，不能删除归档前的关联',
  )
})

/*
 * Tests the project routes by sending requests as an administrator, a sales user, an engineer and
 * project owners, and comparing the replies with the records behind them. One app is built before
 * the tests and shared by all of them, including its tables. Several tests change records or field
 * definitions directly to set up a case, so a later test may meet data that an earlier one has
 * altered. Records are therefore chosen by their properties and not by fixed ids.
 */
import { beforeAll, expect, test } from 'vitest'
import { FIELD_TYPE } from '@/shared/fieldConf'
import { MEMBER_TYPE, PROJECT_STATE } from '@/shared/nodes'
import { customers } from '../data/customer'
import { demands } from '../data/demand'
import { isTask, nodesOf } from '../data/planNodes'
import { membersOf, memberTypeOf, projects, type Project } from '../data/project'
import { projectTemplates } from '../data/projectTemplates'
import { fieldId } from '../data/templateParts'
import { tasks, type Task } from '../data/task'
import { dayFromNow, signedIn, testApp, type Browser, type ReplyData, type TestApp } from '../testing'

/**
 * The ids of the users behind the accounts "sales" and "engineer". Tests pick records by these ids
 * and then send requests as these accounts, so the two must agree.
 */
const SALES = 102
const ENGINEER = 103

let app: TestApp
let admin: Browser
let sales: Browser
let engineer: Browser

beforeAll(async () => {
  // The app must exist before anyone can sign in to it. Promise.all keeps the order of the
  // accounts, which is what assigns each browser to the right variable.
  app = testApp()
  ;[admin, sales, engineer] = await Promise.all(['admin', 'sales', 'engineer'].map((account) => signedIn(app, account)))
})

/**
 * Returns the first match as the table's own record, so a test that changes it changes what the
 * app serves. Without a match the result is undefined in spite of the type, and the test fails
 * where it is first used.
 */
const project = (fits: (project: Project) => boolean) => app.world.table(projects).all().find(fits)!
const hasMember = (userId: number) => (candidate: Project) =>
  membersOf(candidate).some(({ participator }) => participator === userId)
const ownerOf = ({ chargeUser }: Project) => signedIn(app, app.world.user(chargeUser)!.account)
const task = (fits: (task: Task) => boolean) => app.world.table(tasks).all().find(fits)!

/**
 * Passes on only the data of the reply, which is undefined when the project is refused; the
 * membership test relies on that.
 */
const get = async (page: Browser, { id }: Project): Promise<ReplyData> =>
  (await page.json('Api/workflow/get', { id, taskParam: null })).data
const node = async (page: Browser, { nodeId }: Task): Promise<ReplyData> =>
  (await page.form('Api/workflow/link/node/get', { nodeId: String(nodeId) })).data
const search = async (page: Browser, searchKey: string): Promise<ReplyData[]> =>
  (await page.get('Api/workBench/searchMainNavigation', { searchKey })).data

test('only members and administrators find a project, in every list and search', async () => {
  const foreign = project((candidate) => !hasMember(SALES)(candidate))
  const { id, relId, workflowName, customerId, data } = foreign
  // Some of these replies identify a project by its id and others by its relId, so each place
  // states the number to look for.
  const places: [where: string, wanted: number, ids: (page: Browser) => Promise<unknown[]>][] = [
    ['search', id, async (page) => (await search(page, workflowName)).map(({ workflowId }) => workflowId)],
    [
      'choice',
      id,
      async (page) =>
        (await page.json('Api/workflow/queryDropDownListJurisdiction', { workflowName })).data.map(
          ({ key }: ReplyData) => key,
        ),
    ],
    [
      'relations',
      id,
      async (page) =>
        (
          (
            await page.json('Api/bizRelative/getAllRelative', {
              mainBusinessCode: '1007',
              mainBusinessId: data[fieldId('product')],
            })
          ).data['1022'] ?? []
        ).map((related: ReplyData) => related.id),
    ],
    [
      'customer',
      relId,
      async (page) =>
        (await page.get('Api/project/queryPage', { customerId: String(customerId) })).data.list.map(
          (row: ReplyData) => row.id,
        ),
    ],
    [
      'tasks',
      id,
      async (page) =>
        (await page.json('Api/workflow/link/node/', { workflowId: id })).data.list.map(
          ({ workflowId }: ReplyData) => workflowId,
        ),
    ],
    [
      'members',
      relId,
      async (page) =>
        (await page.get('Api/project/queryParticipator', { id: String(relId) })).data.map(
          ({ projectId }: ReplyData) => projectId,
        ),
    ],
  ]
  // The administrator's check comes first to show that the place does return this project;
  // otherwise an empty reply would pass as hidden from sales.
  for (const [where, wanted, ids] of places) {
    expect(await ids(admin), where).toContain(wanted)
    expect(await ids(sales), where).not.toContain(wanted)
  }
  // Either number of a project opens it, and the reply carries the id in both cases.
  for (const number of [id, relId]) expect((await get(admin, { ...foreign, id: number })).id).toBe(id)
  for (const number of [id, relId]) expect(await get(sales, { ...foreign, id: number })).toBeUndefined()
  // The discussion is looked up by the id of a point, so the task must have at least one.
  const { points } = task(({ workflowId, points: [point] }) => workflowId === id && !!point)
  const readDiscussion = async (page: Browser) =>
    (await page.get('Api/comment/queryPage', { businessCode: '1022', businessId: String(points[0].id) })).code
  expect([await readDiscussion(admin), await readDiscussion(sales)]).toEqual([200, 500])
  // A single task of a foreign project is not refused like the project itself: the reply arrives
  // with its content masked.
  expect(
    await node(
      sales,
      task(({ workflowId }) => workflowId === id),
    ),
  ).toMatchObject({ labelColor: '******', task: { taskContent: '******' } })
})

test('the plan of a project contains the same tasks as the task list', async () => {
  const testProject = project(hasMember(ENGINEER))
  const planned = (await get(engineer, testProject)).links
    .flatMap(({ nodes }: ReplyData) => nodes)
    .filter(({ nodeType }: ReplyData) => nodeType === 'TASK')
  const { list } = (await engineer.json('Api/workflow/link/node/', { workflowId: [testProject.id], rows: 100 })).data
  // A masked label colour marks a task whose content the engineer may not see.
  const open = planned.filter(({ labelColor }: ReplyData) => labelColor !== '******')
  const names = (rows: ReplyData[]) => rows.map(({ id, businessId, nodeState }) => [id, businessId, nodeState])
  // The task list runs in the opposite direction to the plan, and the order is compared too: tasks
  // 1, 2, 3 of the plan must be listed as 3, 2, 1.
  expect(names(list)).toEqual(names(open).reverse())
  const alone = await node(
    engineer,
    task(({ nodeId }) => nodeId === open[0].id),
  )
  expect(alone).toMatchObject({
    workflowId: testProject.id,
    workflowRelId: testProject.relId,
    linkName: testProject.links[0].linkName,
    task: { id: open[0].businessId, projectId: testProject.relId },
  })
  // The four numbers must differ, or a reply that puts one in the place of another could still
  // pass the comparison above.
  expect(new Set([alone.id, alone.businessId, alone.workflowId, alone.workflowRelId]).size).toBe(4)
})

test('a private task is masked for ordinary members, and neither search nor discussion reveals it', async () => {
  // The engineer must be an ordinary member without any part in the task, because its creator,
  // executor and participants are not the users whom this test is about.
  const hidden = task(
    ({ workflowId, createUser, taskExecutor, participants }) =>
      memberTypeOf(app.world.table(projects).find(workflowId)!, app.world.user(ENGINEER)!) === MEMBER_TYPE.member &&
      ![createUser, taskExecutor, ...participants].includes(ENGINEER),
  )
  hidden.ifHide = 1
  const rows = async (body: object): Promise<ReplyData[]> =>
    (await engineer.json('Api/workflow/link/node/', { rows: 1000, ...body })).data.list.filter(
      ({ id }: ReplyData) => id === hidden.nodeId,
    )
  // Without a filter the private task keeps its row, with masked values and no attachments.
  expect(await rows({})).toMatchObject([
    { taskContent: '******', nodeState: '******', participatorList: '******', bizAttachmentList: [] },
  ])
  // Filtering by the hidden text must find nothing, since even a masked row would confirm that the
  // guessed text is right.
  expect(await rows({ taskContent: hidden.taskContent })).toEqual([])
  expect(
    (await search(engineer, hidden.taskContent)).filter(
      ({ workflowLinkNodeId }) => workflowLinkNodeId === hidden.nodeId,
    ),
  ).toEqual([])
  expect((await node(engineer, hidden)).labelColor).toBe('******')
  expect(
    (await engineer.get('Api/comment/queryPage', { businessCode: '1011', businessId: String(hidden.id) })).code,
  ).toBe(500)
  // Users who lead the project can make the task public again, so they still see it.
  const owner = await ownerOf(app.world.table(projects).find(hidden.workflowId)!)
  expect((await node(owner, hidden)).task.taskContent).toBe(hidden.taskContent)
})

test('ordinary members do not learn the title of a private milestone, neither from overviews nor from messages', async () => {
  const testProject = project(
    (candidate) =>
      candidate.workflowState === PROJECT_STATE.ongoing &&
      memberTypeOf(candidate, app.world.user(ENGINEER)!) === MEMBER_TYPE.member,
  )
  const plan = nodesOf(app.world, testProject).filter(isTask)
  const next = plan.find(({ nodeState }) => nodeState !== 'FINISH')!
  // Turns the first unfinished task into a private milestone in progress. Its executor and creator
  // become the project's owner and its participants are emptied, so the engineer has no personal
  // claim to see it.
  Object.assign(next, {
    taskContent: '秘密里程碑',
    isMilestone: '1',
    ifHide: 1,
    nodeState: 'DOING',
    ...{ taskExecutor: testProject.chargeUser, createUser: testProject.chargeUser, participants: [] },
    ...{ taskPictureType: 0, taskAttachmentType: 0, authorities: [] },
  } satisfies Partial<Task>)
  // Counts how often the title occurs in all five replies together. Splitting a text gives one
  // part more than there are occurrences, so four occurrences make five parts and return 4.
  const learns = async (page: Browser) =>
    JSON.stringify([
      await page.json('Api/workflow/queryListByOptimize', { rows: 1000 }),
      await page.json('Api/workflow/queryList', { rows: 1000 }),
      await page.form('Api/overview/findOverview', { workflowId: testProject.id }),
      await page.form('Api/workflow/queryMilestonesTxtValue'),
      await page.json('Api/workBench/queryMessagePage', { rows: 1000 }),
    ]).split('秘密里程碑').length - 1
  const owner = await ownerOf(testProject)
  // The owner's count shows that these replies do carry the title, which gives the engineer's zero
  // its meaning.
  expect(await learns(owner)).toBeGreaterThan(3)
  expect(await learns(engineer)).toBe(0)
  expect((await owner.form('Api/workflow/link/node/finishTaskNode', { nodeId: next.nodeId })).code).toBe(200)
  // Counted again because finishing the task changes its state and must not bring the title to the
  // engineer by that route.
  expect(await learns(engineer)).toBe(0)
})

test('private answers in the form of a project are masked for users who do not lead it', async () => {
  const price = fieldId('targetPrice')
  // With a single participator there might be nobody but the owner, and no one to compare with.
  const testProject = project((candidate) => price in candidate.data && candidate.participators.length > 1)
  const { participator } = testProject.participators.find(({ participatorType }) => participatorType === '1')!
  const member = await signedIn(app, app.world.user(participator)!.account)
  const owner = await ownerOf(testProject)
  // The price appears twice in one reply, as a raw value in the form data and as text in the
  // field's value1. Both are returned, because masking only one would still reveal it. A price of
  // 12 gives the owner 12 and '12'.
  const shownPrice = async (page: Browser) => {
    const { fields, formData } = await get(page, testProject)
    return [formData.data[price], fields.find(({ id }: ReplyData) => id === price).value1]
  }
  expect(await shownPrice(owner)).toEqual([testProject.data[price], String(testProject.data[price])])
  expect(await shownPrice(member)).toEqual(['******', '******'])
})

test('users who change a row keep its private answers and the links that they cannot see', async () => {
  const { detailFields } = projectTemplates.flatMap(({ fields }) => fields).find(({ id }) => id === fieldId('rivals'))!
  const [model, price] = detailFields!
  const demand = { id: 'rivalDemand', type: FIELD_TYPE.link, label: '来源需求', businessCode: '1002' }
  // This column and the private flag go into the shared template definition, not into a copy, so
  // they apply to every request until they are removed at the end of the test.
  detailFields!.push(demand)
  price.isPrivate = '1'
  const testProject = project(
    (candidate) =>
      fieldId('rivals') in candidate.data &&
      candidate.workflowState !== PROJECT_STATE.archived &&
      memberTypeOf(candidate, app.world.user(SALES)!) === MEMBER_TYPE.member,
  )
  const hidden = app.world
    .table(demands)
    .all()
    .find(({ chargeUser, createUser }) => ![chargeUser, createUser].includes(SALES))!.id
  const row = (name: string, amount: number | '', link: number | '') => ({
    [model.id]: name,
    [price.id]: amount,
    [demand.id]: link,
  })
  // Against these stored rows, the request below leaves out A, sends B unchanged, renames C to C2
  // and adds D.
  testProject.data[fieldId('rivals')] = [row('A', 1, hidden), row('B', 2, hidden), row('C', 3, '')]
  // The app does not send masked values.
  const rivals = [
    { [model.id]: 'B', [demand.id]: String(hidden) },
    { [model.id]: 'C2', [demand.id]: '' },
    { [model.id]: 'D', [demand.id]: '' },
  ]
  expect(
    await sales.json('Api/workflow/update', { id: testProject.id, data: { [fieldId('rivals')]: rivals } }),
  ).toMatchObject({
    code: 200,
  })
  // Values that were not sent must follow their row and not its position. B moves from second to
  // first place and keeps 2 and its link, C2 takes over the 3 of C, and the new row D gets an
  // empty price, not the 1 of the removed A.
  expect(testProject.data[fieldId('rivals')]).toEqual([row('B', 2, hidden), row('C2', 3, ''), row('D', '', '')])
  // The added column is still the last one, so pop removes exactly that, and later tests see the
  // original definition.
  detailFields!.pop()
  delete price.isPrivate
})

test('only its owner can start a project, and only once; then its first task can be started', async () => {
  const waiting = project(({ workflowState }) => workflowState === PROJECT_STATE.notStarted)
  const owner = await ownerOf(waiting)
  const tomorrow = `${dayFromNow(1)} 09:00:00`
  const start = (page: Browser, startDate = tomorrow) => page.json('Api/workflow/update', { id: waiting.id, startDate })
  expect((await start(admin)).code).toBe(500)
  // A start date that cannot be read is refused, and the next check makes sure that neither failed
  // attempt has changed the state.
  expect((await start(owner, 'soon')).code).toBe(500)
  expect((await get(owner, waiting)).workflowState).toBe(PROJECT_STATE.notStarted)

  expect((await start(owner)).code).toBe(200)
  expect((await start(owner)).msg).toBe('项目已经开始')
  const { actualBeginDate, links } = await get(owner, waiting)
  expect(actualBeginDate).toBe(tomorrow)
  // Starting must open exactly one task; the others may not be waiting yet.
  expect(
    links.flatMap(({ nodes }: ReplyData) => nodes).filter(({ nodeState }: ReplyData) => nodeState === 'WAITING'),
  ).toHaveLength(1)
  const [found] = await search(owner, waiting.workflowName)
  expect(found.workflowState).not.toBe(PROJECT_STATE.notStarted)
})

test('users can link a project only to records that they can see, but keep the links of others', async () => {
  const field = fieldId('demand')
  const testProject = project(
    ({ chargeUser, data, workflowState }) =>
      chargeUser === SALES && field in data && workflowState !== PROJECT_STATE.archived,
  )
  const hidden = app.world
    .table(demands)
    .all()
    .find(({ chargeUser, createUser }) => ![chargeUser, createUser].includes(SALES))!
  const link = () => sales.json('Api/workflow/update', { id: testProject.id, data: { [field]: String(hidden.id) } })
  // The refusal names the label of the field at fault, and toMatch with a string accepts it
  // anywhere in the message.
  expect((await link()).msg).toMatch('来源需求')
  // Once the record already holds this link, the same request only keeps what is there and must
  // pass, although sales still cannot see the demand.
  testProject.data[field] = hidden.id
  expect((await link()).code).toBe(200)
})

test('a project belongs to the customer in its form', async () => {
  const field = fieldId('customer')
  const testProject = project(({ data, workflowState }) => field in data && workflowState !== PROJECT_STATE.archived)
  // The customer must differ from the present one, or the project would be in that customer's list
  // without any change.
  const { id } = app.world
    .table(customers)
    .all()
    .find((customer) => customer.id !== testProject.customerId)!
  expect((await admin.json('Api/workflow/update', { id: testProject.id, data: { [field]: String(id) } })).code).toBe(
    200,
  )
  const { list } = (await admin.get('Api/project/queryPage', { customerId: String(id) })).data
  expect(list.map((row: ReplyData) => row.id)).toContain(testProject.relId)
})

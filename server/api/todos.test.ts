/*
 * The tests read the to-do list of the signed-in user, act on an entry and read the list again to
 * compare entries and counters. Each test builds its own app, so the changes of one do not reach
 * the others.
 */
import { expect, test } from 'vitest'
import { tasks } from '../data/task'
import { signedIn, testApp, type Browser, type ReplyData } from '../testing'

const todos = async (page: Browser): Promise<ReplyData> => (await page.get('Api/workBench/getToDoByUser')).data

test('a decided approval leaves the to-do list, and its launcher gets a message with the result', async () => {
  const app = testApp()
  const admin = await signedIn(app, 'admin')
  const head = await signedIn(app, 'chengyue')
  // Counts the launcher's unread messages of type 17. `total` is compared, so the page size of 20
  // does not matter.
  const results = async () =>
    (await head.json('Api/workBench/queryMessagePage', { page: 1, rows: 20, type: '17', isRead: '0' })).data.total
  const { list, statistical } = await todos(admin)
  // The same object is used below to leave this entry out of the old list, so it must come from
  // `list` itself.
  const mine = list.find(({ approvalName, userName }: ReplyData) => approvalName === '出差申请' && userName === '程越')
  expect(statistical.stayApprovalNum).toBe(list.filter(({ toDoType }: ReplyData) => toDoType === 'APPROVAL').length)
  // Taken before the decision, because the launcher may already have unread results.
  const before = await results()

  const { approvalId, flowId } = mine
  expect((await admin.json('Api/approval/flowAgree', { approvalId, flowId })).code).toBe(200)
  const after = await todos(admin)
  // The rest of the list must stay as it was, including its order.
  expect(after.list).toEqual(list.filter((each: ReplyData) => each !== mine))
  expect(after.statistical).toEqual({ ...statistical, stayApprovalNum: statistical.stayApprovalNum - 1 })
  expect(await results()).toBe(before + 1)
})

test('tasks without a date come last', async () => {
  const app = testApp()
  const engineer = await signedIn(app, 'engineer')
  const first = (await todos(engineer)).list.find(({ toDoType }: ReplyData) => toDoType === 'TASK')
  // Clears the deadline directly in the table. The entry was the first task in the list, so its
  // move to the end is caused by the missing date.
  Object.assign(app.world.table(tasks).where('nodeId', first.nodeId)[0], { previewOvertimeDate: '' })
  expect((await todos(engineer)).list.at(-1).id).toBe(first.id)
})

test('a task can be started with the id from the to-do list', async () => {
  const engineer = await signedIn(testApp(), 'engineer')
  const { list, statistical } = await todos(engineer)
  // The list mixes kinds of entries, so the type is checked along with the state.
  const waiting = list.find(({ toDoType, nodeState }: ReplyData) => toDoType === 'TASK' && nodeState === 'WAITING')
  // For a task, `businessId` holds the id of its node, which is what `start` expects.
  expect((await engineer.form('Api/workflow/link/node/start', { nodeId: String(waiting.businessId) })).code).toBe(200)
  const after = await todos(engineer)
  // Starting moves the task from one counter to the other: one more in progress, one fewer not
  // begun.
  expect(after.statistical).toMatchObject({
    doingTaskNum: statistical.doingTaskNum + 1,
    notBeginTaskNum: statistical.notBeginTaskNum - 1,
  })
  // A started task is still to be done, so the list of its project must contain it. Type and id
  // are joined into one text to match both on the same entry.
  const inProject = (await engineer.form('Api/workflow/getMyTodo', { workflowId: String(waiting.workflowId) })).data
  expect(inProject.map(({ type, businessId }: ReplyData) => `${type} ${businessId}`)).toContain(
    `TASK ${waiting.businessId}`,
  )
})

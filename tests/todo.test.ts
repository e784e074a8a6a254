/*
 * Works through the to-do cards on the board and the message window while requests get lost,
 * replies are held back or the network is cut. Some tests change the server's world directly,
 * which the page cannot show before it loads the board again. Holding `getToDoByUser` keeps old
 * cards on screen for as long as a test needs them, and calling the function that `hold` returned
 * lets the board catch up. The place of these calls among the clicks therefore decides what the
 * page knows at each step.
 */
import { DECISION } from '@/shared/approvals'
import { approvals } from '../server/data/approval'
import { launches } from '../server/data/plan'
import { projects } from '../server/data/project'
import { tasks } from '../server/data/task'
import { comments } from '../server/store/comments'
import { expect, sample, test, window } from './app.ts'
import { hold, loseReply, loseRequest, NO_REPLY } from './connection.ts'
import { waitingLaunch } from './tasks.ts'

/**
 * The card shows this text and the approval in the world has it as its title, so the tests can
 * find both by it.
 */
const TRIP = '程越提交的出差申请'

test("an approval is decided on its card; the counter and the user's other phone are updated", async ({
  app: page,
  context,
  server: { world },
  signedIn,
}) => {
  const other = await signedIn('admin')
  const counter = page.getByRole('button', { name: /待审批/ })
  const card = page.locator('.todo', { hasText: TRIP })
  await counter.click()
  // The text of the button starts with the number. `Number.parseInt` reads those digits and
  // ignores the label behind them.
  await expect(page.locator('.todo')).toHaveCount(Number.parseInt(await counter.innerText()))
  const waiting = Number.parseInt(await counter.innerText())

  // The second session must have loaded the card before the decision. If it loaded later, its
  // counter would be right without ever having been updated.
  await expect(other.locator('.todo', { hasText: TRIP })).toBeAttached()

  // The opinion on a refusal that was lost does not belong to the agreement.
  await card.getByRole('button', { name: TRIP }).click()
  await page.getByRole('button', { name: '拒绝' }).last().click()
  await page.getByRole('textbox', { name: '确认拒绝' }).fill('预算不足，不同意')
  // Only the refusal itself is lost. The opinion travels separately, so it is already among the
  // comments when the error appears.
  await loseRequest(context, 'Api/approval/flowRefuse')
  await page.getByRole('button', { name: '确认拒绝' }).click()
  await expect(page.getByRole('status')).toHaveText(NO_REPLY)
  // Reads the table anew on each call, because the answer has to change from true to false during
  // the test.
  const isWritten = () =>
    world
      .table(comments)
      .all()
      .some(({ commentContent }) => commentContent === '预算不足，不同意')
  expect(isWritten()).toBe(true)
  // Leaves the refusal and then the opened approval, so that the card can be used again.
  await page.goBack()
  await page.goBack()

  await card.getByRole('button', { name: '同意' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(card).toHaveCount(0)
  // The agreement has to remove the opinion that the lost refusal left behind.
  expect(isWritten()).toBe(false)
  // With 5 waiting before, the text must now start with 4. The label after the number is left
  // open.
  await expect(counter).toHaveText(new RegExp(`^${waiting - 1}`))
  await expect(other.getByRole('button', { name: /待审批/ })).toHaveText(new RegExp(`^${waiting - 1}`))
})

test('approval points: one is opened and decided on its card, one is handed on', async ({
  app: page,
  context,
  server: { world },
}) => {
  const { id: userId, accKey } = world.users.find(({ account }) => account === 'admin')!
  // Takes a launch that already has an approval and at least one point, since the points below are
  // copied from its first one.
  const node = world
    .table(launches)
    .ofFirm(accKey)
    .find(({ approvalId, points }) => approvalId && points.length)!
  world.table(projects).find(node.workflowId)!.workflowState = '05'
  const [point] = node.points
  const waiting = { ...point, pointState: '2' as const, startDate: '2020-01-01 09:00:00' }
  // A function, so that each point gets an array and a user object of its own. Spreading `waiting`
  // copies only the top level, and a shared object would carry a decision on one point over to the
  // others.
  const pointUsers = () => [{ userId, status: '2' as const }]
  // The first copy keeps the id of the original and the others get new ones. Only the second keeps
  // the original's authorities: below, one agreement goes through at once, while another asks for
  // a form first.
  node.points = [
    { ...waiting, pointUsers: pointUsers(), authorities: [] },
    { ...waiting, pointUsers: pointUsers(), id: world.nextId() },
    { ...waiting, pointUsers: pointUsers(), authorities: [], id: world.nextId() },
  ]
  // The points were changed in the world only, so the page has to load the board again to show
  // them.
  await page.reload()
  const cards = page.locator('.todo', { hasText: `发起的${node.nodeName}, 需要您审批` })
  await expect(cards).toHaveCount(3)
  // The whole text of a card opens it.
  await cards.first().locator('dt').click({ force: true })
  await expect(window(page, 'approval_detail_win').getByText('来自项目')).toBeVisible()
  await page.goBack()
  // The next one can be decided before the board has loaded again.
  const release = await hold(context, 'getToDoByUser')
  await cards.first().getByRole('button', { name: '同意' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  // The reply with the new board is still held, so the count can fall only if the page removes the
  // decided card by itself.
  await expect(cards).toHaveCount(2)

  await cards.first().getByRole('button', { name: '同意' }).click()
  await page.getByRole('button', { name: '填写表单' }).click()
  // Let go only after the next decision has begun, so the fresh board arrives while the form is in
  // use and must not disturb it.
  release()
  await window(page, 'project_form_win').getByRole('button', { name: '转交' }).click()
  const picker = window(page, 'project_member_win')
  await picker.locator('.choice', { hasNotText: '沈砚秋' }).first().click()
  await picker.getByRole('button', { name: '提交' }).click()
  await expect(cards).toHaveCount(1)
  await expect(window(page, 'project_form_win')).toHaveCount(0)

  // Here the reply is lost and not the request. The rejection has reached the server, so the card
  // must go even though the page reports that no answer came.
  await loseReply(context, 'Api/workflow/link/node/point/reject')
  await cards.getByRole('button', { name: '拒绝' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByRole('status')).toHaveText(NO_REPLY)
  await expect(cards).toHaveCount(0)
})

test('what has been done elsewhere is not done again from an old card', async ({
  app: page,
  context,
  server: { world },
}) => {
  const launch = waitingLaunch(world, 101)
  const task = sample(world, tasks, ({ nodeState }) => nodeState === 'WAITING')
  task.taskExecutor = 101
  await page.reload()
  const card = (text: string) => page.locator('.todo', { hasText: text })
  const button = page.getByRole('button', { name: '去发起' })
  await button.click()
  // Shows that the button does open this window while the launch is still waiting; the check near
  // the end relies on that.
  await expect(window(page, 'approval_add_win').getByText(launch.approvalConfig!.approvalName)).toBeVisible()
  await expect(card(task.taskContent)).toBeAttached()

  // Has to come before the changes below. Otherwise a board that loads in between would replace
  // the old cards that the test wants to press.
  const release = await hold(context, 'getToDoByUser')
  launch.nodeState = task.nodeState = 'DOING'
  for (const { title, nodes } of world.table(approvals).all())
    if (title === TRIP) for (const { users } of nodes) for (const user of users) user.status = DECISION.agreed
  await page.goBack()
  for (const old of [
    button,
    card(task.taskContent).getByRole('button', { name: '开始' }).last(),
    card(TRIP).getByRole('button', { name: '同意' }),
  ]) {
    await old.click()
    await expect(page.getByRole('status')).toHaveText('该事项已被处理')
    // Waits for the message to disappear, or the next round could pass on the message of the round
    // before.
    await expect(page.getByRole('status')).toHaveCount(0)
  }
  // The old launch card must give the message only and not open its window again.
  await expect(window(page, 'approval_add_win')).toHaveCount(0)
  release()
  await expect(button).toHaveCount(0)
})

test('the number of unread messages is updated everywhere', async ({ app: page, context }) => {
  const bell = page.getByRole('button', { name: /^消息/ })
  // Waits for a digit, because `Number.parseInt` would return NaN for a label without a number.
  await expect(bell).toHaveText(/\d/)
  const unread = Number.parseInt((await bell.innerText()).trim())
  await bell.click()
  const centre = window(page, 'get_message_win')
  // The first attempt to mark a message as read is lost, and the same click is then repeated. With
  // 7 unread the heading must show 6 afterwards, so the failed attempt may not be counted.
  await loseRequest(context, 'Api/workBench/updateIsRead')
  await centre.getByText('未读', { exact: true }).first().click()
  await expect(page.getByRole('status')).toHaveText(NO_REPLY)
  await centre.getByText('未读', { exact: true }).first().click()
  await expect(centre.getByRole('heading', { name: `提醒(${unread - 1})` })).toBeVisible()
  await expect(centre.getByText('已读', { exact: true }).first()).toBeVisible()
  await centre.getByRole('checkbox', { name: '只看未读' }).click()
  await expect(centre.getByText('已读', { exact: true })).toHaveCount(0)
  await centre.getByRole('button', { name: '全部标记已读' }).click()
  // The exact name has no number in brackets, so nothing is unread any more.
  await expect(centre.getByRole('heading', { name: '提醒', exact: true })).toBeVisible()

  await centre.getByRole('button', { name: '筛选' }).click()
  await window(page, 'get_message_filter_win').getByRole('button', { name: '有人@我', exact: true }).click()
  // The box for unread messages is still ticked and all are read, so the list is empty. Clearing
  // the box below brings the read ones back.
  await expect(centre.getByText('没有相关内容')).toBeVisible()
  await centre.getByRole('checkbox', { name: '只看未读' }).click()
  await centre.locator('.message', { hasText: '有人@我' }).getByRole('link').first().click()
  // Matches the start of the value, so anything that follows the page name does not matter.
  const demand = page.locator('[data-window^="need_detail_win"]')
  await demand.getByRole('button', { name: '返回' }).click()
  await expect(demand).toHaveCount(0)
  await centre.getByRole('button', { name: '返回' }).click()
  // A string must match the whole name here, so this also proves that the bell has lost its
  // number.
  await expect(bell).toHaveAccessibleName('消息')
})

test('offline, the board shows the last known to-dos and retries on a tap', async ({ app: page, context }) => {
  const cards = page.locator('.todo')
  // The board must have loaded once while online, or there would be no last content to show.
  await expect(cards.first()).toBeVisible()
  // Blocks only the calls to the API, so the page itself can still be reloaded.
  await context.route('**/Api/**', (route) => route.abort())
  await page.reload()
  const old = page.getByRole('button', { name: '未能更新，以下是上次的内容，点按重试' })
  await expect(old).toBeVisible()
  await expect(cards.first()).toBeVisible()
  // The board may also load by itself.
  const arrive = await hold(context, 'getToDoByUser')
  // The hold above is in place before the block is lifted. A board that loads by itself could
  // otherwise succeed first and remove the button before the tap.
  await context.unroute('**/Api/**')
  const retry = page.waitForRequest('**/getToDoByUser')
  await old.click()
  await retry
  arrive()
  await expect(old).toHaveCount(0)
  await expect(cards.first()).toBeVisible()
})

test('a long board keeps loading during fast swipes', async ({ app: page, context }) => {
  const list = Array.from({ length: 90 }, (_, i) => ({
    toDoType: 'TASK',
    id: i + 1,
    nodeState: 'DOING',
    taskContent: `第${i + 1}项`,
  }))
  await context.route('**/getToDoByUser', (route) =>
    route.fulfill({ json: { code: 200, data: { list, statistical: {} } } }),
  )
  await page.reload()
  await expect(page.locator('.todo', { hasText: '第10项' })).toBeAttached()
  // Runs inside the page to scroll once per animation frame, which separate calls from the test
  // could not ensure. The end of the list moves down as cards are added, so it is brought into
  // view again each time.
  await page.locator('.list-end').evaluate(async (end) => {
    for (let frame = 0; frame < 300; frame++) {
      end.scrollIntoView()
      // The promise hands its resolve function to `requestAnimationFrame`, which calls it in the
      // next frame.
      await new Promise(requestAnimationFrame)
    }
  })
  await expect(page.locator('.todo')).toHaveCount(90)
})

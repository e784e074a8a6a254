/*
 * Takes tasks through their life, from creation over editing, starting and finishing to deletion,
 * and checks that no input is lost when requests fail or replies are late. The tests act in the
 * browser but also read and prepare the tables of the test server directly through its world
 * object. Helpers hold or lose single requests and replies, so each test fixes the order in which
 * the app learns of its own changes. Such a fault has to be in place before the action that causes
 * the request.
 */
import type { Locator, Page } from '@playwright/test'
import dayjs from 'dayjs'
import { BUGS, TASKS, WORKFLOWS } from '@/shared/modules'
import { MEMBER_TYPE } from '@/shared/nodes'
import { projects } from '../server/data/project'
import { relations } from '../server/data/relations'
import { tasks } from '../server/data/task'
import type { ParamsOf } from '../src/kit/pages'
import { choose, drag, expect, openWin, test, window } from './app.ts'
import { hold, holdReply, loseReply, loseRequest, NO_REPLY } from './connection.ts'
import { myTask, ongoingProject, openTask } from './tasks.ts'

/** Returns an active project and its template. */
async function runningProject(page: Page) {
  // Posts to the workflow interface and unwraps the data field of the reply.
  const ask = async (path: string, data: object) =>
    (await (await page.request.post(`/Api/workflow/${path}`, { data })).json()).data
  const templates = (await (await page.request.get('/Api/workflow/config/getTemplateFromWorkflowSimple')).json()).data
  // Templates are tried in turn, and one without a suitable project is passed over.
  for (const { id: configId, workflowName: template } of templates) {
    const project = (await ask('getProjectByConfigIdForUser', { configId })).find(
      (one: { workflowState: string }) => one.workflowState === '05',
    )
    if (!project) continue
    // A project has two ids: the workflow is asked for by id, its participants by relId.
    const { relId, linkList } = await ask('getProject', { workflowId: project.id })
    const { data } = await (await page.request.get(`/Api/project/queryParticipator?id=${relId}`)).json()
    const members: string[] = data.map((member: { participatorName: string }) => member.participatorName)
    return {
      template,
      name: project.workflowName,
      stage: linkList[0].linkName,
      colleague: members.find((name) => name !== '顾听澜')!,
    }
  }
  throw new Error('There is no such project')
}

test.describe('an engineer', () => {
  test.use({ account: 'engineer' })

  test('adds a task, starts it, and finishes it when all required fields are filled in', async ({
    app: page,
    context,
    server,
  }) => {
    // Triples the time limit for this long sequence.
    test.slow()
    const { template, name, stage, colleague } = await runningProject(page)
    await openWin(page, 'task_fast_add_win')
    // The three choices are made in this order, and the last one leads to the form. Exact names
    // keep a name from matching a longer one that contains it.
    for (const choice of [template, name, stage])
      await window(page, 'task_fast_add_win').getByRole('button', { name: choice, exact: true }).click()

    const form = window(page, 'task_add_win')
    await form.getByRole('textbox', { name: '任务内容' }).fill('补测纹波\n高温再来一次')
    await choose(form.getByRole('button', { name: /^执行者/ }), '顾听澜')
    const thisYear = new Date().getFullYear()
    // Works on the form and on the finished task alike. The first 确认 closes the choice of the
    // date, the second that of the time. The dialogs are looked up in the page, because they are
    // not inside the given place.
    const setDate = async (place: Locator, label: string, year: number) => {
      await place.getByRole('button', { name: label }).click()
      await page.getByRole('button', { name: String(year), exact: true }).click()
      await page.getByRole('button', { name: '确认' }).click()
      await page.getByRole('button', { name: '确认' }).click()
    }
    await setDate(form, '开始时间', thisYear)
    // The server suggests the other date.
    await expect(form.getByRole('button', { name: /截止时间 20/ })).toBeVisible()
    // Requires the digits 20 after the label, so a button that has no date yet does not match.
    const dates = form.getByRole('button', { name: /(开始|截止)时间 20/ })
    const [start, end] = (await dates.allInnerTexts()).map((date) => Date.parse(date))
    expect(end).toBeGreaterThan(start)
    await form.getByRole('button', { name: /^字段设置/ }).click()
    // Makes the remark required, which is why the task cannot be finished further down until it
    // has one.
    await page.getByRole('checkbox', { name: '备注必填' }).click()
    await page.getByRole('button', { name: '保存' }).click()
    await form.getByRole('button', { name: '创建' }).click()
    await expect(form).toHaveCount(0)

    // The newest row is the task just created. The server changes this same object later, so the
    // checks below can poll it for stored values.
    const added = server.world.table(tasks).all().at(-1)!
    expect(Date.parse(added.previewOvertimeDate)).toBe(end)
    const { id, accKey, createUser, createTime } = added
    const subProject = server.world
      .table(projects)
      .all()
      .find(({ chargeUser }) => chargeUser === createUser)!
    // Puts two relations straight into the server's table, one to a project and one to a bug. They
    // are the two that the task shows and the test deletes.
    for (const [code, relatedId] of [
      [WORKFLOWS, subProject.id],
      [BUGS, 3],
    ] as const)
      server.world.table(relations).add({
        accKey,
        createUser,
        createTime,
        mainBusinessCode: TASKS,
        mainBusinessId: id,
        relativeBusinessCode: code,
        relativeBusinessId: relatedId,
      })
    await openWin(page, 'task_list_win')
    const list = window(page, 'task_list_win')
    await list.getByPlaceholder('搜索').fill('补测纹波')
    await list.getByRole('cell', { name: /补测纹波/ }).click()

    const task = window(page, 'task_detail_win')
    // Buttons of questions and menus are looked up in the whole page, as they need not be inside
    // the task window.
    const answer = (name: string) => page.getByRole('button', { name, exact: true }).click()
    await expect(task.getByLabel('任务标题')).toHaveValue('补测纹波\n高温再来一次')
    const executor = task.getByRole('button', { name: /^执行者/ })
    await choose(executor, colleague)
    await expect(executor).toContainText(colleague)
    await choose(executor, '顾听澜')
    await expect(executor).toContainText('顾听澜')

    await setDate(task, '截止时间', thisYear + 1)
    // A task ends on a working day, which may be up to two days earlier.
    await expect.poll(() => dayjs(added.previewOvertimeDate).diff(end, 'day')).toBeGreaterThanOrEqual(363)
    // The time of day must survive the change: 18:00:00 passes, while midnight, 00:00:00, does
    // not.
    expect(added.previewOvertimeDate).toMatch(/ (?!00).*:00$/)
    await task.getByRole('button', { name: /^参与者/ }).click()
    const participant = window(page, 'task_member_win').getByRole('button', { name: colleague })
    // The second tap takes back the first, so the task keeps its participants.
    for (const isChosen of ['true', 'false']) {
      await participant.click()
      await expect(participant).toHaveAttribute('aria-pressed', isChosen)
    }
    await page.goBack()
    await task.getByRole('button', { name: '催办' }).click()
    await expect(page.getByText('您已发送催办')).toBeVisible()
    await task.getByRole('button', { name: '2个关联内容' }).click()
    const related = window(page, 'task_relation_list_win')
    // Counts what is left after each deletion. The first row is another one in each round, so its
    // position is measured again.
    for (const left of [1, 0]) {
      const { x, y } = (await related.locator('.related').first().boundingBox())!
      // Dragging the row 200 pixels to the left gives access to its delete button.
      await drag(page, [x + 250, y + 30], [x + 50, y + 30])
      await related.getByRole('button', { name: '删除' }).first().click()
      await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).click()
      await expect(related.locator('.related')).toHaveCount(left)
    }
    await page.goBack()
    await expect(task.getByText('个关联内容')).toHaveCount(0)

    await task.getByRole('checkbox', { name: '待开始' }).click()
    await answer('确定')
    // The box now bears the name of the new state, and ticking it would finish the task. The empty
    // remark prevents this.
    await task.getByRole('checkbox', { name: '进行中' }).click()
    await expect(page.getByText('请完善带*项')).toBeVisible()

    // Input that has not left its field yet is saved, too, also after a failed request.
    await page.route('**/projectTask/edit', (route) => route.abort(), { times: 1 })
    await task.getByRole('textbox', { name: '备注' }).fill('测试点<A>与<B>之间<b>42</b>mV')
    // Moving to this field makes the remark leave its own, which sends the request that fails. The
    // new text is still in its field when the task is finished. The angle brackets in the remark
    // must come back as plain characters.
    await task.getByRole('textbox', { name: '测试地点' }).fill('三楼实验室')
    await expect(task.locator('.form-field', { hasText: '备注' }).getByRole('alert')).toHaveText('没有收到回复')
    await task.getByRole('checkbox', { name: '进行中' }).click()
    await answer('确定')
    await expect(task.getByRole('checkbox', { name: '已完成' })).toBeChecked()
    await expect(task.getByRole('textbox', { name: '备注' })).toHaveValue('测试点<A>与<B>之间<b>42</b>mV')

    // The user need not wait for a server that does not reply. What it has not stored is restored.
    await loseRequest(context, 'projectTask/edit')
    // The request is held while the window closes and is lost only when lose is called, so the app
    // has no answer at the time of closing.
    const lose = await hold(context, 'projectTask/edit')
    const place = task.getByRole('textbox', { name: '测试地点' })
    await place.fill('二楼')
    await task.getByRole('button', { name: '返回' }).click()
    await expect(task).toHaveCount(0)
    lose()
    await list.getByRole('cell', { name: /补测纹波/ }).click()
    await expect(place).toHaveValue('二楼')
    // The restored text is marked as not saved, and it reaches the server only with the tap on 保存.
    await expect(task.getByRole('alert')).toHaveText('尚未保存')
    await task.getByRole('button', { name: '保存' }).click()
    await expect.poll(() => added).toMatchObject({ testSite: '二楼' })
    await task.getByRole('button', { name: '返回' }).click()
    await expect(task).toHaveCount(0)

    await list.getByRole('cell', { name: /补测纹波/ }).click()
    await task.getByRole('button', { name: '更多' }).click()
    await answer('删除')
    await answer('确定')
    await expect(task).toHaveCount(0)
    await expect(list.getByRole('cell', { name: /补测纹波/ })).toHaveCount(0)
  })
})

test('changes of a task show and count while it loads again', async ({ app: page, context, server: { world } }) => {
  // Two participants are needed, because they are removed one by one below.
  const [first, second] = ongoingProject(world).participators.map(({ participator }) => participator)
  const task = await openTask(page, world, { nodeState: 'WAITING', participants: [first, second] })
  const answer = page.getByRole('alertdialog').getByRole('button', { name: '确定' })

  // After a start without a reply, the same tap does not finish the task.
  const reconnect = await hold(context, 'Api/workBench/getIsReadNum')
  // The server carries out the start, but the app does not hear of it. To the user the task still
  // seems to be waiting, so a second tap is natural.
  await loseReply(context, 'Api/workflow/link/node/start')
  const start = task.getByRole('checkbox', { name: '待开始' })
  await start.click()
  await answer.click()
  await expect(page.getByRole('status')).toHaveText(NO_REPLY)
  await start.click()
  await expect(task.getByRole('checkbox', { name: '进行中' })).toBeVisible()
  // Work must have ended before the absence of a question means anything.
  await expect(page.getByRole('progressbar')).toHaveCount(0)
  await expect(answer).toHaveCount(0)
  reconnect()

  const reload = await hold(context, 'Api/workflow/link/node/get')

  // From here on the task cannot be loaded again until reload is called, so the page has to show
  // the changes from what it knows itself.
  const executor = task.getByRole('button', { name: /^执行者/ })
  await choose(executor, world.nameOf(first))
  await expect(executor).toContainText(world.nameOf(first))
  await task.getByRole('button', { name: '更多' }).click()
  await page.getByRole('button', { name: '设置成员可见' }).click()
  // The server's value is converted, so that the check does not depend on its type.
  await expect.poll(() => Number(myTask(world).ifHide)).toBe(1)
  await expect(page.getByRole('progressbar')).toHaveCount(0)
  await expect(executor).toContainText(world.nameOf(first))
  await choose(executor, '沈砚秋')
  await expect.poll(() => myTask(world).taskExecutor).toBe(101)

  await task.getByRole('button', { name: /^参与者/ }).click()
  // Matches only pressed buttons, so it shrinks with each tap and the first match is the next one
  // to remove.
  const chosen = window(page, 'task_member_win').getByRole('button', { pressed: true })
  await expect(chosen).toHaveCount(2)
  const participants = await holdReply(context, 'queryTaskParticipator')
  for (const left of [1, 0]) {
    await chosen.first().click()
    await expect(chosen).toHaveCount(left)
  }
  // Both removals are stored by now, so the held reply must not bring the participants back.
  expect(myTask(world).participants).toEqual([])
  participants.arrive()
  await page.goBack()

  // The question must not appear later over something else.
  const edit = await holdReply(context, 'Api/projectTask/edit')
  await task.getByRole('textbox', { name: '备注' }).fill('已复测')
  await task.getByRole('checkbox', { name: '进行中' }).click()
  // Finishing waits for the remark to be saved and the task to be loaded. The question comes only
  // after both have been let go.
  await expect(page.getByRole('progressbar')).toBeVisible()
  edit.arrive()
  reload()
  await answer.waitFor()
  // Holds the next load as well, so the finished state must show without it.
  await hold(context, 'Api/workflow/link/node/get')
  await answer.click()
  await expect(task.getByRole('checkbox', { name: '已完成' })).toBeChecked()
})

test('a new task gets the end that the server proposes for its last start, however late', async ({
  app: page,
  context,
  server: { world },
}) => {
  // The workflow's own id and the project's relId are both needed to place the new task.
  const { id: workflowId, relId: projectId, links } = ongoingProject(world)
  const stage = { projectId, workflowId, workflowLinkId: links[0].id, templateId: 1 }
  await openWin(page, 'task_add_win', stage as ParamsOf<'task_add_win'>)
  const form = window(page, 'task_add_win')
  await form.getByRole('textbox', { name: '任务内容' }).fill('补测纹波')
  const proposals = []
  for (const year of ['2040', '2041']) {
    // Each start date gets its own held reply. Waiting until it has been asked for keeps the
    // second hold from catching the request of the first date.
    proposals.push(await holdReply(context, 'changeTaskDateOnCreate'))
    await form.getByRole('button', { name: /^开始时间/ }).click()
    await page.getByRole('button', { name: year, exact: true }).click()
    for (const name of ['选择日期', '选择时间'])
      await page.getByRole('dialog', { name }).getByRole('button', { name: '确认' }).click()
    await proposals.at(-1)!.asked
  }
  // The form is submitted while both proposals are outstanding, so creating must wait for them.
  await form.getByRole('button', { name: '创建' }).click()
  for (const { arrive } of proposals) arrive()
  await expect(form).toHaveCount(0)
  const { previewStartDate, previewOvertimeDate } = world.table(tasks).all().at(-1)!
  // The start must be the one in 2041 and the end must fall on the same day. The first ten
  // characters are the date: 2041-03-05 09:00:00 gives 2041-03-05.
  expect([previewStartDate, previewOvertimeDate]).toEqual([
    expect.stringMatching(/^2041/),
    expect.stringMatching(`^${previewStartDate.slice(0, 10)}`),
  ])
})

test('a change that is stored after its task was closed is not restored over a newer one', async ({
  app: page,
  context,
  server: { world },
}) => {
  const task = await openTask(page, world)
  const remark = task.getByRole('textbox', { name: '备注' })
  // The server stores the change at once, and only its reply is kept back.
  const edit = await holdReply(context, 'Api/projectTask/edit')
  await remark.fill('已复测')
  await task.getByRole('button', { name: '返回' }).click()
  await expect(page.getByRole('progressbar')).toBeVisible()
  // The first attempt to leave waits for the reply. Going back again must close the task without
  // it, within three seconds.
  await page.goBack()
  await expect(task).toHaveCount(0, { timeout: 3000 })
  edit.arrive()
  // The late reply has to remove the draft that was kept when the task closed.
  await expect
    .poll(() => page.evaluate(() => Object.keys(localStorage).filter((key) => key.startsWith('draft'))))
    .toEqual([])

  // Opens the task with a newer remark on the server. An old draft would replace it and show an
  // alert.
  await openTask(page, world, { taskRemark: '改用新夹具' })
  await expect(remark).toHaveValue('改用新夹具')
  await expect(task.getByRole('alert')).toHaveCount(0)
})

test("a participant's input stays if the participants, on whom the rights depend, cannot be loaded", async ({
  app: page,
  context,
  server: { world },
}) => {
  const member = { participator: 101, participatorType: MEMBER_TYPE.member, fromConfig: null }
  // Someone else is in charge of the project and carries out the task, so the user's rights rest
  // on being a participant alone.
  Object.assign(ongoingProject(world), { chargeUser: 103, participators: [member] })
  const task = await openTask(page, world, { taskExecutor: 103, participants: [101] })
  const remark = task.getByRole('textbox', { name: '备注' })
  await loseRequest(context, 'Api/projectTask/edit')
  // Waiting starts before the input, since the request could fail before the test listens for it.
  const lost = page.waitForEvent('requestfailed', (request) => request.url().endsWith('queryTaskParticipator'))
  await loseRequest(context, 'queryTaskParticipator')
  await remark.fill('已复测')
  // Leaving the field sends the change, and this first request is lost.
  await remark.blur()
  await lost
  // The field and its save button must still be there although the participants are unknown. The
  // second attempt reaches the server, and no question may appear.
  await task.getByRole('button', { name: '保存' }).click()
  await expect.poll(() => myTask(world).taskRemark).toBe('已复测')
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
})

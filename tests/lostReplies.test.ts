import type { Locator, Page } from '@playwright/test'
import { MESSAGE } from '@/shared/messages'
import { PROJECT_STATE, TASK_STATE } from '@/shared/nodes'
import { bugs } from '../server/data/bugList'
import { projects } from '../server/data/project'
import { tasks, type Task } from '../server/data/task'
import { comments } from '../server/store/comments'
import { messages } from '../server/store/messages'
import type { World } from '../server/store/world'
import type { ParamsOf } from '../src/kit/pages'
import { choose, expect, openWin, sample, test, window } from './app.ts'
import { answerRepeat, loseReply, loseRequest, NO_REPLY } from './connection.ts'

/*
 * In a lift, either the request is lost or the reply to it. The user cannot tell, so the app must not say that a change
 * has succeeded or failed. These tables try both with each family of changes, and compare what the user reads with what
 * the server has stored.
 */

const ongoingProject = (world: World) =>
  sample(world, projects, ({ workflowState }) => workflowState === PROJECT_STATE.ongoing)
const TASK = '复测温升'
const myTask = (world: World) => sample(world, tasks, ({ taskContent }) => taskContent === TASK)
/** Opens a task that the user has created and carries out. `given` changes it. */
async function openTask(page: Page, world: World, given: Partial<Task> = {}) {
  const { id: workflowId, relId: projectId } = ongoingProject(world)
  const task = myTask(world) ?? sample(world, tasks, (each) => each.workflowId === workflowId)
  const nothingRequired = { taskPictureType: 0, taskAttachmentType: 0, authorities: [] }
  const mine = { taskContent: TASK, createUser: 101, taskExecutor: 101, fromConfig: '0' }
  Object.assign(task, { nodeState: 'DOING', taskState: TASK_STATE.ongoing, ...nothingRequired, ...mine, ...given })
  await openWin(page, 'task_detail_win', { id: task.id, projectId, newId: task.nodeId } as ParamsOf<'task_detail_win'>)
  const detail = window(page, 'task_detail_win')
  await expect(detail.getByLabel('任务标题')).toHaveValue(TASK)
  return detail
}

interface Change {
  /** The end of the operation's path. */
  operation: string
  /** Does everything up to the tap that sends the change, and returns that tap. */
  prepare: (page: Page, world: World) => Promise<() => Promise<unknown>>
}

/** Something new, which could be stored twice. */
interface NewRecord extends Change {
  /** Returns how many there are on the server. */
  count: (world: World) => number
}
const newRecords: Record<string, NewRecord> = {
  'a record': {
    operation: 'Api/bugList/save',
    async prepare(page, world) {
      await openWin(page, 'common_add_new_win', { type: 'bugList', pageBusinessCode: '1005' })
      const form = window(page, 'common_add_new_win')
      await form.getByRole('textbox', { name: '标题' }).fill(`低温启动失败 ${world.table(bugs).all().length}`)
      await choose(form.getByRole('button', { name: '严重程度' }), '严重')
      return () => form.getByRole('button', { name: '确定' }).click()
    },
    count: (world) => world.table(bugs).all().length,
  },
  'a comment': {
    operation: 'Api/comment/save',
    async prepare(page) {
      await openWin(page, 'common_detail_win', { pageBusinessCode: '1005', row_from_list: { id: 7 } })
      const record = window(page, 'common_detail_win')
      await record.getByRole('tab', { name: '讨论' }).click()
      await record.getByLabel('讨论内容').fill('数据在这里')
      return () => record.getByRole('button', { name: '发送' }).click()
    },
    count: (world) => world.table(comments).all().length,
  },
  'a task': {
    operation: 'Api/workflow/link/node/newTaskNode',
    async prepare(page, world) {
      const { id: workflowId, relId: projectId, links } = ongoingProject(world)
      const stage = { projectId, workflowId, workflowLinkId: links[0].id, templateId: 1 }
      await openWin(page, 'task_add_win', stage as ParamsOf<'task_add_win'>)
      const form = window(page, 'task_add_win')
      await form.getByRole('textbox', { name: '任务内容' }).fill(TASK)
      return () => form.getByRole('button', { name: '创建' }).click()
    },
    count: (world) => world.table(tasks).all().length,
  },
}

for (const [name, { operation, prepare, count }] of Object.entries(newRecords))
  test(`${name} is stored once, whatever was lost`, async ({ app: page, context, server }) => {
    for (const [lose, answer] of [
      [loseRequest, '再次提交'],
      [loseReply, '已经保存'],
    ] as const) {
      const before = count(server.world)
      const send = await prepare(page, server.world)
      await lose(context, operation)
      await send()
      await expect(page.getByRole('status')).toHaveText(NO_REPLY)
      await send()
      await answerRepeat(page, answer)
      await expect(page.getByRole('progressbar')).toHaveCount(0)
      await expect.poll(() => count(server.world)).toBe(before + 1)
    }
  })

/** A change of something that exists. Sending it again does no harm. */
interface Edit extends Change {
  /** Returns whether the change is stored. */
  isStored: (world: World) => boolean
}
const bug = (world: World, id: number) =>
  world
    .table(bugs)
    .all()
    .find((each) => each.id === id)
const edits: Record<string, Edit> = {
  'a field of a record': {
    operation: 'Api/bugList/edit',
    async prepare(page) {
      await openWin(page, 'common_detail_win', { pageBusinessCode: '1005', row_from_list: { id: 5 } })
      const record = window(page, 'common_detail_win')
      await record.getByLabel('编辑').click()
      await record.getByRole('textbox', { name: '标题' }).fill('上电过冲')
      return () => record.getByRole('button', { name: '确定' }).click()
    },
    isStored: (world) => bug(world, 5)?.bugTitle === '上电过冲',
  },
  'a text of a task': {
    operation: 'Api/projectTask/edit',
    async prepare(page, world) {
      const remark = (await openTask(page, world)).getByRole('textbox', { name: '备注' })
      await remark.fill('结果合格')
      return async () => {
        await remark.fill(`${await remark.inputValue()}。`)
        await remark.blur()
      }
    },
    isStored: (world) => /^结果合格。+$/.test(myTask(world).taskRemark),
  },
  'the end of a task': {
    operation: 'Api/workflow/link/node/changeTaskNodeWithAdventure',
    async prepare(page, world) {
      const task = await openTask(page, world)
      return async () => {
        await task.getByRole('button', { name: '截止时间' }).click()
        await page.getByRole('button', { name: '2040', exact: true }).click()
        for (const name of ['选择日期', '选择时间'])
          await page.getByRole('dialog', { name }).getByRole('button', { name: '确认' }).click()
      }
    },
    isStored: (world) => myTask(world).previewOvertimeDate.startsWith('2040'),
  },
  'the executor of a task': {
    operation: 'Api/projectTask/addTaskParticipator',
    async prepare(page, world) {
      const task = await openTask(page, world)
      return () => choose(task.getByRole('button', { name: /^执行者/ }))
    },
    isStored: (world) => myTask(world).taskExecutor !== 101,
  },
}

for (const [name, { operation, prepare, isStored }] of Object.entries(edits))
  for (const lose of [loseRequest, loseReply])
    test(`${name} can be sent again after ${lose.name}`, async ({ app: page, context, server }) => {
      const send = await prepare(page, server.world)
      await lose(context, operation)
      await send()
      await expect(page.getByRole('status')).toHaveText(NO_REPLY)
      expect(isStored(server.world)).toBe(lose === loseReply)
      await send()
      await expect.poll(() => isStored(server.world)).toBe(true)
      await expect(page.getByRole('alertdialog')).toHaveCount(0)
    })

/** Something that can happen only once. */
interface Final extends Change {
  isDone: (world: World) => boolean
  /** Checks that the page shows what the server has: the user can go on, or reads what has become of the record. */
  showsEnd: (page: Page) => Promise<unknown>
}
const finals: Record<string, Final> = {
  'deleting a record': {
    operation: 'Api/bugList/delete',
    async prepare(page) {
      await openWin(page, 'common_detail_win', { pageBusinessCode: '1005', row_from_list: { id: 6 } })
      const record = window(page, 'common_detail_win')
      await expect(record.getByText('创建人')).toBeVisible()
      return async () => {
        if (!(await record.getByRole('menuitem', { name: '删除' }).isVisible())) await record.getByLabel('更多').click()
        await record.getByRole('menuitem', { name: '删除' }).click()
        await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
      }
    },
    isDone: (world) => !bug(world, 6),
    showsEnd: (page) => expect(window(page, 'common_detail_win').getByText('数据不存在或已被删除')).toBeVisible(),
  },
  'finishing a task': {
    operation: 'Api/workflow/link/node/finishTaskNode',
    async prepare(page, world) {
      const task = await openTask(page, world)
      return async () => {
        await task.getByRole('checkbox', { name: '进行中' }).click()
        await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
      }
    },
    isDone: (world) => myTask(world).nodeState === 'FINISH',
    showsEnd: (page) => expect(page.getByRole('checkbox', { name: '已完成' })).toBeChecked(),
  },
  'deleting a task': {
    operation: 'Api/workflow/link/node/deleteTaskNode',
    async prepare(page, world) {
      const task = await openTask(page, world)
      return async () => {
        await task.getByLabel('更多').click()
        await page.getByRole('button', { name: '删除' }).click()
        await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
      }
    },
    isDone: (world) => !myTask(world),
    showsEnd: (page) => expect(window(page, 'task_detail_win').getByText('任务不存在或已被删除')).toBeVisible(),
  },
  'removing a participant of a task': {
    operation: 'Api/projectTask/removeTaskParticipator',
    async prepare(page, world) {
      const task = await openTask(page, world, { participants: [102] })
      await task.getByRole('button', { name: /^参与者/ }).click()
      return () => window(page, 'task_member_win').getByRole('button', { pressed: true }).click()
    },
    isDone: (world) => !myTask(world).participants.length,
    showsEnd: (page) => expect(window(page, 'task_member_win').getByRole('button', { pressed: true })).toHaveCount(0),
  },
}

for (const [name, { operation, prepare, isDone, showsEnd }] of Object.entries(finals))
  test(`${name}: the page shows what the server has, whatever was lost`, async ({ app: page, context, server }) => {
    const send = await prepare(page, server.world)
    await loseRequest(context, operation)
    await send()
    await expect(page.getByRole('status')).toHaveText(NO_REPLY)
    expect(isDone(server.world)).toBe(false)
    await loseReply(context, operation)
    await send()
    await expect(page.getByRole('status')).toHaveText(NO_REPLY)
    expect(isDone(server.world)).toBe(true)
    await showsEnd(page)
  })

test('a reminder that may have arrived is only repeated on purpose, also after the task was closed', async ({
  app: page,
  context,
  server: { world },
}) => {
  const count = () =>
    world
      .table(messages)
      .all()
      .filter(({ type, userId }) => type === String(MESSAGE.urge) && userId === 102).length
  const urge = async (task: Locator) => task.getByRole('button', { name: '催办', exact: true }).click()
  const task = await openTask(page, world, { taskExecutor: 102 })
  const before = count()
  await loseReply(context, 'Api/projectTask/sendUrge')
  await urge(task)
  await expect(page.getByRole('status')).toHaveText(NO_REPLY)
  await page.goBack()
  await expect(task).toHaveCount(0)

  const question = page.getByRole('alertdialog', { name: '上次催办没有收到回复，可能已经送达' })
  await openTask(page, world, { taskExecutor: 102 })
  await urge(task)
  await question.getByRole('button', { name: '取消' }).click()
  expect(count()).toBe(before + 1)
  await urge(task)
  await question.getByRole('button', { name: '再次提交' }).click()
  await expect(page.getByRole('status')).toHaveText('您已发送催办')
  expect(count()).toBe(before + 2)
  await urge(task)
  await expect.poll(count).toBe(before + 3)
})

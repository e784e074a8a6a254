/** Tasks. */
import type { Locator } from '@playwright/test'
import { BUGS, TASKS } from '@/shared/modules'
import { relations } from '../../server/data/relations'
import { tasks } from '../../server/data/task'
import type { ParamsOf } from '../../src/kit/pages'
import { choose, expect, openWin, window } from '../app.ts'
import { myTask, ongoingProject, openTask, TASK } from '../tasks.ts'
import { countOf, oneFile, type Changes } from './change.ts'

/** Sends again what may not have been saved. */
const saveAgain = (task: Locator) => task.getByRole('button', { name: '保存' }).click()

export default {
  newRecords: {
    'a task': {
      operation: 'Api/workflow/link/node/newTaskNode',
      async prepare(page, world) {
        // The project's own id and its `relId` are different: the first goes into the stage as
        // `workflowId`, the second as `projectId`.
        const { id: workflowId, relId: projectId, links } = ongoingProject(world)
        // Takes the first stage, so the project must have at least one.
        const stage = { projectId, workflowId, workflowLinkId: links[0].id, templateId: 1 }
        await openWin(page, 'task_add_win', stage as ParamsOf<'task_add_win'>)
        const form = window(page, 'task_add_win')
        // The shared text `TASK` is also what the to-do board entry searches for.
        await form.getByRole('textbox', { name: '任务内容' }).fill(TASK)
        return () => form.getByRole('button', { name: '创建' }).click()
      },
      count: countOf(tasks),
      text: (page) => window(page, 'task_add_win').getByRole('textbox', { name: '任务内容' }),
    },
  },
  edits: {
    'a text of a task': {
      operation: 'Api/projectTask/edit',
      async prepare(page, world) {
        const task = await openTask(page, world)
        const remark = task.getByRole('textbox', { name: '备注' })
        return async (text) => {
          // Leaving a field that already holds the text would bring no change to save. A repeat is
          // recognised by this and uses the save button instead.
          if ((await remark.inputValue()) === text) return saveAgain(task)
          await remark.fill(text)
          // No button is pressed on this path: leaving the field is what sends the text.
          await remark.blur()
        }
      },
      values: ['结果合格', '结果不合格'],
      stored: (world) => myTask(world).taskRemark,
    },
    'the files of a task': {
      operation: 'Api/projectTask/edit',
      async prepare(page, world) {
        const task = await openTask(page, world, { taskAttachmentType: 1 })
        // A falsy result from `oneFile.enter` leads to the save button, so one of the two steps
        // sends the file on each run.
        return async (name) => (await oneFile.enter(task, name)) || saveAgain(task)
      },
      values: oneFile.values,
      stored: (world) => oneFile.stored(myTask(world)),
    },
    'the end of a task': {
      operation: 'Api/workflow/link/node/changeTaskNodeWithAdventure',
      async prepare(page, world) {
        const task = await openTask(page, world)
        return async (year) => {
          await task.getByRole('button', { name: '截止时间' }).click()
          await page.getByRole('button', { name: year, exact: true }).click()
          // The order matters: confirming the date brings up the time, and both dialogs must be
          // confirmed. Only the year is changed, so the values offered there are accepted as they
          // are.
          for (const name of ['选择日期', '选择时间'])
            await page.getByRole('dialog', { name }).getByRole('button', { name: '确认' }).click()
        }
      },
      values: ['2040', '2041'],
      // The first four characters are the year: a date starting with "2040-" gives "2040".
      stored: (world) => myTask(world).previewOvertimeDate.slice(0, 4),
    },
    'the executor of a task': {
      operation: 'Api/projectTask/addTaskParticipator',
      async prepare(page, world) {
        const task = await openTask(page, world)
        // Just the start of the button's name is fixed, because it goes on with the present
        // executor, who differs between runs.
        return (name) => choose(task.getByRole('button', { name: /^执行者/ }), name)
      },
      values: ['苏柠', '季舟'],
      stored: (world) => world.user(myTask(world).taskExecutor)?.nickname,
    },
  },
  finals: {
    'finishing a task': {
      operation: 'Api/workflow/link/node/finishTaskNode',
      async prepare(page, world) {
        const task = await openTask(page, world)
        return async () => {
          // The name of the checkbox is the task's state. It reads "进行中" before the change and
          // "已完成" after it, which `showsEnd` uses.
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
      // `myTask` finds nothing once the task is deleted.
      isDone: (world) => !myTask(world),
      showsEnd: (page) => expect(window(page, 'task_detail_win').getByText('任务不存在或已被删除')).toBeVisible(),
    },
    'removing a relation of a task': {
      operation: 'Api/bizRelative/delete',
      async prepare(page, world) {
        await openTask(page, world)
        // The relation needs a few fields of its own, and they are copied from the task so that
        // the two agree.
        const { id, nodeId, accKey, createUser, createTime } = myTask(world)
        // Links the task as the main side to bug 3 as the related one.
        const about = { mainBusinessCode: TASKS, mainBusinessId: id, relativeBusinessCode: BUGS, relativeBusinessId: 3 }
        // Has to come before the list opens, or the list would load without the relation.
        world.table(relations).add({ accKey, createUser, createTime, ...about })
        await openWin(page, 'task_relation_list_win', { nodeId } as ParamsOf<'task_relation_list_win'>)
        // Proves that the relation is on the page. Without this, the later check that the heading
        // is gone could pass on a list that never showed it.
        await expect(page.getByRole('heading', { name: 'BUG' })).toBeVisible()
        // `dispatchEvent` sends the click without requiring the button to be visible, as `click`
        // would.
        return async () => {
          // A swipe reveals the button.
          await page.getByRole('button', { name: '删除' }).last().dispatchEvent('click')
          await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).click()
        }
      },
      // Looks for the pair of task and module rather than an id, so a relation of this task to
      // another module would not count.
      isDone: (world) =>
        !world
          .table(relations)
          .all()
          .some(
            ({ mainBusinessId, relativeBusinessCode }) =>
              mainBusinessId === myTask(world).id && relativeBusinessCode === BUGS,
          ),
      showsEnd: (page) => expect(page.getByRole('heading', { name: 'BUG' })).toHaveCount(0),
    },
    'removing a participant of a task': {
      operation: 'Api/projectTask/removeTaskParticipator',
      async prepare(page, world) {
        // The task starts with exactly one participant, so a single button is pressed in the
        // member window and the click below has one match.
        const task = await openTask(page, world, { participants: [102] })
        await task.getByRole('button', { name: /^参与者/ }).click()
        return () => window(page, 'task_member_win').getByRole('button', { pressed: true }).click()
      },
      // The only participant is gone, so the list must be empty.
      isDone: (world) => !myTask(world).participants.length,
      showsEnd: (page) => expect(window(page, 'task_member_win').getByRole('button', { pressed: true })).toHaveCount(0),
    },
    'starting a task on the to-do board': {
      operation: 'Api/workflow/link/node/start',
      async prepare(page, world) {
        // Only a waiting task offers "开始", so the task is given that state first.
        await openTask(page, world, { nodeState: 'WAITING' })
        // Loads the page afresh, so that the board shows the task in its waiting state.
        await page.reload()
        return async () => {
          // The card is found by the task's text, so the start of another task is not pressed.
          await page.locator('.todo', { hasText: TASK }).getByText('开始', { exact: true }).click()
          await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
        }
      },
      // The state goes from "WAITING" to "DOING", and the card then offers "完成" in place of "开始".
      isDone: (world) => myTask(world).nodeState === 'DOING',
      showsEnd: (page) => expect(page.locator('.todo', { hasText: TASK }).getByText('完成')).toBeVisible(),
    },
  },
} satisfies Changes

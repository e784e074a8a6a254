/*
 * Checks that a change is neither stored twice nor reported wrongly when its request or its reply
 * is lost. The loops turn each entry of the imported tables into tests: prepare opens the page and
 * returns the sending step, a loss is arranged for the operation, and the step is run, often more
 * than once. The result is read from two sides, the page and the server's world, which the test
 * accesses directly. A loss must be arranged before the tap it should hit. The tests after the
 * loops cover cases that need more steps, such as restarts, reminders and mentions.
 */
import type { Locator } from '@playwright/test'
import { MESSAGE } from '@/shared/messages'
import { demands } from '../server/data/demand'
import { messages } from '../server/store/messages'
import { expect, openWin, sample, test, window } from './app.ts'
import { answerRepeat, hold, loseReply, loseRequest, NO_REPLY } from './connection.ts'
import approvals from './lostReplies/approvals.ts'
import type { Changes } from './lostReplies/change.ts'
import files from './lostReplies/files.ts'
import projects from './lostReplies/projects.ts'
import records from './lostReplies/records.ts'
import tasks from './lostReplies/tasks.ts'
import trade from './lostReplies/trade.ts'
import { openTask } from './tasks.ts'

/** Changes a text or number, and returns the new one. */
async function correct(box: Locator) {
  // A leading digit is valid in number boxes as well as in text boxes: 12 becomes 512.
  const text = `5${await box.inputValue()}`
  await box.fill(text)
  return text
}

/**
 * The keys in these tables become test titles. Playwright rejects equal titles within a file, so a
 * key must be unique among the entries of its kind across all areas.
 */
const areas: Changes[] = [records, files, tasks, projects, approvals, trade]
/** Compares what the user reads with what the server has stored. */
for (const { newRecords, edits, finals } of areas) {
  for (const [name, { operation, prepare, count, text }] of Object.entries(newRecords))
    test(`${name} is stored once, whatever was lost`, async ({ app: page, context, server }) => {
      // Both losses run one after the other on the same page, so the second round also shows that
      // nothing is left over from the first.
      for (const [lose, answer] of [
        [loseRequest, '再次提交'],
        [loseReply, '已经保存'],
      ] as const) {
        // Counted anew in each round, as the first round has already added a record.
        const before = count(server.world)
        const send = await prepare(page, server.world)
        await lose(context, operation)
        await send()
        await expect(page.getByText(NO_REPLY)).toBeVisible()
        // What was not stored can still be corrected here.
        const corrected = text && answer === '再次提交' ? await correct(text(page)) : ''
        // Sends the same form again. The app cannot know what became of the first attempt, so it
        // has to ask.
        await send()
        if (corrected) await expect(page.getByText('当前内容与上次提交的不同')).toBeVisible()
        await answerRepeat(page, answer)
        // Only the user knows.
        if (answer === '已经保存') await expect(page.getByRole('status').getByText(/成功$/)).toHaveCount(0)
        await expect(page.getByRole('progressbar')).toHaveCount(0)
        // One more in both rounds: after a lost request the second attempt stores the record, and
        // after a lost reply the first one already has.
        await expect.poll(() => count(server.world)).toBe(before + 1)
        // The stored record must contain the corrected text, not the one of the lost attempt.
        if (corrected) expect(count(server.world, corrected)).toBe(1)
      }
    })

  for (const [name, { operation, prepare, values, stored }] of Object.entries(edits))
    for (const lose of [loseRequest, loseReply])
      test(`${name}: the last input is stored after ${lose.name}`, async ({
        app: page,
        context,
        server: { world },
      }) => {
        // The two values must differ, or a stored correction could not be told from the lost
        // input.
        const [first, last] = values
        const save = await prepare(page, world)
        /** Saves a value without a reply, and then the one that the user wants in the end. */
        async function saveTwice(sent: string, wanted: string) {
          const before = stored(world)
          await lose(context, operation)
          // Listens before saving, as the failure could otherwise pass unnoticed. Waiting for it
          // ensures that the server is compared only after the loss.
          const lost = page.waitForEvent('requestfailed', (request) => request.url().endsWith(operation))
          await save(sent)
          await lost
          await expect(page.getByRole('status')).toHaveText(NO_REPLY)
          // With a lost reply the server already has the new value, and with a lost request it
          // still has the old one. The app shows the same message for both.
          expect(stored(world)).toBe(lose === loseReply ? sent : before)
          await save(wanted)
          await expect.poll(() => stored(world)).toBe(wanted)
          // Nobody else has changed anything.
          await expect(page.getByRole('alertdialog')).toHaveCount(0)
          await expect(page.getByRole('progressbar')).toHaveCount(0)
        }
        // The user is faster than the reload that follows once the server can be reached.
        await hold(context, 'Api/workBench/getIsReadNum')
        // Each step starts from what the previous one stored. The second sends the first value and
        // returns to the last, which the server already has if the request was lost. The third
        // sends the first value twice.
        await test.step('corrected', () => saveTwice(first, last))
        await test.step('changed back', () => saveTwice(first, last))
        await test.step('sent again', () => saveTwice(first, first))
      })

  // The sending step runs twice after a single prepare, so it must work again on the page that a
  // failure leaves behind.
  for (const [name, { operation, prepare, isDone, showsEnd }] of Object.entries(finals))
    test(`${name}: the page shows what the server has, whatever was lost`, async ({ app: page, context, server }) => {
      const send = await prepare(page, server.world)
      await loseRequest(context, operation)
      await send()
      await expect(page.getByRole('status')).toHaveText(NO_REPLY)
      // The request never reached the server, so nothing may have happened yet.
      expect(isDone(server.world)).toBe(false)
      await loseReply(context, operation)
      await send()
      // Now the change is done although the user is told only that no reply came. showsEnd then
      // checks how the page deals with that.
      await expect.poll(() => isDone(server.world)).toBe(true)
      await expect(page.getByRole('status')).toHaveText(NO_REPLY)
      await showsEnd(page)
    })
}

test('a new folder keeps its name while the user looks for it in the list', async ({ app: page, context, server }) => {
  // Reuses the table's entry, but leaves the form between the two attempts.
  const { operation, prepare, count } = files.newRecords['a folder']
  const before = count(server.world)
  const send = await prepare(page, server.world)
  await loseRequest(context, operation)
  await send()
  await expect(page.getByRole('status')).toHaveText(NO_REPLY)
  // Leaves the form. When it is opened again, a dialog offers to restore the input.
  await page.goBack()
  await page.getByRole('button', { name: '上传或新建文件夹' }).click()
  await page.getByRole('button', { name: '新建文件夹', exact: true }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: '恢复' }).click()
  await send()
  // The restored form must still know that its first attempt had no reply, and ask before sending
  // again.
  await answerRepeat(page, '再次提交')
  await expect.poll(() => count(server.world)).toBe(before + 1)
})

test('files that may be stored are only sent again on purpose, also after a restart', async ({
  app: page,
  context,
  server: { world },
}) => {
  for (const name of ['a file in a folder', "a public copy of a project's file"] as const) {
    const { operation, prepare, count } = files.newRecords[name]
    const before = count(world)
    // Arranged before prepare here, since the loss waits for the storing operation itself.
    await loseReply(context, operation)
    await (
      await prepare(page)
    )()
    await expect(page.getByRole('status')).toHaveText(NO_REPLY)
    // A reload discards the page's memory, so the knowledge of the unanswered attempt must have
    // been kept elsewhere.
    await page.reload()
    await (
      await prepare(page)
    )()
    await answerRepeat(page, '取消')
    await page.reload()
    // The single addition comes from the first attempt, whose reply was lost. The cancelled one
    // must not add another.
    expect(count(world)).toBe(before + 1)
  }
})

test('a failed reload after a change does not look like its failure, and is repeated', async ({
  app: page,
  context,
  server,
}) => {
  const { id } = sample(server.world, demands, () => true)
  await openWin(page, 'need_detail_win', { id })
  const demand = window(page, 'need_detail_win')
  await expect(demand.getByRole('listitem').first()).toBeVisible()
  await demand.getByRole('button', { name: '新增进度' }).click()
  const form = window(page, 'need_step_add_win')
  await form.getByRole('textbox').fill('首批已出货')
  // Arranged once the progress list has loaded, so that it hits the reload after the submission
  // and not the first load.
  await loseRequest(context, 'queryDemandFollowUpRecord')
  await form.getByRole('button', { name: '提交' }).click()
  await expect(page.getByRole('status')).toHaveText('新增成功')
  // The new entry can appear only after the lost reload has been repeated. No network error may be
  // shown, as the submission itself succeeded.
  await expect(page.getByText('首批已出货')).toBeVisible()
  await expect(page.getByText(/网络连接失败/)).toHaveCount(0)
})

test('a reminder that may have arrived is only repeated on purpose, also after the task was closed', async ({
  app: page,
  context,
  server: { world },
}) => {
  // Counts only reminders to user 102, who carries out the task opened below.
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

  // A locator is looked up on each use, so this one serves for both times the question appears.
  const question = page.getByRole('alertdialog', { name: '上次催办没有收到回复，可能已经送达' })
  await openTask(page, world, { taskExecutor: 102 })
  await urge(task)
  await question.getByRole('button', { name: '取消' }).click()
  // The first reminder was stored although its reply was lost, and cancelling has sent no other.
  expect(count()).toBe(before + 1)
  await urge(task)
  await question.getByRole('button', { name: '再次提交' }).click()
  await expect(page.getByRole('status')).toHaveText('您已发送催办')
  expect(count()).toBe(before + 2)
  // The last reminder was answered, so this one goes out without a question.
  await urge(task)
  await expect.poll(count).toBe(before + 3)
})

test('a comment that was saved without a reply still notifies the colleagues it mentions, and only once', async ({
  app: page,
  context,
  server,
}) => {
  await openWin(page, 'chat_comment_frm', { param: { businessCode: '1005', businessId: 7, chatId: 7 } })
  const editor = window(page, 'chat_comment_frm')
  await editor.getByLabel('讨论内容').pressSequentially('@')
  await window(page, 'common_at_user_win').getByText('陆知遥').click()
  await expect(editor.getByLabel('讨论内容')).toHaveValue('@陆知遥 ')
  const send = editor.getByRole('button', { name: '发送' })
  // Only the reply is lost, so the comment is stored while the step that notifies colleagues has
  // yet to follow.
  await loseReply(context, 'Api/comment/save')
  await send.click()
  await expect(page.getByRole('status')).toHaveText(NO_REPLY)
  // The second tap must not save the comment again but go on to the notification, whose reply is
  // lost in turn.
  await loseReply(context, 'Api/comment/sendMessage')
  await send.click()
  await answerRepeat(page, '已经保存')
  const question = page.getByRole('alertdialog', { name: '讨论已发送，但提到的人可能没有收到通知' })
  await question.getByRole('button', { name: '关闭' }).click()
  await expect(editor).toHaveCount(0)
  const mentions = server.world
    .table(messages)
    .all()
    .filter(({ card }) => card.content === '@陆知遥 ')
  // Exactly one message, to the mentioned colleague: a repeated notification would give [102,
  // 102].
  expect(mentions.map(({ userId }) => userId)).toEqual([102])
})

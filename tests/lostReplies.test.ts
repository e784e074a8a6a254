import type { Page } from '@playwright/test'
import { bugs } from '../server/data/bugList'
import { comments } from '../server/store/comments'
import type { World } from '../server/store/world'
import { choose, expect, openWin, test, window } from './app.ts'
import { answerRepeat, loseReply, loseRequest, NO_REPLY } from './connection.ts'

/*
 * In a lift, either the request is lost or the reply to it. The user cannot tell, so the app must not say that a change
 * has succeeded or failed. These tables try both with each family of changes, and compare what the user reads with what
 * the server has stored.
 */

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

/*
 * Shows the same pages in two browser contexts, one with the server's replies as they are and one
 * whose replies have their times rewritten, and expects equal text in both. The rewriting is a
 * route on the second context, installed before the sign-in there, so the replies to the sign-in
 * pass through it too. At the end a project is created in the second context, to check that the
 * times it received are sent back just as they came.
 */
import type { BrowserContext, Page } from '@playwright/test'
import { projects } from '../server/data/project'
import { choose, expect, field, openWin, posted, signIn, test, window } from './app.ts'

/** Matches keys with a time or a day. The keys of options stay as they are, because they are codes. */
const TIME = /"((?!key)\w*)":"(\d{4}-\d\d-\d\d)(?: (\d\d:\d\d:\d\d))?"/g

/** Writes all times in replies as another server may do: as milliseconds, or with a time zone. */
const rewriteTimes = (context: BrowserContext) =>
  context.route('**/Api/**', async (route) => {
    const response = await route.fetch()
    // A key that ends in Time or Date gets a number, any other key a text with an offset.
    // `"createTime":"2024-01-01 08:00:00"` becomes 1704067200000. A day without a time counts as
    // midnight at +08:00, so `"day":"2024-01-01"` becomes `"2023-12-31T16:00:00.000+0000"`.
    const body = (await response.text()).replace(TIME, (_, key, day, time = '00:00:00') => {
      const date = new Date(`${day}T${time}+08:00`)
      return `"${key}":${/(Time|Date)$/.test(key) ? date.getTime() : `"${date.toISOString().replace('Z', '+0000')}"`}`
    })
    await route.fulfill({ response, body })
  })

/**
 * Reads only the last window in the document, because the loop below opens one page after another
 * without closing the earlier ones.
 */
const visibleText = (page: Page) => page.locator('[data-window]').last().innerText()

test.use({ timezoneId: 'Asia/Shanghai' })

test('pages show the same times in every notation, and records go back as they came', async ({
  app: usual,
  browser,
  baseURL,
  server,
}) => {
  const context = await browser.newContext({ baseURL, timezoneId: 'Asia/Shanghai' })
  await rewriteTimes(context)
  const other = await context.newPage()
  await signIn(other)

  const [{ id: workflowId }] = server.world.table(projects).all()
  /** Pages with times, and the tab to show. */
  const pages: [open: (page: Page) => Promise<void>, tab?: string][] = [
    [async () => {}],
    [(page) => openWin(page, 'customer_detail_win', { id: 1 }), '公司信息'],
    [(page) => openWin(page, 'need_detail_win', { id: 1 })],
    [(page) => openWin(page, 'common_detail_win', { pageBusinessCode: '1005', row_from_list: { id: 5 } })],
    [(page) => openWin(page, 'project_detail_win', { workflowId }), '项目动态'],
    [(page) => openWin(page, 'approval_list_win', { type: 2 })],
    [(page) => openWin(page, 'file_management_com_win')],
    [(page) => openWin(page, 'order_list_win')],
    [(page) => openWin(page, 'record_list_win')],
    [(page) => openWin(page, 'sign_record_frm')],
    [(page) => openWin(page, 'get_message_win')],
  ]
  // The first entry opens nothing, so this round compares what is on screen after the sign-in.
  for (const [open, tab] of pages) {
    for (const page of [usual, other]) {
      await open(page)
      if (tab) await page.locator('[data-window]').last().getByRole('tab', { name: tab }).click()
    }
    // Either page may still be loading, so each attempt reads both texts again. The pattern keeps
    // two pages that show no time yet from passing as equal.
    await expect(async () => {
      const [text, otherText] = await Promise.all([visibleText(usual), visibleText(other)])
      expect(text).toMatch(/\d{4}[-.]\d\d[-.]\d\d|\d\d:\d\d/)
      expect(otherText).toBe(text)
    }).toPass({ timeout: 10_000 })
  }

  // Both listeners have to be there before the window opens, or the first reply could be missed.
  const prepared = other.waitForResponse('**/Api/workflow/new')
  const saved = posted(other, 'Api/workflow/save')
  await openWin(other, 'project_add_win', { currentWorkflowTempleId: 5, currentWorkflowTempleName: '' })
  const { createTime, updateTime } = (await (await prepared).json()).data
  // Makes sure that the rewriting has reached this reply; otherwise the comparison after the save
  // would prove nothing about the other notation.
  expect(createTime).toEqual(expect.any(Number))
  const form = window(other, 'project_add_win')
  await form.getByRole('textbox', { name: '项目名称' }).fill('时间')
  await form.getByRole('textbox', { name: '故障现象' }).fill('无')
  await form.getByRole('combobox', { name: '是否退货' }).selectOption('0')
  for (const label of ['涉及产品', '严重程度']) await choose(field(form, label).getByRole('button').first())
  await form.getByRole('button', { name: '提交' }).click()
  await expect(form).toHaveCount(0)
  // The list must hold exactly one entry, so a form that was saved twice fails here as well.
  expect(saved).toEqual([expect.objectContaining({ createTime, updateTime })])
  await expect(form).toHaveCount(0)
  // The app may still be loading something.
  await context.unrouteAll({ behavior: 'ignoreErrors' })
  await context.close()
})

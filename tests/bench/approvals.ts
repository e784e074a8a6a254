/*
 * Measures how fast the launch form of an approval opens and takes typing, and how smoothly a long
 * list of approvals scrolls. Both parts replace a reply of the server through a page route, set
 * before the window opens, so that the amount of content is fixed. Each part gets a signed-in page
 * of its own, closes it at the end and adds its figures to the shared results.
 */
import type { Page } from '@playwright/test'
import { answer, best, results, signedInPage } from './phone'
import { slowPhone } from './slowPhone'

const FORM = '[data-window=approval_add_win]'
const LIST = '[data-window=approval_list_win]'
const open = (page: Page, name: string, pageParam: object) =>
  page.evaluate(([name, pageParam]) => window.host.openWin({ name, pageParam }), [name, pageParam] as const)

/** One field of each simple kind in turn, and among them a new customer, demand and product. */
const KINDS = ['1', '2', '3', '4', '5', '6', '7', '8']
/**
 * Places of the three records, counted from 0. The other 57 fields take their type from KINDS by
 * the remainder of 8: f9 gets '2' and f59, the last one, gets '4'.
 */
const SUITES: Record<number, string | undefined> = { 10: '1003', 30: '1002', 50: '1007' }
const fields = Array.from({ length: 60 }, (_, i) => ({
  id: `f${i}`,
  label: `第${i + 1}项`,
  required: '0',
  select: '一,二,三',
  ...(SUITES[i]
    ? { category: 'COMPONENT', type: SUITES[i], mode: 'ADD' }
    : { category: 'FIELD', type: KINDS[i % KINDS.length] }),
}))
const fieldsAuthorities = fields.map(({ id: fieldId }) => ({ fieldId, authority: 'W' }))
const template = {
  id: 1,
  approvalName: '大型审批',
  fields,
  flows: [
    { id: '1', type: 'FQR', fieldsAuthorities },
    { id: '2', type: 'SPR', title: '审批人', users: [101], userList: [] },
  ],
}

async function largeForm(page: Page) {
  await page.route('**/Api/approval/addApproval', (route) => route.fulfill(answer(template)))
  const phone = await slowPhone(page)
  const fill = async (brought = `${FORM} .form-field`) => {
    // The figure ends when something matching this selector is painted. The pause after it keeps
    // leftover work of the form out of the closing and of the next run.
    const ms = await phone.replyToPaint(() => open(page, 'approval_add_win', { data: template }), brought)
    await page.waitForTimeout(1000)
    return ms
  }
  const close = async () => {
    await page.locator(FORM).getByLabel('返回', { exact: true }).tap()
    // Without this wait, the next run could find the fields of the form that is still closing.
    await page.locator(FORM).waitFor({ state: 'detached' })
  }
  const measure = (brought: string) =>
    best(async () => {
      const ms = await fill(brought)
      await close()
      return ms
    })
  results['from the last reply until a launch form of 60 fields and three records is painted, ms'] = {
    app: await measure(`${FORM} .form-field`),
    limit: 200,
  }
  results['the same until its last field is there, ms'] = { app: await measure(`${FORM} [aria-label^=第60项]`) }

  // The runs above closed their forms, so this opens one more and leaves it open for typing.
  await fill()
  await page.locator(`${FORM} input[type=text]`).nth(20).focus()
  results['from a letter typed in it until that is painted, ms'] = {
    app: await best(() => phone.keyToPaint('a'), 10),
    limit: 50,
  }
  await page.close()
}

async function longList(page: Page) {
  await page.route('**/Api/approval/approvalList', async (route) => {
    // Repeats the server's own approvals up to 1,000, which needs at least one in its reply. The
    // ids are replaced to stay distinct: of 30 approvals, the first would come back at places 30
    // and 60 with the ids 31 and 61.
    const { data } = await (await route.fetch()).json()
    const list = Array.from({ length: 1000 }, (_, i) => ({
      ...data.list[i % data.list.length],
      approvalId: String(i + 1),
    }))
    return route.fulfill(answer({ list, total: 1000 }))
  })
  await open(page, 'approval_list_win', { type: 2 })
  await page.locator(`${LIST} .card`).nth(999).waitFor({ state: 'attached' })
  await page.waitForTimeout(2000)
  // Follows the loading of the list, so that only scrolling is measured.
  const phone = await slowPhone(page)
  results['longest task while 1,000 approvals scroll, ms'] = {
    app: await best(phone.longestTaskOfScroll),
    limit: 50,
  }
  await page.close()
}

export default async function approvals() {
  await largeForm(await signedInPage())
  await longList(await signedInPage())
}

/*
 * Checks the windows in which something is picked: long lists, searched records, regions, periods,
 * members and columns. Each test opens its window directly with parameters, acts as a user would,
 * and compares what the window shows as chosen. Where a search is involved, its reply is made up
 * or held back, so that the state between request and reply can be checked as well.
 */
import { expect, openWin, test, window } from './app.ts'
import { hold, holdReply } from './connection.ts'

/**
 * The names run from 选项 0 to 选项 4999, so a search for 4999 leaves one row.
 */
const options = Array.from({ length: 5000 }, (_, i) => ({ dicKey: `k${i}`, dicValue: `选项 ${i}` }))

test('a picker with thousands of rows renders only the visible ones, and keeps choices during a search', async ({
  app: page,
}) => {
  await openWin(page, 'com_select_multiple_win', { options, type: 'frame' })
  const picker = window(page, 'com_select_multiple_win')
  const chosen = picker.getByRole('button', { name: /^移除/ })

  // Without the exact match, 选项 30 and 选项 300 would fit as well.
  await picker.getByRole('button', { name: '选项 3', exact: true }).click()
  expect(await picker.getByRole('listitem').count()).toBeLessThan(60)
  await picker.getByPlaceholder('搜索').fill('4999')
  await expect(picker.getByRole('listitem')).toHaveCount(1)
  await picker.getByRole('button', { name: '选项 4999', exact: true }).click()
  // Compares number and order too: the first choice is kept although the search has hidden its
  // row.
  await expect(chosen).toHaveText(['选项 3', '选项 4999'])

  await picker.getByRole('button', { name: '移除选项 3' }).click()
  await picker.getByRole('button', { name: '清空搜索' }).click()
  // Removing the entry from the choices must also release its row in the list, once that is shown
  // again.
  await expect(picker.getByRole('button', { name: '选项 3', exact: true })).toHaveAttribute('aria-pressed', 'false')
  await expect(chosen).toHaveText(['选项 4999'])
})

test('only records that match the search can be chosen, and a choice stays visible', async ({ app: page, context }) => {
  // Answers each search with one record made from its text: 甲 gives 甲公司, and the empty search at
  // the start gives just 公司.
  await context.route('**/Api/customer/queryDropDownList?*customerName=*', async (route) => {
    // The parameter is decoded here, so 甲&乙 comes back whole only if the app has encoded the &;
    // otherwise the text would end after 甲.
    const text = new URL(route.request().url()).searchParams.get('customerName')
    await route.fulfill({ json: { code: 200, data: [{ key: `${text}`, value: `${text}公司` }] } })
  })
  const first = `queryDropDownList?*customerName=${encodeURIComponent('甲')}`
  const arrive = await hold(context, first)
  await openWin(page, 'common_bussiness_select_win', {
    pageTitle: '客户',
    data: { id: 1, businessCode: '1003' },
    queryUrl: 'Api/customer/queryDropDownList',
  })
  const picker = window(page, 'common_bussiness_select_win')

  await expect(picker.getByRole('listitem')).toHaveText('公司')
  const asked = page.waitForRequest(`**/${first}`)
  await picker.getByPlaceholder('搜索').fill('甲')
  await asked
  // The list still shows the result of the previous search. The forced click skips the usual
  // checks for a clickable element, and must choose nothing.
  await picker.getByRole('listitem').click({ force: true })
  await expect(picker.getByRole('listitem').getByRole('button')).toHaveAttribute('aria-pressed', 'false')
  await picker.getByPlaceholder('搜索').fill('甲&乙')
  await expect(picker.getByRole('listitem')).toHaveText('甲&乙公司')
  // Waiting starts before the reply is released. It belongs to the older search and must not
  // replace the newer result.
  const late = page.waitForResponse(`**/${first}`)
  arrive()
  await (await late).finished()
  await expect(picker.getByRole('listitem')).toHaveText('甲&乙公司')

  // Nothing is chosen yet, which also proves that the forced click above had no effect.
  await picker.getByRole('button', { name: '提交' }).click()
  await expect(page.getByRole('status')).toHaveText('请选择内容')
  await picker.getByRole('listitem').getByRole('button').click()
  await picker.getByPlaceholder('搜索').fill('丙')
  await expect(picker.getByRole('listitem')).toHaveText('丙公司')
  await expect(picker.getByText('甲&乙公司')).toBeVisible()
  await picker.getByRole('button', { name: '提交' }).click()
  await expect(picker).toHaveCount(0)
})

test('changing the province clears the city, and only the requested levels are shown', async ({ app: page }) => {
  await openWin(page, 'address_select_win', { format: 'prov-city' })
  const levels = window(page, 'address_select_win').locator('[aria-expanded]')

  await page.getByRole('button', { name: '广东省' }).click()
  await page.getByRole('button', { name: '深圳市' }).click()
  // Each level shows its label followed by its value, and the two entries prove that no further
  // level is offered.
  await expect(levels).toHaveText(['省广东省', '市深圳市'])
  await levels.first().click()
  await page.getByRole('button', { name: '浙江省' }).click()
  await expect(levels).toHaveText(['省浙江省', '市请选择'])
})

test('a period does not end before it starts', async ({ app: page }) => {
  // Both times are the same minute, once with seconds and once without, so the period is valid at
  // first.
  await openWin(page, 'filter_time_win', { startDate: '2027-01-05 09:30:00', endDate: '2027-01-05 09:30' })
  await page.getByRole('button', { name: '开始时间' }).click()
  // Moves the start past the end on the 5th. The refused input must leave the old start in place.
  await page.getByRole('button', { name: '06', exact: true }).last().click()
  await page.getByRole('button', { name: '确认' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(page.getByRole('status')).toHaveText('开始时间不能晚于结束时间')
  await expect(page.getByRole('button', { name: '开始时间' })).toContainText('2027-01-05 09:30')
})

test('members are found by department and name, and those with tasks cannot be removed', async ({
  app: page,
  context,
}) => {
  const member = (participator: number, participatorName: string) => ({ participator, participatorName })
  // One member is passed as a single object and one in a list; the first cannot be deselected
  // below.
  await openWin(page, 'common_participator_win', {
    power: 9,
    li_participatorType_9: member(101, '沈砚秋'),
    ul_participatorType_1: [member(105, '白蘅')],
    dontRemoveUserMaps: [],
  })
  const picker = window(page, 'common_participator_win')
  const people = picker.getByRole('listitem')

  await people.first().click()
  await people.filter({ hasText: '运营部' }).click()
  await expect(people.filter({ hasText: '沈砚秋' }).getByRole('button')).toBeDisabled()
  await picker.getByRole('button', { name: '全选' }).click()
  const found = await holdReply(context, 'Api/user/queryPage?*')
  await picker.getByPlaceholder('搜索').fill('白')
  // While the reply to the search is held, the list is out of date, so choosing or releasing all
  // must be blocked.
  await expect(picker.getByRole('button', { name: '取消全选' })).toBeDisabled()
  found.arrive()
  // All were chosen before the search, so this click releases 白蘅 and two removable members are
  // left.
  await people.filter({ hasText: '白蘅' }).click()
  await expect(picker.getByRole('button', { name: /^移除/ })).toHaveText(['苏柠', '乔忆'])
})

test('columns can be reordered, and the list keeps their order', async ({ app: page }) => {
  await openWin(page, 'linkman_list_win')
  const open = () => page.getByRole('button', { name: '设置列' }).click()
  const columns = page.locator('.order-list .row')
  await open()
  // Waits until the row is completely on the screen, since the positions measured below would be
  // wrong while the window still moves.
  await expect(columns.first()).toBeInViewport({ ratio: 1 })
  const names = await columns.allTextContents()

  const [from, to] = await Promise.all([0, 2].map((row) => columns.nth(row).locator('.handle').boundingBox()))
  await page.mouse.move(from!.x + 20, from!.y + 20)
  await page.mouse.down()
  // Ends 20 pixels lower in the third row than the drag began in the first, and moves in 20 steps
  // so that the list can follow.
  await page.mouse.move(to!.x + 20, to!.y + 40, { steps: 20 })
  await page.mouse.up()
  // The first column goes to the third place: A, B, C, D becomes B, C, A, D.
  const moved = [names[1], names[2], names[0], ...names.slice(3)]
  await expect(columns).toHaveText(moved)
  await page.getByRole('button', { name: '确定' }).click()
  await expect(columns).toHaveCount(0)

  // Opening the window again shows whether the order was stored, not just displayed.
  await open()
  await expect(columns).toHaveText(moved)
  await page.getByRole('button', { name: '重置' }).click()
  await expect(columns.first()).toHaveText('姓名')
  await page.getByRole('button', { name: '确定' }).click()
  await expect(columns).toHaveCount(0)
})

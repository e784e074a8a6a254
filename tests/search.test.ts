/*
 * Tests the search box and what opens from its results, mostly with answers made up by routes.
 * Both tests share `found`, which holds one project and one task. The first controls when replies
 * arrive; the second changes the project between clicks.
 */
import { expect, posted, test } from './app.ts'
import { hold } from './connection.ts'

/**
 * `more` is spread last and so overrides the defaults: the second item below replaces code 1022
 * with 1011 and is counted under the task tab.
 */
const item = (name: string, more: object) => ({
  id: 1,
  createTime: '2026-05-01 14:30:00',
  businessCode: '1022',
  workflowName: name,
  projectId: 3,
  workflowId: 5,
  ...more,
})
const found = [
  item('电源改版', {}),
  item('', { businessCode: '1011', workflowLinkNodeName: '测试电源纹波', workflowLinkNodeId: 7 }),
]

test('searches once per pause, shows only the last result and reports a failure', async ({ app: page, context }) => {
  const requests: string[] = []
  await context.route('**/searchMainNavigation*', async (route) => {
    const searchKey = new URL(route.request().url()).searchParams.get('searchKey')!
    requests.push(searchKey)
    await (searchKey === '坏'
      ? route.abort()
      : route.fulfill({ json: { code: 200, data: searchKey === '电' ? [item('过时', {})] : found } }))
  })
  const first = `searchMainNavigation?searchKey=${encodeURIComponent('电')}`
  // Playwright tries the newest route first, so this one must follow the route above to catch the
  // request before it is noted.
  const arrive = await hold(context, first)
  await page.getByRole('button', { name: '搜索' }).click()
  const box = page.getByPlaceholder('搜索')
  await box.press('Enter')
  await expect(page.getByText('请输入搜索内容')).toBeVisible()

  const asked = page.waitForRequest(`**/${first}`)
  await box.fill('电')
  // Typing on before this request is out would merge both texts into one search.
  await asked
  await box.pressSequentially('源&?=', { delay: 30 })
  await expect(page.getByRole('tab', { name: '任务(1)' })).toBeVisible()
  const answered = page.waitForResponse(`**/${first}`)
  arrive()
  await (await answered).finished()
  // `电` was sent first but is noted last, as it was held until `arrive()`. Typing four characters
  // 30 ms apart made one request, and the empty search made none.
  expect(requests).toEqual(['电源&?=', '电'])
  await expect(page.getByText('过时')).toHaveCount(0)
  await expect(page.getByText('2026-05-01 14:30:00')).toHaveCount(2)
  await page.getByRole('tab', { name: '任务(1)' }).click()
  await expect(page.getByText('电源改版')).toHaveCount(0)

  await box.fill('坏')
  await expect(page.getByText('搜索失败')).toBeVisible()
  await expect(page.getByText('测试电源纹波')).toHaveCount(0)

  await context.unroute('**/searchMainNavigation*')
  await box.fill('样品')
  await expect(page.getByRole('tab', { name: /项目\([1-9]/ })).toBeVisible()
})

test('a project is started by its owner, and a masked task cannot be opened', async ({ app: page, context }) => {
  // Turned into JSON anew for each request, so later changes to the state or owner show in the
  // next answer.
  const workflow = { id: 5, chargeUser: 102, workflowState: '-1', isConfirm: '0' }
  const answers: Record<string, unknown> = {
    searchMainNavigation: found,
    'workflow/get': workflow,
    'node/get': { labelColor: '******' },
  }
  for (const [path, data] of Object.entries(answers)) {
    await context.route(`**/${path}*`, (route) => route.fulfill({ json: { code: 200, data } }))
  }
  await context.route('**/workflow/update', (route) => {
    expect(route.request().postDataJSON()).toMatchObject({
      id: 5,
      startDate: expect.stringMatching(/^\d{4}(-\d\d){2} \d\d(:\d\d){2}$/),
    })
    workflow.workflowState = '1'
    return route.fulfill({ json: { code: 200 } })
  })
  const requests = posted(page, 'Api/workflow/get')
  await page.getByRole('button', { name: '搜索' }).click()
  await page.getByPlaceholder('搜索').fill('电源')

  await page.getByText('测试电源纹波').click()
  await expect(page.getByText('您没有查看任务的权限')).toBeVisible()
  await page.getByText('电源改版').click()
  // The click also fails if the dialog has more than one button.
  await page.getByRole('alertdialog', { name: '此项目暂未开始' }).getByRole('button').click()
  // The single entry comes from the project; the masked task, clicked before it, added none.
  expect(requests).toEqual([{ id: 5 }])

  workflow.chargeUser = 101
  await page.getByText('电源改版').click()
  await page.getByRole('button', { name: '立即开始' }).click()
  await expect(page.getByText('项目已开始')).toBeVisible()
  // The update set the state to `1`, so the same click now opens the project.
  await page.getByText('电源改版').click()
  await expect(page.locator('[data-window=project_detail_win]')).toBeVisible()
})

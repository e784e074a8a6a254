/*
 * Measures opening a project of 12 stages and 200 tasks and swiping through its stages. The plan
 * is built from a real project of the server, and a route then returns it for whichever project is
 * asked for. The window is opened under the id of that real project. One untimed round of opening
 * and closing comes first, so that one-off work does not count.
 */
import type { Page } from '@playwright/test'
import { best, IDLE, results, signedInPage } from './phone'
import { slowPhone } from './slowPhone'

const PROJECT = '[data-window=project_detail_win]'
const STAGES = 12
const TASKS = 200

interface Plan {
  id: number
  links: { nodes: object[] }[]
}

/** Creates a project with a very large plan by repeating its steps. */
async function largeProject({ request }: Page): Promise<Plan> {
  const ask = async (path: string, data: object) =>
    (await (await request.post(`/Api/workflow/${path}`, { data })).json()).data
  // The list is paged, so its rows lie in a second data within the one that ask unwraps.
  const [{ id }] = (await ask('queryListByOptimize', { configId: 1, page: 1, rows: 1, type: 'all' })).data
  const plan: Plan = await ask('get', { id, taskParam: null })
  const nodes = plan.links.flatMap((link) => link.nodes)
  const many = Array.from({ length: TASKS }, (_, i) => ({ ...nodes[i % nodes.length], id: i + 1 }))
  // Deals the tasks out in turn, so stage 1 gets the ids 1, 13, 25 and so on. As 200 is 16 times
  // 12 and 8 more, the first eight stages hold 17 tasks and the other four 16.
  const links = Array.from({ length: STAGES }, (_, i) => ({
    ...plan.links[0],
    id: i + 1,
    nodes: many.filter((_, place) => place % STAGES === i),
  }))
  return { ...plan, links }
}

export default async function projects() {
  const page = await signedInPage()
  const data = await largeProject(page)
  await page.route('**/Api/workflow/get', (route) => route.fulfill({ json: { code: 200, data } }))
  await page.waitForTimeout(IDLE)
  const { longestTask, swipe } = await slowPhone(page)

  const open = () =>
    page.evaluate(
      (workflowId) => window.host.openWin({ name: 'project_detail_win', pageParam: { workflowId } }),
      data.id,
    )
  const close = async () => {
    await page.locator(PROJECT).getByLabel('返回').tap()
    await page.locator(PROJECT).waitFor({ state: 'detached' })
    // The home window reloads its content.
    await page.waitForTimeout(2000)
  }
  const opened = async () => {
    await open()
    await page.waitForTimeout(1500)
  }
  await opened()
  await close()
  results[`longest task while a project of ${STAGES} stages and ${TASKS} tasks opens, ms`] = {
    limit: 50,
    app: await best(async () => {
      // The pause in opened belongs to the measured time, so work that follows the opening counts.
      // Closing does not.
      const ms = await longestTask(opened)
      await close()
      return ms
    }),
  }

  await opened()
  const across = async (x: number, last: number) => {
    // Going from stage 1 to stage 12 takes eleven swipes. The wait for the last stage's label
    // fails the run if they did not get there, and the way back leaves the project at stage 1 for
    // the next run.
    for (let stage = 1; stage < STAGES; stage++) {
      await swipe(x, 0, 2000)
      await page.waitForTimeout(300)
    }
    await page.getByLabel(`第${last}个环节`).waitFor()
  }
  results['longest task while swiping through its stages and back, ms'] = {
    limit: 50,
    app: await best(() =>
      longestTask(async () => {
        await across(-190, STAGES)
        await across(190, 1)
      }),
    ),
  }
  await page.close()
}

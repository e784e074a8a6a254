/*
 * Signs in as four sample accounts, reads the messages of each and requests the records they name
 * with the same session. A message about something its recipient cannot open, or with a name that
 * differs from the record's, fails the test.
 */
import { expect, test } from 'vitest'
import { signedIn, testApp, type ReplyData } from '../testing'

test('users can open the projects, tasks and demands of their messages', async () => {
  const app = testApp()
  for (const account of ['admin', 'sales', 'engineer', 'jizhou']) {
    const page = await signedIn(app, account)
    const { list } = (await page.json('Api/workBench/queryMessagePage', { page: 1, rows: 500 })).data
    for (const { businessCode, url, title } of list) {
      if (businessCode !== '1002') continue
      const [, id] = /businessIdStr=(\d+)/.exec(url)!
      expect((await page.get(`Api/demand/${id}/findDemandForApp`)).data?.demandTitle, account).toBe(title)
    }
    const aboutProjects: ReplyData[] = list.filter(({ workflowId }: ReplyData) => workflowId)
    expect(aboutProjects.length).toBeGreaterThan(5)
    for (const { type, workflowId, nodeId, taskContent, workflowName } of aboutProjects) {
      expect(
        (await page.json('Api/workflow/get', { id: workflowId, taskParam: null, conditionValue: 3 })).data.workflowName,
      ).toBe(workflowName)
      // Messages about a project as a whole or about a launch carry no task text, so there is no
      // task to compare.
      if (!taskContent) continue
      const { data } = await page.form('Api/workflow/link/node/get', { nodeId })
      expect(data.task.taskContent, `${account} ${type}`).toBe(taskContent)
    }
  }
})

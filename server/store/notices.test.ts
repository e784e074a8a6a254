/*
 * Tests the push stream over HTTP, from signed-in pages through `world.notices` to the text of the
 * reply. That text is complete only once the stream has ended. Both tests therefore start the
 * request without awaiting it, pause until its listener is registered, cause an event, end the
 * session, and read last.
 */
import { expect, test } from 'vitest'
import { signedIn, testApp, type ReplyData } from '../testing'

test('notices reach only their recipient, until the session ends', async () => {
  const app = testApp()
  const [sales, engineer] = [await signedIn(app, 'sales'), await signedIn(app, 'engineer')]
  const texts = async (page: typeof sales) => (await page.request('notices')).text()
  const [received, others] = [texts(sales), texts(engineer)]
  await new Promise((ready) => setTimeout(ready, 20))

  const notice = {
    title: '新需求',
    content: '请查看',
    extra: { extra: 'velmor://link?userId=102&type=2&businessCode=1002&businessIdStr=1' },
  }
  // The repeated 102 must still give one `data:` line, since `deliver` turns the ids into a set.
  app.world.notices.send([102, 102], notice)
  await new Promise((sent) => setTimeout(sent, 20))
  for (const page of [sales, engineer]) await page.request('session/end', { method: 'POST' })

  expect((await received).match(/^data: .*$/gm)).toEqual([`data: ${JSON.stringify(notice)}`])
  expect(await others).not.toMatch('data:')
})

test('a decision on one phone makes the other phones of the user reload', async () => {
  const app = testApp()
  const [phone, other] = [await signedIn(app, 'admin'), await signedIn(app, 'admin')]
  const received = other.request('notices').then((response) => response.text())
  await new Promise((ready) => setTimeout(ready, 20))
  const { list } = (await phone.get('Api/workBench/getToDoByUser')).data
  const { approvalId, flowId } = list.find(
    ({ approvalName, userName }: ReplyData) => approvalName === '出差申请' && userName === '程越',
  )
  expect((await phone.json('Api/approval/flowAgree', { approvalId, flowId })).code).toBe(200)
  await other.request('session/end', { method: 'POST' })
  // A change carries no notice, so the stream writes a named event instead of JSON.
  expect(await received).toMatch('event: change')
})

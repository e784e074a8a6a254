import { expect, test } from 'vitest'
import { signedIn, testApp, type ReplyData } from '../testing'

test('notices reach the person they are for, until their session ends', async () => {
  const app = testApp()
  const [sales, engineer] = [await signedIn(app, 'sales'), await signedIn(app, 'engineer')]
  const texts = async (page: typeof sales) => (await page.request('notices')).text()
  const [heard, unheard] = [texts(sales), texts(engineer)]
  await new Promise((ready) => setTimeout(ready, 20))

  const notice = {
    title: '新需求',
    content: '请查看',
    extra: { extra: 'velmor://link?userId=102&type=2&businessCode=1002&businessIdStr=1' },
  }
  app.world.notices.send([102, 102], notice)
  await new Promise((sent) => setTimeout(sent, 20))
  for (const page of [sales, engineer]) await page.request('session/end', { method: 'POST' })

  expect((await heard).match(/^data: .*$/gm)).toEqual([`data: ${JSON.stringify(notice)}`])
  expect(await unheard).not.toMatch('data:')
})

test('whoever decides on one phone finds the others looking anew', async () => {
  const app = testApp()
  const [phone, other] = [await signedIn(app, 'admin'), await signedIn(app, 'admin')]
  const heard = other.request('notices').then((response) => response.text())
  await new Promise((ready) => setTimeout(ready, 20))
  const { list } = (await phone.get('Api/workBench/getToDoByUser')).data
  const { approvalId, flowId } = list.find(
    ({ approvalName, userName }: ReplyData) => approvalName === '出差申请' && userName === '程越',
  )
  expect((await phone.json('Api/approval/flowAgree', { approvalId, flowId })).code).toBe(200)
  await other.request('session/end', { method: 'POST' })
  expect(await heard).toMatch('event: change')
})

/*
 * Follows one step of a demand through the app: it is added with a file, discussed, marked as done
 * and reopened, and the list of steps is read again after these changes. Then a user who cannot
 * see a certain demand tries to list, discuss and mark its steps.
 */
import { expect, test } from 'vitest'
import { signedIn, testApp } from '../testing'

test('a step of a demand is added with its files, discussed, marked as done and reopened', async () => {
  const app = testApp()
  const admin = await signedIn(app, 'admin')
  const steps = async (id: number) => (await admin.get(`Api/demand/${id}/queryDemandFollowUpRecord`)).data
  const [{ id: demandId }] = (await admin.json('Api/demand/queryList')).data.list
  // Kept to show later that adding a step puts it in front and leaves the others as they were.
  const before = await steps(demandId)
  expect(before.length).toBeGreaterThan(0)

  const file = {
    dicKey: 'velmor_sample-datasheet-2.pdf',
    dicValue: '报告.pdf(2.0Kb)',
    fieldCode: 'demandFile ',
    attachmentType: 1,
  }
  await admin.json('Api/demand/addDemandFollowUpRecord', {
    demandId,
    followUpContent: '样品已签收',
    bizAttachmentVoList: [file],
  })
  const [step, ...others] = await steps(demandId)
  expect(others).toEqual(before)
  expect(step).toMatchObject({
    followUpContent: '样品已签收',
    followUpState: 0,
    commentCnt: 0,
    createUserName: '沈砚秋',
    bizAttachmentList: [{ dicValue: file.dicValue }],
  })

  // The id is that of the step, not of the demand, so the comment must appear at this step.
  await admin.json('Api/comment/save', { businessCode: '1002', businessId: step.id, commentContent: '收到' })
  await admin.get(`Api/demand/${demandId}/${step.id}/editDemandFollowUpRecord`)
  expect((await steps(demandId))[0]).toMatchObject({
    followUpState: 1,
    commentCnt: 1,
    commentList: [{ commentContent: '收到' }],
  })
  // The same request as before now takes the mark away, as the operation switches between the two
  // states.
  await admin.get(`Api/demand/${demandId}/${step.id}/editDemandFollowUpRecord`)
  expect((await steps(demandId))[0].followUpState).toBe(0)

  // Users who cannot see the demand can neither see nor discuss its steps.
  const sales = await signedIn(app, 'sales')
  const visibleIds = (await sales.json('Api/demand/queryList', { rows: 1000 })).data.list.map(
    ({ id }: { id: number }) => id,
  )
  // Picks a demand that the administrator sees and the other user does not. The large number of
  // rows keeps paging from hiding entries in either list.
  const foreign = (await admin.json('Api/demand/queryList', { rows: 1000 })).data.list.find(
    ({ id }: { id: number }) => !visibleIds.includes(id) && id < 100,
  ).id
  const [hidden] = await steps(foreign)
  expect((await sales.get(`Api/demand/${foreign}/queryDemandFollowUpRecord`)).code).toBe(500)
  expect((await sales.get('Api/comment/queryPage', { businessCode: '1002', businessId: hidden.id })).code).toBe(500)
  // The demand in this address is visible to the user, but the step belongs to another one, so the
  // pair must be refused.
  expect((await sales.get(`Api/demand/${visibleIds[0]}/${hidden.id}/editDemandFollowUpRecord`)).code).toBe(500)
})

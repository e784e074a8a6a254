import { same } from '@/shared/codes'
import { RIGHT } from '@/shared/rights'
import { done, refuse, type Ask } from '../area'
import { keepAttachment, postedAttachments, withAddresses } from '../attachments'
import { discussionOf } from '../comments'
import { demands } from '../data/demand'
import { demandSteps, type DemandStep } from '../data/demandSteps'
import { authorOf } from '../people'
import { records } from '../records'
import { need } from '../rights'

const EDIT = demands.code + RIGHT.edit

function stepAsTold(step: DemandStep, ask: Ask) {
  const { id, demandId, followUpContent, followUpRecordImage, followUpState, createUser, createTime, bizAttachmentList } = step
  return {
    id,
    demandId,
    followUpContent,
    followUpRecordImage: ask.address(followUpRecordImage),
    followUpState,
    ...authorOf(ask, createUser),
    createTime,
    bizAttachmentList: withAddresses(bizAttachmentList, ask),
    ...discussionOf(ask, demands.code, id),
  }
}

export const demand = records('demand', demands)
  .get(':id/findDemandForApp', ({ one, stored }) => stored(one()))
  .get('removeDemandFollow', ({ user, input, one }) => void one(input.demandId).followers.delete(user.id))
  .post('editField', ({ user, input, one, change }) => {
    need(user, EDIT)
    change(one(input.ids), { [String(input.formCode)]: input.newFieldValue })
    return done('修改成功')
  })
  /** The steps of a demand's progress, the latest first. */
  .get(':id/queryDemandFollowUpRecord', (ask) => {
    const { id, accKey } = ask.one()
    return ask.world.table(demandSteps).of(accKey).filter(({ demandId }) => demandId === id).reverse().map((step) => stepAsTold(step, ask))
  })
  .post('addDemandFollowUpRecord', (ask) => {
    const { world, user, input, one } = ask
    need(user, EDIT)
    const { id: demandId, accKey } = one(input.demandId)
    const followUpContent = String(input.followUpContent ?? '')
    if (!followUpContent) refuse('请填写进度内容')
    const step = world.table(demandSteps).add({
      accKey, createUser: user.id, createTime: world.now(), demandId, followUpContent, followUpRecordImage: '', followUpState: 0,
    })
    step.bizAttachmentList = postedAttachments(input.bizAttachmentVoList)
      .map((file) => keepAttachment(file, { businessCode: demands.code, businessId: step.id }, ask))
    return done('新增成功')
  })
  /** Turns a step that is done into one that is not, and back. */
  .get(':id/:stepId/editDemandFollowUpRecord', ({ world, user, input, one }) => {
    need(user, EDIT)
    const step = world.table(demandSteps).find(input.stepId)
    if (!step || step.demandId !== one().id) refuse('进度不存在或已被删除')
    step!.followUpState = same(step!.followUpState, 1) ? 0 : 1
    return done('修改成功')
  })

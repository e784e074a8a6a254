import { same } from '@/shared/codes'
import { RIGHT } from '@/shared/rights'
import { demands } from '../data/demand'
import { demandSteps, type DemandStep } from '../data/demandSteps'
import type { Ask } from '../store/area'
import { keepAttachment, postedAttachments, withAddresses } from '../store/attachments'
import { discussionOf } from '../store/comments'
import { done, refuse } from '../store/outcome'
import { textIn } from '../store/input'
import { authorOf } from '../store/people'
import { records } from '../store/records'
import { need } from '../store/rights'
import { unfollow } from '../store/table'

const EDIT = demands.code + RIGHT.edit

function stepAsTold(step: DemandStep, ask: Ask) {
  const {
    id,
    demandId,
    followUpContent,
    followUpRecordImage,
    followUpState,
    createUser,
    createTime,
    bizAttachmentList,
  } = step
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

records('demand', {
  ...demands,
  wholeOf: (stepId, { world }) => world.table(demandSteps).find(stepId)?.demandId,
})
  .get(':id/findDemandForApp', ({ one, stored }) => stored(one()))
  .get('removeDemandFollow', ({ user, input, one }) => unfollow(one(input.demandId), user.id))
  .postForm('editField', (ask) => {
    const { input, one, change } = ask
    need(ask, EDIT)
    change(one(input.ids), { [String(input.formCode)]: input.newFieldValue })
    return done('修改成功')
  })
  /** The steps of a demand's progress, the latest first. */
  .get(':id/queryDemandFollowUpRecord', (ask) => {
    const { id, accKey } = ask.one()
    return ask.world
      .table(demandSteps)
      .of(accKey)
      .filter(({ demandId }) => demandId === id)
      .reverse()
      .map((step) => stepAsTold(step, ask))
  })
  .post('addDemandFollowUpRecord', (ask) => {
    const { world, user, input, one } = ask
    need(ask, EDIT)
    const { id: demandId, accKey } = one(input.demandId)
    const followUpContent = textIn(input.followUpContent, '进度内容')
    if (!followUpContent) refuse('请填写进度内容')
    world.table(demandSteps).add({
      accKey,
      createUser: user.id,
      createTime: world.now(),
      demandId,
      followUpContent,
      followUpRecordImage: '',
      followUpState: 0,
      bizAttachmentList: postedAttachments(input.bizAttachmentVoList).map((file) => keepAttachment(file, ask)),
    })
    return done('新增成功')
  })
  /** Turns a step that is done into one that is not, and back. */
  .get(':id/:stepId/editDemandFollowUpRecord', (ask) => {
    const { world, input, one } = ask
    need(ask, EDIT)
    const step = world.table(demandSteps).find(input.stepId)
    if (!step || step.demandId !== one().id) refuse('进度不存在或已被删除')
    step!.followUpState = same(step!.followUpState, 1) ? 0 : 1
    return done('修改成功')
  })

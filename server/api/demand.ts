/*
 * Extends the general record operations of demands with the editing of single fields and with the
 * steps of their progress. Steps have a table of their own and point to their demand, so access to
 * them is decided by loading that demand. Changes need the edit right as well.
 */
import { same } from '@/shared/codes'
import { RIGHT } from '@/shared/rights'
import { demands } from '../data/demand'
import { demandSteps, type DemandStep } from '../data/demandSteps'
import type { Context } from '../store/area'
import { postedAttachments, toStoredFile, withFileUrls } from '../store/attachments'
import { discussionOf } from '../store/comments'
import { done, refuse } from '../store/outcome'
import { textIn } from '../store/input'
import { records } from '../store/records'
import { need } from '../store/rights'
import { unfollow } from '../store/table'
import { edit } from '../store/transaction'
import { authorOf } from '../store/users'

const EDIT = demands.code + RIGHT.edit

/**
 * Names each stored property that is sent, so a new one stays out of the reply until it is added
 * here. The discussion is looked up by the id of the step under the code of demands, the pair
 * under which comments on steps are saved.
 */
function stepReply(step: DemandStep, ctx: Context) {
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
    followUpRecordImage: ctx.fileUrl(followUpRecordImage),
    followUpState,
    ...authorOf(ctx, createUser),
    createTime,
    bizAttachmentList: withFileUrls(bizAttachmentList, ctx),
    ...discussionOf(ctx, demands.code, id),
  }
}

records('demand', {
  ...demands,
  // Lets the comment operations find the demand of a step and apply its rights. An unknown step
  // gives undefined.
  recordOfPart: (stepId, { world }) => world.table(demandSteps).find(stepId)?.demandId,
})
  .get(':id/findDemandForApp', ({ one, formReply }) => formReply(one()))
  .get('removeDemandFollow', ({ user, input, one }) => unfollow(one(input.demandId), user.id))
  .postForm('editField', (ctx) => {
    const { input, one, change } = ctx
    need(ctx, EDIT)
    change(one(input.ids), { [String(input.formCode)]: input.newFieldValue })
    return done('修改成功')
  })
  /** Returns the steps of a demand's progress, newest first. */
  .get(':id/queryDemandFollowUpRecord', (ctx) => {
    const { id, accKey } = ctx.one()
    // The filter makes a new array, so reversing it leaves the table alone. Newest first relies on
    // steps being handed out in the order in which they were added.
    return ctx.world
      .table(demandSteps)
      .ofFirm(accKey)
      .filter(({ demandId }) => demandId === id)
      .reverse()
      .map((step) => stepReply(step, ctx))
  })
  .post('addDemandFollowUpRecord', (ctx) => {
    const { world, user, input, one } = ctx
    need(ctx, EDIT)
    // The step takes over the firm of its demand, because the list of steps is read by that firm.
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
      bizAttachmentList: postedAttachments(input.bizAttachmentVoList).map((file) => toStoredFile(file, ctx)),
    })
    return done('新增成功')
  })
  /** Marks a step as done, or as not done if it was. */
  .get(':id/:stepId/editDemandFollowUpRecord', (ctx) => {
    const { world, input, one } = ctx
    need(ctx, EDIT)
    const step = world.table(demandSteps).find(input.stepId)
    // Loading the demand checks access to that demand only, so the step must also belong to it.
    if (!step || step.demandId !== one().id) refuse('进度不存在或已被删除')
    // A new step starts at 0, so one call gives 1 and a second call gives 0 again. Repeating the
    // request undoes it.
    edit(step).followUpState = same(step.followUpState, 1) ? 0 : 1
    return done('修改成功')
  })

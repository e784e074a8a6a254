/*
 * Offers the colleagues who are neither marked as chosen nor members of the project, sorted by id,
 * and passes the approval point to the selected one.
 */
import { personChoice, type ListPicker } from '@/business/pickers/choices'
import { findMembers } from '@/business/pickers/participants'
import type { Opener } from '@/kit/payloads'
import { listOf } from '@/kit/reply'
import { same, type Code, type ProjectId } from '@/shared/codes'
import type { UserInfo } from '@/shared/people'

export interface PointApproverParam extends Opener {
  id: ProjectId
  /** The approval point. */
  businessId: Code
}
type User = Pick<UserInfo, 'id' | 'nickname' | 'portraitUrl'> & { ifChoose?: Code }

/** Hands an approval point to a colleague who is not in the project yet. */
export const newPointApprover: ListPicker<PointApproverParam> = {
  async rows(page) {
    const { id } = page.pageParam
    // Both lists are needed before any row can be shown. Without the members, the result is empty
    // rather than a list that includes people who have already joined.
    const [members, users] = await Promise.all([
      findMembers(page, id),
      listOf(page.ajaxGet<User[]>('Api/user/queryAll', { projectId: id })),
    ])
    return (
      members &&
      users
        ?.filter((user) => !same(user.ifChoose, 1) && !members.some(({ participator }) => same(participator, user.id)))
        .sort((a, b) => a.id - b.id)
        .map(personChoice)
    )
  },
  needsChoice: '请选择成员',
  // Uses the first choice only. The event is sent after a successful reply, so its listeners never
  // hear of a failed hand-over, for which the result is `false`.
  async answer({ businessId: pointId }, [{ key: userId }], page) {
    const options = { asForm: true, done: '' }
    const reply = await page.change('Api/workflow/link/node/point/turn', { pointId, userId }, options)
    if (reply) page.sendEvent('transformmember', { pointId })
    return !!reply
  },
}

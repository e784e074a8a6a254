import { done } from '../area'
import { demands } from '../data/demand'
import { records } from '../records'
import { need } from '../rights'

export const demand = records('demand', demands)
  .get(':id/findDemandForApp', ({ one, stored }) => stored(one()))
  .get('removeDemandFollow', ({ user, input, one }) => void one(input.demandId).followers.delete(user.id))
  .post('editField', ({ user, input, one, change }) => {
    need(user, '10020003')
    change(one(input.ids), { [String(input.formCode)]: input.newFieldValue })
    return done('修改成功')
  })

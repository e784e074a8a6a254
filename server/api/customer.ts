import { isFormField, rightsOn } from '@/shared/fieldConf'
import { CUSTOMERS } from '@/shared/modules'
import { HISTORY_TYPE } from '@/shared/recordTypes'
import { RIGHT } from '@/shared/rights'
import { customers, type Customer } from '../data/customer'
import { followUps, type FollowUp } from '../data/followUp'
import { registeredFirms } from '../data/register'
import type { Context } from '../store/area'
import { isFileField } from '../store/fields'
import { done, refuse } from '../store/outcome'
import { records, recordsOf } from '../store/records'
import { need } from '../store/rights'
import { addContacts } from './linkman'

/** Returns all follow-up records of a customer, even by colleagues whose records the user cannot see elsewhere. */
function followUpsOf({ id }: Customer, ctx: Context) {
  const { all, displayReply } = recordsOf<FollowUp>(ctx, followUps.code, true)
  return all()
    .filter(({ customerId }) => customerId === id)
    .map((record) => ({ type: HISTORY_TYPE.followUp, createTime: record.createTime, ...displayReply(record) }))
}

records('customer', { ...customers, afterAdd: (customer, ctx) => addContacts(ctx, customer.id) })
  // Registration looks up firms before the user has an account.
  .publicPostForm('findEnterpriseSim', ({ input }) => registeredFirms(input.EnterpriseName))
  /** Replaces all fields that can be changed, so a request that leaves one out is refused. */
  .post('edit', (ctx) => {
    need(ctx, CUSTOMERS + RIGHT.edit)
    const record = ctx.one()
    const missing = customers.fields.find(
      (field) =>
        isFormField(field) &&
        !isFileField(field) &&
        rightsOn(field, ctx.user.id).mayFill &&
        !(field.formCode in ctx.input),
    )
    if (missing) refuse(`缺少${missing.fieldName}`)
    ctx.change(record, ctx.input)
    return done('修改成功')
  })
  /** Returns the follow-up records and changes of a customer, newest first. */
  .get('findPage', (ctx) => {
    const found = ctx.one(ctx.input.customerId)
    const changes = ctx
      .changesOf(found)
      .map(({ formCode, fieldName, beforeValue, afterValue, createTime, createUserName, createUserPortrait }, i) => ({
        type: HISTORY_TYPE.change,
        id: `${formCode}-${i}`,
        createTime,
        createUserName,
        createUserPortrait,
        filedName: fieldName,
        oldValue: beforeValue,
        newValue: afterValue,
      }))
    return { list: [...followUpsOf(found, ctx), ...changes].sort((a, b) => (a.createTime < b.createTime ? 1 : -1)) }
  })

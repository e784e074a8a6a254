import { same } from '@/shared/codes'
import { rightsOn } from '@/shared/fieldConf'
import { CUSTOMERS } from '@/shared/modules'
import { HISTORY_TYPE } from '@/shared/recordTypes'
import { RIGHT } from '@/shared/rights'
import { customers, type Customer } from '../data/customer'
import { followUps, type FollowUp } from '../data/followUp'
import { registeredFirms } from '../data/register'
import type { Ask } from '../store/area'
import { holdsFiles } from '../store/fields'
import { done, refuse } from '../store/outcome'
import { records, recordsOf } from '../store/records'
import { need } from '../store/rights'
import { addContacts } from './linkman'

/** Whoever may see a customer reads all that was done there. */
function followUpsOf({ id }: Customer, ask: Ask) {
  const { all, shown } = recordsOf<FollowUp>(ask, followUps.code, true)
  return all()
    .filter(({ customerId }) => customerId === id)
    .map((record) => ({ type: HISTORY_TYPE.followUp, createTime: record.createTime, ...shown(record) }))
}

records('customer', { ...customers, added: (customer, ask) => addContacts(ask, customers, customer, customer.id) })
  // The register of firms is open: registration looks its own firm up before there is an account.
  .openPostForm('findEnterpriseSim', ({ input }) => registeredFirms(input.EnterpriseName))
  /** Takes the place of all that can be changed: a form that leaves a field out has forgotten it. */
  .post('edit', (ask) => {
    need(ask, CUSTOMERS + RIGHT.edit)
    const record = ask.one()
    const forgotten = customers.fields.find(
      (field) =>
        same(field.ifEnabled, 1) &&
        same(field.isAllowCustom, 1) &&
        !holdsFiles(field) &&
        rightsOn(field, ask.user.id).isSeen &&
        !(field.formCode in ask.input),
    )
    if (forgotten) refuse(`缺少${forgotten.fieldName}`)
    ask.change(record, ask.input)
    return done('修改成功')
  })
  /** What has happened with a customer, the latest first. */
  .get('findPage', (ask) => {
    const found = ask.one(ask.input.customerId)
    const changes = ask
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
    return { list: [...followUpsOf(found, ask), ...changes].sort((a, b) => (a.createTime < b.createTime ? 1 : -1)) }
  })

import { HISTORY_TYPE } from '@/shared/recordTypes'
import { customers, type Customer } from '../data/customer'
import { followUps, type FollowUp } from '../data/followUp'
import { registeredFirms } from '../data/register'
import type { Ask } from '../store/area'
import { records, recordsOf } from '../store/records'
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
  .openPost('findEnterpriseSim', ({ input }) => registeredFirms(input.EnterpriseName))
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

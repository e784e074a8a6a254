import type { Ask } from '../area'
import { customers, type Customer } from '../data/customer'
import { followUps } from '../data/followUp'
import { firmsNamed } from '../data/register'
import { maySee } from '../fields'
import { records, recordsOf, valuesOf } from '../records'

/** Whoever may see a customer reads all that was done there. */
function followUpsOf({ id }: Customer, ask: Ask) {
  const { all, shown } = recordsOf({ ...ask, input: { isAll: 1 } }, followUps.code)
  return all().filter((record) => valuesOf(record).customerId === id).map((record) => ({ type: 1, createTime: record.createTime, ...shown(record) }))
}

function fieldChangesOf({ changes }: Customer, { world, user }: Ask) {
  const hidden = customers.fields.filter((field) => !maySee(field, user)).map(({ formCode }) => formCode)
  return changes.filter(({ formCode }) => !hidden.includes(formCode)).map(({ formCode, fieldName, beforeValue, afterValue, createUser, createTime }, i) => ({
    type: 2, id: `${formCode}-${i}`, createTime, createUserName: world.person(createUser)?.nickname ?? '', filedName: fieldName, oldValue: beforeValue, newValue: afterValue,
  }))
}

export const customer = records('customer', customers)
  // The register of firms is open: registration looks its own firm up before there is an account.
  .openPost('findEnterpriseSim', ({ world, input }) => firmsNamed(world, String(input.EnterpriseName ?? '')))
  /** What has happened with a customer, the latest first. */
  .get('findPage', (ask) => {
    const found = ask.one(ask.input.customerId)
    return { list: [...followUpsOf(found, ask), ...fieldChangesOf(found, ask)].sort((a, b) => (a.createTime < b.createTime ? 1 : -1)) }
  })

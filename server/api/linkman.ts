import { same } from '@/shared/codes'
import { CUSTOMERS } from '@/shared/modules'
import { linkmen, type Linkman } from '../data/linkman'
import type { Ask } from '../store/area'
import { recordsIn } from '../store/input'
import type { RecordModule } from '../store/module'
import { moduleList, records, recordsOf } from '../store/records'
import { add } from '../store/saving'
import type { Stored } from '../store/table'

/**
 * The people whom some forms enter together with a new record: they work for its customer. When one of them is refused, the
 * record does not stay either.
 */
export function addContacts<R extends Stored>(ask: Ask, module: RecordModule<R>, record: R, customerId: unknown) {
  const people = recordsIn(ask.input.linkMans ?? [], '联系人').filter((person) =>
    Object.entries(person).some(([key, said]) => said && key !== 'companyType'),
  )
  const added: Linkman[] = []
  try {
    for (const person of people)
      added.push(
        add(linkmen, { ...ask, input: { ...person, businessCode: CUSTOMERS, businessId: customerId || undefined } }),
      )
  } catch (refusal) {
    for (const person of added) ask.world.table(linkmen).remove(person)
    ask.world.table(module).remove(record)
    throw refusal
  }
}

const isForAll = ({ input }: Ask) => same(input.isAll, 1)

records('linkman', linkmen)
  /** Whoever sees a company sees all its people. */
  .get('queryPage', (ask) => {
    const { businessCode, businessId } = ask.input
    const ofCompany = isForAll(ask) && !!businessId && !!recordsOf(ask, businessCode).one(businessId)
    return moduleList(ask, linkmen.code, undefined, ofCompany)
  })
  /** Records of other people show the contact that they are linked with. */
  .get(':id/find', (ask) => {
    const { one, stored } = recordsOf(ask, linkmen.code, isForAll(ask))
    return stored(one())
  })

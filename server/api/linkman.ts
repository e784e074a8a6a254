import { same } from '@/shared/codes'
import { CUSTOMERS } from '@/shared/modules'
import { COMPANIES, linkmen, type Linkman } from '../data/linkman'
import type { Ask } from '../store/area'
import { recordsIn } from '../store/input'
import type { RecordModule } from '../store/module'
import { moduleList, records, recordsOf } from '../store/records'
import { add } from '../store/saving'
import type { Stored } from '../store/table'

/**
 * Adds the contacts that some forms enter together with a new record; they work for its customer. When one of them is refused,
 * the record is removed as well.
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

/** Whether the user asks for all contacts of a company and sees the company. */
function mayAskForAll(ask: Ask, companyId: unknown, companyType: unknown) {
  const code = Object.keys(COMPANIES).find((each) => COMPANIES[each] === companyType)
  if (!same(ask.input.isAll, 1) || !code) return false
  const { table, sees } = recordsOf(ask, code)
  const company = table.find(companyId)
  return company?.accKey === ask.user.accKey && sees(company)
}

records('linkman', linkmen)
  .get('queryPage', (ask) => {
    const { companyId, companyType } = linkmen.filters!(ask.input)
    return moduleList(ask, linkmen.code, undefined, mayAskForAll(ask, companyId, companyType))
  })
  /** Pages of colleagues' records show the linked contact. */
  .get(':id/find', (ask) => {
    const contact = ask.table.find(ask.input.id)
    const { one, stored } = recordsOf(ask, linkmen.code, mayAskForAll(ask, contact?.companyId, contact?.companyType))
    return stored(one())
  })

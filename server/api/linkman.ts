import { same } from '@/shared/codes'
import { CUSTOMERS } from '@/shared/modules'
import { COMPANIES, linkmen, type Linkman } from '../data/linkman'
import type { Context } from '../store/area'
import { recordsIn } from '../store/input'
import type { RecordModule } from '../store/module'
import { moduleList, records, recordsOf } from '../store/records'
import { addRecord } from '../store/saving'
import type { Stored } from '../store/table'

/**
 * Adds the contacts that were entered in the form of a new record; they belong to its customer. If one of them is
 * refused, the record is removed, too.
 */
export function addContacts<R extends Stored>(ctx: Context, module: RecordModule<R>, record: R, customerId: unknown) {
  const posted = recordsIn(ctx.input.linkMans ?? [], '联系人').filter((contact) =>
    Object.entries(contact).some(([key, value]) => value && key !== 'companyType'),
  )
  const added: Linkman[] = []
  try {
    for (const contact of posted)
      added.push(
        addRecord(linkmen, {
          ...ctx,
          input: { ...contact, businessCode: CUSTOMERS, businessId: customerId || undefined },
        }),
      )
  } catch (refusal) {
    for (const contact of added) ctx.world.table(linkmen).remove(contact)
    ctx.world.table(module).remove(record)
    throw refusal
  }
}

/** Whether the request is for all contacts of a company that the user can read. */
function mayListAll(ctx: Context, companyId: unknown, companyType: unknown) {
  const code = Object.keys(COMPANIES).find((each) => COMPANIES[each] === companyType)
  if (!same(ctx.input.isAll, 1) || !code) return false
  const { table, canRead } = recordsOf(ctx, code)
  const company = table.find(companyId)
  return company?.accKey === ctx.user.accKey && canRead(company)
}

records('linkman', linkmen)
  .get('queryPage', (ctx) => {
    const { companyId, companyType } = linkmen.filters!(ctx.input)
    return moduleList(ctx, linkmen.code, undefined, mayListAll(ctx, companyId, companyType))
  })
  /** With `isAll`, this also returns contacts of colleagues, since other records show them. */
  .get(':id/find', (ctx) => {
    const contact = ctx.table.find(ctx.input.id)
    const { one, formReply } = recordsOf(ctx, linkmen.code, mayListAll(ctx, contact?.companyId, contact?.companyType))
    return formReply(one())
  })

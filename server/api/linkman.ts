import { same } from '@/shared/codes'
import { CUSTOMERS } from '@/shared/modules'
import { companyCodeOf, linkmen } from '../data/linkman'
import type { Context } from '../store/area'
import { recordsIn } from '../store/input'
import { moduleList, records, recordsOf } from '../store/records'
import { addRecord } from '../store/saving'

/** Adds the contacts that were entered in the form of a new record; they belong to its customer. */
export function addContacts(ctx: Context, customerId: unknown) {
  const posted = recordsIn(ctx.input.linkMans ?? [], '联系人').filter((contact) =>
    Object.entries(contact).some(([key, value]) => value && key !== 'companyType'),
  )
  for (const contact of posted)
    addRecord(linkmen, { ...ctx, input: { ...contact, businessCode: CUSTOMERS, businessId: customerId || undefined } })
}

/** Whether the request is for all contacts of a company that the user can read. */
function mayListAll(ctx: Context, companyId: unknown, companyType: unknown) {
  if (!same(ctx.input.isAll, 1) || !companyType) return false
  const { table, canRead } = recordsOf(ctx, companyCodeOf(companyType))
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

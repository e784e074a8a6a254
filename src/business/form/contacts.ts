/*
 * Supplies the contacts section for the form of a new customer. `fields` yields a single field of
 * kind `rows`, whose columns come from the contacts' own field configuration, and `body` later
 * gets that field back to turn the entered rows into the `linkMans` list of the request.
 */
import { rowsOf, type Field } from '@/fields/field'
import { isAttached } from '@/fields/kinds'
import { moduleFields } from '@/fields/moduleFields'
import { fieldConfs } from '@/kit/fieldConfs'
import type { Page } from '@/kit/page'
import { getMenuAuthority } from '@/kit/rights'
import { same } from '@/shared/codes'
import { COMPANY_TYPE } from '@/shared/dictionaries'
import { sort } from '@/shared/fieldConf'
import { CONTACTS } from '@/shared/modules'
import { postedValues, type MoreFields } from './recordForm'

/** The contact's company is the new customer, so it is not asked for. */
async function fields(page: Page): Promise<Field[] | undefined> {
  // An empty list adds no section but is no failure, unlike `undefined` below. `body` then finds
  // no `rows` and adds nothing to the request.
  if (!getMenuAuthority(CONTACTS)) return []
  const confs = await fieldConfs(page, 'Api/linkman/queryFieldConf')
  if (!confs) return
  const fields = moduleFields(
    confs.filter(({ ifSystem, formCode }) => !same(ifSystem, 1) && !formCode.startsWith('company')).sort(sort),
  )
  // Attachment fields are left out because `postedValues` never sends files, and `body` builds no
  // file list for a row.
  return [
    {
      key: 'linkMans',
      kind: 'rows',
      label: '联系人',
      addLabel: '新增联系人',
      fields: fields.filter((field) => !isAttached(field.kind)),
    },
  ]
}

/** Contacts that are entered and saved together with a new customer. */
export const contacts: MoreFields = {
  fields,
  body: ({ linkMans }, [rows]) =>
    rows
      ? {
          linkMans: rowsOf(linkMans).map(({ values }) => ({
            companyType: COMPANY_TYPE.customer,
            ...postedValues(rows.fields!, values, ''),
          })),
        }
      : {},
}

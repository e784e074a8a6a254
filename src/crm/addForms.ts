import { byWord as plain, filesLast, postedValues, type AddForm, type MoreFields } from '@/business/form/recordForm'
import { rowsOf, type Field } from '@/fields/field'
import { holdsFiles } from '@/fields/kinds'
import { moduleFields } from '@/fields/moduleFields'
import type { Page } from '@/kit/page'
import { getMenuAuthority } from '@/kit/rights'
import { same } from '@/shared/codes'
import { sort, type FieldConf } from '@/shared/fieldConf'
import { CONTACTS } from '@/shared/modules'
import WikiReaders from './WikiReaders.vue'
import { readersOf, type WikiRole } from './wikiRoles'

const readers: MoreFields = {
  fields: async () => [{ key: 'readers', kind: 'text', label: '查看设置权限', control: WikiReaders }],
  body: ({ readers }) => readersOf(readers as WikiRole[]),
}

/** Customers, contacts, partners and wiki entries, by the module's word. */
export const byWord: AddForm = { ...plain, more: { wiki: readers } }

const OF_A_CUSTOMER = { companyType: '101300020001' }

/** Whom the contact works for is the new customer itself. */
async function contactFields(page: Page): Promise<Field[]> {
  if (!getMenuAuthority(CONTACTS)) return []
  const confs = (await page.ajaxGet<FieldConf[] | null>('Api/linkman/queryFieldConf'))?.data ?? []
  const fields = moduleFields(confs.filter(({ ifSystem, formCode }) => !same(ifSystem, 1) && !formCode.startsWith('company')).sort(sort))
  return [{ key: 'linkMans', kind: 'rows', label: '联系人', addLabel: '新增联系人', fields: fields.filter((field) => !holdsFiles(field)) }]
}

/** A customer with the people who work there. */
export const withContacts: AddForm = {
  ...byWord,
  order: filesLast,
  button: '提交',
  more: {
    ...byWord.more,
    customer: {
      fields: contactFields,
      body: ({ linkMans }, [contacts]) => (contacts ? {
        linkMans: rowsOf(linkMans).map(({ values }) => ({ ...OF_A_CUSTOMER, ...postedValues(contacts.fields!, values, '') })),
      } : {}),
    },
  },
}

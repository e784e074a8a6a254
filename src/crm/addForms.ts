import { contacts } from '@/business/form/contacts'
import { byApiName, filesLast, type AddForm, type MoreFields } from '@/business/form/recordForm'
import WikiReaders from './WikiReaders.vue'
import { wikiReaders, type WikiRole } from './wikiRoles'

const readers: MoreFields = {
  fields: async () => [{ key: 'readers', kind: 'text', label: '查看设置权限', control: WikiReaders }],
  body: ({ readers }) => wikiReaders(readers as WikiRole[]),
}

/** Customers, contacts, partners and wiki entries, by the module's name in operation paths. */
export const crmByApiName: AddForm = { ...byApiName, more: { wiki: readers } }

/** A customer together with its contacts. */
export const withContacts: AddForm = {
  ...crmByApiName,
  order: filesLast,
  button: '提交',
  more: {
    ...crmByApiName.more,
    customer: contacts,
  },
}

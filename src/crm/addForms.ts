import { contacts } from '@/business/form/contacts'
import { byWord as plain, filesLast, type AddForm, type MoreFields } from '@/business/form/recordForm'
import WikiReaders from './WikiReaders.vue'
import { wikiReaders, type WikiRole } from './wikiRoles'

const readers: MoreFields = {
  fields: async () => [{ key: 'readers', kind: 'text', label: '查看设置权限', control: WikiReaders }],
  body: ({ readers }) => wikiReaders(readers as WikiRole[]),
}

/** Customers, contacts, partners and wiki entries, by the module's name in operation paths. */
export const crmByWord: AddForm = { ...plain, more: { wiki: readers } }

/** A customer together with its contacts. */
export const withContacts: AddForm = {
  ...crmByWord,
  order: filesLast,
  button: '提交',
  more: {
    ...crmByWord.more,
    customer: contacts,
  },
}

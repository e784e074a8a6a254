import { contacts } from '@/business/form/contacts'
import { byWord as plain, filesLast, type AddForm, type MoreFields } from '@/business/form/recordForm'
import WikiReaders from './WikiReaders.vue'
import { readersOf, type WikiRole } from './wikiRoles'

const readers: MoreFields = {
  fields: async () => [{ key: 'readers', kind: 'text', label: '查看设置权限', control: WikiReaders }],
  body: ({ readers }) => readersOf(readers as WikiRole[]),
}

/** Customers, contacts, partners and wiki entries, by the module's word. */
export const byWord: AddForm = { ...plain, more: { wiki: readers } }

/** A customer with the people who work there. */
export const withContacts: AddForm = {
  ...byWord,
  order: filesLast,
  button: '提交',
  more: {
    ...byWord.more,
    customer: contacts,
  },
}

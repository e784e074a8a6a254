import type { ModuleRecord } from '@/business/record'
import { CONTACTS, CUSTOMERS, DEMANDS, PARTNERS, PROJECTS } from '@/shared/modules'
import { PAGE_LIST_TYPE } from '@/shared/recordTypes'
import type { EventName } from '@/kit/names'
import { openRecord } from '@/kit/openRecord'
import type { Page } from '@/kit/page'
import { hasRight } from '@/kit/rights'

/** A list of cards that belong to another record. */
export interface RecordCardList {
  path: string
  /** `owner` is the customer or partner, or what its window knows of it. */
  query: (owner: ModuleRecord) => object
  title: string
  /** A state, shown beside the title. */
  tag?: string
  /** Shown below the title, without empty lines. */
  lines?: string[]
  open: (page: Page, row: ModuleRecord) => void
  /** The event that reloads the list. */
  renewedBy?: EventName
  /** The action for adding a record. */
  add?: { label: string; may: () => boolean; open: (page: Page, owner: ModuleRecord) => void }
}

const contactsOf = (businessCode: string, mayAdd: () => boolean, more?: object): RecordCardList => ({
  path: 'Api/linkman/queryPage',
  query: ({ id }) => ({ businessCode, businessId: id, ...more }),
  title: 'linkmanName',
  lines: ['linkmanRole', 'phone', 'mail'],
  open: (page, row) => openRecord(page, CONTACTS, row),
  renewedBy: 'commonAddSuccessEvent',
  add: {
    label: '添加联系人',
    may: mayAdd,
    open: (page, { id }) => page.openAdd(CONTACTS, { businessCode, businessId: id }),
  },
})
const projects = {
  title: 'projectName',
  tag: 'projectStage',
  open: (page, { id }) => openRecord(page, PROJECTS, { id }),
} satisfies Partial<RecordCardList>

export const recordCards = {
  // The right to edit customers includes adding their contacts.
  customerContacts: contactsOf(CUSTOMERS, () => hasRight(CUSTOMERS, 'edit'), { isAll: '1' }),
  customerDemands: {
    path: 'Api/demand/queryPage',
    query: ({ id }) => ({ customerId: id, pageListType: PAGE_LIST_TYPE.all, rows: 20 }),
    title: 'demandTitle',
    tag: 'demandState',
    open: (page, row) => openRecord(page, DEMANDS, row),
    renewedBy: 'demandStateUpdateEvent',
  },
  customerProjects: {
    ...projects,
    path: 'Api/project/queryPage',
    query: ({ id }) => ({ customerId: id, pageListType: PAGE_LIST_TYPE.all }),
    lines: ['chargeUserName'],
  },

  partnerContacts: contactsOf(PARTNERS, () => hasRight(CONTACTS, 'add')),
  partnerProjects: {
    ...projects,
    path: 'Api/cooperativePartner/queryCooperativeProjectPage',
    query: ({ accountAdminUserId }) => ({ projectParticipator: accountAdminUserId, pageListType: PAGE_LIST_TYPE.all }),
  },
  partnerCustomers: {
    path: 'Api/customer/queryPage',
    query: ({ id }) => ({ cooperativePartnerId: id, pageListType: PAGE_LIST_TYPE.all }),
    title: 'customerName',
    open: (page, { id }) => openRecord(page, CUSTOMERS, id),
  },
} satisfies Record<string, RecordCardList>

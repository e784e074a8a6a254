import type { ModuleRecord } from '@/business/record'
import { CUSTOMERS, PARTNERS } from '@/script/modules'
import type { Page } from '@/script/page'

/** A list of cards that belong to another record. */
export interface RecordCardList {
  path: string
  /** `owner` is the customer or partner, as its window hands it to the tabs. */
  query: (owner: ModuleRecord) => object
  title: string
  /** A state, beside the title. */
  tag?: string
  /** Below the title, as far as they are filled in. */
  lines?: string[]
  open: (page: Page<unknown>, row: ModuleRecord) => void
  /** The event after which the list may say something else. */
  renewedBy?: string
  /** The window has a button above the end of the list. */
  underButton?: boolean
}

const contacts: Pick<RecordCardList, 'path' | 'title' | 'lines' | 'open' | 'renewedBy'> = {
  path: 'Api/linkman/queryPage',
  title: 'linkmanName',
  lines: ['linkmanRole', 'phone', 'mail'],
  open: (page, row) => page.openWin('linkman_detail_win', { pageParam: row }),
  renewedBy: 'commonAddSuccessEvent',
}

export const recordCards = {
  customerContacts: {
    ...contacts,
    // Whoever may see the customer sees everybody there.
    query: ({ id }) => ({ businessCode: CUSTOMERS, businessId: id, isAll: '1' }),
    underButton: true,
  },
  customerDemands: {
    path: 'Api/demand/queryPage',
    query: ({ id }) => ({ customerId: id, pageListType: 1, rows: 20 }),
    title: 'demandTitle',
    tag: 'demandState',
    open: (page, { id }) => page.openWin('need_detail_win', { pageParam: { id } }),
    renewedBy: 'demandStateUpdateEvent',
  },
  customerProjects: {
    path: 'Api/project/queryPage',
    query: ({ id }) => ({ customerId: id, pageListType: 1 }),
    title: 'projectName',
    tag: 'projectStage',
    lines: ['chargeUserName'],
    open: (page, { id }) => page.openWin('project_detail_win', { pageParam: { id } }),
  },

  partnerContacts: {
    ...contacts,
    query: ({ id }) => ({ businessCode: PARTNERS, businessId: id, isAll: '1' }),
    underButton: true,
  },
  partnerProjects: {
    path: 'Api/cooperativePartner/queryCooperativeProjectPage',
    query: ({ accountAdminUserId }) => ({ projectParticipator: accountAdminUserId, pageListType: 1 }),
    title: 'projectName',
    tag: 'projectStage',
    open: (page, { id }) => page.openWin('project_detail_win', { pageParam: { id } }),
  },
  partnerCustomers: {
    path: 'Api/customer/queryPage',
    query: ({ id }) => ({ cooperativePartnerId: id, pageListType: 1 }),
    title: 'customerName',
    open: (page, { id }) => page.openWin('customer_detail_win', { pageParam: { id } }),
  },
} satisfies Record<string, RecordCardList>

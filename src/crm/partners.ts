/*
 * Describes the list of partners and loads single ones. The title of the window does double duty:
 * it is shown, and it also decides which type of company is requested and whether a partner can be
 * added.
 */
import { PANEL_DROPS } from '@/business/list/pagedList'
import type { ListOf } from '@/business/list/recordLists'
import type { ModuleRecord } from '@/business/record'
import { openRecord } from '@/kit/openRecord'
import { PARTNERS } from '@/shared/modules'
import type { Page } from '@/kit/page'
import { api } from '@/kit/http'
import type { Code } from '@/shared/codes'
import { PARTNER_TYPE } from '@/shared/dictionaries'
import { PAGE_LIST_TYPE } from '@/shared/recordTypes'
import type { ServerTime } from '@/shared/dates'

export interface CooperativePartner extends ModuleRecord {
  companyName?: string
  createTime?: ServerTime
  /** The administrator of the partner's own account. */
  accountAdminUserId?: Code
  projectIngNums?: number
  customerNums?: number
}

/**
 * The result's accountAdminUserId, not this id, is what the query for the partner's projects
 * needs.
 */
export const findPartner = (page: Page, id: Code) =>
  page.find<CooperativePartner>(api`Api/cooperativePartner/${id}/findCooperativePartnerForApp`)

/** The window title under which agents are listed instead of other partners. */
const AGENTS = '代理商'
/**
 * The comparison is exact, so rewording the title changes the list. 代理商 gives agents; 合作伙伴, any
 * other title or none gives manufacturers.
 */
const companyType = (title?: string) => (title === AGENTS ? PARTNER_TYPE.agent : PARTNER_TYPE.manufacturer)

/**
 * The default replaces only a missing title. It requests manufacturers and offers no way to add
 * one.
 */
export const partnerList: ListOf<{ showName?: string }> = ({ showName = '合作伙伴' }) => ({
  code: PARTNERS,
  apiName: 'cooperativePartner',
  rows: 'Api/cooperativePartner/queryPage',
  title: showName,
  kinds: [{ name: showName }],
  terms: { pageListType: PAGE_LIST_TYPE.all, cooperativePartnerCompanyType: companyType(showName) },
  drops: PANEL_DROPS,
  filterPanel: 'mask_filter_list',
  add: showName === AGENTS ? (page) => page.openAdd(PARTNERS) : undefined,
  open: (page, row) => openRecord(page, PARTNERS, row),
})

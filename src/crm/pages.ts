/*
 * Maps the names of the CRM pages to their loaders and declares the parameters they take. CrmPages
 * is merged into the app-wide PageParams, and the default export is checked against the same
 * interface. Many names come in pairs, where the window is built from its frame's name and the
 * frame brings the content. Components are imported dynamically, so their code loads when a loader
 * is called, while the card descriptions are imported with this map.
 */
import { formWindow, recordForm } from '@/business/form/pages'
import { listFrame, listWindow } from '@/business/list/listPages'
import type { FormParam } from '@/business/form/recordForm'
import type { ModuleRecord } from '@/business/record'
import { withProps } from '@/host'
import type { PageParams, Pages } from '@/kit/pages'
import { CONTACTS, CUSTOMERS, DEMANDS, PRODUCTS, WIKI } from '@/shared/modules'
import { windowOver, windowOverForm } from '@/kit/ui/windowOver'
import type { Code } from '@/shared/codes'
import type { ReportParam } from './productionReports'
import { recordCards, type RecordCardList } from './recordCards'
import type { WikiRole } from './wikiRoles'

/**
 * One component serves all card lists; only the description passed as its cards prop differs. A
 * new list of this sort needs an entry in recordCards, not a component.
 */
const cardFrame = (cards: RecordCardList) => withProps(() => import('./RecordCards.vue'), { cards })

/**
 * A window and the frame it wraps declare the same parameters, so change both together. Pages with
 * undefined declare none of their own.
 */
interface CrmPages {
  customer_list_win: undefined
  customer_list_frm: undefined
  linkman_list_win: undefined
  linkman_list_frm: undefined
  need_list_win: undefined
  need_list_frm: undefined
  product_list_win: undefined
  product_list_frm: undefined
  wiki_list_win: undefined
  wiki_list_frm: undefined
  forecast_list_win: undefined
  forecast_list_frm: undefined
  /**
   * The opener supplies everything that sets one report apart: productionReport takes the code,
   * the API name, the title and the tabs from here.
   */
  tab_list_win: ReportParam
  tab_list_frm: ReportParam
  /**
   * Each entry becomes one table with its own column request. The list is required because fabData
   * maps over it; an empty one gives no tables.
   */
  fab_list_win: Pick<ReportParam, 'fabModuleList'>
  fab_list_frm: Pick<ReportParam, 'fabModuleList'>

  common_add_win: FormParam
  common_add_frm: FormParam
  common_add_new_frm_bak: FormParam
  approval_bussiness_edit_win: EditParam
  approval_bussiness_edit_frm: EditParam

  customer_detail_win: { id: Code }
  /**
   * The card queries rename this id. For customer 7, the demands are requested with customerId 7,
   * the contacts with businessId 7.
   */
  customer_detail_need_frm: { id: Code }
  customer_detail_contact_frm: { id: Code }
  customer_detail_project_frm: { id: Code }
  customer_detail_info_frm: { id: Code }
  /**
   * Here the id is nested, unlike in the neighbouring pages: pass { detailData: { id } }, not { id
   * }.
   */
  customer_detail_info_compile_frm: { detailData: { id: Code } }
  /** `id` is the event's, `detailid` the customer's. */
  customer_dynamic_detail_win: PageParams['customer_dynamic_detail_frm']
  /** The whole contact. */
  linkman_detail_win: ModuleRecord
  linkman_detail_frm: ModuleRecord

  /**
   * Only the id is certain; the title may be missing.
   */
  need_detail_win: { id: Code; demandTitle?: string }
  need_detail_step_frm: { id: Code }
  need_detail_info_frm: { id: Code }
  need_step_add_win: { demandId: Code }
  need_step_add_frm: { demandId: Code }

  product_detail_win: { id: Code }
  product_detail_frm: { id: Code }
  wiki_detail_win: { id: Code }
  wiki_detail_frm: { id: Code }
  /**
   * Takes roles in the shape that findRoles returns, with ifEnabled marking the selected ones.
   */
  wiki_auth_mask: { data: WikiRole[] }

  /** `showName` decides whether agents or other partners are listed. */
  partner_list_win: undefined
  partner_list_frm: undefined
  partner_detail_win: { id: Code; companyName?: string }
  partner_detail_info_frm: { id: Code }
  partner_detail_contact_frm: { id: Code }
  /**
   * The projects are found by the partner's account administrator, not by the partner's id, so
   * this frame differs from its neighbours. Since the administrator is optional, the query may be
   * built with projectParticipator undefined.
   */
  partner_detail_project_frm: { accountAdminUserId?: Code }
  partner_detail_customer_frm: { id: Code }
}
/** A record within an approval's form: the form's field, the module's name in paths, and the record if it exists. */
interface EditParam {
  fieldId: Code
  type: string
  id?: Code
}
/**
 * Declaration merging makes these names known wherever PageParams is used. If another module
 * declares one of them with a different type, compilation fails.
 */
declare module '@/kit/pages' {
  interface PageParams extends CrmPages {}
}

/**
 * satisfies checks the entries but keeps their inferred types. A new page needs its parameters in
 * CrmPages as well as its loader here.
 */
export default {
  customer_list_win: listWindow('customer_list_frm'),
  customer_list_frm: listFrame(CUSTOMERS),
  linkman_list_win: listWindow('linkman_list_frm'),
  linkman_list_frm: listFrame(CONTACTS),
  need_list_win: listWindow('need_list_frm'),
  need_list_frm: listFrame(DEMANDS),
  product_list_win: listWindow('product_list_frm'),
  product_list_frm: listFrame(PRODUCTS),
  wiki_list_win: listWindow('wiki_list_frm'),
  wiki_list_frm: listFrame(WIKI),
  forecast_list_win: listWindow('forecast_list_frm'),
  forecast_list_frm: listFrame(async () => (await import('./forecasts')).forecastList),
  tab_list_win: listWindow('tab_list_frm'),
  tab_list_frm: listFrame(async () => (await import('./productionReports')).productionReport),
  fab_list_win: listWindow('fab_list_frm'),
  fab_list_frm: listFrame(async () => (await import('./productionReports')).fabData),

  common_add_win: formWindow('common_add_frm', 'inHeader'),
  common_add_frm: recordForm(async () => (await import('./addForms')).crmByApiName),
  approval_bussiness_edit_win: windowOverForm('approval_bussiness_edit_frm', { title: '' }),
  approval_bussiness_edit_frm: () => import('./approval_bussiness_edit_frm.vue'),
  common_add_new_frm_bak: recordForm(async () => (await import('./addForms')).withContacts),

  // This window has a component of its own and is not derived from a frame's name, as the list
  // windows are.
  customer_detail_win: () => import('./customer_detail_win.vue'),
  customer_detail_need_frm: cardFrame(recordCards.customerDemands),
  customer_detail_contact_frm: cardFrame(recordCards.customerContacts),
  // The customer's own data needs a separate component; the demands, contacts and projects share
  // RecordCards.vue.
  customer_detail_info_frm: () => import('./customer_detail_info_frm.vue'),
  customer_detail_info_compile_frm: () => import('./customer_detail_info_compile_frm.vue'),
  customer_dynamic_detail_win: () => import('./customer_dynamic_detail_win.vue'),
  customer_detail_project_frm: cardFrame(recordCards.customerProjects),
  linkman_detail_win: windowOver('linkman_detail_frm', { title: '联系人详情' }),
  linkman_detail_frm: () => import('./linkman_detail_frm.vue'),

  need_detail_win: () => import('./need_detail_win.vue'),
  need_detail_step_frm: () => import('./need_detail_step_frm.vue'),
  need_detail_info_frm: () => import('./need_detail_info_frm.vue'),
  need_step_add_win: windowOverForm('need_step_add_frm', { title: '新增进度' }),
  need_step_add_frm: () => import('./need_step_add_frm.vue'),

  product_detail_win: windowOver('product_detail_frm', { title: '产品详情', action: 'share' }),
  product_detail_frm: () => import('./product_detail_frm.vue'),
  wiki_detail_win: windowOver('wiki_detail_frm', { title: 'Wiki详情', action: 'share' }),
  // The one wiki page with a component from this folder: the list uses listFrame, and the detail
  // frame reuses PublishedRecord.vue with the wiki's module code.
  wiki_auth_mask: () => import('./wiki_auth_mask.vue'),
  wiki_detail_frm: withProps(() => import('@/business/detail/PublishedRecord.vue'), { module: WIKI, share: 'wiki' }),

  partner_list_win: listWindow('partner_list_frm'),
  partner_list_frm: withProps(
    () => import('./partner_list_frm.vue'),
    async () => ({ listOf: (await import('./partners')).partnerList }),
  ),
  partner_detail_win: () => import('./partner_detail_win.vue'),
  partner_detail_info_frm: () => import('./partner_detail_info_frm.vue'),
  partner_detail_contact_frm: cardFrame(recordCards.partnerContacts),
  partner_detail_project_frm: cardFrame(recordCards.partnerProjects),
  partner_detail_customer_frm: cardFrame(recordCards.partnerCustomers),
} satisfies Pages<CrmPages>

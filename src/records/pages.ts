/*
 * Registers the windows, frames and masks for follow-ups and visits under the names by which they
 * are opened. `FollowUpPages` states the parameters of each name, and the exported object says
 * what to show for it. Components and setups are imported inside functions, so their code loads
 * when a page is needed rather than at startup. Many windows are shells that name a frame, which
 * has its own entry here.
 */
import { panelPage } from '@/business/filter/pages'
import { listWindow } from '@/business/list/listPages'
import { list, picker } from '@/business/pickers/pages'
import { withProps } from '@/host'
import { windowOver } from '@/kit/ui/windowOver'
import type { Pages } from '@/kit/pages'
import type { PanelParam } from '@/business/filter/panelSetups'
import type { Code, ProjectId } from '@/shared/codes'
import type { FollowUpParam } from './followUpForm'
import type { FollowUp } from './followUps'
import type { RelateParam, VisitedParam, VisitParam } from './pickers'
import type { TimelineItem } from './timeline'
import type { Visit } from './visits'

/**
 * Three frames pick their setup from this module, which is evaluated just once. The imports from
 * it above are types and vanish at build time, so they do not defeat the late loading.
 */
const pickers = () => import('./pickers')

/**
 * The keys are page names and the values their parameters; `undefined` marks a page that takes
 * none. A new page needs an entry both here and in the export.
 */
interface FollowUpPages {
  record_list_win: undefined
  /** `relId`: only the follow-ups of this project. */
  record_list_frm: { relId?: ProjectId }
  record_list_customer_frm: CustomerParam
  /**
   * Shows the same component as `record_list_customer_frm`, but with `discusses` set, hence the
   * same parameters.
   */
  customer_dynamic_frm: CustomerParam
  /**
   * `id` is the follow-up's, `detailid` the customer's; `findPagedetailData` is the history as the opener has loaded it.
   */
  customer_dynamic_detail_frm: { id: Code; detailid: Code; findPagedetailData?: { list?: TimelineItem[] } }
  customer_detail_record_frm: { id: Code }
  project_detail_record_frm: { relId: ProjectId }
  record_visit_mask: Visit
  /** The follow-up as its opener knows it; the id is sufficient. */
  record_detail_win: FollowUp
  record_detail_frm: FollowUp

  /**
   * A window and the frame inside it are declared with the same parameters; change both together.
   */
  record_add_win: FollowUpParam
  record_add_frm: FollowUpParam
  record_voice_mask: undefined
  record_sign_list_win: VisitParam
  record_sign_list_frm: VisitParam
  relate_add_win: RelateParam
  relate_add_frm: RelateParam

  sign_win: undefined
  sign_frm: undefined
  sign_customer_select_mask: VisitedParam
  sign_customer_select_frm: VisitedParam
  sign_record_frm: undefined
  sign_filter_mask: PanelParam
}
interface CustomerParam {
  id: Code
  customerName?: string
}
/**
 * Merges these names into the parameters of all pages. This affects type checking only and leaves
 * nothing at run time.
 */
declare module '@/kit/pages' {
  interface PageParams extends FollowUpPages {}
}

/**
 * `satisfies` checks the entries against `FollowUpPages` without widening the type of the object.
 */
export default {
  record_list_win: listWindow('record_list_frm', async () => (await import('./followUps')).followUpList),
  record_list_frm: () => import('./record_list_frm.vue'),
  record_list_customer_frm: () => import('./record_list_customer_frm.vue'),
  customer_dynamic_frm: withProps(() => import('./record_list_customer_frm.vue'), { discusses: true }),
  customer_dynamic_detail_frm: () => import('./customer_dynamic_detail_frm.vue'),
  // The next entry uses this component too: here it receives a customer's `id`, there a project's
  // `relId`.
  customer_detail_record_frm: () => import('./DiscussedFollowUps.vue'),
  project_detail_record_frm: () => import('./DiscussedFollowUps.vue'),
  record_visit_mask: () => import('./record_visit_mask.vue'),
  record_detail_win: windowOver('record_detail_frm', { title: '跟进详情', action: 'share' }),
  record_detail_frm: () => import('./record_detail_frm.vue'),

  record_add_win: windowOver('record_add_frm', { title: '新增跟进' }),
  record_add_frm: () => import('./record_add_frm.vue'),
  record_voice_mask: () => import('./record_voice_mask.vue'),
  record_sign_list_win: picker('record_sign_list_frm', { title: '选择定位打卡', submits: '确定' }),
  record_sign_list_frm: list(pickers, ({ visitTo }) => visitTo),
  relate_add_win: picker('relate_add_frm', { title: '新增关联', search: '搜索' }),
  relate_add_frm: list(pickers, ({ related }) => related),

  sign_win: () => import('./sign_win.vue'),
  sign_frm: () => import('./sign_frm.vue'),
  sign_customer_select_mask: picker('sign_customer_select_frm', {
    title: '选择客户',
    search: '请输入',
    submits: false,
  }),
  sign_customer_select_frm: list(pickers, ({ visitedCustomer }) => visitedCustomer),
  sign_record_frm: () => import('./sign_record_frm.vue'),
  sign_filter_mask: panelPage(async () => (await import('./visitFilter')).visitPanel),
} satisfies Pages<FollowUpPages>

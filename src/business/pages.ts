/*
 * Builds the table of loaders for the business pages, from page name to component. The tables of
 * the pickers, filter and form areas are spread into it, and the detail, sharing and comment pages
 * are added here. A component is imported only when its loader is called. `BusinessPages` holds
 * the parameters of the pages added here; it is merged into the shared `PageParams`, and the table
 * is checked against it.
 */
import { windowOver } from '@/kit/ui/windowOver'
import filter from './filter/pages'
import form from './form/pages'
import pickers from './pickers/pages'
import type { ShareParam } from '@/kit/openers'
import type { Pages } from '@/kit/pages'
import type { Code } from '@/shared/codes'
import type { ChatData } from './comments/comments'
import type { DetailParam } from './detail/detail'

interface BusinessPages {
  common_detail_win: DetailParam
  common_detail_frm: { id: Code; pageBusinessCode: string }
  common_management_common_dtls_frm: DetailParam
  common_detail_dynamic_frm: DetailParam
  common_detail_relevance_frm: DetailParam
  common_approval_frm: DetailParam
  bug_detail_report_frm: DetailParam
  common_detail_report_frm: DetailParam
  mask_page_menu: { id: Code; isFollow: string; pageBusinessCode: string; detailBusinessTitle: string }
  mask_share: { data: ShareParam }

  common_chat_frm: DetailParam
  /** The text typed there is returned by this event. */
  common_chat_frm_input: { text: string; eventName: `common_chat_frm_${Code}` }
  chat_footer: { param: ChatData }
  chat_comment_win: { param: ChatData }
  chat_comment_frm: { param: ChatData }
  /** Returns the picture through `uploadImg`. */
  mask_imgclip: { src: string }
}
/**
 * Declaration merging: other areas extend the same interface, as `pickers/pages.ts` does. Two
 * areas that give one page name different parameter types cause a type error.
 */
declare module '@/kit/pages' {
  interface PageParams extends BusinessPages {}
}

/**
 * The order of the spreads matters if a name occurs twice: the later entry replaces the earlier
 * one, and entries written out below replace all spread ones.
 */
export default {
  ...pickers,
  ...filter,
  ...form,

  // The common detail window for records of any module.
  common_detail_win: () => import('./detail/common_detail_win.vue'),
  common_detail_frm: () => import('./detail/common_detail_frm.vue'),
  common_management_common_dtls_frm: () => import('./detail/common_management_common_dtls_frm.vue'),
  common_detail_dynamic_frm: () => import('./detail/common_detail_dynamic_frm.vue'),
  common_detail_relevance_frm: () => import('./detail/common_detail_relevance_frm.vue'),
  common_approval_frm: () => import('./detail/common_approval_frm.vue'),
  bug_detail_report_frm: () => import('./detail/bug_detail_report_frm.vue'),
  // Shares its component with `bug_detail_report_frm`, so a change to that component affects both
  // pages.
  common_detail_report_frm: () => import('./detail/bug_detail_report_frm.vue'),
  mask_page_menu: () => import('./detail/mask_page_menu.vue'),
  mask_share: () => import('./mask_share.vue'),

  common_chat_frm: () => import('./comments/common_chat_frm.vue'),
  common_chat_frm_input: () => import('./comments/common_chat_frm_input.vue'),
  chat_footer: () => import('./comments/chat_footer.vue'),
  chat_comment_win: windowOver('chat_comment_frm', { title: '新增讨论' }),
  chat_comment_frm: () => import('./comments/chat_comment_frm.vue'),
  mask_imgclip: () => import('./mask_imgclip.vue'),
} satisfies Pages<BusinessPages>

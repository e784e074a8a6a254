/*
 * Registers the report pages by name and types the parameters that each one takes. Components and
 * the modules behind lists, filters and pickers are imported inside functions, so they load when a
 * page asks for them; the imports from the report modules above are types and vanish at run time.
 * Several windows are made by shared helpers that get the name of the frame to show, so a frame's
 * key and the text given to its window must change together.
 */
import { panelPage } from '@/business/filter/pages'
import { listWindow } from '@/business/list/listPages'
import { list, picker } from '@/business/pickers/pages'
import { withProps } from '@/host'
import { windowOverForm } from '@/kit/ui/windowOver'
import type { Pages } from '@/kit/pages'
import type { PanelParam } from '@/business/filter/panelSetups'
import type { Code } from '@/shared/codes'
import type { ReportCopyParam } from './pickers'
import type { ReportItem, ReportRow, WorkReport } from './reports'

interface ReportPages {
  report_list_win: undefined
  report_list_frm: undefined
  report_filter_list: PanelParam

  report_detail_win: { id: Code }
  /** The report as its window has loaded it; older windows pass the row of the list, `report`. */
  report_detail_frm: WorkReport & { report?: ReportRow }
  /**
   * Served by the same component as `report_detail_frm`, so its parameters have to stay the same.
   */
  report_detail_frm_bk: WorkReport & { report?: ReportRow }
  report_state_mask: { reportId: Code; data: ReportItem }
  report_edit_win: { data: WorkReport }
  report_edit_frm: { data: WorkReport }

  report_add_win: undefined
  report_add_frm: undefined
  report_add_win_bk: undefined
  report_add_frm_bk: undefined
  report_member_add_win: ReportCopyParam
  report_member_add_frm: ReportCopyParam
  /**
   * The window may be opened without items, while its frame requires a list.
   */
  report_relate_add_win: { data?: ReportItem[] }
  report_relate_add_frm: { data: ReportItem[] }
}
/**
 * Declaration merging adds these pages to the shared `PageParams`, so code typed by that interface
 * knows their parameters.
 */
declare module '@/kit/pages' {
  interface PageParams extends ReportPages {}
}

/**
 * `satisfies` checks the entries against `ReportPages` without widening their own types.
 */
export default {
  report_list_win: listWindow('report_list_frm', async () => (await import('./reports')).reportList),
  report_list_frm: () => import('./report_list_frm.vue'),
  report_filter_list: panelPage(async () => (await import('./reports')).reportPanel),

  report_detail_win: () => import('./report_detail_win.vue'),
  report_detail_frm: () => import('./report_detail_frm.vue'),
  report_detail_frm_bk: () => import('./report_detail_frm.vue'),
  report_state_mask: () => import('./report_state_mask.vue'),
  report_edit_win: windowOverForm('report_edit_frm', { title: '编辑工作报告', arrow: true }),
  report_edit_frm: () => import('./report_edit_frm.vue'),

  report_add_win: windowOverForm('report_add_frm', { title: '写工作报告', arrow: true }),
  report_add_frm: () => import('./report_add_frm.vue'),
  report_add_win_bk: windowOverForm('report_add_frm', { title: '写工作报告' }),
  report_add_frm_bk: withProps(() => import('./report_add_frm.vue'), { older: true }),
  report_member_add_win: picker('report_member_add_frm', { title: '抄送者', search: '搜索' }),
  report_member_add_frm: list(
    () => import('./pickers'),
    ({ copyRecipients }) => copyRecipients,
  ),
  report_relate_add_win: () => import('./report_relate_add_win.vue'),
  report_relate_add_frm: () => import('./report_relate_add_frm.vue'),
} satisfies Pages<ReportPages>

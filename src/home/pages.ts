/*
 * Registers the windows and frames for home, messages, quick access and charts under the names by
 * which they are opened, and declares the parameters each name takes. The default export maps a
 * name to a loader that imports its component on demand; some loaders wrap a frame in a titled
 * window or build a filter panel from a setup. `home_bar` shows the same component as
 * `home_bar_qk`, but with the fixed entries as a prop. The interface is merged into the shared
 * `PageParams`, so name, loader and parameters have to change together.
 */
import { panelPage } from '@/business/filter/pages'
import { withProps } from '@/host'
import { windowOver } from '@/kit/ui/windowOver'
import type { Pages } from '@/kit/pages'
import type { PanelParam } from '@/business/filter/panelSetups'
import type { Code, WorkflowId } from '@/shared/codes'
import type { MenuEntry } from './businessMenu'
import type { StatisCondition } from './statistics'

/**
 * A new page needs its key here and a loader in the default export. `undefined` stands for a page
 * without parameters.
 */
interface HomePages {
  /** With `workflowId`, only the to-dos of this project. */
  todo_reminder_frm: { workflowId?: WorkflowId }
  /** `todoData` is the number of to-dos, for the title. */
  todo_reminder_win: { todoData?: number }
  home_attention: undefined
  get_message_win: undefined
  get_message_frm: undefined
  /**
   * The window and the frame inside it declare the same parameter, so a change to one belongs in
   * the other too.
   */
  get_message_filter_win: { msgActiveType: string }
  get_message_filter_frm: { msgActiveType: string }
  home_bar_qk: undefined
  home_mine: undefined
  /** `closeWinName` is the list that the next one replaces. */
  home_business_list: { closeWinName?: string }
  home_business_detail: { data: MenuEntry; businessCode?: string; closeWinName?: string }

  chart_list_win: undefined
  chart_list_frm: undefined
  chart_detail_win: { id: Code; title?: string; isFollow?: Code }
  chart_detail_frm: { id: Code }
  chart_detail_filter_mask: PanelParam & { id: Code }
  chart_filter_mask: PanelParam & { conditionData?: StatisCondition[] }

  home: undefined
  home_board: undefined
  home_bar: undefined
  todo_reminder_top: { index?: number }
}
/**
 * Declaration merging adds these names to the central list of page parameters. It exists only for
 * the type check and imports nothing at run time.
 */
declare module '@/kit/pages' {
  interface PageParams extends HomePages {}
}

/**
 * Each path is written out inside its own `import()`, because the bundler can split off only files
 * whose path it can read from the code.
 */
export default {
  todo_reminder_frm: () => import('./todo_reminder_frm.vue'),
  todo_reminder_win: () => import('./todo_reminder_win.vue'),
  home_attention: () => import('./home_attention.vue'),
  get_message_win: () => import('./get_message_win.vue'),
  get_message_frm: () => import('./get_message_frm.vue'),
  get_message_filter_win: windowOver('get_message_filter_frm', { title: '提醒筛选' }),
  get_message_filter_frm: () => import('./get_message_filter_frm.vue'),
  home_bar_qk: () => import('./home_bar_qk.vue'),
  home_mine: () => import('./home_mine.vue'),
  home_business_list: () => import('./home_business_list.vue'),
  home_business_detail: () => import('./home_business_detail.vue'),

  chart_list_win: windowOver('chart_list_frm', { title: '统计' }),
  chart_list_frm: () => import('./chart_list_frm.vue'),
  chart_detail_win: () => import('./chart_detail_win.vue'),
  chart_detail_frm: () => import('./chart_detail_frm.vue'),
  chart_detail_filter_mask: panelPage(async () => (await import('./statistics')).chartPanel),
  chart_filter_mask: panelPage(async () => (await import('./statistics')).olderChartPanel),

  // Older versions of the home window that are no longer linked.
  home: () => import('./home.vue'),
  home_board: () => import('./home_board.vue'),
  home_bar: withProps(
    () => import('./home_bar_qk.vue'),
    async () => ({ fixed: (await import('./quickAccess')).FIXED }),
  ),
  todo_reminder_top: () => import('./todo_reminder_top.vue'),
} satisfies Pages<HomePages>

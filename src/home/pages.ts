import { filterPanel } from '@/business/filter/pages'
import { fill, type Pages } from '@/host'
import { windowOver } from '@/kit/ui/windowOver'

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
  chart_detail_filter_mask: filterPanel(async () => (await import('./statistics')).chartPanel),
  chart_filter_mask: filterPanel(async () => (await import('./statistics')).olderChartPanel),

  // Older faces of the home window, which nothing opens.
  home: () => import('./home.vue'),
  home_board: () => import('./home_board.vue'),
  home_bar: fill(
    () => import('./home_bar_qk.vue'),
    async () => ({ fixed: (await import('./quickAccess')).FIXED }),
  ),
  todo_reminder_top: () => import('./todo_reminder_top.vue'),
} satisfies Pages

import { fill, type Pages } from '@/host'

export default {
  report_list_win: async () =>
    fill(() => import('@/business/list/RecordListWindow.vue'), { listOf: (await import('./reports')).reportList, frame: 'report_list_frm' })(),
  report_list_frm: () => import('./report_list_frm.vue'),
  report_filter_list: async () => fill(() => import('@/business/filter/FilterPanel.vue'), { panel: (await import('./reports')).reportPanel })(),

  report_detail_win: () => import('./report_detail_win.vue'),
  report_detail_frm: () => import('./report_detail_frm.vue'),
  report_state_mask: () => import('./report_state_mask.vue'),
} satisfies Pages

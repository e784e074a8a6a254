import type { Pages } from '@/host'

export default {
  todo_reminder_frm: () => import('./todo_reminder_frm.vue'),
  todo_reminder_win: () => import('./todo_reminder_win.vue'),
  home_bar_qk: () => import('./home_bar_qk.vue'),
  home_mine: () => import('./home_mine.vue'),
  home_business_list: () => import('./home_business_list.vue'),
  home_business_detail: () => import('./home_business_detail.vue'),
} satisfies Pages

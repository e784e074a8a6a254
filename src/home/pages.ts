import type { Pages } from '@/host'
import { windowOver } from '@/kit/ui/windowOver'

export default {
  todo_reminder_frm: () => import('./todo_reminder_frm.vue'),
  todo_reminder_win: () => import('./todo_reminder_win.vue'),
  get_message_win: () => import('./get_message_win.vue'),
  get_message_frm: () => import('./get_message_frm.vue'),
  get_message_filter_win: windowOver('get_message_filter_frm', { title: '提醒筛选' }),
  get_message_filter_frm: () => import('./get_message_filter_frm.vue'),
  home_bar_qk: () => import('./home_bar_qk.vue'),
  home_mine: () => import('./home_mine.vue'),
  home_business_list: () => import('./home_business_list.vue'),
  home_business_detail: () => import('./home_business_detail.vue'),
} satisfies Pages

import type { Pages } from '@/host'

export default {
  approval_add_win: () => import('./approval_add_win.vue'),
  approval_add_frm: () => import('./approval_add_frm.vue'),
  approval_detail_win: () => import('./approval_detail_win.vue'),
  approval_detail_frm: () => import('./approval_detail_frm.vue'),
} satisfies Pages

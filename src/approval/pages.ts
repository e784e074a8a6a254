import type { Pages } from '@/host'

export default {
  approval_add_win: () => import('./approval_add_win.vue'),
  approval_add_frm: () => import('./approval_add_frm.vue'),
} satisfies Pages

import { listFrame, listWindow } from '@/business/list/listPages'
import type { Pages } from '@/host'
import { TASKS } from '@/shared/modules'

export default {
  task_list_win: listWindow('task_list_frm'),
  task_list_frm: listFrame(TASKS),

  task_detail_win: () => import('./task_detail_win.vue'),
  task_detail_frm: () => import('./task_detail_frm.vue'),
} satisfies Pages

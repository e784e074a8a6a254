import { listWindow } from '@/business/list/listPages'
import { fill, type Pages } from '@/host'

export default {
  project_min: () => import('./project_min.vue'),
  project_list_win: listWindow('project_list_frm'),
  project_list_frm: async () => fill(() => import('./project_list_frm.vue'), { listOf: (await import('./projectList')).projectList })(),

  project_detail_win: () => import('./project_detail_win.vue'),
  project_detail_task_frm: () => import('./project_detail_task_frm.vue'),
} satisfies Pages

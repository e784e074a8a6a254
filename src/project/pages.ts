import { listWindow } from '@/business/list/listPages'
import { list, picker } from '@/business/pickers/pages'
import { fill, type Pages } from '@/host'
import { windowOver, windowOverForm } from '@/kit/ui/windowOver'

export default {
  project_min: () => import('./project_min.vue'),
  project_list_win: listWindow('project_list_frm'),
  project_list_frm: fill(
    () => import('./project_list_frm.vue'),
    async () => ({ listOf: (await import('./projectList')).projectList }),
  ),

  project_detail_win: () => import('./project_detail_win.vue'),
  project_detail_task_frm: () => import('./project_detail_task_frm.vue'),
  project_detail_form_frm: () => import('./project_detail_form_frm.vue'),
  project_detail_participator_frm: () => import('./project_detail_participator_frm.vue'),
  project_participator_win: windowOver('project_participator_frm', { title: '成员管理' }),
  project_participator_frm: () => import('./project_participator_frm.vue'),
  project_overview_frm: () => import('./project_overview_frm.vue'),
  project_detail_dynamic_frm: () => import('./project_detail_dynamic_frm.vue'),

  project_form_win: () => import('./project_form_win.vue'),
  project_form_frm: () => import('./project_form_frm.vue'),
  project_member_win: picker('project_member_frm', { title: '选择人员', search: '搜索' }),
  project_member_frm: list(
    () => import('./newDecider'),
    ({ newDecider }) => newDecider,
  ),

  project_fast_add_win: windowOver('project_fast_add_frm', { title: '新增项目' }),
  project_fast_add_frm: () => import('./project_fast_add_frm.vue'),
  project_add_win: windowOverForm('project_add_frm', { title: '新增项目' }),
  project_add_frm: () => import('./project_add_frm.vue'),

  // Older pages, kept for whoever opens them by name.
  order_add_win: windowOverForm('order_add_frm', { title: '新增订单' }),
  order_add_frm: () => import('./project_add_frm.vue'),
  project_detail_info1_frm: () => import('./project_detail_info1_frm.vue'),
  project_detail_info_win: windowOverForm('project_detail_info_frm', { title: '项目详情' }),
  project_detail_info_frm: () => import('./project_detail_info_frm.vue'),
  project_detail_member_frm: () => import('./project_detail_member_frm.vue'),
  project_member_mask: () => import('./project_member_mask.vue'),
  project_mask: () => import('./project_mask.vue'),
} satisfies Pages

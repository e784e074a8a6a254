import { filterPanel } from '@/business/filter/pages'
import { listWindow } from '@/business/list/listPages'
import { list, picker } from '@/business/pickers/pages'
import { fill, type Pages } from '@/host'
import { windowOver } from '@/kit/ui/windowOver'

const pickers = () => import('./pickers')

export default {
  record_list_win: listWindow('record_list_frm', async () => (await import('./followUps')).followUpList),
  record_list_frm: () => import('./record_list_frm.vue'),
  record_list_customer_frm: () => import('./record_list_customer_frm.vue'),
  customer_dynamic_frm: fill(() => import('./record_list_customer_frm.vue'), { discusses: true }),
  customer_dynamic_detail_frm: () => import('./customer_dynamic_detail_frm.vue'),
  customer_detail_record_frm: () => import('./DiscussedFollowUps.vue'),
  project_detail_record_frm: () => import('./DiscussedFollowUps.vue'),
  record_visit_mask: () => import('./record_visit_mask.vue'),
  record_detail_win: windowOver('record_detail_frm', { title: '跟进详情', action: 'share' }),
  record_detail_frm: () => import('./record_detail_frm.vue'),

  record_add_win: windowOver('record_add_frm', { title: '新增跟进' }),
  record_add_frm: () => import('./record_add_frm.vue'),
  record_voice_mask: () => import('./record_voice_mask.vue'),
  record_sign_list_win: picker('record_sign_list_frm', { title: '选择定位打卡', submits: '确定' }),
  record_sign_list_frm: list(pickers, ({ visitTo }) => visitTo),
  relate_add_win: picker('relate_add_frm', { title: '新增关联', search: '搜索' }),
  relate_add_frm: list(pickers, ({ related }) => related),

  sign_win: () => import('./sign_win.vue'),
  sign_frm: () => import('./sign_frm.vue'),
  sign_customer_select_mask: picker('sign_customer_select_frm', {
    title: '选择客户',
    search: '请输入',
    submits: false,
  }),
  sign_customer_select_frm: list(pickers, ({ visitedCustomer }) => visitedCustomer),
  sign_record_frm: () => import('./sign_record_frm.vue'),
  sign_filter_mask: filterPanel(async () => (await import('./visitFilter')).visitPanel),
} satisfies Pages

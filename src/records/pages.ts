import { fill, type Pages } from '@/host'
import { windowOver } from '@/kit/ui/windowOver'

export default {
  record_list_win: async () =>
    fill(() => import('@/business/list/RecordListWindow.vue'), { listOf: (await import('./followUps')).followUpList, frame: 'record_list_frm' })(),
  record_list_frm: () => import('./record_list_frm.vue'),
  record_list_customer_frm: () => import('./record_list_customer_frm.vue'),
  record_detail_win: windowOver('record_detail_frm', { title: '跟进详情', shares: true, leadsHome: true }),
  record_detail_frm: () => import('./record_detail_frm.vue'),
} satisfies Pages

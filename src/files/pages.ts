import { fill, type Pages } from '@/host'
import { windowOver } from '@/kit/ui/windowOver'

const listWindow = (frame: string, title: string, filterPanel: string) => async () => {
  const { FILES } = await import('@/shared/modules')
  return fill(() => import('@/business/list/RecordListWindow.vue'), { frame, listOf: () => ({ code: FILES, word: '', kinds: [{ name: title }], filterPanel }) })()
}
const filter = (name: 'publicPanel') => async () => fill(() => import('@/business/filter/FilterPanel.vue'), { panel: (await import('./filterPanels'))[name] })()

export default {
  file_management_win: windowOver('file_management_frm', { title: '资料管理' }),
  file_management_frm: () => import('./file_management_frm.vue'),
  file_management_com_win: listWindow('file_management_com_frm', '公共区', 'file_mask_filter_list'),
  file_management_com_frm: () => import('./file_management_com_frm.vue'),
  file_menu_msk_frm: () => import('./file_menu_msk_frm.vue'),
  file_mask_filter_list: filter('publicPanel'),
} satisfies Pages

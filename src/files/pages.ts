import { panelPage } from '@/business/filter/pages'
import { listWindow } from '@/business/list/listPages'
import business from '@/business/pages'
import { withProps } from '@/host'
import { windowOver } from '@/kit/ui/windowOver'
import { FILES } from '@/shared/modules'
import type { PageName, Pages } from '@/kit/pages'
import type { DetailParam } from '@/business/detail/detail'
import type { PanelParam } from '@/business/filter/panelSetups'
import type { Code } from '@/shared/codes'
import type { ResourceInfo } from '@/shared/resources'
import type { FileMenu } from './fileMenu'

const areaWindow = (frame: PageName, name: string, filterPanel: PageName) =>
  listWindow(frame, async () => () => ({ code: FILES, apiName: '', kinds: [{ name }], filterPanel }))
const nameWindow = (name: 'newFolder' | 'rename') =>
  withProps(
    () => import('./FileNameWindow.vue'),
    async () => ({ form: (await import('./names'))[name] }),
  )

interface FilePages {
  file_management_win: undefined
  file_management_frm: undefined

  file_management_com_win: undefined
  file_management_com_frm: undefined
  file_mask_filter_list: PanelParam
  file_management_project_win: undefined
  file_management_project_frm: undefined
  file_project_mask_filter_list: PanelParam

  file_menu_msk_frm: FileMenu
  /** `crumbsList` is the path of the folder for the new one. */
  file_creative_ctnr_win: { crumbsList: ResourceInfo[] }
  file_edit_ctnr_win: { id: Code; showName?: string }
  file_management_move_win: MoveParam
  file_management_move_frm: MoveParam
  file_permission_win: { item: ResourceInfo }

  /** `id` is the folder's. */
  file_management_project_dtls_win: { id: Code; title?: string }
  /** `id` is the workflow's or a folder's. */
  file_management_project_dtls_frm: { id: Code; resourceAreaId?: number }
  project_detail_resource_frm: { id: Code; resourceAreaId?: number }
  file_management_order_dtls_win: { vbusinessId: Code; orderId?: string }
  file_management_order_dtls_frm: { vbusinessId: Code; orderId?: string }
  file_management_common_dtls_frm: DetailParam
}
type MoveParam = Required<Pick<FileMenu, 'type' | 'item'>>
declare module '@/kit/pages' {
  interface PageParams extends FilePages {}
}

export default {
  file_management_win: windowOver('file_management_frm', { title: '资料管理' }),
  file_management_frm: () => import('./file_management_frm.vue'),

  file_management_com_win: areaWindow('file_management_com_frm', '公共区', 'file_mask_filter_list'),
  file_management_com_frm: () => import('./file_management_com_frm.vue'),
  file_mask_filter_list: panelPage(async () => (await import('./filePanels')).publicPanel),
  file_management_project_win: areaWindow('file_management_project_frm', '项目区', 'file_project_mask_filter_list'),
  file_management_project_frm: () => import('./file_management_project_frm.vue'),
  file_project_mask_filter_list: panelPage(async () => (await import('./filePanels')).projectPanel),

  file_menu_msk_frm: () => import('./file_menu_msk_frm.vue'),
  file_creative_ctnr_win: nameWindow('newFolder'),
  file_edit_ctnr_win: nameWindow('rename'),
  file_management_move_win: windowOver('file_management_move_frm', { title: '公共区' }),
  file_management_move_frm: () => import('./file_management_move_frm.vue'),
  file_permission_win: () => import('./file_permission_win.vue'),

  // The files of a project, an order or a record.
  file_management_project_dtls_win: () => import('./file_management_project_dtls_win.vue'),
  file_management_project_dtls_frm: () => import('./file_management_project_dtls_frm.vue'),
  /** An older name of the same page. */
  project_detail_resource_frm: () => import('./file_management_project_dtls_frm.vue'),
  file_management_order_dtls_win: windowOver('file_management_order_dtls_frm', { title: '资料' }),
  file_management_order_dtls_frm: () => import('./file_management_order_dtls_frm.vue'),
  file_management_common_dtls_frm: business.common_management_common_dtls_frm,
} satisfies Pages<FilePages>

/*
 * Registers the shell's pages by name, each with a function that loads its component. `ShellPages`
 * holds the parameter types under the same names: the module declaration merges them into
 * `PageParams`, and `satisfies` checks the table against them, so a new page needs an entry in
 * both. Some windows have no component file here but are built by `windowOver` or `windowOverForm`
 * from the name of a frame, which has its own entry.
 */
import login from './login.vue'
import mask_progress from './mask_progress.vue'
import root from './root.vue'
import { windowOver, windowOverForm } from '@/kit/ui/windowOver'
import type { Pages } from '@/kit/pages'
import type { Permission } from '@/host/permissions'
import type { VersionInfo } from '@/kit/payloads'

/**
 * `undefined` stands for a page without parameters.
 */
interface ShellPages {
  root: undefined
  login: undefined
  mask_progress: undefined
  photo_browser: { images: string[]; current: number }
  /** `frmName` is the frame that it closes. */
  photo_close: { winName: string; frmName: string }
  photo_page: { current: number; total: number }
  appupdate_frm: { data: VersionInfo }
  version_win: undefined
  version_frm: undefined
  apppermission_frm: { nameList: Permission[] }
  apppermissionsetting_frm: { name: Permission }
  login_reg_win: undefined
  login_reg_cmp_win: { regData: { phone: string; code: string; passWord: string } }
  login_reg_success_win: undefined
  forget_password: undefined
  my_pwd_win: undefined
  my_pwd_frm: undefined
  my_info_win: undefined
  my_info_frm: undefined
  search_result: undefined
  empty: undefined
  /**
   * Optional, since the table contains this page only if `import.meta.env.DEV` is true.
   */
  field_gallery?: undefined
}
/**
 * The merge extends `PageParams` instead of replacing it, and it exists for type checking alone.
 */
declare module '@/kit/pages' {
  interface PageParams extends ShellPages {}
}

/** The shell's pages. Those of the first screen are part of the entry file, the others are loaded when needed. */
export default {
  // The wrapper gives a statically imported component the same shape as the result of `import()`,
  // a promise of an object with `default`. Importing another page statically would add it to the
  // entry file too.
  root: async () => ({ default: root }),
  login: async () => ({ default: login }),
  mask_progress: async () => ({ default: mask_progress }),
  photo_browser: () => import('./photo_browser.vue'),
  photo_close: () => import('./photo_close.vue'),
  photo_page: () => import('./photo_page.vue'),
  appupdate_frm: () => import('./appupdate_frm.vue'),
  version_win: windowOver('version_frm', { title: '更新日志' }),
  // This key is also the text passed to `windowOver` above, so both have to be renamed together.
  version_frm: () => import('./version_frm.vue'),
  apppermission_frm: () => import('./apppermission_frm.vue'),
  apppermissionsetting_frm: () => import('./apppermissionsetting_frm.vue'),
  login_reg_win: () => import('./login_reg_win.vue'),
  login_reg_cmp_win: () => import('./login_reg_cmp_win.vue'),
  login_reg_success_win: () => import('./login_reg_success_win.vue'),
  forget_password: () => import('./forget_password.vue'),
  my_pwd_win: windowOverForm('my_pwd_frm', { title: '密码修改' }),
  my_pwd_frm: () => import('./my_pwd_frm.vue'),
  my_info_win: windowOverForm('my_info_frm', { title: '个人资料' }),
  my_info_frm: () => import('./my_info_frm.vue'),
  search_result: () => import('./search_result.vue'),
  empty: () => import('./empty.vue'),
  ...(import.meta.env.DEV && { field_gallery: () => import('./field_gallery.vue') }),
} satisfies Pages<ShellPages>

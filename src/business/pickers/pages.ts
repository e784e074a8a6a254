import { fill, type Pages } from '@/host'
import { loadPage } from '@/host/registry'
import type { PageName, WindowOver } from '@/kit/pages'
import type { Code } from '@/shared/codes'
import type { ListPicker } from './choices'

/** A picker's window. Its content loads with it: whoever types at once finds something to search in. */
export const picker = <F extends PageName>(
  frame: F,
  props: { title?: string; leave?: string; search?: string; submits?: string | false },
): WindowOver<F> =>
  fill(
    () => import('./PickerWindow.vue'),
    async () => {
      await loadPage(frame)
      return { frame, ...props }
    },
  )

/** A list to choose from, as a row describes it: here in `options.ts` or `records.ts`, or in an area's own file. */
export const list = <M>(from: () => Promise<M>, pick: (module: M) => unknown) =>
  fill(
    () => import('./ListPicker.vue'),
    async () => ({ picker: pick(await from()) as ListPicker | (() => ListPicker) }),
  )
const options = () => import('./options')
const records = () => import('./records')

const kindMenu = (props: { floating?: boolean; inFrame?: boolean; answer: (index: number, type?: string) => Code }) =>
  fill(() => import('./KindMenu.vue'), props)
const period = (props: {
  withTime?: boolean
  event: 'filterDateSelectEvent' | 'filterTimeSelectEvent'
  incomplete: string
}) => fill(() => import('./PeriodPicker.vue'), props)

const SEARCH = { search: '搜索' }
const CLOSE = { leave: '关闭' }

export default {
  com_select_win: picker('com_select_frm', { title: '请选择', ...SEARCH }),
  com_select_frm: list(options, ({ singleOption }) => singleOption),
  com_select_multiple_win: picker('com_select_multiple_frm', { title: '请选择', ...SEARCH }),
  com_select_multiple_frm: list(options, ({ severalOptions }) => severalOptions),
  color_select_win: picker('color_select_frm', { title: '颜色', ...CLOSE }),
  color_select_frm: list(options, ({ colour }) => colour),

  common_bussiness_select_win: picker('common_bussiness_select_frm', SEARCH),
  common_bussiness_select_frm: list(records, ({ record }) => record),
  approval_bussiness_select_win: picker('approval_bussiness_select_frm', SEARCH),
  approval_bussiness_select_frm: list(records, ({ linkedRecord }) => linkedRecord),
  common_bussiness_search_win: picker('common_bussiness_search_frm', SEARCH),
  common_bussiness_search_frm: list(records, ({ lookUp }) => lookUp),
  common_company_search_win: picker('common_company_search_frm', { search: '请输入公司名称' }),
  common_company_search_frm: list(records, ({ company }) => company),
  common_at_user_win: picker('common_at_user_frm', { ...SEARCH, submits: false }),
  common_at_user_frm: list(records, ({ mention }) => mention),
  common_participator_win: picker('common_participator_frm', { title: '新增人员', ...SEARCH, submits: false }),
  common_participator_frm: () => import('./common_participator_frm.vue'),

  address_select_win: picker('address_select_frm', { title: '选择地址', ...CLOSE }),
  address_select_frm: () => import('./address_select_frm.vue'),

  filter_date_win: picker('filter_date_frm', { title: '自定义时间', ...CLOSE }),
  filter_date_frm: period({ event: 'filterDateSelectEvent', incomplete: '请选择时间' }),
  filter_time_win: picker('filter_time_frm', { title: '自定义时间', ...CLOSE }),
  filter_time_frm: period({ event: 'filterTimeSelectEvent', incomplete: '请选择开始和结束时间', withTime: true }),
  date_picker_frm: () => import('./date_picker_frm.vue'),

  mask_select: () => import('./mask_select.vue'),
  mask_search_list: () => import('./mask_search_list.vue'),
  mask_filter_page_type_modal: kindMenu({ floating: true, answer: (index) => index }),
  mask_filter_page_type: kindMenu({ answer: String }),
  mask_filter_page_frm_type: kindMenu({ inFrame: true, answer: (index, type) => `${index},${type}` }),
  change_columns_win: () => import('./change_columns_win.vue'),
} satisfies Pages

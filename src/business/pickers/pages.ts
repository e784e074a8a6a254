/*
 * Defines the picker pages: their parameters, which are merged into `PageParams`, and their
 * loaders. Most pickers are a pair: a `_win` page made by `picker`, which puts the shared window
 * around a `_frm` page given by name, and the `_frm` page with the content. For a plain list, that
 * content is the shared `ListPicker.vue` with a configuration that `list` takes from a module
 * loaded on demand. Menus and periods reuse one component each with different properties, and the
 * remaining pages have components of their own.
 */
import { withProps } from '@/host'
import { loadPage } from '@/host/registry'
import type { PageLoader, PageName, Pages, WindowOver } from '@/kit/pages'
import type { PickerRequest, Opener } from '@/kit/payloads'
import type { FieldConf } from '@/shared/fieldConf'
import type { Code } from '@/shared/codes'
import type { ListPicker } from './choices'
import type { ParticipantParam } from './participants'
import type { CompanyParam, MentionParam, RecordParam } from './records'
import type { ColourParam, SeveralParam, SingleParam } from './options'

/** Creates a picker's window. Its content loads together with the window, so that typing at once works. */
export const picker = <F extends PageName>(
  frame: F,
  props: { title?: string; leave?: string; search?: string; submits?: string | false; searchesFirst?: boolean },
): WindowOver<F> =>
  withProps(
    () => import('./PickerWindow.vue'),
    async () => {
      // The properties are ready only once the content page has loaded. If that load fails, this
      // function rejects too, so it never yields a `frame` that could not be loaded.
      await loadPage(frame)
      return { frame, ...props }
    },
  )

/** Creates a picker with a list from its configuration in `options.ts`, `records.ts` or an area's own file. */
export const list = <M, P extends Opener>(
  from: () => Promise<M>,
  pick: (module: M) => ListPicker<P> | ((param: P) => ListPicker<P>),
): PageLoader<P> =>
  withProps(
    () => import('./ListPicker.vue'),
    async () => ({ picker: pick(await from()) }),
  )
/**
 * Kept as functions so that the modules are fetched only when one of their pickers is loaded. The
 * pages that use the same function share one module instance.
 */
const options = () => import('./options')
const records = () => import('./records')

/**
 * `answer` turns the index of a row into the value that the opener gets, which differs by page:
 * for index 2 it is the number 2, the text "2", or the text "2,x" if the current type is "x".
 */
const kindMenu = (props: { floating?: boolean; inFrame?: boolean; answer: (index: number, type?: string) => Code }) =>
  withProps(() => import('./KindMenu.vue'), props)
/**
 * The two period pages differ in their event, so an opener must listen for the one that belongs to
 * the page it opened.
 */
const period = (props: {
  withTime?: boolean
  event: 'filterDateSelectEvent' | 'filterTimeSelectEvent'
  incomplete: string
}) => withProps(() => import('./PeriodPicker.vue'), props)

const SEARCH = { search: '搜索' }
const CLOSE = { leave: '关闭' }

/** Choices are returned as described in `answers.ts`. */
interface PickerPages {
  com_select_win: SingleParam
  com_select_frm: SingleParam
  com_select_multiple_win: SeveralParam
  com_select_multiple_frm: SeveralParam
  color_select_win: ColourParam
  color_select_frm: ColourParam

  /**
   * Only the window takes a title; the parameters of the frame page leave it out. The windows
   * without `Titled` have a fixed title in the table below.
   */
  common_bussiness_select_win: RecordParam & Titled
  common_bussiness_select_frm: RecordParam
  approval_bussiness_select_win: RecordParam & Titled
  approval_bussiness_select_frm: RecordParam
  common_bussiness_search_win: RecordParam & Titled
  common_bussiness_search_frm: RecordParam
  common_company_search_win: CompanyParam & Titled
  common_company_search_frm: CompanyParam
  common_at_user_win: MentionParam & Titled
  common_at_user_frm: MentionParam
  common_participator_win: ParticipantParam
  common_participator_frm: ParticipantParam

  address_select_win: AddressParam
  address_select_frm: AddressParam

  filter_date_win: PeriodParam
  filter_date_frm: PeriodParam
  filter_time_win: PeriodParam
  filter_time_frm: PeriodParam
  date_picker_frm: DateParam

  /** `chosen` is the value at which the wheel starts. */
  mask_select: { data: { text: string; value: Code }[]; tag?: string; chosen?: Code }
  /**
   * Opened without parameters.
   */
  mask_search_list: undefined
  mask_filter_page_type_modal: KindParam
  mask_filter_page_type: KindParam
  /** `type` is the current sort order. */
  mask_filter_page_frm_type: KindParam & { type: string }
  /** `extraParams` are saved with the columns. */
  change_columns_win: { fields: FieldConf[]; businessCode: string; extraParams?: object }
}
/** The name of what is chosen, for the title. */
interface Titled {
  pageTitle?: string
}
interface AddressParam extends PickerRequest {
  /** The levels to choose: "prov-city-dist", "prov-city" or "prov". */
  format?: string
  /** The field that opened the picker. */
  data?: { id: Code }
  addressValue?: string
}
/**
 * Both dates are optional, so the picker can be opened before any period has been chosen.
 */
interface PeriodParam extends PickerRequest {
  startDate?: string
  endDate?: string
}
interface DateParam {
  id: string
  format?: string
  current_year?: number
  /** Counted from 0. */
  current_month?: number
  current_day?: number
  current_hours?: number
  current_getMinutes?: number
}
/** The kinds or sort orders of a list, and the index of the current one. */
interface KindParam {
  list: { name: string }[]
  /**
   * Can be a number or text, because `mask_filter_page_type` answers with text and
   * `mask_filter_page_type_modal` with a number. Compare it with `same` or convert it first.
   */
  activeIndex: Code
}
/**
 * Makes the names above known as pages with typed parameters, next to those that
 * `business/pages.ts` adds to the same interface.
 */
declare module '@/kit/pages' {
  interface PageParams extends PickerPages {}
}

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
  common_company_search_win: picker('common_company_search_frm', { search: '请输入公司名称', searchesFirst: true }),
  common_company_search_frm: list(records, ({ company }) => company),
  common_at_user_win: picker('common_at_user_frm', { ...SEARCH, submits: false }),
  common_at_user_frm: list(records, ({ mention }) => mention),
  common_participator_win: picker('common_participator_frm', { title: '新增人员', ...SEARCH, submits: false }),
  // Not a `list` page, yet its window comes from `picker` like the others: `picker` needs only the
  // name of a page, whatever component that page loads.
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
  // A window with a component of its own: it is not made by `picker` and has no `_frm` page in
  // this table.
  change_columns_win: () => import('./change_columns_win.vue'),
} satisfies Pages<PickerPages>

/*
 * Connects the page names of the form for new records with their components, which are loaded by
 * dynamic imports. A window made by `formWindow` gets the name of its frame, and the frame made by
 * `recordForm` gets the configuration that decides its fields and requests.
 */
import { withProps } from '@/host'
import type { PageLoader, PageName, Pages, WindowOver } from '@/kit/pages'
import type { AddForm, FormParam } from './recordForm'

/** Creates the form for new records, and its window, from the configuration of an area. */
export const recordForm = (form: () => Promise<AddForm>): PageLoader<FormParam> =>
  withProps(
    () => import('./RecordForm.vue'),
    async () => ({ form: await form() }),
  )
export const formWindow = <F extends PageName>(frame: F, saves: 'inHeader' | 'below'): WindowOver<F> =>
  withProps(() => import('./RecordFormWindow.vue'), { frame, saves })

interface FormPages {
  common_add_new_win: FormParam
  common_add_new_frm: FormParam
  common_add_new_frm_origin_test: undefined
}
/**
 * Merges the names above into the shared `PageParams`, so a page added here needs an entry in
 * `FormPages` and in the default export.
 */
declare module '@/kit/pages' {
  interface PageParams extends FormPages {}
}

export default {
  common_add_new_win: formWindow('common_add_new_frm', 'below'),
  common_add_new_frm: recordForm(async () => (await import('./recordForm')).byCode),
  common_add_new_frm_origin_test: () => import('./common_add_new_frm_origin_test.vue'),
} satisfies Pages<FormPages>

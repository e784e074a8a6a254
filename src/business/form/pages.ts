import { fill, type Pages } from '@/host'
import type { PageName, WindowOver } from '@/kit/pages'
import type { AddForm } from './recordForm'

/** A form for new records, which its area describes, and the window over it. */
export const recordForm = (form: () => Promise<AddForm>) =>
  fill(
    () => import('./RecordForm.vue'),
    async () => ({ form: await form() }),
  )
export const formWindow = <F extends PageName>(frame: F, saves: 'inHeader' | 'below'): WindowOver<F> =>
  fill(() => import('./RecordFormWindow.vue'), { frame, saves })

export default {
  common_add_new_win: formWindow('common_add_new_frm', 'below'),
  common_add_new_frm: recordForm(async () => (await import('./recordForm')).byCode),
  common_add_new_frm_origin_test: () => import('./common_add_new_frm_origin_test.vue'),
} satisfies Pages

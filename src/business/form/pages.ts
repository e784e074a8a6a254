import { fill, type Pages } from '@/host'
import type { FormName } from './recordForm'

const formWindow = (form: FormName, frame: string) => fill(() => import('./RecordFormWindow.vue'), { form, frame })
const recordForm = (form: FormName) => fill(() => import('./RecordForm.vue'), { form })

export default {
  common_add_win: formWindow('word', 'common_add_frm'),
  common_add_frm: recordForm('word'),
  common_add_new_win: formWindow('code', 'common_add_new_frm'),
  common_add_new_frm: recordForm('code'),
  common_add_new_frm_bak: recordForm('withContacts'),
  wiki_auth_mask: () => import('./wiki_auth_mask.vue'),
  common_add_new_frm_origin_test: () => import('./common_add_new_frm_origin_test.vue'),
} satisfies Pages

import { fill, type Pages } from '@/host'
import type { addForms } from './recordForm'

type Form = keyof typeof addForms
const formWindow = (form: Form, frame: string) => fill(() => import('./RecordFormWindow.vue'), { form, frame })
const recordForm = (form: Form) => fill(() => import('./RecordForm.vue'), { form })

export default {
  common_add_win: formWindow('word', 'common_add_frm'),
  common_add_frm: recordForm('word'),
  common_add_new_win: formWindow('code', 'common_add_new_frm'),
  common_add_new_frm: recordForm('code'),
} satisfies Pages

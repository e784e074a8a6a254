import { fieldAnswers } from '@/kit/answers'
import type { Page } from '@/kit/page'
import { checkModuleOpen } from '@/kit/openRecord'
import type { Field } from './field'
import { isModuleEnabled, type OptionSource } from './options'
import { pickerOf } from './pickers'

/**
 * Opens the picker of a field. `take` receives the chosen value; it is not called if the user cancels. `ref` identifies
 * the field within the page.
 */
export function pick(page: Page, field: Field, value: unknown, ref: string, take: (chosen: unknown) => void) {
  const picker = pickerOf(field)
  const { source, raw } = field
  if (!picker || (source?.module && !checkModuleOpen(page, source.module))) return
  page.answers(fieldAnswers(ref, { [picker.method]: (answer: unknown) => take(picker.toValue(answer, value)) }))
  // A module that is switched off provides no choices.
  const isEnabled = isModuleEnabled(source?.fieldCode ?? (raw as OptionSource | undefined)?.fieldCode)
  picker.open(page, isEnabled ? field : { ...field, options: [] }, value, ref)
}

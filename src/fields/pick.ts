import { fieldAnswers } from '@/kit/answers'
import type { Page } from '@/kit/page'
import { checkModuleOpen } from '@/kit/openRecord'
import type { Field } from './field'
import { dropDownItems, isModuleEnabled, titleOf, type OptionSource, type ReplyItems } from './options'
import { pickerOf, type Choices } from './pickers'

/** Loads the records to choose from. They are requested each time, so that new ones are included. */
async function loadChoices(
  page: Page,
  { path, query, otherQueries = [], fieldCode = '' }: NonNullable<Field['source']>,
): Promise<Choices | undefined> {
  if (!path) return []
  const replies = await Promise.all(
    [query, ...otherQueries].map((each) => page.ajaxGet<ReplyItems>(path, each, { busy: true, unnamed: true })),
  )
  if (!replies.every((reply) => !!reply)) return
  return replies
    .flatMap((reply) => dropDownItems(reply.data, fieldCode))
    .map((item) => ({ key: item.key, value: titleOf(item) }))
}

/**
 * Returns the choices of a field, or `undefined` on failure. If the module that provides them is switched off, there
 * are none.
 */
async function choicesOf(page: Page, { kind, picker, options, source = {}, raw }: Field) {
  if (!isModuleEnabled(source.fieldCode ?? (raw as OptionSource | undefined)?.fieldCode)) return []
  return kind === 'relation' && !picker && !options ? loadChoices(page, source) : (options ?? [])
}

/**
 * Opens the picker of a field. `take` receives the chosen value; it is not called if the user cancels. `ref` identifies
 * the field within the page.
 */
export async function pick(page: Page, field: Field, value: unknown, ref: string, take: (chosen: unknown) => void) {
  const picker = pickerOf(field)
  if (!picker) return
  if (field.source?.module && !checkModuleOpen(page, field.source.module)) return
  const options = await choicesOf(page, field)
  if (!options) return
  page.answers(fieldAnswers(ref, { [picker.method]: (answer: unknown) => take(picker.toValue(answer, value)) }))
  picker.open(page, { ...field, options }, value, ref)
}

import { fieldAnswers } from '@/kit/answers'
import type { Page } from '@/kit/page'
import { getMenuAuthority, noAuthorityToast } from '@/kit/rights'
import type { Field } from './field'
import { dropDownItems, isModuleEnabled, titleOf, type ReplyItems } from './options'
import { pickerOf, type Choices } from './pickers'

/** Loads the records to choose from. They are requested each time, so that new ones are included. */
async function choices(
  page: Page,
  { path, query, otherQueries = [], fieldCode = '' }: NonNullable<Field['source']>,
): Promise<Choices | undefined> {
  if (!path || !isModuleEnabled(fieldCode)) return []
  const replies = await Promise.all(
    [query, ...otherQueries].map((each) => page.ajaxGet<ReplyItems>(path, each, { busy: true, unnamed: true })),
  )
  if (!replies.every((reply) => !!reply)) return
  return replies
    .flatMap((reply) => dropDownItems(reply.data, fieldCode))
    .map((item) => ({ key: item.key, value: titleOf(item) }))
}

/**
 * Opens the picker of a field. `take` receives the chosen value; it is not called if the user cancels. `ref` identifies
 * the field within the page.
 */
export async function pick(page: Page, field: Field, value: unknown, ref: string, take: (chosen: unknown) => void) {
  const picker = pickerOf(field)
  if (!picker) return
  if (field.source?.module && !getMenuAuthority(field.source.module)) return page.toast(noAuthorityToast)
  const mustLoad = field.kind === 'relation' && !field.picker && !field.options
  const options = mustLoad ? await choices(page, field.source!) : field.options
  if (mustLoad && !options) return
  page.answers(fieldAnswers(ref, { [picker.method]: (answer: unknown) => take(picker.toValue(answer, value)) }))
  picker.open(page, { ...field, options }, value, ref)
}

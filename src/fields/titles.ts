import { http } from '@/kit/http'
import { same } from '@/shared/codes'
import type { Field, Linked, Values } from './field'
import { dropDownItems, titleOf, type ReplyItems } from './options'

/** Some servers return only the ids of related records. Any other text is a title. */
const hasNoTitle = (linked?: Linked) => !!linked && same(linked.text, linked.id) && /^\d+$/.test(linked.text)

/**
 * Adds missing titles to the values of relation fields, from the choices of the field. If there is no such choice, the
 * field looks empty but keeps the record.
 */
export async function withTitles(fields: Field[], values: Values): Promise<Values> {
  const unnamed = fields.filter(
    ({ kind, key, source }) => kind === 'relation' && !!source?.path && hasNoTitle(values[key] as Linked | undefined),
  )
  const named = await Promise.all(
    unnamed.map(async ({ key, source }) => {
      const linked = values[key] as Linked
      const { ret } = await http.get<ReplyItems>(source!.path!, source!.query)
      const choice = dropDownItems(ret?.data, source!.fieldCode).find((item) => same(item.key, linked.id))
      return [key, { ...linked, text: choice ? titleOf(choice) : '' }]
    }),
  )
  return { ...values, ...Object.fromEntries(named) }
}

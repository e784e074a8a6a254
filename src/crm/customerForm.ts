import type { Change } from '@/business/detail/edits'
import { hasControl, mayFill, type Values } from '@/business/form/recordForm'
import { holdsFiles, KINDS, kindOf } from '@/script/components/fields/kinds'
import { fieldRights, type FieldConf } from '@/script/fieldConf'
import { same } from '@/script/prefs'

/** What stands ahead of the other fields. Pictures come behind them, files last. */
const leads = ({ ifRequired, ifFrequentlyUsed }: FieldConf) => same(ifRequired, 1) || same(ifFrequentlyUsed, 1)
const placeOf = (field: FieldConf) => (holdsFiles(field) ? (kindOf(field) === 'images' ? 2 : 3) : leads(field) ? 0 : 1)

export const formFields = (fields: FieldConf[]) => fields
  .filter((field) => same(field.ifEnabled, 1) && same(field.isAllowCustom, 1) && hasControl(field) && fieldRights(field).isSeen)
  .sort((a, b) => placeOf(a) - placeOf(b))

/** The first required field that this person could fill in and has not. */
export const unanswered = (fields: FieldConf[], values: Values) =>
  fields.find((field) => same(field.ifRequired, 1) && mayFill(field) && KINDS[kindOf(field)!].isEmpty(values[field.formCode], field))

/** All changes in one body. What nobody touched is left out: somebody else may have changed it meanwhile. */
export const savedBody = (changes: Change[]): Values => ({
  ...Object.assign({}, ...changes.map(({ body }) => body)),
  bizAttachmentVoList: changes.flatMap(({ body }) => body.bizAttachmentVoList ?? []),
})

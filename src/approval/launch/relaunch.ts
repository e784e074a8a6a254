/*
 * Prepares the launch of an approval that was sent before. Each field is paired with its earlier
 * answer and comes back with a starting value, or unchanged if nothing can be carried over. Record
 * fields also get a changed `raw`, whose `earlier` data and `usedWrokflowId` are read again when
 * the launch entries are built. So the returned fields and values belong together: values used
 * with the old fields would lose that link to the earlier approval.
 */
import type { FormStart } from '@/business/form/useForm'
import { LOADED, type Field, type Linked, type Values } from '@/fields/field'
import { isAttached } from '@/fields/kinds'
import { isProject } from '@/fields/links'
import { readTemplate } from '@/fields/templateFields'
import { hasFailed } from '@/shared/approvals'
import { same } from '@/shared/codes'
import { MASK } from '@/shared/masks'
import { CONTACTS, moduleOf } from '@/shared/modules'
import {
  isCreatedAtLaunch,
  moduleIn,
  savesRecord,
  type ApprovalDetail,
  type ApprovalField,
  type ProjectForm,
} from '../approval'
import { unseenOwners } from '../form/recordFields'
import { CHOSEN, chosenIn, innerAnswers, valuesInEntry } from '../form/recordValues'
import { rawOf } from '../form/sentValues'

/**
 * Fills the current form of a template with the values of an earlier approval. Leaves out files, rows, questions, and
 * contacts, who may have left their company.
 */
export async function refilledForm(
  { fields, values }: FormStart,
  earlier: ApprovalDetail,
): Promise<Required<FormStart>> {
  // The fields are handled in parallel, since some wait for a lookup, but keep their order. A
  // field without a carried value adds no key below, so its value in `values` survives.
  const again = await Promise.all(fields.map((field) => fieldAgain(field, earlier)))
  return {
    fields: again.map(({ field }) => field),
    values: {
      ...values,
      ...Object.fromEntries(again.flatMap(({ field, value }) => (value === undefined ? [] : [[field.key, value]]))),
    },
  }
}

async function fieldAgain(field: Field, { status, fields: answers, businessData, oldBusinessData }: ApprovalDetail) {
  const raw = rawOf(field)
  // Answers with a `parentId` sit inside another field, so they must not be taken for the field's
  // own.
  const answer = answers.find(({ configFieldId, parentId }) => same(configFieldId, raw.id) && !parentId)
  if (!answer || field.hidden || field.kind === 'rows' || field.kind === 'answer' || isAttached(field.kind))
    return { field }
  if (field.kind !== 'record') return { field, value: readTemplate(field, answer.value) }

  const of = (list: typeof businessData) => list?.find(({ configFieldId }) => same(configFieldId, raw.id))
  const [entry, keys] = [of(businessData), of(oldBusinessData)]
  const record = valuesInEntry({ ...raw, value: answer.value, valueKey: answer.valueKey }, field.fields!, entry, keys)
  const chosen = chosenIn(record)
  // Undefined entries are dropped because, spread last, they would overwrite the unseen values
  // fetched below.
  const values = Object.entries(record).filter(
    ([key, value]) =>
      value !== undefined && !field.fields!.some((below) => below.key === key && isAttached(below.kind)),
  )
  const module = moduleIn(raw)
  const titleKey = moduleOf(module)?.title ?? ''
  // A link to a contact loses its choice, while a contact that the approval itself creates or
  // changes keeps it.
  const isKept = chosen?.id && (savesRecord(raw) || module !== CONTACTS)
  const isLeftBehind = hasFailed(status) && isCreatedAtLaunch(raw) && !!chosen?.id
  // `launchEntry` spreads `data` beneath the new values, provided that the same record is still
  // chosen or the mode is ADD. Outside projects, the title of a record created at launch is
  // blanked here, so the old one cannot slip through from there.
  const more: Partial<ApprovalField> = {
    earlier: {
      id: chosen?.id,
      data: isProject(module)
        ? innerAnswers(keys?.data ?? {})
        : { ...keys?.data, ...(isCreatedAtLaunch(raw) && { [titleKey]: '' }) },
      title: isLeftBehind ? record[titleKey] : undefined,
    },
    usedWrokflowId: (entry?.fields as ProjectForm | undefined)?.id,
  }
  const unseen = isKept ? await unseenValues(field.fields!, chosen) : {}
  // The order matters: what the earlier approval holds wins over the looked-up values. `LOADED`
  // gets the record before filtering.
  const value: Values = {
    ...unseen,
    ...Object.fromEntries(values),
    [CHOSEN]: isKept ? chosen : undefined,
    [LOADED]: record,
  }
  return { field: { ...field, raw: { ...raw, ...more } }, value }
}

/** Returns the values of an existing record that limit choices without being shown. Approvals do not contain them. */
async function unseenValues(fields: Field[], record: Linked): Promise<Values> {
  const unseen = unseenOwners(fields)
  const chooser = fields.find(({ autofill }) => autofill)
  if (!unseen.length || !chooser) return {}
  const current = await chooser.autofill!(record)
  // If the lookup returns nothing, each key gets `MASK` instead of being absent, so an unknown
  // value differs from an empty one.
  return Object.fromEntries(unseen.map((key) => [key, current ? current[key] : MASK]))
}

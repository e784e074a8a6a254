import { h, type Component } from 'vue'
import type { FormStart } from '@/business/form/useForm'
import { rowsOf, type Field, type FormRow, type Values } from '@/fields/field'
import { isAttached } from '@/fields/kinds'
import { isProject, linkedModule } from '@/fields/links'
import { readTemplate, templateField } from '@/fields/templateFields'
import type { Page } from '@/kit/page'
import { attachmentsOf } from '@/shared/attachments'
import { same, type Code } from '@/shared/codes'
import { FIELD_TYPE } from '@/shared/fieldConf'
import { isLink, isRows, moduleIn, savesRecord, type ApprovalDetail, type ApprovalField } from '../approval'
import FailedField from './FailedField.vue'
import { loadRecord } from './loadRecord'
import type { FormRecord } from './recordFields'
import type { Rights } from './rights'
import UnknownField from './UnknownField.vue'

interface FormSource {
  rights: Rights
  /** The template or the approval that the form belongs to. The server creates and removes rows for it. */
  owner: { approvalConfigId: Code } | { approvalId: Code }
  /** The approval, once launched. */
  approval?: ApprovalDetail
  /**
   * Loads the form again. If it is given, records that fail to load are replaced by a button for it, and the other parts
   * can still be read.
   */
  reload?: () => unknown
}

/** The form of an approval. */
export interface ApprovalForm extends Required<FormStart> {
  /** The ids of the records that failed to load. */
  missing: Code[]
}

/**
 * Loads the form of an approval with its values. Hidden fields are included but not shown. Returns `undefined` if a
 * record fails to load and the form cannot do without it (see `reload`).
 */
export async function loadForm(
  page: Page,
  raws: ApprovalField[],
  source: FormSource,
): Promise<ApprovalForm | undefined> {
  const { rights, owner, approval, reload } = source
  const isBelowQuestion = ({ parentId }: ApprovalField) =>
    raws.some(({ id, type }) => same(id, parentId) && same(type, FIELD_TYPE.answer))
  const parts = raws.map((raw) => {
    const own = isLink(raw) ? undefined : templateField(raw)
    const isRecord = (savesRecord(raw) || isLink(raw)) && !isBelowQuestion(raw)
    return {
      raw,
      /** The field as the template describes it, unless it is a record. */
      own,
      isKnownRecord: isRecord && !!linkedModule(moduleIn(raw)),
      readOnly: rights.on(raw) !== 'W',
      // Records below questions, and fields of unknown types, are part of the form but never shown.
      hidden: rights.on(raw) === 'H' || !(isRecord || own) || undefined,
    }
  })
  type Part = (typeof parts)[number]

  // A hidden record is sent only as an empty entry, so its fields are not needed, unless it is a project, which is sent
  // with its form.
  const needed = parts.filter(
    ({ raw, isKnownRecord, hidden }) => isKnownRecord && (!hidden || isProject(moduleIn(raw))),
  )
  const loaded = await Promise.all(
    needed.map(async ({ raw }) => [raw.id, await loadRecord(page, raw, rights, approval)] as const),
  )
  const missing = loaded.filter(([, record]) => !record).map(([id]) => id)
  if (missing.length && !reload) return
  const records = new Map(loaded)
  const within = (group: ApprovalField) => parts.filter(({ raw }) => same(raw.parentId, group.id) && !isRows(raw))

  function formOf(some: Part[]): Required<FormStart> {
    const fields: Field[] = []
    const values: Values = {}
    for (const part of some) {
      const [field, value] = fieldOf(part)
      fields.push({ ...field, readOnly: field.readOnly || part.readOnly, hidden: part.hidden })
      values[String(part.raw.id)] = value
    }
    return { fields, values }

    function fieldOf(part: Part): [Field, unknown] {
      const { raw, isKnownRecord } = part
      if (reload && missing.includes(raw.id))
        return [replacement(raw, () => h(FailedField, { label: raw.label, onReload: reload })), undefined]
      return isKnownRecord ? recordField(raw, records.get(raw.id)) : ownField(part)
    }

    function ownField({ raw, own, readOnly }: Part): [Field, unknown] {
      const field = own ?? replacement(raw, approval ? undefined : UnknownField)
      if (field.kind === 'rows') {
        const rows = [raw, ...raws.filter((other) => isRows(other) && same(other.parentId, raw.id))].map(
          (row): FormRow => ({ id: row.id, ...formOf(within(row)) }),
        )
        return [{ ...field, ...(readOnly ? { addLabel: undefined } : { newRow: () => newRow(raw), removeRow }) }, rows]
      }
      const value = isAttached(field.kind)
        ? attachmentsOf(approval?.bizAttachmentList, raw.id)
        : readTemplate(field, raw.value)
      if (field.kind !== 'answer') return [field, value]
      const below = formOf(within(raw))
      Object.assign(values, below.values)
      return [{ ...field, fields: below.fields }, value]
    }
  }

  async function newRow(group: ApprovalField): Promise<FormRow | undefined> {
    const reply = await page.ajaxGet<{ fields?: ApprovalField[] }>(
      'Api/approval/newFields',
      { ...owner, fieldId: group.id },
      { busy: true },
    )
    const found = reply?.data?.fields ?? []
    const row = found.find(isRows)
    if (!row) return
    // New rows are empty, regardless of the first one.
    const blank = { parentId: undefined, ...(approval && { value: undefined, valueKey: undefined }) }
    const form = await page.busy(
      loadForm(
        page,
        found.filter((raw) => raw !== row).map((raw) => ({ ...raw, ...blank })),
        { ...source, approval: approval && { ...approval, businessData: [], oldBusinessData: [] }, reload: undefined },
      ),
    )
    return form && { id: row.id, fields: form.fields, values: form.values }
  }
  /** Stored rows are removed when the form is saved (see `removedRows`), added ones at once. */
  const removeRow = async ({ id }: FormRow) =>
    (!!approval && raws.some((raw) => same(raw.id, id))) || deleteRow(page, owner, id)

  return { ...formOf(parts.filter(({ raw }) => !raw.parentId)), missing }
}

export const deleteRow = async (page: Pick<Page, 'ajaxGet'>, owner: FormSource['owner'], fieldId: Code) =>
  !!(await page.ajaxGet('Api/approval/deleteFields', { ...owner, fieldId }, { busy: true }))

/** Returns the ids of stored rows that the user has removed. */
export const removedRows = (fields: Field[], before: Values, now: Values): Code[] =>
  fields
    .filter(({ kind }) => kind === 'rows')
    .flatMap(({ key }) => rowsOf(before[key]).filter(({ id }) => !rowsOf(now[key]).some((row) => same(row.id, id))))
    .map(({ id }) => id)

/** Replaces a field whose type or module the app does not know, or whose record failed to load. */
const replacement = (raw: ApprovalField, control?: Component): Field => ({
  key: String(raw.id),
  kind: 'text',
  label: raw.label ?? '',
  readOnly: true,
  raw,
  control,
})

/** A record within the form. */
function recordField(
  raw: ApprovalField,
  { fields = [], values, project, templateName }: Partial<FormRecord> = {},
): [Field, Values | undefined] {
  const { id, label = '' } = raw
  // The field for choosing the record has the label.
  return [
    {
      key: String(id),
      kind: 'record',
      label: isLink(raw) ? '' : label,
      hint: templateName,
      fields,
      raw: { ...raw, project, templateName },
    },
    values,
  ]
}

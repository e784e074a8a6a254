import type { FormStart } from '@/business/form/useForm'
import { rowsOf, type Field, type FormRow, type Values } from '@/fields/field'
import { isAttached } from '@/fields/kinds'
import { isProject, linkedModule } from '@/fields/links'
import { readTemplate, templateField } from '@/fields/templateFields'
import type { Page } from '@/kit/page'
import { attachmentsOf } from '@/shared/attachments'
import { same, type Code } from '@/shared/codes'
import { loadCarried, type Carried } from './carried'
import { isLink, isRows, isSuite, moduleIn, type ApprovalDetail, type ApprovalField } from './records'
import type { Rights } from './rights'
import UnknownField from './UnknownField.vue'

interface FormSource {
  rights: Rights
  /** Whose form it is: rows that come and go are the server's business. */
  owner: { approvalConfigId: Code } | { approvalId: Code }
  /** The approval, when it is under way. */
  approval?: ApprovalDetail
}

const carries = (field: ApprovalField) => (isSuite(field) || isLink(field)) && !!linkedModule(moduleIn(field))

/** Other types belong to the form as well, but no page shows them. */
const isRendered = (field: ApprovalField) => isSuite(field) || isLink(field) || !!templateField(field)

/**
 * The form of an approval with what it says. What the user may not see belongs to it all the same, but is not shown. A new one
 * is not shown before all of it is there; of one under way the rest can still be read and decided.
 */
export async function loadForm(page: Page, raws: ApprovalField[], source: FormSource): Promise<FormStart | undefined> {
  const { rights, owner, approval } = source
  const shownAs = (raw: ApprovalField) => ({
    fixed: rights.on(raw) !== 'W',
    hidden: rights.on(raw) === 'H' || !isRendered(raw) || undefined,
  })
  // Of a hidden record nothing is posted but that it is there, unless it is a project: that one travels with its form.
  const isAskedFor = (raw: ApprovalField) => carries(raw) && (!shownAs(raw).hidden || isProject(moduleIn(raw)))
  const loaded = await Promise.all(
    raws.filter(isAskedFor).map(async (raw) => [raw.id, await loadCarried(page, raw, rights, approval)] as const),
  )
  if (!approval && loaded.some(([, carried]) => !carried)) return
  const carried = new Map(loaded)
  const within = (group: ApprovalField) => raws.filter((raw) => same(raw.parentId, group.id) && !isRows(raw))

  function formOf(some: ApprovalField[]): Required<FormStart> {
    const fields: Field[] = []
    const values: Values = {}
    for (const raw of some) {
      const record = carried.get(raw.id)
      const [field, value] = carries(raw) ? carrying(raw, record) : written(raw)
      const { fixed, hidden } = shownAs(raw)
      fields.push({ ...field, fixed: field.fixed || fixed, hidden })
      values[String(raw.id)] = value
    }
    return { fields, values }

    function written(raw: ApprovalField): [Field, unknown] {
      const field = (!isLink(raw) && templateField(raw)) || unknownField(raw, !approval)
      if (field.kind === 'rows') {
        const rows = [raw, ...raws.filter((other) => isRows(other) && same(other.parentId, raw.id))].map(
          (row): FormRow => ({ id: row.id, ...formOf(within(row)) }),
        )
        return [
          { ...field, ...(shownAs(raw).fixed ? { addLabel: undefined } : { newRow: () => newRow(raw), dropRow }) },
          rows,
        ]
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
    const own = reply?.data?.fields ?? []
    const row = own.find(isRows)
    if (!row) return
    // A new row begins empty, whatever the first one holds.
    const blank = { parentId: undefined, ...(approval && { value: undefined, valueKey: undefined }) }
    const form = await page.busy(
      loadForm(
        page,
        own.filter((raw) => raw !== row).map((raw) => ({ ...raw, ...blank })),
        { ...source, approval: approval && { ...approval, businessData: [], oldBusinessData: [] } },
      ),
    )
    return form && { id: row.id, fields: form.fields, values: form.values ?? {} }
  }
  /** Rows of an approval go with the save (see `removedRows`). Those that were added since are no part of it yet. */
  const dropRow = async ({ id }: FormRow) =>
    (!!approval && raws.some((raw) => same(raw.id, id))) || deleteRow(page, owner, id)

  return formOf(raws.filter(({ parentId }) => !parentId))
}

export const deleteRow = async (page: Pick<Page, 'ajaxGet'>, owner: FormSource['owner'], fieldId: Code) =>
  !!(await page.ajaxGet('Api/approval/deleteFields', { ...owner, fieldId }, { busy: true }))

/** Returns the ids of the rows that a form began with, and that the user has removed. */
export const removedRows = (fields: Field[], before: Values, now: Values): Code[] =>
  fields
    .filter(({ kind }) => kind === 'rows')
    .flatMap(({ key }) => rowsOf(before[key]).filter(({ id }) => !rowsOf(now[key]).some((row) => same(row.id, id))))
    .map(({ id }) => id)

/** A field of a type, or with a record of a module, that the app does not know. */
const unknownField = (raw: ApprovalField, isNew: boolean): Field => ({
  key: String(raw.id),
  kind: 'text',
  label: raw.label ?? '',
  fixed: true,
  raw,
  ...(isNew && { control: UnknownField }),
})

/** A record within the form. */
function carrying(
  raw: ApprovalField,
  { fields = [], values, project, templateName }: Partial<Carried> = {},
): [Field, Values | undefined] {
  const { id, label = '' } = raw
  // The line in which a linked record is chosen bears the label.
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

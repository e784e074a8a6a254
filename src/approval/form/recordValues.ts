import type { Field, Linked, Values } from '@/fields/field'
import { isAttached } from '@/fields/kinds'
import { isProject, linkedModule } from '@/fields/links'
import { readField } from '@/fields/moduleFields'
import { readForm, readTemplate } from '@/fields/templateFields'
import { withTitles } from '@/fields/titles'
import type { AjaxErr, Outcome } from '@/host/network'
import { http, type Fields } from '@/kit/http'
import { dataOf, listOf, succeeded, type AjaxRet } from '@/kit/reply'
import type { Page } from '@/kit/page'
import { attachmentsOf, type BizAttachment } from '@/shared/attachments'
import { same, type Code } from '@/shared/codes'
import type { FieldConf } from '@/shared/fieldConf'
import { PROJECT_NAME } from '@/shared/nodes'
import {
  isCreatedAtLaunch,
  isLink,
  isReported,
  moduleIn,
  savesRecord,
  type ApprovalDetail,
  type ApprovalField,
  type ProjectForm,
  type RecordEntry,
} from '../approval'

/** The keys of the fields in which a record, or the company of a contact, is chosen. */
export const CHOSEN = '#record'
export const COMPANY = '#company'

/** Returns the chosen record, if any. */
export const chosenIn = (value: unknown) => (value as Values | undefined)?.[CHOSEN] as Linked | undefined

/** All fields except files, which are stored with their record. */
const withoutFiles = (fields: Field[]): Field[] =>
  fields
    .filter((field) => !isAttached(field.kind))
    .map((field) => (field.fields ? { ...field, fields: withoutFiles(field.fields) } : field))

/** Loads the chosen record's values for these fields, without files. Missing values become empty. */
export const loadRecordValues = (
  page: Page,
  module: string,
  record: Pick<Linked, 'id'>,
  fields: Field[],
  query?: { isAll?: number },
) => storedValues(page, module, record, withoutFiles(fields), query)

async function storedValues(
  from: Pick<Page, 'ajaxGet' | 'ajaxPostJson'>,
  module: string,
  { id }: Pick<Linked, 'id'>,
  shown: Field[],
  query?: { isAll?: number },
): Promise<Values | undefined> {
  if (!shown.length) return {}
  if (isProject(module)) {
    const body = { id, conditionValue: 3, taskParam: null }
    const project = await dataOf(from.ajaxPostJson<ProjectForm>('Api/workflow/get', body))
    return project ? projectValues(shown, project) : undefined
  }
  const record = await dataOf(
    from.ajaxGet<Record<string, unknown>>(linkedModule(module)!.find.replace('{id}', encodeURIComponent(id)), query),
  )
  return (
    record &&
    withTitles(shown, Object.fromEntries(shown.map(({ key, raw }) => [key, readField(raw as FieldConf, record)])))
  )
}

/** Loads the values of a linked project. Rows are entered again. */
export async function loadLinkedProjectValues(
  page: Page,
  { id: workflowId }: Linked,
  fields: Field[],
): Promise<Values | undefined> {
  const shown = withoutFiles(fields)
  if (!shown.length) return {}
  const stored = await listOf(
    page.ajaxGet<{ configFieldId: Code; value1?: string; value2?: Code }[]>('Api/workflow/getFieldsByWorkflowId', {
      workflowId,
    }),
  )
  const byId = (value: (field: NonNullable<typeof stored>[number]) => unknown) =>
    Object.fromEntries((stored ?? []).map((field) => [field.configFieldId, value(field)]))
  const single = shown.filter(({ kind }) => kind !== 'rows')
  return (
    stored &&
    readForm(
      single,
      byId(({ value1 }) => value1),
      byId(({ value2 }) => value2) as Record<string, Code>,
    )
  )
}

function projectValues(fields: Field[], { workflowName, fields: stored = [], formData }: ProjectForm) {
  const ids = Object.fromEntries(stored.map(({ configFieldId, value2 }) => [configFieldId, value2]))
  return readForm(fields, { [PROJECT_NAME]: workflowName, ...formData?.data }, ids)
}

/** Approvals contain each record twice: with display texts, and with keys and ids. */
export const entryOf = (list: RecordEntry[] | undefined, field?: Code) =>
  list?.find(({ fieldId }) => same(fieldId, field))
/** A row without a record of its own shows the first row's. */
const shownFor = (list: RecordEntry[] | undefined, { id, oldId }: ApprovalField) =>
  entryOf(list, id) ?? entryOf(list, oldId)

/** Returns the values that an approval contains for a record, and which record it is. */
export function valuesInEntry(field: ApprovalField, fields: Field[], entry?: RecordEntry, keys?: RecordEntry): Values {
  const { businessId, businessName, data = {} } = entry ?? {}
  const inputs = fields.filter(({ raw }) => raw)
  const project = savesRecord(field) && isProject(moduleIn(field)) ? (data as ProjectForm) : {}
  // For a changed project, the entry's id is the template's, not the project's; for a new one, the form has its own id.
  const id = (field.mode === 'ADD' && businessId) || (project.id ?? businessId)
  const title = project.workflowName || businessName || String(field.value ?? field.valueKey ?? '')
  // Older approvals store only the title of a linked record.
  const isChosen = id || (isLink(field) && title)
  return {
    ...(isProject(moduleIn(field))
      ? projectInEntry(inputs, data, keys?.data ?? {})
      : Object.fromEntries(inputs.map((each) => [each.key, valueInEntry(each, data, keys?.data ?? {})]))),
    [CHOSEN]: isChosen ? { id: id ?? field.valueKey ?? 0, text: title } : undefined,
  }
}

class NoReply extends Error {
  constructor(readonly err: AjaxErr) {
    super(err.msg)
  }
}
function replyOf<T>({ ret, err }: Outcome<AjaxRet<T>>) {
  if (err) throw new NoReply(err)
  return succeeded(ret) ? ret : undefined
}
/** Reads records that approvers may lack the right to see. */
const permitted = {
  ajaxGet: async <T>(path: string, query?: Fields) => replyOf(await http.get<T>(path, query)),
  ajaxPostJson: async <T>(path: string, body?: unknown) => replyOf(await http.json<T>(path, body)),
}

/**
 * Returns the values of a record within a launched approval, or `undefined` on failure. The approval does not contain
 * those of `owners`.
 */
export async function loadLaunchedValues(
  page: Page,
  field: ApprovalField,
  fields: Field[],
  approval: ApprovalDetail,
  owners: Field[] = [],
): Promise<Values | undefined> {
  const { businessData, oldBusinessData } = approval
  const entry = shownFor(businessData, field)
  const module = moduleIn(field)
  const values = valuesInEntry(field, fields, entry, shownFor(oldBusinessData, field))
  const chosen = isReported(field, approval) ? undefined : chosenIn(values)
  // The approval may contain only some of the values. Emptied ones count, too.
  const missing = isProject(module) ? [] : withoutFiles(fields).filter(({ key }) => !(key in (entry?.data ?? {})))
  // A record that already exists has changed independently, and the ids of its files are its own.
  const current = [...(isCreatedAtLaunch(field) ? fields : missing), ...owners]
  try {
    // If the approver may not read the record itself, the approval's values are used.
    return { ...values, ...(chosen && (await storedValues(permitted, module, chosen, current))) }
  } catch (error) {
    if (!(error instanceof NoReply)) throw error
    page.showFailure(error)
  }
}

/** Reads a value of a module's record from an approval: options by their texts, regions by their names. */
function valueInEntry(field: Field, texts: Values, keys: Values) {
  const conf = field.raw as FieldConf
  const { formCode } = conf
  const text = texts[formCode]
  if (field.kind === 'address' && String(text ?? '').includes(',')) return readTemplate(field, text)
  const id = keys[formCode] ?? text
  // Switches are stored as "是" or "否".
  if (field.kind === 'switch') return id === undefined ? undefined : same(id, 1) || id === '是' ? '1' : '0'
  if (field.kind === 'relation') return id ? { id, text: String(texts[`${formCode}Name`] ?? text ?? '') } : undefined
  return readField(conf, { [formCode]: text, bizAttachmentList: texts.bizAttachmentVoList as BizAttachment[] })
}

/** The values of a project are nested one or two levels deep, depending on their origin. */
export const innerAnswers = (values: Values): Values =>
  values.data && typeof values.data === 'object' ? innerAnswers(values.data as Values) : values

function projectInEntry(fields: Field[], entry: Values, keys: Values) {
  const answers = innerAnswers(entry)
  // All files are in one list, each with its field.
  const list = (answers.bizAttachmentVoList ?? []) as BizAttachment[]
  const files = Object.fromEntries(list.map(({ fieldCode = '' }) => [fieldCode, attachmentsOf(list, fieldCode)]))
  return readForm(
    fields,
    { ...answers, ...files, [PROJECT_NAME]: entry.workflowName ?? answers.workflowName },
    innerAnswers(keys) as Record<string, Code>,
  )
}

/**
 * The records within a launched approval as an approver's decision sends them. One function for each use builds the
 * whole entry. The server replaces the stored entry by it, so each one repeats what the approver did not change.
 */
import type { Values } from '@/fields/field'
import type { FieldState } from '@/fields/fieldStates'
import { isAttached } from '@/fields/kinds'
import { isProject } from '@/fields/links'
import { isSameFile, PROJECT_FILE_TYPE, type BizAttachment } from '@/shared/attachments'
import { same } from '@/shared/codes'
import { FIELD_TYPE } from '@/shared/fieldConf'
import { CONTACTS } from '@/shared/modules'
import { isCreatedAtLaunch, isLink, type ApprovalDetail, type ProjectForm, type RecordEntry } from '../approval'
import { entryOf, innerAnswers } from '../form/recordValues'
import {
  enteredRecord,
  knownName,
  linkedFileTags,
  linkValues,
  nameIn,
  namesOf,
  PROJECT_FILE,
  projectFormValues,
  suiteValues,
  type EnteredRecord,
  type EntryContent,
} from '../form/sentRecords'
import { filesIn, tagged, type FileTags } from '../form/sentValues'

interface ChangedRecord extends EnteredRecord {
  /** The stored entry with display texts. */
  entry?: RecordEntry
  /** The stored values with keys and ids. */
  stored: Values
}

/** Returns the entry for a record of the form. `row` is the index of the row that contains it, if any. */
export function decisionEntry(state: FieldState, approval: ApprovalDetail, row?: number): RecordEntry {
  const entered = enteredRecord(state)
  const { raw, module } = entered
  const entry = entryOf(approval.businessData, raw.id)
  const keys = approval.oldBusinessData?.find(({ configFieldId }) => same(configFieldId, raw.configFieldId))
  // All rows have the same `configFieldId`.
  const known = isLink(raw) || row === undefined ? keys : isProject(module) ? entry : undefined
  const stored = known?.data ?? {}
  const record = { ...entered, entry, stored: isProject(module) ? innerAnswers(stored) : stored }
  return {
    fieldId: String(raw.id),
    businessCode: isLink(raw) ? FIELD_TYPE.link : module,
    approvalId: String(approval.id),
    configFieldId: raw.configFieldId,
    businessId: entry?.businessId || (entered.chosen ? String(entered.chosen.id) : ''),
    ...(isLink(raw) ? linkEntry(record) : suiteEntry(record)),
  }
}

const linkEntry = (record: ChangedRecord) => (isProject(record.module) ? linkedProject(record) : linkedRecord(record))
const suiteEntry = (record: ChangedRecord) => ({
  businessName: record.entry?.businessName || (record.chosen?.text ?? ''),
  ...(!isProject(record.module)
    ? moduleSuite(record)
    : record.raw.mode === 'EDIT'
      ? changedProject(record)
      : newProject(record)),
})

// ---- Links: the approval refers to a record and shows some of its values, without changing it

/** The title of a linked record is under the id of the template's field. */
function titlesOf({ raw, entry, chosen, company }: ChangedRecord): Values {
  const key = String(raw.configFieldId)
  const title = chosen?.text ?? ''
  return {
    [key]: entry?.data?.[key] ?? (title || undefined),
    [`${key}Name`]: String(raw.value || raw.valueKey || title),
    ...(company && { [CONTACTS]: String(company.id) }),
  }
}

const linkedRecord = (record: ChangedRecord): EntryContent => ({
  data: { ...linkValues(record.inputs, record.stored), ...titlesOf(record) },
})

/** Projects are sent with the form of their template, in which the fields of rows are listed, too. */
function linkedProject(record: ChangedRecord): EntryContent {
  const { raw, stored } = record
  const inputs = tagged(record.inputs, linkedFileTags(raw))
  const fields = raw.project?.fields?.flatMap((field) => [field, ...(field.detailFields ?? [])])
  return {
    fields: raw.project && { ...raw.project, fields },
    data: {
      ...projectFormValues(inputs, stored, { rows: (_, stored) => stored ?? {} }),
      ...knownName(inputs),
      ...titlesOf(record),
      [raw.id]: '',
    },
  }
}

// ---- Suites: the approval creates or changes a record

function moduleSuite({ raw, inputs, stored, loaded }: ChangedRecord): EntryContent {
  const data = {
    ...stored,
    // File fields are sent under their own code.
    ...suiteValues(inputs, stored, { files: ({ field }) => field.key }),
  }
  if (!isCreatedAtLaunch(raw)) return { data }
  const changes = { bizAttachmentVoList: changedFiles(inputs, loaded), bizAttachmentList: [] }
  return { addCondition: raw.addCondition, data: { ...data, ...changes } }
}

/** For existing records the server expects file changes: a file with an id is removed, one without is added. */
function changedFiles(inputs: FieldState[], loaded: Values = {}) {
  const old = inputs.flatMap(({ field }) =>
    isAttached(field.kind) ? ((loaded[field.key] ?? []) as BizAttachment[]) : [],
  )
  const kept = filesIn(inputs)
  return [...old.filter((file) => !kept.some((other) => isSameFile(file, other))), ...kept.filter(({ id }) => !id)]
}

/** The stored project of an entry, with its id and the values of its form. */
function projectData(record: ChangedRecord) {
  const { entry, chosen, stored } = record
  const project = (entry?.data ?? {}) as ProjectForm & Values
  const id = project.id ?? (entry?.businessId || chosen?.id)
  const names = namesOf(nameIn(record.inputs) ?? project.workflowName ?? chosen?.text ?? '')
  const inputs = tagged(record.inputs, fileTags(record, id, names.workflowName))
  const format = {
    // Approvers cannot change rows, except those of a project that they have just chosen.
    rows: (entered: Values[], stored: unknown) => stored ?? entered,
    isNamed: ({ field }: FieldState) => field.kind === 'answer' || field.kind === 'link',
  }
  return { project, id, names, data: { ...stored, ...projectFormValues(inputs, stored, format), ...names } }
}

/** A project that the approval creates is sent back with everything that the server has stored of it. */
function newProject(record: ChangedRecord): EntryContent {
  const { raw, entry } = record
  const { project, id, names, data } = projectData(record)
  const isCreated = isCreatedAtLaunch(raw)
  const ownId = project.formData?.id ?? (isCreated ? id : project.id)
  return {
    ...(isCreated ? { addCondition: raw.addCondition } : { businessId: '' }),
    fields: entry?.fields ?? raw.project,
    data: { ...project, ...names, id: ownId, data: isCreated ? belongingTo(ownId, data) : data },
  }
}

/** An existing project is named by its id. `withProjects` replaces `fields` by its current form. */
function changedProject(record: ChangedRecord): EntryContent {
  const { raw, entry } = record
  const { project, id, names, data } = projectData(record)
  return {
    mode: raw.mode,
    fields: entry?.fields,
    data: { ...names, data, id: String(id ?? ''), configId: project.configId ?? raw.workflowConfigId },
  }
}

/** The files of a project name it, except those in rows. Those below a question say more. */
function fileTags({ raw, inputs }: ChangedRecord, id: unknown = '', name: string): FileTags {
  const tags = {
    ...PROJECT_FILE,
    data1: raw.configFieldId,
    data2: ` ${raw.templateName ?? ''}`,
    data3: id,
    data4: name,
  }
  const below = { businessId: id, newBusinessId: id, data5: '', data6: '', data7: '', data8: '' }
  const holds = (form: FieldState[], { field }: FieldState) => form.some((each) => each.field === field)
  return ({ showName, dicValue }, each) => {
    const isBelow = inputs.some((question) => holds(question.below, each))
    if (!isBelow && !holds(inputs, each)) return {}
    return {
      ...tags,
      fieldCode: each.field.key,
      fileType: each.field.kind === 'images' ? PROJECT_FILE_TYPE.picture : PROJECT_FILE_TYPE.file,
      ...(isBelow && { ...below, showName: showName || dicValue }),
    }
  }
}

/** Rows and files of an existing project contain its id. */
const belongingTo = (id: unknown, answers: Values): Values =>
  Object.fromEntries(
    Object.entries(answers).map(([key, value]) => [
      key,
      Array.isArray(value)
        ? value.map((each: object) => ({ ...each, data3: id, businessId: id, newBusinessId: id }))
        : value,
    ]),
  )

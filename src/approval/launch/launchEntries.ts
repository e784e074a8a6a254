/**
 * The records within a form as a launch sends them. One function for each use builds the whole entry: the keys that tell
 * the server what to do with the record, and `data` with the record's values.
 */
import type { Values } from '@/fields/field'
import type { FieldState } from '@/fields/fieldStates'
import { isProject } from '@/fields/links'
import { same } from '@/shared/codes'
import { FIELD_TYPE } from '@/shared/fieldConf'
import { CONTACTS } from '@/shared/modules'
import { isCreatedAtLaunch, isLink, type ProjectForm, type RecordEntry } from '../approval'
import {
  enteredRecord,
  isRelation,
  knownName,
  linkedFileTags,
  linkValues,
  nameIn,
  namesOf,
  projectFormValues,
  suiteValues,
  type EnteredRecord,
  type EntryContent,
} from '../form/sentRecords'
import { filesOf, tagged, valuesOf } from '../form/sentValues'

interface LaunchedRecord extends EnteredRecord {
  /** The index of the row that contains the record, if any. */
  row?: number
  /** Its values in the refused or revoked approval that is launched again. */
  earlier: Values
}

/** Returns the entry for a record of the form. */
export function launchEntry(state: FieldState, row?: number): RecordEntry {
  const entered = enteredRecord(state)
  const { raw, module, chosen } = entered
  // If the user has chosen another record, the values of the earlier approval do not apply.
  const isSame = raw.mode === 'ADD' || same(raw.earlier?.id, chosen?.id)
  const record = { ...entered, row, earlier: (row === undefined && isSame && raw.earlier?.data) || {} }
  return {
    fieldId: String(raw.id),
    businessCode: isLink(raw) ? FIELD_TYPE.link : module,
    ...(isLink(raw) ? linkEntry(record) : suiteEntry(record)),
  }
}

const linkEntry = (record: LaunchedRecord) =>
  isProject(record.module)
    ? linkedProject(record)
    : record.module === CONTACTS
      ? linkedContact(record)
      : linkedRecord(record)

const suiteEntry = (record: LaunchedRecord) =>
  !isProject(record.module)
    ? moduleSuite(record)
    : record.raw.mode === 'EDIT'
      ? changedProject(record)
      : newProject(record)

const idOf = ({ chosen }: EnteredRecord) => chosen && String(chosen.id)
const titleOf = ({ chosen }: EnteredRecord) => chosen?.text ?? ''
/** Servers expect this id while no record is chosen: in added rows 0, elsewhere `null`. */
const linkedId = (record: LaunchedRecord) => idOf(record) ?? (record.row ? 0 : null)

const NO_ADDRESS = ',,'
const uploaded = (each: FieldState) => (filesOf(each).length ? filesOf(each) : undefined)

// ---- Links: the approval refers to a record and shows some of its values, without changing it

function linkedRecord(record: LaunchedRecord): EntryContent {
  const { raw, inputs, earlier } = record
  return {
    businessId: linkedId(record),
    data: {
      ...earlier,
      ...linkValues(inputs, earlier),
      [raw.id]: titleOf(record),
      [`${raw.id}Name`]: titleOf(record),
    },
  }
}

/** Contacts are identified by their own id and that of their company. Without a contact, the keys are omitted. */
function linkedContact(record: LaunchedRecord): EntryContent {
  const { raw, inputs, earlier, company } = record
  return {
    businessId: idOf(record),
    data: {
      ...earlier,
      ...linkValues(inputs, earlier),
      [raw.id]: idOf(record),
      [`${raw.id}Name`]: '',
      [CONTACTS]: company && String(company.id),
    },
  }
}

/** Projects are sent with the form of their template, because the fields of projects differ. */
function linkedProject(record: LaunchedRecord): EntryContent {
  const { raw, earlier, row } = record
  const tags = linkedFileTags(raw, raw.templateName, titleOf(record))
  const inputs = row === undefined ? tagged(record.inputs, tags) : record.inputs
  return {
    businessId: linkedId(record),
    fields: raw.project,
    data: {
      ...earlier,
      ...projectFormValues(inputs, earlier, { noAddress: NO_ADDRESS }),
      ...knownName(inputs),
      [raw.id]: idOf(record) ?? '',
      [`${raw.id}Name`]: titleOf(record),
    },
  }
}

// ---- Suites: the approval creates a record (`addCondition`: at once), or changes the one named by `businessId`

function moduleSuite(record: LaunchedRecord): EntryContent {
  const { raw, inputs, earlier, row } = record
  const isInRow = row !== undefined
  const relations = inputs.filter((each) => isRelation(each) && each.value)
  const format = isInRow ? { files: uploaded } : { isNamed: (each: FieldState) => relations.includes(each) }
  return {
    ...(!isInRow && { businessFields: valuesOf(relations, {}) }),
    ...(isCreatedAtLaunch(raw) && { addCondition: 1 }),
    ...(raw.mode === 'EDIT' && { businessId: idOf(record) ?? '', businessName: titleOf(record) }),
    data: { ...earlier, ...suiteValues(inputs, earlier, format) },
  }
}

/** The values of a project's form with its name, which the server expects under two keys. */
function projectData(record: LaunchedRecord) {
  const { raw, inputs, earlier, row } = record
  const names = namesOf(nameIn(inputs) ?? (titleOf(record) || (raw.project?.workflowName ?? '')))
  const files = row === undefined ? uploaded : undefined
  const isNamed = ({ field }: FieldState) => field.kind === 'answer'
  return {
    names,
    data: {
      ...earlier,
      ...projectFormValues(inputs, earlier, { files, isNamed, noAddress: NO_ADDRESS }),
      ...names,
    },
  }
}

/** The server creates a project from the form of its template, which it has sent and gets back filled in. */
function newProject(record: LaunchedRecord): EntryContent {
  const { raw, inputs } = record
  const { names, data } = projectData(record)
  const form = filledForm(inputs, raw.project ?? {})
  return {
    businessName: raw.templateName,
    // The project that a refused approval has created, if it is launched again.
    usedWrokflowId: raw.usedWrokflowId,
    fields: form,
    ...(isCreatedAtLaunch(raw) && { addCondition: 1 }),
    data: { ...form, ...names, data },
  }
}

/** The project is named in `data`, its template by `businessId`. `withProjects` adds the stored form. */
function changedProject(record: LaunchedRecord): EntryContent {
  const { project, templateName, workflowConfigId, mode, usedWrokflowId } = record.raw
  const { names, data } = projectData(record)
  return {
    businessName: templateName,
    usedWrokflowId: same(usedWrokflowId, idOf(record)) ? usedWrokflowId : undefined,
    mode,
    businessId: String(workflowConfigId),
    businessFields: {},
    data: { ...names, data, id: idOf(record), configId: project?.configId },
  }
}

function filledForm(inputs: FieldState[], project: ProjectForm): ProjectForm {
  const single = inputs.filter(({ field }) => field.kind !== 'rows')
  const values = valuesOf(single, { files: filesOf, noAddress: NO_ADDRESS })
  const fields = project.fields?.map((raw) => (raw.id in values ? { ...raw, value: values[raw.id] } : raw))
  return { ...project, fields }
}

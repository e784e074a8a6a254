import { rowsOf, type Field, type Linked, type Values } from '@/fields/field'
import { isAttached } from '@/fields/kinds'
import { isProject } from '@/fields/links'
import { writeForm, writeTemplate } from '@/fields/templateFields'
import { HAS_FILES } from '@/shared/approvals'
import { CARRIED_FILE_TYPE, isUnsent, type BizAttachment } from '@/shared/attachments'
import { same } from '@/shared/codes'
import { FIELD_TYPE } from '@/shared/fieldConf'
import { CONTACTS, moduleOf, WORKFLOWS } from '@/shared/modules'
import { PROJECT_NAME } from '@/shared/nodes'
import { chosenIn, COMPANY, writeWithin } from './carried'
import { isLink, isSuite, moduleIn, type ApprovalBusinessData, type ApprovalField } from './records'

/** A form's answers as they are posted, when an approval starts and when it is changed on its way. */
export interface FormAnswers {
  /** The values of the template's own fields by their ids; those of rows that were added stand in `conditionObj` as well. */
  condition: Values
  conditionObj: Values
  bizAttachmentVoList: BizAttachment[]
  businessData: ApprovalBusinessData[]
}

const sentFiles = (files: unknown) => ((files ?? []) as BizAttachment[]).filter((file) => !isUnsent(file))

export const rawOf = ({ raw }: Field) => raw as ApprovalField

/** A field of a form with what it holds: rows one by one, and what stands below a question. */
export const answered = (fields: Field[], values: Values): { field: Field; value: unknown }[] =>
  fields.flatMap((field) => {
    const value = values[field.key]
    return [
      { field, value },
      ...(field.kind === 'rows'
        ? rowsOf(value).flatMap((row) => answered(row.fields ?? field.fields ?? [], row.values))
        : []),
      ...(field.kind === 'answer' ? answered(field.fields ?? [], values) : []),
    ]
  })

/** `recordOf` makes the entry of a carried record: a new approval and one under way know different things of it. */
export function answersOf(
  fields: Field[],
  values: Values,
  recordOf: (field: Field, record: Values) => ApprovalBusinessData,
): FormAnswers {
  const answers: FormAnswers = { condition: {}, conditionObj: {}, bizAttachmentVoList: [], businessData: [] }
  for (const { field, value } of answered(fields, values)) {
    const { id, oldId } = rawOf(field)
    if (isAttached(field.kind)) answers.bizAttachmentVoList.push(...sentFiles(value))
    if (field.kind === 'record') answers.businessData.push(recordOf(field, (value ?? {}) as Values))
    if (field.fixed) continue
    const stored = storedIn(field, value)
    if (stored === undefined) continue
    answers.condition[id] = stored
    if (oldId) answers.conditionObj[id] = stored
  }
  return answers
}

function storedIn(field: Field, value: unknown) {
  if (field.kind === 'rows') return ''
  if (isAttached(field.kind)) return sentFiles(value).length ? HAS_FILES : ''
  if (field.kind !== 'record') return writeTemplate(field, value)
  const chosen = chosenIn(value)
  // Projects are known by their names here. Whoever has chosen no contact says nothing of one.
  if (isLink(rawOf(field)) && isProject(moduleIn(rawOf(field)))) return chosen?.text ?? ''
  return chosen?.id ?? (isLink(rawOf(field)) && moduleIn(rawOf(field)) === CONTACTS ? undefined : '')
}

/** The record's own fields, without those in which it is chosen. */
export const ownFields = ({ fields = [] }: Field) => fields.filter(({ raw }) => raw)

const filesOf = (fields: Field[], values: Values) =>
  answered(fields, values).flatMap(({ field, value }) =>
    isAttached(field.kind) ? sentFiles(value).map((file) => ({ file, field })) : [],
  )

/** What is posted for a record that the form carries. `base` is what is known of it besides. */
export function recordBody(field: Field, record: Values, base: Values = {}): ApprovalBusinessData {
  const raw = rawOf(field)
  const module = moduleIn(raw)
  const chosen = chosenIn(record)
  const common = { fieldId: raw.id, businessCode: isLink(raw) ? FIELD_TYPE.link : module }
  const named = isLink(raw) ? linkedData(raw, module, chosen, record) : {}
  if (isProject(module)) {
    const data = { ...base, ...projectData(field, record), ...named }
    return isLink(raw)
      ? { ...common, businessId: chosen?.id ?? null, fields: raw.project, data }
      : { ...common, ...projectEntry(raw, data, chosen) }
  }
  const fields = ownFields(field)
  const entries = fields
    .filter(({ kind }) => !isAttached(kind))
    .map((below) => ({ below, stored: writeWithin(below, record[below.key]) }))
  const relations = fields.filter(({ kind, key }) => kind === 'relation' && record[key])
  const data = {
    ...base,
    // A link tells only what it knows.
    ...Object.fromEntries(
      entries.filter(({ stored }) => isSuite(raw) || stored !== '').map(({ below, stored }) => [below.key, stored]),
    ),
    ...Object.fromEntries(relations.map(({ key }) => [`${key}Name`, (record[key] as Linked).text])),
    ...named,
    bizAttachmentVoList: filesOf(fields, record).map(({ file }) => file),
  }
  if (isLink(raw)) return { ...common, businessId: chosen?.id ?? null, data }
  return {
    ...common,
    data,
    businessFields: Object.fromEntries(relations.map(({ key }) => [key, (record[key] as Linked).id])),
    ...(raw.mode === 'EDIT' ? { businessId: chosen?.id, businessName: chosen?.text } : createdAtOnce(raw)),
  }
}

const createdAtOnce = ({ mode, addCondition }: ApprovalField) =>
  mode === 'ADD' && same(addCondition, 1) ? { addCondition: 1 } : {}

function linkedData({ id }: ApprovalField, module: string, chosen: Linked | undefined, record: Values): Values {
  const text = chosen?.text ?? ''
  const isKnownById = isProject(module) || module === CONTACTS
  return {
    [id]: isKnownById ? chosen?.id || '' : text,
    [`${id}Name`]: text,
    ...(module === CONTACTS && { [CONTACTS]: (record[COMPANY] as Linked | undefined)?.id }),
  }
}

/** The answers in a project's form. Its files say which project they belong to. */
function projectData(field: Field, record: Values): Values {
  const { workflowConfigId, templateName = '' } = rawOf(field)
  const name = record[PROJECT_NAME] ?? chosenIn(record)?.text ?? ''
  const fields = ownFields(field)
  return {
    ...writeForm(fields, record),
    workflowName: name,
    workflowTitleName: name,
    bizAttachmentVoList: filesOf(fields, record).map(({ file, field: { kind, key } }) => ({
      ...file,
      fieldCode: key,
      businessCode: WORKFLOWS,
      fileType: kind === 'images' ? CARRIED_FILE_TYPE.picture : CARRIED_FILE_TYPE.file,
      fileSource: '字段',
      uploadMode: '项目字段',
      data1: workflowConfigId,
      data2: templateName,
      data3: chosenIn(record)?.id ?? '',
      data4: name,
    })),
  }
}

/** A new project travels in the form that the server gave for it, a changed one in that of the project as it stands (see `withProjects`). */
function projectEntry(raw: ApprovalField, data: Values, chosen?: Linked) {
  const { project, templateName, workflowConfigId } = raw
  const names = { workflowName: data.workflowName, workflowTitleName: data.workflowTitleName }
  const common = { businessName: templateName, ...createdAtOnce(raw) }
  if (raw.mode === 'ADD') return { ...common, fields: project, data: { ...project, ...names, data } }
  return {
    ...common,
    mode: 'EDIT',
    businessId: workflowConfigId,
    businessFields: {},
    usedWrokflowId: chosen?.id,
    data: { ...names, data, id: chosen?.id, configId: project?.configId },
  }
}

/** Titles of new records, which nothing else of their modules may have. */
export const newTitles = (fields: Field[], values: Values) =>
  answered(fields, values).flatMap(({ field, value }) => {
    const raw = rawOf(field)
    if (field.kind !== 'record' || raw.mode !== 'ADD') return []
    const module = moduleIn(raw)
    const title = isProject(module) ? PROJECT_NAME : moduleOf(module)?.title
    const titleKey = ownFields(field)
      .filter(({ key, fixed }) => key === title && !fixed)
      .map(({ key }) => (value as Values | undefined)?.[key])[0]
    return titleKey ? [{ businessCode: module, titleKey }] : []
  })

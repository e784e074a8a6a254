import { rowsOf, type Field, type Linked, type Values } from '@/fields/field'
import { isAttached, textOf } from '@/fields/kinds'
import { isProject } from '@/fields/links'
import { fieldStates, type FieldState } from '@/fields/fieldStates'
import { CARRIED_FILE_TYPE, isSameFile, type BizAttachment } from '@/shared/attachments'
import { same, type Code } from '@/shared/codes'
import { FIELD_TYPE } from '@/shared/fieldConf'
import { WORKFLOWS } from '@/shared/modules'
import { PROJECT_NAME } from '@/shared/nodes'
import { withoutMasked } from '@/shared/masks'
import { markOf, rawOf, type FormAnswers } from './body'
import { innerAnswers, recordOf } from './carriedValues'
import { removedRows } from './form'
import { carriedIn, namesOf, PROJECT_FILE, type CarriedRecord } from './carriedBody'
import {
  isCreatedAtLaunch,
  isLink,
  type ApprovalBusinessData,
  type ApprovalDetail,
  type ApprovalField,
  type ProjectForm,
} from './records'
import { filesIn, filesOf, written, writtenWithin } from './written'

/**
 * Returns the whole form as it is sent with a decision. `before` contains the loaded values. Each record is the stored
 * one, updated with the form's values.
 */
export function editsBody(
  approval: ApprovalDetail,
  fields: Field[],
  values: Values,
  before: Values,
): FormAnswers & { modelId: string } {
  const form = fieldStates(fields, values)
  const inRows = ({ rows }: FieldState) => rows.flatMap((row) => row.fields)
  const isAdded = ({ field }: FieldState) => !!rawOf(field).oldId
  // An approval contains only the records that it was launched with. Those in added rows are new.
  const isCarried = (each: FieldState) =>
    each.field.kind === 'record' &&
    (isLink(rawOf(each.field)) ||
      !!recordOf(approval.businessData, rawOf(each.field).id) ||
      (isAdded(each) && !!each.below.length))
  const plain = form.flatMap(inRows).filter((each) => !isCarried(each))
  const recordIn = (values: Values, { field }: FieldState) => (values[field.key] ?? {}) as Values
  const businessData = form.flatMap((each) => [
    ...(each.field.kind === 'record' && (isLink(rawOf(each.field)) || each.below.length)
      ? [entryOf(approval, each, recordIn(before, each))]
      : []),
    ...each.rows.flatMap(({ id, fields }) => {
      const { values = {} } = rowsOf(before[each.field.key]).find((row) => same(row.id, id)) ?? {}
      return fields.filter(isCarried).map((within) => entryOf(approval, within, recordIn(values, within), true))
    }),
  ])
  return {
    modelId: String(approval.id),
    condition: {
      ...Object.assign(
        {},
        ...[...form, ...plain.filter(isAdded)].filter(({ field }) => !field.readOnly).map(ownAnswer),
      ),
      ...Object.assign({}, ...plain.filter((each) => !isAdded(each)).map(ownAnswer)),
      ...Object.assign({}, ...form.filter(({ field }) => field.kind === 'answer').map(withThoseBelow)),
    },
    conditionObj: Object.assign({}, ...plain.filter(isAdded).map(ownAnswer)),
    bizAttachmentVoList: filesIn(form),
    businessData: withoutMasked(completed(approval, businessData, removedRows(fields, before, values))),
  }
}

/** Linked records are sent with their titles. */
function ownAnswer(each: FieldState): Values {
  const { field } = each
  const raw = rawOf(field)
  if (isAttached(field.kind)) return { [raw.id]: markOf(each) }
  if (field.kind !== 'record') return { [raw.id]: field.kind === 'rows' ? '' : written(each) }
  const title = titleOf(raw)
  return isLink(raw) ? (title && !raw.oldId ? { [raw.id]: title } : {}) : { [raw.id]: raw.value ?? '' }
}
const titleOf = ({ value, valueKey }: ApprovalField) => String(value || valueKey || '')

const withThoseBelow = (each: FieldState): Values => ({
  ...ownAnswer(each),
  ...Object.fromEntries(
    each.below.map((under) => [rawOf(under.field).id, isAttached(under.field.kind) ? filesOf(under) : written(under)]),
  ),
})

/**
 * The server also expects records that the form does not show, except those of removed rows. It identifies a reported
 * customer by id.
 */
function completed(
  { approvalCode, fields, businessData = [], oldBusinessData = [] }: ApprovalDetail,
  entries: ApprovalBusinessData[],
  removed: Code[],
) {
  const isRemoved = (id: Code) => {
    const row = fields.find((field) => same(field.id, id))?.parentId
    return removed.some((each) => same(each, row))
  }
  const others = oldBusinessData.filter(
    ({ configFieldId, businessCode, fieldId }) =>
      configFieldId &&
      !same(businessCode, WORKFLOWS) &&
      !isRemoved(fieldId) &&
      !entries.some((entry) => same(entry.fieldId, fieldId)),
  )
  const [first, ...rest] = [...entries, ...others]
  if (!first) return []
  return approvalCode === CUSTOMER_REPORT && businessData.length
    ? [{ ...first, reportCustomerId: businessData[0].reportCustomerId }, ...rest]
    : [first, ...rest]
}
/** The `approvalCode` of the template for reporting customers. */
const CUSTOMER_REPORT = 'khbb'

function entryOf(approval: ApprovalDetail, placed: FieldState, before: Values, isInRow = false): ApprovalBusinessData {
  const record = carriedIn(placed)
  const { raw, module, chosen } = record
  const entry = recordOf(approval.businessData, raw.id)
  const common = {
    approvalId: String(approval.id),
    fieldId: String(raw.id),
    businessCode: isLink(raw) ? FIELD_TYPE.link : module,
    configFieldId: raw.configFieldId,
    businessId: entry?.businessId || String(chosen?.id ?? ''),
  }
  const old = oldOf(approval, raw)?.data ?? {}
  if (isLink(raw)) return { ...common, ...linkedData(record, entry, old) }
  const named = { ...common, businessName: entry?.businessName || (chosen?.text ?? '') }
  if (isProject(module)) return { ...named, ...projectData(record, entry, isInRow ? (entry?.data ?? {}) : old) }
  const created = isCreatedAtLaunch(raw)
  return {
    ...named,
    ...(created && { addCondition: raw.addCondition }),
    data: {
      ...(!isInRow && old),
      ...Object.fromEntries(
        // File fields are sent under their own code.
        record.own.map((each) => [each.field.key, isAttached(each.field.kind) ? each.field.key : writtenWithin(each)]),
      ),
      ...namesOf(record.own),
      bizAttachmentVoList: created ? changedFiles(record.own, before) : filesIn(record.own),
      ...(created && { bizAttachmentList: [] }),
    },
  }
}

const oldOf = ({ oldBusinessData }: ApprovalDetail, { configFieldId }: ApprovalField) =>
  oldBusinessData?.find((entry) => same(entry.configFieldId, configFieldId))

/** For existing records the server expects file changes: a file with an id is removed, one without is added. */
function changedFiles(own: FieldState[], before: Values) {
  const old = own.flatMap(({ field }) => (isAttached(field.kind) ? ((before[field.key] ?? []) as BizAttachment[]) : []))
  const kept = filesIn(own)
  return [...old.filter((file) => !kept.some((other) => isSameFile(file, other))), ...kept.filter(({ id }) => !id)]
}

function linkedData({ raw, module, own, chosen }: CarriedRecord, entry: ApprovalBusinessData | undefined, old: Values) {
  const { id, configFieldId, project } = raw
  const titles = {
    [String(configFieldId)]: entry?.data?.[String(configFieldId)],
    [`${configFieldId}Name`]: titleOf(raw) || (chosen?.text ?? ''),
  }
  if (!isProject(module)) {
    const filledIn = own.filter((each) => !isAttached(each.field.kind) && writtenWithin(each) !== '')
    const values = Object.fromEntries(filledIn.map((each) => [each.field.key, writtenWithin(each)]))
    return { data: { ...titles, ...values, ...namesOf(filledIn), bizAttachmentVoList: filesIn(own) } }
  }
  const name = own.find(({ field }) => field.key === PROJECT_NAME)?.value
  const tags = {
    ...PROJECT_FILE,
    fileType: CARRIED_FILE_TYPE.file,
    originName: '',
    data1: raw.workflowConfigId,
    data2: '',
    data3: '',
    data4: '',
  }
  /** New files name the project that they belong to. */
  const tagged = (files: BizAttachment[]) => files.map((file) => (file.id ? file : { ...file, ...tags }))
  return {
    fields: project && {
      ...project,
      fields: project.fields?.flatMap((field) => [field, ...(field.detailFields ?? [])]),
    },
    data: {
      ...titles,
      [id]: '',
      ...Object.fromEntries(
        own.map((each) => {
          const { key, kind } = each.field
          // Rows are read-only and incomplete here, so the stored ones are kept.
          if (kind === 'rows') return [key, old[key] ?? {}]
          return [key, isAttached(kind) ? tagged(filesOf(each)) : writtenWithin(each)]
        }),
      ),
      ...(name !== undefined && { workflowName: name }),
      bizAttachmentVoList: tagged(filesIn(own)),
    },
  }
}

const valueInProject = (each: FieldState): unknown => {
  if (each.field.kind === 'rows')
    return each.rows.map(({ fields }) =>
      Object.fromEntries(fields.map((below) => [below.field.key, valueInProject(below)])),
    )
  return isAttached(each.field.kind) ? filesOf(each) : writtenWithin(each)
}

/**
 * Returns a project that the approval creates or changes; `old` contains its stored values. A new project keeps the
 * form that is stored in the approval. A changed one gets the stored project's form in `withProjects`.
 */
function projectData({ raw, own, chosen }: CarriedRecord, entry: ApprovalBusinessData | undefined, old: Values) {
  const known = (entry?.data ?? {}) as ProjectForm & Values
  const id = known.id ?? (entry?.businessId || chosen?.id)
  const isCreated = isCreatedAtLaunch(raw)
  const name = own.find(({ field }) => field.key === PROJECT_NAME)?.value ?? known.workflowName ?? ''
  const names = { workflowName: name, workflowTitleName: name }
  const tags = {
    ...PROJECT_FILE,
    data1: raw.configFieldId,
    data2: ` ${raw.templateName ?? ''}`,
    data3: id ?? '',
    data4: name,
  }
  const tagged = (each: FieldState, more = {}) =>
    filesOf(each).map((file) => ({
      ...file,
      ...tags,
      fieldCode: each.field.key,
      fileType: each.field.kind === 'images' ? CARRIED_FILE_TYPE.picture : CARRIED_FILE_TYPE.file,
      ...more,
    }))
  const taggedBelow = (each: FieldState) =>
    tagged(each, {
      businessId: tags.data3,
      newBusinessId: tags.data3,
      data5: '',
      data6: '',
      data7: '',
      data8: '',
    }).map((file) => ({ ...file, showName: file.showName || file.dicValue }))
  const stored = innerAnswers(old)
  const data: Values = {
    ...stored,
    ...Object.fromEntries(
      own.flatMap((each): [string, unknown][] => {
        const { field, value, below } = each
        const { key, kind } = field
        // Rows are read-only.
        if (kind === 'rows' && stored[key] !== undefined) return []
        if (kind === 'link')
          return [
            [key, writtenWithin(each)],
            [`${key}Name`, (value as Linked | undefined)?.text ?? ''],
          ]
        if (kind !== 'answer') return [[key, valueInProject(each)]]
        return [
          [key, value ?? ''],
          [`${key}Name`, textOf(field, value)],
          ...below.map((under): [string, unknown] => [
            under.field.key,
            isAttached(under.field.kind) ? taggedBelow(under) : writtenWithin(under),
          ]),
        ]
      }),
    ),
    ...names,
    bizAttachmentVoList: own.flatMap((each) => [
      ...tagged(each),
      ...each.below.flatMap(taggedBelow),
      ...each.rows.flatMap((row) => filesIn(row.fields)),
    ]),
  }
  if (raw.mode === 'EDIT')
    return {
      mode: raw.mode,
      fields: entry?.fields,
      data: { ...names, data, id: String(id ?? ''), configId: known.configId ?? raw.workflowConfigId },
    }
  const ownId = known.formData?.id ?? (isCreated ? id : known.id)
  return {
    ...(isCreated ? { addCondition: raw.addCondition } : { businessId: '' }),
    fields: entry?.fields ?? raw.project,
    data: { ...known, ...names, id: ownId, data: isCreated ? belongingTo(ownId, data) : data },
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

import type { Field, Linked, Values } from '@/fields/field'
import { isAttached, textOf } from '@/fields/kinds'
import { isProject } from '@/fields/links'
import { placed, type Placed } from '@/fields/placed'
import { CARRIED_FILE_TYPE, isSameFile, type BizAttachment } from '@/shared/attachments'
import { same } from '@/shared/codes'
import { FIELD_TYPE } from '@/shared/fieldConf'
import { WORKFLOWS } from '@/shared/modules'
import { PROJECT_NAME } from '@/shared/nodes'
import { markOf, rawOf, type FormAnswers } from './body'
import { innerAnswers, toldOf } from './carried'
import { carriedIn, namesOf, type CarriedRecord } from './carriedBody'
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
 * What an approver posts of the form with a decision, changed or not. `before` is what it said when it was loaded. The server
 * gets each record as it knows it, with what the form says now.
 */
export function editsBody(
  approval: ApprovalDetail,
  fields: Field[],
  values: Values,
  before: Values,
): FormAnswers & { modelId: string } {
  const form = placed(fields, values)
  const rows = form.flatMap((each) => each.rows.flatMap((row) => row.fields))
  const isCarried = ({ field }: Placed) =>
    field.kind === 'record' && (isLink(rawOf(field)) || !!toldOf(approval.businessData, rawOf(field)))
  const plain = rows.filter((each) => !isCarried(each))
  const isAdded = ({ field }: Placed) => !!rawOf(field).oldId
  const businessData = [
    ...form.filter(({ field, below }) => field.kind === 'record' && (isLink(rawOf(field)) || below.length)),
    ...rows.filter(isCarried),
  ].map((each) => entryOf(approval, each, rows.includes(each), (before[each.field.key] ?? {}) as Values))
  return {
    modelId: String(approval.id),
    condition: {
      ...Object.assign({}, ...[...form, ...plain.filter(isAdded)].filter(({ field }) => !field.fixed).map(ownAnswer)),
      ...Object.assign({}, ...plain.filter((each) => !isAdded(each)).map(ownAnswer)),
      ...Object.assign({}, ...form.filter(({ field }) => field.kind === 'answer').map(withThoseBelow)),
    },
    conditionObj: Object.assign({}, ...plain.filter(isAdded).map(ownAnswer)),
    bizAttachmentVoList: filesIn(form),
    businessData: completed(approval, businessData),
  }
}

/** Linked records are known by their titles here. */
function ownAnswer(each: Placed): Values {
  const { field } = each
  const raw = rawOf(field)
  if (isAttached(field.kind)) return { [raw.id]: markOf(each) }
  if (field.kind !== 'record') return { [raw.id]: field.kind === 'rows' ? '' : written(each) }
  const title = titleOf(raw)
  return isLink(raw) ? (title && !raw.oldId ? { [raw.id]: title } : {}) : { [raw.id]: '' }
}
const titleOf = ({ value, valueKey }: ApprovalField) => String(value || valueKey || '')

const withThoseBelow = (each: Placed): Values => ({
  ...ownAnswer(each),
  ...Object.fromEntries(
    each.below.map((under) => [rawOf(under.field).id, isAttached(under.field.kind) ? filesOf(under) : written(under)]),
  ),
})

/** The server expects the records that the form does not show as well, and takes a reported customer by its id. */
function completed(
  { approvalCode, businessData = [], oldBusinessData = [] }: ApprovalDetail,
  entries: ApprovalBusinessData[],
) {
  const others = oldBusinessData.filter(
    ({ configFieldId, businessCode, fieldId }) =>
      configFieldId && !same(businessCode, WORKFLOWS) && !entries.some((entry) => same(entry.fieldId, fieldId)),
  )
  const [first, ...rest] = entries
  return approvalCode === CUSTOMER_REPORT && first && businessData.length
    ? [{ ...first, reportCustomerId: businessData[0].reportCustomerId }, ...rest, ...others]
    : [...entries, ...others]
}
/** The `approvalCode` of the template by which customers are reported. */
const CUSTOMER_REPORT = 'khbb'

function entryOf(approval: ApprovalDetail, placed: Placed, isInRow: boolean, before: Values): ApprovalBusinessData {
  const record = carriedIn(placed)
  const { raw, module } = record
  const told = toldOf(approval.businessData, raw)
  const common = {
    approvalId: String(approval.id),
    fieldId: String(raw.id),
    businessCode: isLink(raw) ? FIELD_TYPE.link : module,
    configFieldId: raw.configFieldId,
    businessId: told?.businessId ?? '',
  }
  if (isLink(raw)) return { ...common, ...linkedData(record, told) }
  const old = isInRow ? {} : (oldOf(approval, raw)?.data ?? {})
  const named = { ...common, businessName: told?.businessName ?? '' }
  if (isProject(module)) return { ...named, ...projectData(record, told, old) }
  const created = isCreatedAtLaunch(raw)
  return {
    ...named,
    ...(created && { addCondition: raw.addCondition }),
    data: {
      ...old,
      ...Object.fromEntries(
        // A field for files is named by its own code.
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

/** Of a record that exists already the server takes changes: a file with an id goes, one without is new. */
function changedFiles(own: Placed[], before: Values) {
  const old = own.flatMap(({ field }) => (isAttached(field.kind) ? ((before[field.key] ?? []) as BizAttachment[]) : []))
  const kept = filesIn(own)
  return [...old.filter((file) => !kept.some((other) => isSameFile(file, other))), ...kept.filter(({ id }) => !id)]
}

function linkedData({ raw, module, own }: CarriedRecord, told?: ApprovalBusinessData) {
  const { id, configFieldId, project } = raw
  const titles = {
    [String(configFieldId)]: told?.data?.[String(configFieldId)],
    [`${configFieldId}Name`]: titleOf(raw),
  }
  if (!isProject(module)) {
    const said = own.filter((each) => !isAttached(each.field.kind) && writtenWithin(each) !== '')
    const values = Object.fromEntries(said.map((each) => [each.field.key, writtenWithin(each)]))
    return { data: { ...titles, ...values, ...namesOf(said), bizAttachmentVoList: filesIn(own) } }
  }
  const name = own.find(({ field }) => field.key === PROJECT_NAME)?.value
  return {
    fields: project && {
      ...project,
      fields: project.fields?.flatMap((field) => [field, ...(field.detailFields ?? [])]),
    },
    data: {
      ...titles,
      [id]: '',
      ...Object.fromEntries(own.map((each) => [each.field.key, valueInProject(each)])),
      ...(name !== undefined && { workflowName: name }),
      bizAttachmentVoList: filesIn(own),
    },
  }
}

const valueInProject = (each: Placed): unknown => {
  if (each.field.kind === 'rows')
    return each.rows.map(({ fields }) =>
      Object.fromEntries(fields.map((below) => [below.field.key, valueInProject(below)])),
    )
  return isAttached(each.field.kind) ? filesOf(each) : writtenWithin(each)
}

/** A new project stays in the form in which the approval has it. A changed one gets that of the stored project, see `withProjects`. */
function projectData({ raw, own }: CarriedRecord, told: ApprovalBusinessData | undefined, old: Values) {
  const known = (told?.data ?? {}) as ProjectForm & Values
  const id = known.id ?? told?.businessId
  const name = own.find(({ field }) => field.key === PROJECT_NAME)?.value ?? known.workflowName ?? ''
  const names = { workflowName: name, workflowTitleName: name }
  const tags = {
    businessCode: WORKFLOWS,
    fileSource: '字段',
    uploadMode: '项目字段',
    data1: raw.configFieldId,
    data2: ` ${raw.templateName ?? ''}`,
    data3: id ?? '',
    data4: name,
    ...(isCreatedAtLaunch(raw) && { businessId: id, newBusinessId: id }),
  }
  const tagged = (each: Placed, more = {}) =>
    filesOf(each).map((file) => ({
      ...file,
      ...tags,
      fieldCode: each.field.key,
      fileType: each.field.kind === 'images' ? CARRIED_FILE_TYPE.picture : CARRIED_FILE_TYPE.file,
      ...more,
    }))
  const taggedBelow = (each: Placed) =>
    tagged(each, { businessId: tags.data3, newBusinessId: tags.data3, data5: '', data6: '', data7: '', data8: '' })
  const stored = innerAnswers(old)
  const data: Values = {
    ...stored,
    ...Object.fromEntries(
      own.flatMap((each): [string, unknown][] => {
        const { field, value, below } = each
        const { key, kind } = field
        // Rows are only shown.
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
      data: { ...names, data, id: String(id ?? ''), configId: known.configId ?? raw.workflowConfigId },
    }
  return {
    ...(isCreatedAtLaunch(raw) ? { addCondition: raw.addCondition } : { businessId: '' }),
    fields: told?.fields ?? raw.project,
    data: { ...known, ...names, data },
  }
}

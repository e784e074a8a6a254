import type { Linked, Values } from '@/fields/field'
import { isAttached, textOf } from '@/fields/kinds'
import { isProject } from '@/fields/links'
import type { FieldState } from '@/fields/fieldStates'
import { CARRIED_FILE_TYPE, type BizAttachment } from '@/shared/attachments'
import { same } from '@/shared/codes'
import { FIELD_TYPE } from '@/shared/fieldConf'
import { CONTACTS, moduleOf, WORKFLOWS } from '@/shared/modules'
import { PROJECT_NAME } from '@/shared/nodes'
import { CHOSEN, COMPANY } from './carriedValues'
import {
  isCreatedAtLaunch,
  isLink,
  moduleIn,
  type ApprovalBusinessData,
  type ApprovalField,
  type ProjectForm,
} from './records'
import { filesIn, filesOf, isMasked, writtenWithin } from './written'

/** The parts of a record within the form. */
export interface CarriedRecord {
  raw: ApprovalField
  module: string
  /** Its own fields, without those in which it is chosen. */
  own: FieldState[]
  chosen?: Linked
  /** For a contact: the company through which it was chosen. */
  company?: Linked
}

export function carriedIn({ field, below }: FieldState): CarriedRecord {
  const raw = field.raw as ApprovalField
  const heldIn = (key: string) => below.find((each) => each.field.key === key)?.value as Linked | undefined
  return {
    raw,
    module: moduleIn(raw),
    own: below.filter((each) => each.field.raw && !isMasked(each)),
    chosen: heldIn(CHOSEN),
    company: heldIn(COMPANY),
  }
}

/** The index of the record's row; `undefined` outside of rows. */
type Row = number | undefined

/** Returns a record within the form as a new approval sends it. */
export function recordBody(placed: FieldState, row?: Row): ApprovalBusinessData {
  const record = carriedIn(placed)
  const isOfProject = isProject(record.module)
  if (isLink(record.raw)) return isOfProject ? linkedProject(record, row) : linkedRecord(record, row)
  return isOfProject ? projectSuite(record, row) : moduleSuite(record, row)
}

const isWritten = ({ field }: FieldState) => !isAttached(field.kind)
const valuesOf = (own: FieldState[]): Values =>
  Object.fromEntries(own.map((each) => [each.field.key, writtenWithin(each)]))
/** Relation fields are sent with a text beside the id. */
export const namesOf = (own: FieldState[]): Values =>
  Object.fromEntries(
    own
      .filter(({ field }) => field.kind === 'relation')
      .map(({ field, value }) => [`${field.key}Name`, (value as Linked | undefined)?.text ?? '']),
  )

/** Returns the record's values in the approval that is launched again, unless another record has been chosen since. */
const previousAnswers = ({ raw: { earlier, mode }, chosen }: CarriedRecord, row: Row): Values | undefined =>
  row === undefined && (mode === 'ADD' || same(earlier?.id, chosen?.id)) ? earlier?.data : undefined

function moduleSuite(record: CarriedRecord, row: Row): ApprovalBusinessData {
  const { raw, module, own, chosen } = record
  const earlier = previousAnswers(record, row)
  const isInRow = row !== undefined
  const texts = own.filter(isWritten)
  const files = own.filter((each) => filesOf(each).length)
  const relations = texts.filter(({ field, value }) => field.kind === 'relation' && value)
  return {
    fieldId: String(raw.id),
    businessCode: module,
    data: {
      ...earlier,
      ...(earlier && isCreatedAtLaunch(raw) && { [moduleOf(module)?.title ?? '']: '' }),
      ...valuesOf(texts),
      ...namesOf(isInRow ? texts : relations),
      ...(isInRow && Object.fromEntries(files.map((each) => [each.field.key, filesOf(each)]))),
      bizAttachmentVoList: filesIn(own),
    },
    ...(!isInRow && { businessFields: valuesOf(relations) }),
    ...(isCreatedAtLaunch(raw) && { addCondition: 1 }),
    ...(raw.mode === 'EDIT' && { businessId: String(chosen?.id ?? ''), businessName: chosen?.text ?? '' }),
  }
}

function linkedRecord(record: CarriedRecord, row: Row): ApprovalBusinessData {
  const { raw, module, own, chosen, company } = record
  const { id } = raw
  const filledIn = own.filter((each) => isWritten(each) && writtenWithin(each) !== '')
  const data = {
    ...previousAnswers(record, row),
    ...valuesOf(filledIn),
    ...namesOf(filledIn),
    bizAttachmentVoList: filesIn(own),
  }
  const common = { fieldId: String(id), businessCode: FIELD_TYPE.link }
  // A contact is sent with its own id and its company's; both are omitted if none was chosen.
  if (module === CONTACTS) {
    const businessId = chosen && String(chosen.id)
    const companyId = company && String(company.id)
    return { ...common, businessId, data: { ...data, [id]: businessId, [`${id}Name`]: '', [CONTACTS]: companyId } }
  }
  return { ...common, ...chosenId(chosen, row), data: { ...data, ...titleOf(id, chosen) } }
}

/** Before a record is chosen there is no id, except in added rows, where it is 0. */
const chosenId = (chosen: Linked | undefined, row: Row) => ({
  businessId: chosen ? String(chosen.id) : row ? 0 : null,
})
const titleOf = (id: ApprovalField['id'], chosen?: Linked) => ({
  [id]: chosen?.text ?? '',
  [`${id}Name`]: chosen?.text ?? '',
})

// ---- projects: their fields are identified by ids

/** How files in the fields of a project are marked. */
export const PROJECT_FILE = { businessCode: WORKFLOWS, fileSource: '字段', uploadMode: '项目字段' }

const NO_ADDRESS = ',,'
const writtenInProject = (each: FieldState) => {
  if (!isWritten(each)) return filesOf(each)
  const value = writtenWithin(each)
  return value === '' && each.field.kind === 'address' ? NO_ADDRESS : value
}
const rowsIn = ({ rows }: FieldState) =>
  rows.map(({ fields }) => Object.fromEntries(fields.map((each) => [each.field.key, writtenInProject(each)])))

/** The name of the project. */
const projectName = (own: FieldState[]) =>
  own.find(({ field }) => field.key === PROJECT_NAME)?.value as string | undefined

function linkedProject(record: CarriedRecord, row: Row): ApprovalBusinessData {
  const { raw, own, chosen } = record
  const { id, project, workflowConfigId, templateName = '' } = raw
  const title = chosen?.text ?? ''
  // Files name the project they belong to.
  const tagged = (file: BizAttachment) => ({
    ...file,
    ...PROJECT_FILE,
    fileType: CARRIED_FILE_TYPE.file,
    originName: title,
    data1: workflowConfigId,
    data2: templateName,
    data3: '',
    data4: title,
  })
  const name = projectName(own)
  return {
    fieldId: String(id),
    businessCode: FIELD_TYPE.link,
    ...chosenId(chosen, row),
    fields: project,
    data: {
      ...previousAnswers(record, row),
      ...Object.fromEntries(
        own.map((each) => [
          each.field.key,
          each.field.kind === 'rows'
            ? rowsIn(each)
            : isWritten(each)
              ? writtenInProject(each)
              : filesOf(each).map(tagged),
        ]),
      ),
      ...(name !== undefined && { workflowName: name }),
      ...titleOf(id, chosen),
      [id]: chosen ? String(chosen.id) : '',
      bizAttachmentVoList: filesIn(own).map(tagged),
    },
  }
}

/** The values of a project that the approval creates or changes. */
function projectAnswers(own: FieldState[], row: Row): Values {
  return Object.fromEntries(
    own.flatMap((each): [string, unknown][] => {
      const { field, value, below } = each
      const { key, kind } = field
      if (key === PROJECT_NAME) return []
      if (kind === 'rows') return [[key, rowsIn(each)]]
      if (kind === 'answer') {
        return [
          [key, value ?? ''],
          [`${key}Name`, textOf(field, value)],
          ...below.map((under): [string, unknown] => [
            under.field.key,
            isWritten(under) ? writtenWithin(under) : filesOf(under),
          ]),
        ]
      }
      const isTold = isWritten(each) || (row === undefined && filesOf(each).length)
      return isTold ? [[key, writtenInProject(each)]] : []
    }),
  )
}

/**
 * A new project is sent within the form that the server provided. A changed one gets the stored project's form in
 * `withProjects`.
 */
function projectSuite(record: CarriedRecord, row: Row): ApprovalBusinessData {
  const { raw, own, chosen } = record
  const { id, project, templateName, workflowConfigId, mode, usedWrokflowId } = raw
  const name = projectName(own) ?? chosen?.text ?? project?.workflowName ?? ''
  const names = { workflowName: name, workflowTitleName: name }
  const data = {
    ...previousAnswers(record, row),
    ...projectAnswers(own, row),
    ...names,
    bizAttachmentVoList: filesIn(own),
  }
  const common = {
    fieldId: String(id),
    businessCode: WORKFLOWS,
    businessName: templateName,
    usedWrokflowId: mode === 'ADD' || same(usedWrokflowId, chosen?.id) ? usedWrokflowId : undefined,
  }
  if (mode === 'ADD') {
    const form = filledForm(own, project)
    return {
      ...common,
      ...(isCreatedAtLaunch(raw) && { addCondition: 1 }),
      fields: form,
      data: { ...form, ...names, data },
    }
  }
  return {
    ...common,
    mode,
    businessId: String(workflowConfigId),
    businessFields: {},
    data: { ...names, data, id: chosen && String(chosen.id), configId: project?.configId },
  }
}

/** Fills the form of a new project with the user's input. */
function filledForm(own: FieldState[], project: ProjectForm = {}): ProjectForm {
  const all = own.flatMap((each) => [each, ...each.below])
  return {
    ...project,
    fields: project.fields?.map((raw) => {
      const entered = all.find(({ field }) => same(field.key, raw.id))
      return entered && entered.field.kind !== 'rows' ? { ...raw, value: writtenInProject(entered) } : raw
    }),
  }
}

import { FILE, type BizAttachment } from '@/shared/attachments'
import { same, type Code, type WorkflowId } from '@/shared/codes'
import {
  FIELD_HIDDEN,
  FIELD_TYPE,
  GROUP_TYPE,
  rightsOn,
  type AccountFieldAuthority,
  type FieldRight,
} from '@/shared/fieldConf'
import { WORKFLOWS } from '@/shared/modules'
import { isBlank, MASK, withoutMasked } from '@/shared/text'
import { rowsOf, flatFields, type Field, type Linked, type Values } from './field'
import { isAttached, isSameValue } from './kinds'
import { numericValue } from './numbers'
import { readForm, templateField, templateFields, writeTemplate, type TemplateField } from './templateFields'

/**
 * The form of a project. A new one is made from its template; of a project that is there, each field comes with what it holds,
 * which stands in the project's `formData` as well.
 */
export interface WorkflowField extends TemplateField {
  /** The answer stands under it. A new project's stands under the field's id. */
  configFieldId?: Code
  /** 1: approvals decide by it where to go. */
  isRelCondition?: Code
  /** 1: only those who lead the project know the answer. */
  isPrivate?: Code
  /** The answer as a text; of a linked record its title, with its id beside. */
  value1?: string
  value2?: Code
  /** 2: hidden from everybody whom the list does not name. */
  visibleState?: Code
  fieldExpandAuthorityList?: AccountFieldAuthority[]
  detailFields?: WorkflowField[]
}

export interface FilledForm {
  fields?: WorkflowField[]
  formData?: { data?: Record<string, unknown> }
}

const isOn = (flag: unknown) => same(flag, 1)

/** Where a field stands: on the form itself, below a question, or in the row of that number. */
type FieldLocation = 'form' | 'answer' | number

/** What sets apart the pages that show the form. */
interface FormRules {
  /** Whether a field has to be filled in. */
  isRequired: (raw: WorkflowField, isRepeated: boolean) => boolean
  /** How files say that they came in. */
  uploadMode: string
  /** Whether files there tell which project they belong to. Others say no more than what their upload has told. */
  hasProjectTags: (place: FieldLocation) => boolean
  /** The ids of linked records travel as texts. */
  textIds?: boolean
  /** A field without files is left out. Otherwise it is posted with an empty list. */
  omitsNoFiles?: boolean
  /** The project is new. Its files tell of rows alone where they belong, and its pictures have no text. */
  isNew?: boolean
}

/** A new project, the form of one that is there, and the form that is filled in with a decision. */
export const FORMS = {
  creation: {
    isRequired: ({ required, isRelCondition, type }) =>
      !same(type, FIELD_TYPE.options) && (isOn(required) || isOn(isRelCondition)),
    uploadMode: '附件',
    hasProjectTags: (place) => typeof place === 'string',
    isNew: true,
  },
  information: {
    isRequired: ({ required, isRelCondition }, isRepeated) => isOn(required) || (isRepeated && isOn(isRelCondition)),
    uploadMode: '附件',
    hasProjectTags: (place) => place === 'form',
    textIds: true,
  },
  decision: {
    isRequired: ({ required }) => isOn(required),
    uploadMode: '项目字段',
    hasProjectTags: () => true,
    omitsNoFiles: true,
  },
} satisfies Record<string, FormRules>

/** The project as its files name it: with that they stand among all files of the project. */
export interface FileOwner {
  id: WorkflowId
  configId: Code
  workflowConfigName?: string
  workflowName?: string
}

const fileTags = (
  { id, configId, workflowConfigName, workflowName }: FileOwner,
  { uploadMode }: FormRules,
): Partial<BizAttachment> & Record<string, unknown> => ({
  businessCode: WORKFLOWS,
  businessId: id,
  newBusinessId: id,
  originName: workflowName,
  fileType: FILE.fileType,
  fileSource: '项目字段',
  uploadMode,
  data1: configId,
  data2: workflowConfigName,
  data3: id,
  data4: workflowName,
  data5: '',
  data6: '',
  data7: '',
  data8: '',
})

/** By the rights that stand with the field itself. They hold for those who lead the project, too. */
export function rightByField(
  { visibleState, fieldExpandAuthorityList }: WorkflowField,
  userId: Code,
  mayEdit: boolean,
): FieldRight {
  const authorities = (fieldExpandAuthorityList ?? []).map((each) => ({ ...each, visibleState: FIELD_HIDDEN }))
  const { isVisible, isEditor } = rightsOn({ confAccountFieldAuthorityList: authorities }, userId)
  if (same(visibleState, FIELD_HIDDEN) && !(authorities.length && isVisible)) return 'H'
  return mayEdit || isEditor ? 'W' : 'R'
}

interface Viewer {
  rightOn?: (raw: WorkflowField) => FieldRight
  /** Whoever leads the project knows what is private. */
  isLeader?: boolean
}

/** The fields of the form. What is masked is shown so, and never sent back. */
export function projectFields(
  raws: WorkflowField[] = [],
  rules: FormRules,
  { rightOn = () => 'W', isLeader = false }: Viewer = {},
): Field[] {
  const groups = raws.filter(({ type }) => same(type, GROUP_TYPE.rows))
  const isRepeated = (raw: WorkflowField) =>
    groups.some(({ id, detailFields }) => same(raw.parentId, id) || detailFields?.includes(raw))
  return templateFields(raws, (raw) => {
    const made = templateField(raw)
    const right = rightOn(raw)
    if (!made || right === 'H') return
    const field = {
      ...made,
      key: String(raw.configFieldId ?? raw.id),
      required: rules.isRequired(raw, isRepeated(raw)),
      readOnly: right !== 'W',
    }
    const isMasked = raw.value1 === MASK || (!isLeader && isOn(raw.isPrivate))
    if (isMasked)
      return { key: field.key, kind: 'text', label: field.label, required: field.required, readOnly: true, raw }
    return { ...field, ...(made.uploads && { attachmentInfo: { fieldCode: String(raw.id) } }) }
  })
}

/** What the form of a project holds. */
export function readProject(fields: Field[], { fields: raws = [], formData }: FilledForm): Values {
  const flat = raws.flatMap((raw) => [raw, ...(raw.detailFields ?? [])])
  const masked = flat.filter(({ value1 }) => value1 === MASK).map(({ configFieldId }) => [configFieldId, MASK])
  // Rows that nobody has written are none.
  const noRows = fields.filter(({ kind }) => kind === 'rows').map(({ key }) => [key, []])
  const ids = flat.map(({ configFieldId, value2 }) => [configFieldId, value2 || undefined])
  return readForm(
    fields,
    { ...Object.fromEntries(noRows), ...formData?.data, ...Object.fromEntries(masked) },
    Object.fromEntries(ids),
  )
}

/** How a form is posted, and for which project. */
export interface Posting {
  rules: FormRules
  owner: FileOwner
}

function postedFile(file: BizAttachment, isPicture: boolean, place: FieldLocation, { rules, owner }: Posting) {
  const isInRow = typeof place === 'number'
  return {
    ...file,
    ...(!file.id && {
      ...((isInRow || !rules.isNew) && { pIndex: isInRow ? String(place) : 'no' }),
      ...(isPicture && rules.isNew && !isInRow && { dicValue: '' }),
    }),
    ...(rules.hasProjectTags(place) && fileTags(owner, rules)),
  }
}

function posted(field: Field, value: unknown, place: FieldLocation, posting: Posting): unknown {
  const { kind, key, places, fields = [] } = field
  if (kind === 'rows')
    return rowsOf(value).map((row) => Object.fromEntries(postedIn(fields, row.values, Number(row.id), posting)))
  if (isAttached(kind))
    return ((value ?? []) as BizAttachment[]).map((file) => postedFile(file, kind === 'images', place, posting))
  if (kind === 'link' && value && posting.rules.textIds) return String((value as Linked).id)
  if (kind === 'number' && value && places === undefined) return numericValue(String(value))
  return writeTemplate({ kind, key }, value)
}

const postedIn = (fields: Field[], values: Values, place: FieldLocation, posting: Posting): [string, unknown][] =>
  fields.flatMap((field) => {
    const { key, kind } = field
    const isLeftOut =
      isBlank(values[key]) && (isAttached(kind) ? posting.rules.omitsNoFiles : kind === 'link' && place === 'form')
    return [
      ...(isLeftOut ? [] : [[key, posted(field, values[key], place, posting)] as [string, unknown]]),
      ...(kind === 'answer' ? postedIn(field.fields ?? [], values, 'answer', posting) : []),
    ]
  })

/** What is sent of the form, without whatever is masked. */
export const writeProject = (fields: Field[], values: Values, posting: Posting) =>
  withoutMasked(Object.fromEntries(postedIn(fields, values, 'form', posting)))

/** What differs from what the form began with. */
export const changesIn = (fields: Field[], before: Values, now: Values, posting: Posting) =>
  withoutMasked(
    Object.fromEntries(
      flatFields(fields)
        .filter((field) => !isSameValue(before[field.key], now[field.key], field))
        .map((field) => [
          field.key,
          posted(field, now[field.key], fields.includes(field) ? 'form' : 'answer', posting),
        ]),
    ),
  )

/** Every answer, as a decision posts them. A text that nobody has changed keeps the markup that it is stored with. */
export function allAnswers(fields: Field[], before: Values, now: Values, project: FilledForm & FileOwner): Values {
  const posting = { rules: FORMS.decision, owner: project }
  const changed = changesIn(fields, before, now, posting)
  const stored = project.formData?.data ?? {}
  const kept = flatFields(fields).filter(
    ({ key, kind }) =>
      (kind === 'text' || kind === 'lines') && !(key in changed) && stored[key] && stored[key] !== MASK,
  )
  return {
    ...writeProject(fields, now, posting),
    ...changed,
    ...Object.fromEntries(kept.map(({ key }) => [key, stored[key]])),
  }
}

/** The same fields to be read only. */
export const readOnlyFields = (fields: Field[]): Field[] =>
  fields.map((field) => ({
    ...field,
    readOnly: true,
    addLabel: undefined,
    fields: field.fields && readOnlyFields(field.fields),
  }))

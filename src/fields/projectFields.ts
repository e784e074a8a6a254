import { FILE, type BizAttachment } from '@/shared/attachments'
import { same, type Code, type WorkflowId } from '@/shared/codes'
import { FIELD_TYPE, GROUP_TYPE, rightsOn, type AccountFieldAuthority, type FieldRight } from '@/shared/fieldConf'
import { WORKFLOWS } from '@/shared/modules'
import { PROJECT_NAME } from '@/shared/nodes'
import { isBlank } from '@/shared/text'
import { MASK, withoutMasked } from '@/shared/masks'
import { rowsOf, flatFields, type Field, type Linked, type Values } from './field'
import { isAttached, isSameValue } from './kinds'
import { numericValue } from './numbers'
import { readForm, templateField, templateFields, writeTemplate, type TemplateField } from './templateFields'

/**
 * A field of a project's form. New projects use the fields of their template; in existing projects, fields also contain
 * their values, which are repeated in the project's `formData`.
 */
export interface WorkflowField extends TemplateField {
  /** The key of the field's value. In new projects the key is the field's id. */
  configFieldId?: Code
  /** 1: approval flows depend on its value. */
  isRelCondition?: Code
  /** 1: only owners and sub-owners of the project can see the value. */
  isPrivate?: Code
  /** The value as text. For linked records, `value1` is the title and `value2` the id. */
  value1?: string
  value2?: Code
  /** 2: only visible to the users in the list of authorities. */
  visibleState?: Code
  fieldExpandAuthorityList?: AccountFieldAuthority[]
  detailFields?: WorkflowField[]
}

export interface FilledForm {
  /** The value of the field `PROJECT_NAME`. */
  workflowName?: string
  fields?: WorkflowField[]
  formData?: { data?: Record<string, unknown> }
}

const isOn = (flag: unknown) => same(flag, 1)

/** The location of a field: on the form itself, below a question, or in the row with that number. */
type FieldLocation = 'form' | 'answer' | number

/** The differences between the pages that show the form. */
interface FormRules {
  /** Whether a field is required. */
  isRequired: (raw: WorkflowField, isRepeated: boolean) => boolean
  /** The `uploadMode` of files. */
  uploadMode: string
  /** Whether files at this location are sent with the data of their project. */
  hasProjectTags: (location: FieldLocation) => boolean
  /** The ids of linked records are sent as text. */
  textIds?: boolean
  /** Fields without files are omitted, instead of being sent with an empty list. */
  omitsEmptyFileLists?: boolean
  /** The project is new. Only files in rows have a `pIndex`, and pictures have no text. */
  isNew?: boolean
}

/** The form of a new project, the form of an existing one, and the form that is filled in with a decision. */
export const FORMS = {
  creation: {
    isRequired: ({ required, isRelCondition, type }) =>
      !same(type, FIELD_TYPE.options) && (isOn(required) || isOn(isRelCondition)),
    uploadMode: '附件',
    hasProjectTags: (location) => typeof location === 'string',
    isNew: true,
  },
  information: {
    isRequired: ({ required, isRelCondition }, isRepeated) => isOn(required) || (isRepeated && isOn(isRelCondition)),
    uploadMode: '附件',
    hasProjectTags: (location) => location === 'form',
    textIds: true,
  },
  decision: {
    isRequired: ({ required }) => isOn(required),
    uploadMode: '项目字段',
    hasProjectTags: () => true,
    omitsEmptyFileLists: true,
  },
} satisfies Record<string, FormRules>

/** The data of a project that are sent with its files, so that they appear among the project's files. */
interface FileOwner {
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

/**
 * Returns the right to a field by the field's own settings. They also apply to owners and sub-owners of the project.
 */
export function rightByField(
  { visibleState, fieldExpandAuthorityList }: WorkflowField,
  userId: Code,
  mayEdit: boolean,
): FieldRight {
  const confAccountFieldAuthorityList = fieldExpandAuthorityList?.map((each) => ({ ...each, visibleState }))
  const { isVisible, isEditor } = rightsOn({ visibleState, confAccountFieldAuthorityList }, userId)
  if (!isVisible) return 'H'
  return mayEdit || isEditor ? 'W' : 'R'
}

interface Viewer {
  rightOn?: (raw: WorkflowField) => FieldRight
  /** Owners and sub-owners can see private values. */
  isLeader?: boolean
}

/**
 * Creates the fields of the form. Masked values are shown as such and never sent. Hidden fields are part of the form,
 * because servers expect all values of a row, and of the form with a decision.
 */
export function projectFields(
  raws: WorkflowField[] = [],
  rules: FormRules,
  { rightOn = () => 'W', isLeader = false }: Viewer = {},
): Field[] {
  const groups = raws.filter(({ type }) => same(type, GROUP_TYPE.rows))
  const isRepeated = (raw: WorkflowField) =>
    groups.some(({ id, detailFields }) => same(raw.parentId, id) || detailFields?.includes(raw))
  const fields = templateFields(raws, (raw) => {
    const made = templateField({ ...raw, id: raw.configFieldId ?? raw.id })
    if (!made) return
    const right = rightOn(raw)
    const field = {
      ...made,
      raw,
      required: made.key === PROJECT_NAME || rules.isRequired(raw, isRepeated(raw)),
      readOnly: right !== 'W',
      hidden: right === 'H' || undefined,
    }
    const isMasked = raw.value1 === MASK || (!isLeader && isOn(raw.isPrivate))
    if (isMasked) {
      const { key, label, required, hidden } = field
      return { key, kind: 'text', label, required, hidden, readOnly: true, isMasked, raw }
    }
    return { ...field, ...(made.uploads && { attachmentInfo: { fieldCode: String(raw.id) } }) }
  })
  return fields.flatMap((field) => (field.hidden ? withAllBelow([field], { hidden: true, readOnly: true }) : field))
}

/** Sets properties of the fields and of all fields below them. */
const withAllBelow = (fields: Field[], more: Partial<Field>): Field[] =>
  fields.map((field) => ({ ...field, ...more, fields: field.fields && withAllBelow(field.fields, more) }))

/** Returns the fields as read-only. */
export const readOnlyFields = (fields: Field[]) => withAllBelow(fields, { readOnly: true, addLabel: undefined })

/** Returns the values of a project's form. */
export function readProject(fields: Field[], { workflowName, fields: raws = [], formData }: FilledForm): Values {
  const flat = raws.flatMap((raw) => [raw, ...(raw.detailFields ?? [])])
  // Groups without stored rows start without rows.
  const noRows = fields.filter(({ kind }) => kind === 'rows').map(({ key }) => [key, []])
  const ids = flat.map(({ configFieldId, value2 }) => [configFieldId, value2 || undefined])
  const stored = { ...Object.fromEntries(noRows), ...formData?.data }
  return readForm(fields, { ...stored, [PROJECT_NAME]: workflowName ?? stored[PROJECT_NAME] }, Object.fromEntries(ids))
}

/** The rules for sending a form, and its project. */
interface Posting {
  rules: FormRules
  owner: FileOwner
}

function postedFile(file: BizAttachment, isPicture: boolean, location: FieldLocation, { rules, owner }: Posting) {
  const isInRow = typeof location === 'number'
  return {
    ...file,
    ...(!file.id && {
      ...((isInRow || !rules.isNew) && { pIndex: isInRow ? String(location) : 'no' }),
      ...(isPicture && rules.isNew && !isInRow && { dicValue: '' }),
    }),
    ...(rules.hasProjectTags(location) && fileTags(owner, rules)),
  }
}

function posted(field: Field, value: unknown, location: FieldLocation, posting: Posting): unknown {
  const { kind, places, fields = [] } = field
  if (kind === 'rows')
    return rowsOf(value).map((row) => Object.fromEntries(postedIn(fields, row.values, Number(row.id), posting)))
  if (isAttached(field.kind))
    return ((value ?? []) as BizAttachment[]).map((file) => postedFile(file, kind === 'images', location, posting))
  if (kind === 'link' && value && posting.rules.textIds) return String((value as Linked).id)
  if (kind === 'number' && value && places === undefined) return numericValue(String(value))
  return writeTemplate({ kind }, value)
}

const postedIn = (fields: Field[], values: Values, location: FieldLocation, posting: Posting): [string, unknown][] =>
  fields.flatMap((field) => {
    const { key, kind, hidden, isMasked } = field
    const isOmitted =
      isMasked ||
      (isBlank(values[key]) &&
        (hidden ||
          (isAttached(field.kind) ? posting.rules.omitsEmptyFileLists : kind === 'link' && location === 'form')))
    return [
      ...(isOmitted ? [] : [[key, posted(field, values[key], location, posting)] as [string, unknown]]),
      ...(kind === 'answer' ? postedIn(field.fields ?? [], values, 'answer', posting) : []),
    ]
  })

/** Converts the values of the form for requests. Masked values are omitted. */
export const writeProject = (fields: Field[], values: Values, posting: Posting) =>
  withoutMasked(Object.fromEntries(postedIn(fields, values, 'form', posting)))

/** Converts only the values that differ from those in `before`. */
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

/** Converts all values for a request with a decision, including cleared ones. */
export function allAnswers(fields: Field[], before: Values, now: Values, owner: FileOwner): Values {
  const posting = { rules: FORMS.decision, owner }
  return { ...writeProject(fields, now, posting), ...changesIn(fields, before, now, posting) }
}

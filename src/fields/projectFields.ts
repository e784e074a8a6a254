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
import { MASK } from '@/shared/text'
import { sideBySide, type Field, type Values } from './field'
import { isSameValue } from './kinds'
import { readForm, templateField, templateFields, writeForm, type TemplateField } from './templateFields'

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

/** What sets apart the pages that show the form. */
interface FormRules {
  /** Whether a field has to be filled in. */
  asks: (raw: WorkflowField, isRepeated: boolean) => boolean
  /** How files say that they came in. */
  uploadMode: string
}

/** A new project, the form of one that is there, and the form that is filled in with a decision. */
export const FORMS = {
  creation: {
    asks: ({ required, isRelCondition, type }) =>
      !same(type, FIELD_TYPE.options) && (isOn(required) || isOn(isRelCondition)),
    uploadMode: '附件',
  },
  information: {
    asks: ({ required, isRelCondition }, isRepeated) => isOn(required) || (isRepeated && isOn(isRelCondition)),
    uploadMode: '附件',
  },
  decision: { asks: ({ required }) => isOn(required), uploadMode: '项目字段' },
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
  const { isSeen, isEditor } = rightsOn({ confAccountFieldAuthorityList: authorities }, userId)
  if (same(visibleState, FIELD_HIDDEN) && !(authorities.length && isSeen)) return 'H'
  return mayEdit || isEditor ? 'W' : 'R'
}

interface Reader {
  owner: FileOwner
  rightOn?: (raw: WorkflowField) => FieldRight
  /** Whoever leads the project knows what is private. */
  leads?: boolean
}

/** The fields of the form. What is masked is shown so, and never sent back. */
export function projectFields(
  raws: WorkflowField[] = [],
  rules: FormRules,
  { owner, rightOn = () => 'W', leads = false }: Reader,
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
      required: rules.asks(raw, isRepeated(raw)),
      fixed: right !== 'W',
    }
    const isMasked = raw.value1 === MASK || (!leads && isOn(raw.isPrivate))
    if (isMasked)
      return { key: field.key, kind: 'text', label: field.label, required: field.required, fixed: true, raw }
    return { ...field, ...(made.uploads && { about: fileTags(owner, rules) }) }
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

/** What is sent of the form, without whatever is masked. */
export const writeProject = (fields: Field[], values: Values): Values =>
  JSON.parse(JSON.stringify(writeForm(fields, values)), (_, value) => (value === MASK ? undefined : value))

/** What differs from what the form began with. */
export function changesIn(fields: Field[], before: Values, now: Values) {
  const changed = sideBySide(fields).filter((field) => !isSameValue(before[field.key], now[field.key], field))
  const written = writeProject(fields, now)
  return Object.fromEntries(changed.filter(({ key }) => key in written).map(({ key }) => [key, written[key]]))
}

/** Every answer, as a decision posts them. A text that nobody has changed keeps the markup that it is stored with. */
export function allAnswers(fields: Field[], before: Values, now: Values, { formData }: FilledForm): Values {
  const changed = changesIn(fields, before, now)
  const stored = formData?.data ?? {}
  const kept = sideBySide(fields).filter(
    ({ key, kind }) =>
      (kind === 'text' || kind === 'lines') && !(key in changed) && stored[key] && stored[key] !== MASK,
  )
  return { ...writeProject(fields, now), ...Object.fromEntries(kept.map(({ key }) => [key, stored[key]])) }
}

/** The same fields to be read only. */
export const toBeRead = (fields: Field[]): Field[] =>
  fields.map((field) => ({
    ...field,
    fixed: true,
    addLabel: undefined,
    fields: field.fields && toBeRead(field.fields),
  }))

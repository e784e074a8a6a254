/** Functions to define approval templates: form fields and steps. */
import { APPROVER, FLOW_NODE } from '@/shared/approvals'
import { FIELD_TYPE, GROUP_TYPE, type FieldConf, type FieldRight } from '@/shared/fieldConf'
import { BUGS, COLLEAGUES, CONTACTS, CUSTOMERS, DEMANDS, PARTNERS, PRODUCTS, WIKI, WORKFLOWS } from '@/shared/modules'
import { Random } from '../store/random'
import { approvalRows, type ApprovalConfig } from './approvalConfigs'
import type { FormField } from './approvalFields'
import type { Condition, FlowStep } from './approvalFlow'
import { colleagueFields } from './approvalModules'
import { bugs } from './bugList'
import { customers } from './customer'
import { demands } from './demand'
import { linkmen } from './linkman'
import { partners } from './partner'
import { products } from './product'
import { projectTemplates } from './projectTemplates'
import { wikis } from './wiki'

export interface Template extends ApprovalConfig {
  approvalCode: string
  /** Whether users with several departments choose one of them. */
  asksDept: boolean
  fields: FormField[]
  /** The first is the launcher's step. */
  steps: FlowStep[]
}

type More = Partial<FormField>
type Draft = More & Pick<FormField, 'type' | 'label'> & { within?: Draft[] }

const field =
  (type: string, prompt = '请输入') =>
  (label: string, more: More = {}): Draft => ({ type, label, placeholder: `${prompt}${label}`, ...more })
const choice = (type: string) => (label: string, options: string[], more?: More) =>
  field(type, '请选择')(label, { select: options.join(), ...more })

export const text = field(FIELD_TYPE.text)
export const lines = field(FIELD_TYPE.lines)
export const select = choice(FIELD_TYPE.option)
export const address = field(FIELD_TYPE.address, '请选择')
export const date = field(FIELD_TYPE.date, '请选择')
export const files = field(FIELD_TYPE.files, '请上传')
export const pictures = field(FIELD_TYPE.images, '请上传')
export const number = (label: string, precision: number, more?: More) =>
  field(FIELD_TYPE.number)(label, { precision: String(precision), ...more })
export const choices = choice(FIELD_TYPE.options)
/** `codes` are the `formCode`s of the record's fields to show. */
export const link = (label: string, businessCode: string, codes: string[], more?: More) =>
  field(FIELD_TYPE.link, '请选择')(label, {
    businessCode,
    showFields: businessCode === WORKFLOWS ? idsOf(businessCode, codes, more) : codes,
    ...more,
  })
/** The fields within are shown when the answer is yes. */
export const question = (label: string, within: Draft[]): Draft => ({
  ...select(label, ['是', '否'], { category: 'COMPONENT' }),
  type: FIELD_TYPE.answer,
  within,
})
export const rows = (label: string, within: Draft[]): Draft => ({
  ...field(GROUP_TYPE.rows)(label, { category: 'COMPONENT', placeholder: `新增${label}` }),
  within,
})
const suite = (mode: 'ADD' | 'EDIT') => (label: string, module: string, more?: More) =>
  field(module)(label, { category: 'COMPONENT', mode, ...more })
export const newRecord = suite('ADD')
/** `codes` are the `formCode`s of the fields that can be changed. */
export const changedRecord = (label: string, module: string, codes: string[], more?: More) =>
  suite('EDIT')(label, module, { editFields: idsOf(module, codes, more), ...more })
export const required: More = { required: '1' }

const MODULES: Record<string, { fields: FieldConf[] }> = {
  [DEMANDS]: demands,
  [CUSTOMERS]: customers,
  [BUGS]: bugs,
  [WIKI]: wikis,
  [PRODUCTS]: products,
  [CONTACTS]: linkmen,
  [PARTNERS]: partners,
  [COLLEAGUES]: { fields: colleagueFields },
}

/** Returns the fields of a module's records or of a project's form. */
function below(module: string, workflowConfigId?: number): { id: string; code: string }[] {
  if (module !== WORKFLOWS)
    return MODULES[module].fields.map(({ fieldId, formCode }) => ({ id: String(fieldId), code: formCode }))
  const { fields = [] } = projectTemplates.find(({ id }) => id === workflowConfigId) ?? {}
  return fields.flatMap((each) => [each, ...(each.detailFields ?? [])]).map(({ id, label }) => ({ id, code: label }))
}

const idsOf = (module: string, codes: string[], more?: More) =>
  below(module, more?.workflowConfigId)
    .filter(({ code }) => codes.includes(code))
    .map(({ id }) => id)

/**
 * Something with its own rights: the key that the app uses, and the names by which a template can refer to it (its own
 * and those of its parents).
 */
interface Subject {
  key: string
  names: string[]
}

function subjectsOf(fields: FormField[]): Subject[] {
  const namesOf = ({ label, parentId }: FormField): string[] => [
    label,
    ...fields.filter(({ id }) => id === parentId).flatMap(namesOf),
  ]
  return fields.flatMap((each) => {
    const module = each.businessCode ?? (each.mode && each.type)
    const names = namesOf(each)
    return [
      { key: each.id, names },
      ...(module
        ? below(module, each.workflowConfigId).map(({ id, code }) => ({ key: id + each.id, names: [code, ...names] }))
        : []),
    ]
  })
}

/**
 * A step as templates define it. It refers to fields by their labels, within a suite by `formCode`; a parent's label
 * includes its fields.
 */
interface StepDraft extends Partial<Omit<FlowStep, 'id' | 'rights' | 'conditions'>> {
  name: string
  conditions?: Condition[]
  writes?: string[]
  hides?: string[]
}
type StepOptions = Omit<StepDraft, 'name'>

const approver =
  (approvalType: string, usual: Partial<StepDraft> = {}) =>
  (name: string, more?: StepOptions): StepDraft => ({
    type: FLOW_NODE.approver,
    approvalType,
    approvalWay: 'AND',
    name,
    ...usual,
    ...more,
  })

/** Always the same approvers. */
export const named = (name: string, userIds: number[], more?: StepOptions) =>
  approver(APPROVER.named, { userIds })(name, more)
/** Any one user with one of these roles. */
export const byRole = (name: string, roleIds: number[], more?: StepOptions) =>
  approver(APPROVER.byRole, { roleIds, approvalWay: 'OR' })(name, more)
/** The head of the launcher's department. */
export const head = approver(APPROVER.departmentHead)
/** The launcher chooses among `userIds`, among the users with one of `roleIds`, or among all users. */
export const chosenAtLaunch = approver(APPROVER.chosenAtLaunch)
/** The approvers of an earlier step choose. */
export const chosenBefore = approver(APPROVER.chosenBefore)
export const copyTo = (userIds: number[], more?: StepOptions): StepDraft => ({
  type: FLOW_NODE.copied,
  name: '抄送人',
  userIds,
  ...more,
})

/** `reads` and `hides` list the fields that the launcher can only read, or not see. */
export function template(
  approvalName: string,
  drafts: Draft[],
  steps: StepDraft[],
  {
    reads = [],
    hides = [],
    approvalCode = '',
    asksDept = false,
  }: { reads?: string[]; hides?: string[]; approvalCode?: string; asksDept?: boolean } = {},
): Template {
  const { id } = approvalRows.find((row) => row.approvalName === approvalName)!
  const flat = (drafts: Draft[], parentId: string | null): FormField[] =>
    drafts.flatMap(({ within = [], ...draft }) => {
      const made: FormField = {
        id: new Random(`${id} ${draft.label}`).hex(32),
        category: 'FIELD',
        placeholder: '',
        required: '0',
        parentId,
        ...draft,
      }
      return [made, ...flat(within, made.id)]
    })
  const fields = flat(drafts, null)
  const subjects = subjectsOf(fields)
  const rights = (rightOn: (names: string[]) => FieldRight) =>
    new Map(subjects.map(({ key, names }) => [key, rightOn(names)]))
  const covers = (some: string[], names: string[]) => names.some((name) => some.includes(name))

  return {
    id,
    approvalName,
    approvalCode,
    asksDept,
    fields,
    steps: [
      {
        id: '1',
        type: FLOW_NODE.launcher,
        name: '发起人',
        conditions: [],
        rights: rights((names) => (covers(hides, names) ? 'H' : covers(reads, names) ? 'R' : 'W')),
      },
      ...steps.map(({ conditions = [], writes = [], hides = [], ...step }, i): FlowStep => ({
        type: FLOW_NODE.approver,
        ...step,
        id: `${id}${String(i + 2).padStart(2, '0')}`,
        conditions: conditions.map((condition) => ({ ...condition, field: keyOf(fields, condition.field) })),
        rights: rights((names) => (covers(hides, names) ? 'H' : covers(writes, names) ? 'W' : 'R')),
      })),
    ],
  }
}

/** Returns the key under which the app sends the value of a field, or of a field within a suite ("产品.unitPrice"). */
function keyOf(fields: FormField[], name: string) {
  const [label, code] = name.split('.')
  const found = fields.find((each) => each.label === label)
  if (!found || !code) return found?.id ?? name
  return `${found.id},${below(found.type, found.workflowConfigId).find((each) => each.code === code)!.id}`
}

/** What project templates are put together from: the fields of their forms and the nodes of their plans. */
import { FIELD_TYPE, GROUP_TYPE } from '@/shared/fieldConf'
import { TASK_FIELD, type TaskFieldAuthority } from '@/shared/nodes'
import { Random } from '../store/random'
import { approvalConfigs, type ApprovalConfig } from './approvalConfigs'

/** Who does a piece of work, by what they do in the firm. */
export type Job = 'sales' | 'engineer' | 'product' | 'planner' | 'office'

/** A field of the form that each project of a template has. */
export interface WorkflowField {
  /** The answers of a project stand under it. The app tells a template's own fields by their 32 characters. */
  id: string
  type: string
  label: string
  required?: '1'
  placeholder?: string
  options?: string[]
  /** "0" asks for whole numbers. */
  decimals?: string
  format?: string
  /** An address has a line for the street, under a name of its own. */
  withAdded?: '1'
  addedLabel?: string
  /** The module whose records are linked. */
  businessCode?: string
  /** Only those who lead the project know the answer. */
  isPrivate?: '1'
  detailFields?: WorkflowField[]
}

export interface PointTemplate {
  pointName: string
  approvalWay: 'AND' | 'OR'
  by: Job[]
  /** The fields of the project's form that are filled in with the decision. */
  writes: string[]
}

export interface NodeTemplate {
  /** A task, or an approval that somebody has to launch. */
  nodeType: 'TASK' | 'COMPONENT'
  name: string
  by: Job
  /** Working days. */
  days: number
  isMilestone?: '1'
  points?: PointTemplate[]
  approvalConfig?: ApprovalConfig
  taskPictureType?: 1
  taskAttachmentType?: 1
  authorities?: TaskFieldAuthority[]
}

export interface WorkflowConfig {
  id: number
  workflowName: string
  groupId: number
  /** Who is in charge. */
  by: Job
  /** Who may begin such a project, where not everybody may. */
  addedBy?: Job[]
  fields: WorkflowField[]
  links: { linkName: string; nodes: NodeTemplate[] }[]
}

const ids = new Map<string, string>()

/** The ids of form fields, by names to write code with. */
export function fieldId(name: string) {
  const id = ids.get(name) ?? new Random(`project field ${name}`).hex(32)
  ids.set(name, id)
  return id
}

const field =
  (type: string) =>
  (name: string, label: string, more: Partial<WorkflowField> = {}): WorkflowField => ({
    id: fieldId(name),
    type,
    label,
    ...more,
  })
export const text = field(FIELD_TYPE.text)
export const lines = field(FIELD_TYPE.lines)
export const select = field(FIELD_TYPE.option)
export const choices = field(FIELD_TYPE.options)
export const address = field(FIELD_TYPE.address)
export const date = field(FIELD_TYPE.date)
export const files = field(FIELD_TYPE.files)
export const pictures = field(FIELD_TYPE.images)
export const number = field(FIELD_TYPE.number)
export const question = field(FIELD_TYPE.answer)
export const link = field(FIELD_TYPE.link)
export const rows = field(GROUP_TYPE.rows)

export const taskTemplate = (name: string, by: Job, days: number, more: Partial<NodeTemplate> = {}): NodeTemplate => ({
  nodeType: 'TASK',
  name,
  by,
  days,
  ...more,
})

/** `about` is the module whose approvals know the one of this name. */
export const launchTemplate = (
  about: string,
  approvalName: string,
  by: Job,
  days: number,
  more: Partial<NodeTemplate> = {},
): NodeTemplate => ({
  ...taskTemplate(approvalName, by, days, more),
  nodeType: 'COMPONENT',
  approvalConfig: approvalConfigs(about).find((config) => config.approvalName === approvalName),
})

export const point = (
  pointName: string,
  approvalWay: 'AND' | 'OR',
  by: Job[],
  ...writes: WorkflowField[]
): PointTemplate => ({ pointName, approvalWay, by, writes: writes.map(({ id }) => id) })

export const milestone = { isMilestone: '1' } as const
export const withPicture = { taskPictureType: 1 } as const
export const withFile = { taskAttachmentType: 1 } as const
export const withRemark: Pick<NodeTemplate, 'authorities'> = {
  authorities: [{ fieldCode: 'taskRemark', authority: TASK_FIELD.required }],
}

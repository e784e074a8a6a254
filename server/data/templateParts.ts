/** Functions to define project templates: form fields and plan nodes. */
import { FIELD_TYPE, GROUP_TYPE } from '@/shared/fieldConf'
import { TASK_FIELD, type TaskFieldAuthority } from '@/shared/nodes'
import { Random } from '../store/random'
import { approvalConfigs, type ApprovalConfig } from './approvalConfigs'

/** The position of the user who does a piece of work. */
export type Job = 'sales' | 'engineer' | 'product' | 'planner' | 'office'

/** A field in the form of a template's projects. */
export interface WorkflowField {
  /**
   * The key of the field's value in a project. The app recognises a template's own fields by the length of 32
   * characters.
   */
  id: string
  type: string
  label: string
  required?: '1'
  placeholder?: string
  options?: string[]
  /** The number of decimal places. */
  decimals?: string
  format?: string
  /** Whether an address has an extra line for the street, and its label. */
  withAdded?: '1'
  addedLabel?: string
  /** The module whose records can be linked. */
  businessCode?: string
  /** Only project owners can see the value. */
  isPrivate?: '1'
  detailFields?: WorkflowField[]
}

export interface PointTemplate {
  pointName: string
  approvalWay: 'AND' | 'OR'
  by: Job[]
  /** The fields of the project's form that the approvers can fill in. */
  writes: string[]
}

export interface NodeTemplate {
  /** A task, or an approval to launch. */
  nodeType: 'TASK' | 'COMPONENT'
  name: string
  by: Job
  /** In working days. */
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
  /** The position of the project's owner. */
  by: Job
  /** The positions that may create such a project; all by default. */
  addedBy?: Job[]
  fields: WorkflowField[]
  links: { linkName: string; nodes: NodeTemplate[] }[]
}

const ids = new Map<string, string>()

/** Returns the id of a form field by a readable name. */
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

/** `about` is the module from whose records the approval can be launched. */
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

import type { Comment } from '@/business/comments/comments'
import type { TemplateField } from '@/fields/templateFields'
import type { BizAttachment } from '@/shared/attachments'
import { same, type Code, type ProjectId, type WorkflowId } from '@/shared/codes'
import { FIELD_TYPE, GROUP_TYPE, type FieldRight } from '@/shared/fieldConf'
import type { FlowNode } from './userList'

export interface FieldAuthority {
  fieldId: Code
  authority?: FieldRight
}

/**
 * A field of an approval. Besides the usual kinds there are records of other modules: a suite (category "COMPONENT", the
 * module's code as its type) creates or changes one, a link refers to one.
 */
export interface ApprovalField extends TemplateField {
  category?: 'FIELD' | 'COMPONENT'
  /** Of an approval under way: the template's field that it comes from. */
  configFieldId?: Code
  /** In a row that was added: the field of the first row that it repeats. */
  oldId?: Code
  value?: unknown
  /** The linked record's id; the value is its title. */
  valueKey?: Code
  /** "1": the flow depends on it. */
  isRelCondition?: Code

  /** Of a suite: "ADD" creates a record, "EDIT" changes one. */
  mode?: 'ADD' | 'EDIT'
  /** "1": the record is created when the approval starts, not when it ends. */
  addCondition?: Code
  /** The fields of the record that can be changed; none named are all. */
  editFields?: Code[]
  updateFields?: string
  /** Of a link: the fields of the record that stand below it. */
  showFields?: Code[]
  /** Of a project: the form as the server has told it. It travels back with the answers. */
  project?: ProjectForm
  /** What the project's template is called. */
  templateName?: string
  /** When an approval is launched again: its record as it was told before, with the keys and ids behind the texts. */
  earlier?: {
    id?: Code
    data: Record<string, unknown>
    /** The title of a record that a failed approval has left behind. The new approval uses that record again. */
    title?: unknown
  }
  /** When it is launched again: the project that it carried. */
  usedWrokflowId?: Code
}

/** A project, or the form for a new one, as the server tells and takes it. */
export interface ProjectForm {
  id?: Code
  configId?: Code
  workflowName?: string
  fields?: (TemplateField & { configFieldId?: Code; value2?: Code })[]
  formData?: { id?: Code; data?: Record<string, unknown> }
}

/** What the flow depends on. */
export interface ConfigField {
  id: Code
  fieldId?: Code
  isRelCondition?: Code
  isConditon?: Code
  conditionSuperiorFlowIds?: Code[]
  /** Of a suite. */
  fields?: ConfigField[]
}

/** One of a node's people, with what they have decided: "1" not reached, "2" must decide, "3" agreed, "4" refused. */
export interface FlowDecision {
  userId: Code
  nickname?: string
  portraitUrl?: string
  status?: Code
  /** The user who has handed the decision on to this one. */
  forwardedPerson?: Code
}

/** A group of fields that can be repeated, or one of its rows. */
export const isRows = ({ type }: ApprovalField) => same(type, GROUP_TYPE.rows)
export const isSuite = ({ category, type }: ApprovalField) =>
  category === 'COMPONENT' && !same(type, FIELD_TYPE.answer) && !same(type, GROUP_TYPE.rows)
/** A suite whose record is created when the approval is launched, not when it has passed. */
export const isCreatedAtLaunch = ({ mode, addCondition }: ApprovalField) => mode === 'ADD' && same(addCondition, 1)
export const isLink = ({ type }: ApprovalField) => same(type, FIELD_TYPE.link)
/** The module whose record a suite or a link carries. */
export const moduleIn = (field: ApprovalField) => String(isLink(field) ? field.businessCode : field.type)

/** A node of the flow: FQR starts it, SPR decide, CSR are told. */
export interface ApprovalFlow extends FlowNode {
  /** The template's node that it was made from. */
  configFlowId?: Code
  /** "AND": everybody decides, "OR": one is enough. */
  approvalWay?: string
  /** "1" not reached, "2" in progress, "3" passed, "4" refused. */
  status?: Code
  approvalOrder?: Code
  /** The template's node that follows. */
  nexts?: Code
  /** The ids of those chosen. */
  users?: Code[]
  userAuthorityList?: FlowDecision[]
  columeAuthorities?: FieldAuthority[]
  /** The same rights, as nodes of a template carry them. */
  fieldsAuthorities?: FieldAuthority[]
  title?: string
  updateTime?: string
  /** Where the node's opinions and discussions are kept. */
  businessId?: Code
  /** "1": who decides signs. */
  electronicSignatureState?: Code
  commentList?: Comment[]
  showFieldsAll?: string
  showNewFields?: string
  /** It was added because of what the form says, and may go again. */
  isPost?: boolean
}

/** A template, as one starts an approval from it. */
export interface ApprovalConfigDetail {
  id: Code
  approvalName?: string
  fields?: ApprovalField[]
  flows?: ApprovalFlow[]
  configFields?: ConfigField[]
  /** "1": whoever starts it says for which of their departments. */
  initiatorDeptType?: Code
}

/** A record that an approval carries. */
export interface ApprovalBusinessData {
  fieldId: Code
  configFieldId?: Code
  /** The module of a suite, `FIELD_TYPE.link` for a link. */
  businessCode: Code
  /** Sent as `null` while no record is chosen. */
  businessId?: Code | null
  businessName?: string
  data?: Record<string, unknown>
  [more: string]: unknown
}

/** An approval under way. */
export interface ApprovalDetail {
  id: Code
  approvalConfigId: Code
  approvalName?: string
  approvalCode?: string
  approvalNumber?: string
  /** "2" in progress, "3" approved, "4" refused, "6" revoked. */
  status?: Code
  /** "WORKFLOW" when a project asked for it. */
  source?: string
  createUser?: Code
  workflowName?: string
  workflowId?: WorkflowId
  workflowRelId?: ProjectId
  fields: ApprovalField[]
  configFields?: ConfigField[]
  flows: ApprovalFlow[]
  /** Its records with the texts that people read, */
  businessData?: ApprovalBusinessData[]
  /** and with the keys and ids behind them. */
  oldBusinessData?: ApprovalBusinessData[]
  bizAttachmentList?: BizAttachment[]
}

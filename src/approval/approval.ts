import type { Comment } from '@/business/comments/comments'
import type { TemplateField } from '@/fields/templateFields'
import type { BizAttachment } from '@/shared/attachments'
import { same, type Code, type ProjectId, type WorkflowId } from '@/shared/codes'
import type { ServerTime } from '@/shared/dates'
import { FIELD_TYPE, GROUP_TYPE, type FieldRight } from '@/shared/fieldConf'
import { CONTACTS } from '@/shared/modules'

export interface NodeUser {
  id: Code
  nickname?: string
  portraitUrl?: string
  /** Marks the chosen candidates of an "APPOINT" node. */
  selected?: boolean
}

interface FieldAuthority {
  fieldId: Code
  authority?: FieldRight
}

/**
 * A field of an approval. Besides the common kinds there are records of other modules: a suite (category "COMPONENT",
 * with the module's code as its type) creates or changes a record, a link refers to one.
 */
export interface ApprovalField extends TemplateField {
  category?: 'FIELD' | 'COMPONENT'
  /** In a launched approval: the id of the template's field. */
  configFieldId?: Code
  /** In an added row: the corresponding field of the first row. */
  oldId?: Code
  value?: unknown
  /** The linked record's id; `value` contains its title. */
  valueKey?: Code
  /** "1": the flow depends on it. */
  isRelCondition?: Code

  /** For a suite: "ADD" creates a record, "EDIT" changes one. */
  mode?: 'ADD' | 'EDIT'
  /** "1": the record is created at the launch, not when the approval has passed. */
  addCondition?: Code
  /** The editable fields of the record; all if none are named. */
  editFields?: Code[]
  updateFields?: string
  /** For a link: the record's fields to show below it. */
  showFields?: Code[]
  /** For a project: the form from the server, which is sent back with the values. */
  project?: ProjectForm
  /** The name of the project's template. */
  templateName?: string
  /**
   * When an approval is launched again: the record's values in the earlier approval, with the keys and ids behind the
   * texts.
   */
  earlier?: {
    id?: Code
    data: Record<string, unknown>
    /** The title of a record created by a refused approval. The new approval reuses that record. */
    title?: unknown
  }
  /** When an approval is launched again: the project that it contained. */
  usedWrokflowId?: Code
}

/** A project, or the form for a new one, in the server's format. */
export interface ProjectForm {
  id?: Code
  configId?: Code
  workflowName?: string
  fields?: (TemplateField & { configFieldId?: Code; value2?: Code })[]
  formData?: { id?: Code; data?: Record<string, unknown> }
}

/** A field on which the flow depends. */
export interface ConditionField {
  id: Code
  fieldId?: Code
  isRelCondition?: Code
  isConditon?: Code
  conditionSuperiorFlowIds?: Code[]
  /** For a suite. */
  fields?: ConditionField[]
}

/** A user of a node with their decision: "1" not reached, "2" must decide, "3" agreed, "4" refused. */
export interface UserDecision {
  userId: Code
  nickname?: string
  portraitUrl?: string
  status?: Code
  /** The user who has handed the decision on to this one. */
  forwardedPerson?: Code
}

/** Whether a field is a repeatable group, or one of its rows. */
export const isRows = ({ type }: ApprovalField) => same(type, GROUP_TYPE.rows)
export const savesRecord = ({ category, type }: ApprovalField) =>
  category === 'COMPONENT' && !same(type, FIELD_TYPE.answer) && !same(type, GROUP_TYPE.rows)
/** Whether the suite's record is created at the launch, not when the approval has passed. */
export const isCreatedAtLaunch = ({ mode, addCondition }: ApprovalField) => mode === 'ADD' && same(addCondition, 1)
export const isLink = ({ type }: ApprovalField) => same(type, FIELD_TYPE.link)
/** Returns the module of a suite's or a link's record. */
export const moduleIn = (field: ApprovalField) => String(isLink(field) ? field.businessCode : field.type)

/** Whether an approval reports a new customer, which its first fields describe. */
export const isCustomerReport = ({ approvalCode }: Pick<ApprovalDetail, 'approvalCode'>) => approvalCode === 'khbb'
/**
 * Whether the suite belongs to a reported customer: the customer, or one of their contacts. These records exist only
 * within the approval.
 */
export const isReported = (field: ApprovalField, approval: ApprovalDetail) =>
  isCustomerReport(approval) &&
  savesRecord(field) &&
  (moduleIn(field) === CONTACTS || approval.fields.slice(0, 2).some(({ id }) => same(id, field.id)))

/** A node of the flow: FQR is the creator, SPR are approvers, CSR are informed. */
export interface FlowNode {
  id: number
  type?: string
  approvalType?: string
  /**
   * Where users are chosen from: "APPOINT" the node's own candidates, "ALL" all colleagues, "ROLE" users with its
   * roles.
   */
  choseRange?: string
  /** "SINGLE" or "MUlTI". */
  choseType?: string
  /** "1": the creator may add users to inform. */
  allowChoseCopier?: Code
  /** The node's candidates if users are chosen among them, otherwise its users. `usersOf` tells who belongs to a node. */
  userList?: NodeUser[]
  /** The users whom the template informs. Others were added to `userList`. */
  originUsers?: NodeUser[]
  roleIds?: Code[]
  roleId?: Code[] | Code
  /** The corresponding node of the template. */
  configFlowId?: Code
  /** "AND": all approvers must agree, "OR": one is enough. */
  approvalWay?: string
  /** "1" not reached, "2" in progress, "3" passed, "4" refused. */
  status?: Code
  approvalOrder?: Code
  /** The next node of the template. */
  nexts?: Code
  /** The ids of the chosen users. Some servers send those of all candidates. */
  users?: Code[]
  /** The users who always belong to the node, with their decisions. */
  userAuthorityList?: UserDecision[]
  columeAuthorities?: FieldAuthority[]
  /** The same rights in the format of a template's nodes. */
  fieldsAuthorities?: FieldAuthority[]
  title?: string
  updateTime?: ServerTime
  /** The id under which the node's opinions and comments are stored. */
  businessId?: Code
  /** "1": approvers must sign. */
  electronicSignatureState?: Code
  commentList?: Comment[]
  showFieldsAll?: string
  showNewFields?: string
  /** The node was added because of the form's values, and may be removed again. */
  isPost?: boolean
}

/** A template, as needed for launching an approval. */
export interface ApprovalTemplate {
  id: Code
  approvalName?: string
  fields?: ApprovalField[]
  flows?: FlowNode[]
  configFields?: ConditionField[]
  /** "1": the creator chooses one of their departments. */
  initiatorDeptType?: Code
}

/** A record within an approval. */
export interface RecordEntry {
  fieldId: Code
  configFieldId?: Code
  /** The module of a suite; `FIELD_TYPE.link` for a link. */
  businessCode: Code
  /** Sent as `null` until a record is chosen. */
  businessId?: Code | null
  businessName?: string
  data?: Record<string, unknown>
  [more: string]: unknown
}

/** A launched approval. */
export interface ApprovalDetail {
  id: Code
  approvalConfigId: Code
  approvalName?: string
  approvalCode?: string
  approvalNumber?: string
  /** "2" in progress, "3" approved, "4" refused, "6" revoked. */
  status?: Code
  /** "WORKFLOW" if a project required it. */
  source?: string
  createUser?: Code
  workflowName?: string
  workflowId?: WorkflowId
  workflowRelId?: ProjectId
  fields: ApprovalField[]
  configFields?: ConditionField[]
  flows: FlowNode[]
  /** The records with display texts. */
  businessData?: RecordEntry[]
  /** The records with keys and ids. */
  oldBusinessData?: RecordEntry[]
  bizAttachmentList?: BizAttachment[]
}

const NODE_NAMES: Record<string, string | undefined> = { FQR: '发起人', SPR: '审批人', CSR: '抄送人' }
export const nodeName = (type?: string) => NODE_NAMES[String(type)] ?? ''

/** The id of the template's node. Nodes that were added to an approval have no other. */
export const templateIdOf = ({ configFlowId, id }: Pick<FlowNode, 'configFlowId' | 'id'>) => String(configFlowId ?? id)

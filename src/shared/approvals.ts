/** Codes of approvals, shared by app and server. */
import { same, type Code } from './codes'
import { isFormField, type FieldConf } from './fieldConf'
import { DEMANDS } from './modules'

/** The `status` of an approval in lists, details and messages. */
export const APPROVAL_STATE = { ongoing: '2', approved: '3', refused: '4', revoked: '6' } as const
export type ApprovalState = (typeof APPROVAL_STATE)[keyof typeof APPROVAL_STATE]

/** Whether an approval was refused or revoked. It can then be launched again. */
export const hasFailed = (status?: Code) => same(status, APPROVAL_STATE.refused) || same(status, APPROVAL_STATE.revoked)

/**
 * The state of a decision: the `status` of an approval's nodes and of their users. In projects it is the `pointState`
 * of an approval point, and the `status` and `resultCode` of the point's users.
 */
export const DECISION = {
  ahead: '1',
  open: '2',
  agreed: '3',
  refused: '4',
  /** The decision was passed on to another user. */
  handedOn: '5',
} as const
export type Decision = (typeof DECISION)[keyof typeof DECISION]

/** What the users of a node do, by its `type`. */
export const FLOW_NODE = { launcher: 'FQR', approver: 'SPR', copied: 'CSR' } as const
export type FlowNodeType = (typeof FLOW_NODE)[keyof typeof FLOW_NODE]

/** How the approvers of a node are found, by its `approvalType`. */
export const APPROVER = {
  named: 'AP290001',
  byRole: 'AP290002',
  /** Chosen by the user who launches the approval. */
  chosenAtLaunch: 'AP290004',
  departmentHead: 'AP290005',
  /** Chosen by the approvers of the previous node. */
  chosenBefore: 'AP290006',
} as const

/**
 * The four lists of approvals, by the `type` of their requests: those that wait for the user's decision, those they
 * have decided, those they have launched, and those they are informed of.
 */
export const APPROVAL_LIST = { waiting: 0, decided: 1, launched: 2, copied: 3 } as const
export type ApprovalList = (typeof APPROVAL_LIST)[keyof typeof APPROVAL_LIST]

/** The actions that the opinion page offers, by its `type`. */
export const APPROVAL_ACTION = { handOn: '0', agree: '1', refuse: '2', discuss: '3' } as const
export type ApprovalAction = (typeof APPROVAL_ACTION)[keyof typeof APPROVAL_ACTION]

/** The operations of `Api/approval/approvalOperation`, by `type`. */
export const APPROVAL_OPERATION = { handOn: 0, revoke: 3 } as const

/** The `approvalState` of a template that can be used for new approvals. */
export const TEMPLATE_IN_USE = '05'

/** The value of a file field that has files. The files themselves are sent in a separate list. */
export const HAS_FILES = '123'

/** Whether a record within an approval has the field. The state of a demand follows from its progress. */
export const isApprovalField = (conf: FieldConf, module: string) =>
  isFormField(conf) && !(module === DEMANDS && conf.formCode === 'demandState')

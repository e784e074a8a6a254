/** What phone and server both know of approvals. */
import { same, type Code } from './codes'

/** How an approval stands: the `status` that lists, details and messages tell. */
export const APPROVAL_STATE = { ongoing: '2', approved: '3', refused: '4', revoked: '6' } as const
export type ApprovalState = (typeof APPROVAL_STATE)[keyof typeof APPROVAL_STATE]

/** Whether an approval has ended without coming through. It can be launched again. */
export const hasFailed = (status?: Code) => same(status, APPROVAL_STATE.refused) || same(status, APPROVAL_STATE.revoked)

/**
 * How far a decision has come. It travels as `status` of an approval's nodes and of the users who decide there, and in
 * projects as `pointState` of an approval point, with the `status` and the `resultCode` of its users.
 */
export const DECISION = {
  ahead: '1',
  open: '2',
  agreed: '3',
  refused: '4',
  /** Another user decides in this one's place. */
  handedOn: '5',
} as const
export type Decision = (typeof DECISION)[keyof typeof DECISION]

/** What the users of a node do: its `type`. */
export const FLOW_NODE = { launcher: 'FQR', approver: 'SPR', copied: 'CSR' } as const
export type FlowNodeType = (typeof FLOW_NODE)[keyof typeof FLOW_NODE]

/** How a node finds its approvers: its `approvalType`. */
export const APPROVER = {
  named: 'AP290001',
  byRole: 'AP290002',
  /** The user who launches the approval chooses them. */
  chosenAtLaunch: 'AP290004',
  departmentHead: 'AP290005',
  /** Those who decide at the node before choose them. */
  chosenBefore: 'AP290006',
} as const

/**
 * How a user has come to an approval: it waits for their decision, they have decided, launched it, or are told of it. Each
 * has a list of its own. It travels as `type` of the lists.
 */
export const APPROVAL_LIST = { waiting: 0, decided: 1, launched: 2, copied: 3 } as const
export type ApprovalList = (typeof APPROVAL_LIST)[keyof typeof APPROVAL_LIST]

/** What a user does with an approval. It travels as `type` of the page on which opinions are written. */
export const APPROVAL_ACTION = { handOn: '0', agree: '1', refuse: '2', discuss: '3' } as const
export type ApprovalAction = (typeof APPROVAL_ACTION)[keyof typeof APPROVAL_ACTION]

/** What `Api/approval/approvalOperation` does, by its `type`. */
export const APPROVAL_OPERATION = { handOn: 0, revoke: 3 } as const

/** The `approvalState` of a template from which approvals can be launched. */
export const TEMPLATE_IN_USE = '05'

/** The answer of a field for files that has some: they travel in a list of their own. */
export const HAS_FILES = '123'

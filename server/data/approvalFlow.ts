/**
 * The rules of approval flows, without access to stored data: which steps apply, what follows a decision, and who may
 * do what.
 */
import { DECISION, FLOW_NODE, type Decision, type FlowNodeType } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import type { FieldRight } from '@/shared/fieldConf'

/** A condition on a value in the approval. `field` is the key under which the app sends the value. */
export interface Condition {
  field: string
  operator: '>' | '<=' | 'in'
  value: number | Code[]
}

/** The key of the department for which the approval is launched. */
export const DEPARTMENT = 'FQRDEPT'

export type FlowValues = Map<string, unknown>

/** A step of a template's flow. */
export interface FlowStep {
  /** "1" for the launcher's step. */
  id: string
  type: FlowNodeType
  name: string
  /** One of `APPROVER`. */
  approvalType?: string
  /** Whether all approvers must agree, or one is enough. */
  approvalWay?: 'AND' | 'OR'
  userIds?: number[]
  roleIds?: number[]
  /**
   * These users decide in addition to the chosen approvers. If only one can be chosen, they decide unless another is
   * chosen.
   */
  always?: number[]
  choseType?: 'SINGLE' | 'MUlTI'
  /** The launcher may add further recipients. */
  allowsMore?: boolean
  /** Approvers sign their decisions. */
  needsSignature?: boolean
  /** The step applies only if all of these are met. */
  conditions: Condition[]
  rights: Map<string, FieldRight>
}

export type Verdict = typeof DECISION.agreed | typeof DECISION.refused

export interface StepUser {
  id: number
  userId: number
  status: Decision
  /** "1" for an unread copy. */
  isRead: '0' | '1'
  /** The user who transferred the decision to this one. */
  forwardedPerson?: number
  electronicSignatureUrl?: string
}

/** Whether a user is or was involved in a step. */
export const isPartOf = ({ users }: Pick<FlowNode, 'users'>, id: number) =>
  users.some(({ userId, forwardedPerson }) => userId === id || forwardedPerson === id)

/** A step of a launched approval. */
export interface FlowNode {
  id: number
  step: FlowStep
  status: Decision
  users: StepUser[]
  updateTime: string
}

const TESTS: Record<Condition['operator'], (value: unknown, expected: Condition['value']) => boolean> = {
  '>': (value, expected) => Number(value) > Number(expected),
  '<=': (value, expected) => Number(value) <= Number(expected),
  in: (value, expected) => [expected].flat().some((one) => same(one, value)),
}

export const applies = ({ conditions }: Pick<FlowStep, 'conditions'>, values: FlowValues) =>
  conditions.every(({ field, operator, value }) => TESTS[operator](values.get(field), value))

/** Returns the nodes that apply: those that were reached, and those ahead whose conditions are met. */
export function activeNodes<N extends Pick<FlowNode, 'status' | 'step'>>(nodes: N[], values: FlowValues) {
  const reached = nodes.findLastIndex(({ status }) => status !== DECISION.ahead)
  return nodes.filter(({ status, step }, i) => (i <= reached ? status !== DECISION.ahead : applies(step, values)))
}

/**
 * Returns what follows when the current step is done: the next approvers' node, and the recipients' nodes before it.
 */
export function nextNodes<N extends Pick<FlowNode, 'status' | 'step'>>(nodes: N[]) {
  const ahead = nodes.filter(({ status }) => status === DECISION.ahead)
  const next = ahead.findIndex(({ step }) => step.type === FLOW_NODE.approver)
  return { informed: next < 0 ? ahead : ahead.slice(0, next), next: ahead[next] }
}

export const mustDecide = (node: Pick<FlowNode, 'status' | 'users'> | undefined, userId: number) =>
  node?.status === DECISION.open && node.users.some((user) => user.userId === userId && user.status === DECISION.open)

/** Returns a node after a user's decision. Once the node is decided, its other users need not decide. */
export function withDecision<N extends Pick<FlowNode, 'status' | 'users' | 'step'>>(
  node: N,
  userId: number,
  verdict: Verdict,
): N {
  const users = node.users.map((user) => (user.userId === userId ? { ...user, status: verdict } : user))
  const isOpen =
    verdict === DECISION.agreed &&
    node.step.approvalWay === 'AND' &&
    users.some(({ status }) => status === DECISION.open)
  return isOpen
    ? { ...node, users }
    : {
        ...node,
        status: verdict,
        users: users.map((user) => (user.status === DECISION.open ? { ...user, status: DECISION.ahead } : user)),
      }
}

const ORDER: FieldRight[] = ['H', 'R', 'W']

/** Returns a user's right to a field, which is the best of all steps that involve the user. */
export const bestRight = (steps: Pick<FlowStep, 'rights'>[], key: string): FieldRight =>
  steps
    .map(({ rights }) => rights.get(key) ?? 'R')
    .reduce<FieldRight>((best, right) => (ORDER.indexOf(right) > ORDER.indexOf(best) ? right : best), 'H')

/** The rules by which approvals go their way, without a store: which steps count, what a decision makes of one, who may do what. */
import { DECISION, FLOW_NODE, type Decision, type FlowNodeType } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import type { FieldRight } from '@/shared/fieldConf'

/** What the way depends on. `field` is the key under which the app sends the value. */
export interface Condition {
  field: string
  operator: '>' | '<=' | 'in'
  value: number | Code[]
}

/** The key of the department for which the launcher asks. */
export const DEPARTMENT = 'FQRDEPT'

export type FlowValues = Map<string, unknown>

/** A step as a template lays it down. */
export interface FlowStep {
  /** "1" for the launcher's own. */
  id: string
  type: FlowNodeType
  name: string
  /** One of `APPROVER`. */
  approvalType?: string
  /** Everybody decides, or any one of them. */
  approvalWay?: 'AND' | 'OR'
  userIds?: number[]
  roleIds?: number[]
  /** They decide besides those who are chosen, or in place of them where only one can be chosen. */
  always?: number[]
  choseType?: 'SINGLE' | 'MUlTI'
  /** The launcher may add people to be informed. */
  allowsMore?: boolean
  /** Decisions are signed by hand. */
  needsSignature?: boolean
  /** It is left out unless all of these hold. */
  conditions: Condition[]
  rights: Map<string, FieldRight>
}

export type Verdict = typeof DECISION.agreed | typeof DECISION.refused

export interface StepUser {
  id: number
  userId: number
  status: Decision
  /** "1" for a copy that nobody has read. */
  isRead: '0' | '1'
  /** Who has handed it on to them. */
  forwardedPerson?: number
  electronicSignatureUrl?: string
}

/** Whether somebody has, or had, to do with a step. */
export const isPartOf = ({ users }: Pick<FlowNode, 'users'>, id: number) =>
  users.some(({ userId, forwardedPerson }) => userId === id || forwardedPerson === id)

/** A step of an approval under way. */
export interface FlowNode {
  id: number
  step: FlowStep
  status: Decision
  users: StepUser[]
  updateTime: string
}

const TESTS: Record<Condition['operator'], (value: unknown, than: Condition['value']) => boolean> = {
  '>': (value, than) => Number(value) > Number(than),
  '<=': (value, than) => Number(value) <= Number(than),
  in: (value, than) => [than].flat().some((one) => same(one, value)),
}

export const applies = ({ conditions }: Pick<FlowStep, 'conditions'>, values: FlowValues) =>
  conditions.every(({ field, operator, value }) => TESTS[operator](values.get(field), value))

/** The nodes that count: those that were reached, and of those still ahead the ones whose conditions hold. */
export function activeNodes<N extends Pick<FlowNode, 'status' | 'step'>>(nodes: N[], values: FlowValues) {
  const reached = nodes.findLastIndex(({ status }) => status !== DECISION.ahead)
  return nodes.filter(({ status, step }, i) => (i <= reached ? status !== DECISION.ahead : applies(step, values)))
}

/** What follows once nothing is left to decide: those who are informed on the way, and the next who decide. */
export function nextNodes<N extends Pick<FlowNode, 'status' | 'step'>>(way: N[]) {
  const ahead = way.filter(({ status }) => status === DECISION.ahead)
  const next = ahead.findIndex(({ step }) => step.type === FLOW_NODE.approver)
  return { informed: next < 0 ? ahead : ahead.slice(0, next), next: ahead[next] }
}

export const mustDecide = (node: Pick<FlowNode, 'status' | 'users'> | undefined, userId: number) =>
  node?.status === DECISION.open && node.users.some((user) => user.userId === userId && user.status === DECISION.open)

/** A node after somebody's decision. Those who need not decide any more are free. */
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

/** What somebody may do with a field who comes to an approval through several of its steps: the best of it. */
export const bestRight = (steps: Pick<FlowStep, 'rights'>[], key: string): FieldRight =>
  steps
    .map(({ rights }) => rights.get(key) ?? 'R')
    .reduce<FieldRight>((best, right) => (ORDER.indexOf(right) > ORDER.indexOf(best) ? right : best), 'H')

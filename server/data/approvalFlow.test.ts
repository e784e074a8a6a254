/*
 * Exercises the flow rules on nodes built in memory, so no stored data or context is needed.
 * `step` and `node` supply defaults, and each case overrides only what it is about. The cases
 * follow a flow's course: conditions select the active nodes, `nextNodes` splits those ahead, and
 * `withDecision` closes a node. The last test applies to the real templates and guards what the
 * flow code takes for granted about them.
 */
import { expect, test } from 'vitest'
import { DECISION, type Decision } from '@/shared/approvals'
import type { FieldRight } from '@/shared/fieldConf'
import {
  activeNodes,
  applies,
  bestRight,
  nextNodes,
  withDecision,
  type Condition,
  type FlowNode,
  type FlowStep,
} from './approvalFlow'
import { templates } from './approvalTemplates'

const step = (id: string, more: Partial<FlowStep> = {}): FlowStep => ({
  id,
  type: 'SPR',
  name: id,
  approvalWay: 'AND',
  conditions: [],
  rights: new Map(),
  ...more,
})
/**
 * User ids count from 1, so user 1 has the first status in `users`. Nodes share the id 1; tests
 * tell them apart by step.
 */
const node = (step: FlowStep, status: Decision, users: Decision[] = []): FlowNode => ({
  id: 1,
  step,
  status,
  updateTime: '',
  users: users.map((status, i) => ({ id: i, userId: i + 1, status, isRead: '0' })),
})

// Form values may be text: '100.5' is compared as a number, and '' counts as 0, which is not above
// 0.
test.each<[Condition, unknown, boolean]>([
  [{ field: 'n', operator: '>', value: 100 }, '100.5', true],
  [{ field: 'n', operator: '>', value: 100 }, 100, false],
  [{ field: 'n', operator: '>', value: 0 }, '', false],
  [{ field: 'n', operator: '<=', value: 3 }, '3', true],
  [{ field: 'n', operator: 'in', value: [11, 12] }, '12', true],
  [{ field: 'n', operator: 'in', value: ['退货'] }, undefined, false],
])('%o of %o: %s', (condition, value, holds) => {
  expect(applies({ conditions: [condition] }, new Map([['n', value]]))).toBe(holds)
})

test('a flow consists of the nodes reached and the later ones whose conditions are met', () => {
  const large: Condition[] = [{ field: 'n', operator: '>', value: 100 }]
  const [launch, first, skipped, second, last, copies] = [
    step('launch', { type: 'FQR' }),
    step('first'),
    step('skipped', { conditions: large }),
    step('second'),
    step('last', { conditions: large }),
    step('copies', { type: 'CSR' }),
  ]
  // `second` is the last node reached. Up to it, only the status counts; after it, only the
  // conditions.
  const statuses: Decision[] = [
    DECISION.agreed,
    DECISION.agreed,
    DECISION.ahead,
    DECISION.open,
    DECISION.ahead,
    DECISION.ahead,
  ]
  const nodes = [launch, first, skipped, second, last, copies].map((each, i) => node(each, statuses[i]))
  const names = (n: number) => activeNodes(nodes, new Map([['n', n]])).map(({ step }) => step.id)
  expect(names(50)).toEqual(['launch', 'first', 'second', 'copies'])
  // A step that was skipped stays skipped when a later change would include it.
  expect(names(500)).toEqual(['launch', 'first', 'second', 'last', 'copies'])

  const ahead = (...ids: FlowStep[]) => nextNodes(ids.map((each) => node(each, DECISION.ahead)))
  expect(ahead(copies, last)).toMatchObject({ informed: [{ step: copies }], next: { step: last } })
  // Without an approver ahead, all remaining nodes are informed and `next` is undefined, which
  // `continueFlow` takes as the end of the flow.
  expect(ahead(copies)).toEqual({ informed: [expect.objectContaining({ step: copies })], next: undefined })
})

test.each<
  [
    approvalWay: 'AND' | 'OR',
    before: Decision[],
    verdict: typeof DECISION.agreed | typeof DECISION.refused,
    after: Decision,
    users: Decision[],
  ]
>([
  ['AND', [DECISION.open, DECISION.open], DECISION.agreed, DECISION.open, [DECISION.agreed, DECISION.open]],
  ['AND', [DECISION.open, DECISION.agreed], DECISION.agreed, DECISION.agreed, [DECISION.agreed, DECISION.agreed]],
  ['AND', [DECISION.open, DECISION.open], DECISION.refused, DECISION.refused, [DECISION.refused, DECISION.ahead]],
  ['OR', [DECISION.open, DECISION.open], DECISION.agreed, DECISION.agreed, [DECISION.agreed, DECISION.ahead]],
  ['OR', [DECISION.open, DECISION.open], DECISION.refused, DECISION.refused, [DECISION.refused, DECISION.ahead]],
])('%s of %o: the first decides %s', (approvalWay, before, verdict, status, users) => {
  // User 1 decides, so the first status in `before` changes. Others still open return to `ahead`,
  // while an earlier agreement is kept.
  const after = withDecision(node(step('s', { approvalWay }), DECISION.open, before), 1, verdict)
  expect([after.status, after.users.map((user) => user.status)]).toEqual([status, users])
})

test('users involved in several steps have the best of their rights', () => {
  const through = (...rights: FieldRight[]) =>
    bestRight(
      rights.map((right) => ({ rights: new Map([['f', right]]) })),
      'f',
    )
  // Without any step the result is 'H', the value that the reduction starts from.
  expect([through('H', 'R'), through('R', 'W', 'H'), through('H'), through()]).toEqual(['R', 'W', 'H', 'H'])
})

test.each(templates.map((template) => [template.approvalName, template] as const))(
  'the template %s has a flow that can be launched and completed',
  (_, { fields, steps }) => {
    const labels = fields.map(({ label }) => label)
    // Field ids are derived from the template's id and the label, and steps refer to labels, so
    // equal labels would share an id and rights.
    expect(new Set(labels).size).toBe(labels.length)
    const approvers = steps.filter(({ type }) => type === 'SPR')
    // If every approver step had conditions, some values could leave none, and the approval would
    // pass without a decision.
    expect(approvers.some(({ conditions }) => !conditions.length)).toBe(true)
    // The launcher cannot choose approvers for a step that a later change adds.
    expect(
      approvers.filter(({ approvalType, conditions }) => approvalType === 'AP290004' && conditions.length),
    ).toEqual([])
    const known = new Set(['FQRDEPT', ...fields.map(({ id }) => id)])
    // `keyOf` returns an unknown label unchanged, so a misspelt one shows up here. In
    // "suite,field" keys, only the suite's id is checked.
    for (const { field } of steps.flatMap(({ conditions }) => conditions)) expect(known).toContain(field.split(',')[0])
  },
)

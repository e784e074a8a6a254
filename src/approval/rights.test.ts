/*
 * Checks what somebody may do with the fields of an approval form, both when starting one and when
 * looking at one under way. Small builders make fields, rights and people, and two tables run them
 * through `launchRights` and `viewRights`. The second table shares one flow of three nodes, so
 * changing a node there can shift several expectations.
 */
import { expect, test } from 'vitest'
import { APPROVAL_LIST } from '@/shared/approvals'
import type { FieldRight } from '@/shared/fieldConf'
import type { ApprovalField, ApprovalFlow, FlowDecision } from './records'
import { launchRights, mustDecide, viewRights } from './rights'

const field = (id: string, more: Partial<ApprovalField> = {}): ApprovalField => ({
  id,
  type: 3,
  label: id,
  category: 'FIELD',
  ...more,
})
const given = (rights: Record<string, FieldRight>) => ({
  columeAuthorities: Object.entries(rights).map(([fieldId, authority]) => ({ fieldId, authority })),
})
const people = (...statuses: [number, number][]): FlowDecision[] =>
  statuses.map(([userId, status]) => ({ userId, status, nickname: '' }))

// At launch a right of 'R' ends up as 'H', because starters see only what they can fill in. Rows
// keep their 'R', and `row2` finds its right under its `oldId`, `open`.
test.each<[string, ApprovalField, FieldRight]>([
  ['a field to fill in', field('open'), 'W'],
  ['one that can only be read', field('read'), 'H'],
  ['one that is not mentioned', field('other'), 'H'],
  ['a line of text that is not mentioned', field('other', { type: '1' }), 'W'],
  ['a record, whatever is said of it', field('read', { category: 'COMPONENT', type: '1003' }), 'W'],
  ['rows that stay as many as they are', field('read', { category: 'COMPONENT', type: '2000' }), 'R'],
  ['a field of an added row', field('row2', { oldId: 'open' }), 'W'],
])('whoever starts an approval and %s', (_, of, right) => {
  expect(launchRights({ id: 1, type: 'FQR', ...given({ open: 'W', read: 'R' }) }).on(of)).toBe(right)
})

/**
 * Statuses and orders mix numbers and strings on purpose of the comparison: lookups must treat 3
 * and '3' alike.
 */
const flows: ApprovalFlow[] = [
  {
    id: 1,
    type: 'FQR',
    status: 3,
    approvalOrder: 1,
    userAuthorityList: people([1, 3]),
    ...given({ price: 'W', cost: 'H' }),
  },
  {
    id: 2,
    type: 'SPR',
    status: '3',
    approvalOrder: 2,
    userAuthorityList: people([2, 3]),
    ...given({ price: 'R', cost: 'H' }),
  },
  {
    id: 3,
    type: 'SPR',
    status: '2',
    approvalOrder: '3',
    userAuthorityList: people([3, 2], [4, 3]),
    ...given({ price: 'R', cost: 'W' }),
  },
]
// Persons 3 and 4 share node 3, where `cost` is 'W'. Person 4's own status is no longer open, so
// `mustDecide` is false and 'W' drops to 'R'.
test.each<[string, number, number, FieldRight[]]>([
  ['who decides now', APPROVAL_LIST.waiting, 3, ['R', 'W']],
  ['who has decided there already', APPROVAL_LIST.waiting, 4, ['R', 'R']],
  ['who has decided before', APPROVAL_LIST.decided, 2, ['R', 'H']],
  ['who has started it', APPROVAL_LIST.launched, 1, ['R', 'H']],
  ['who is told of it', APPROVAL_LIST.copied, 9, ['R', 'R']],
])('%s sees and changes what their own node may', (_, viewType, me, rights) => {
  // The id `price_0` has no right of its own, so `configFieldId` finds it. No node lists
  // `costsuite`, so `within` falls back to 'R'.
  const { on, within } = viewRights(viewType, flows, me, mustDecide(flows, me))
  expect(['price', 'cost'].map((id) => on(field(`${id}_0`, { configFieldId: id })))).toEqual(rights)
  expect(within(field('suite'), 'cost')).toBe('R')
})

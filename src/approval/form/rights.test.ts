/*
 * Checks that the rights computed for a creator and for viewers of a launched approval come out as
 * exact letters: W, R or H. The creator's cases pass one node straight to `launchRights`. The
 * viewers' cases share one set of flow nodes, from which `viewRights` first picks the node that
 * applies to the user and then reads its rights. A last test covers the fields that stay visible
 * although that node does not name them.
 */
import { expect, test } from 'vitest'
import { APPROVAL_LIST } from '@/shared/approvals'
import type { FieldRight } from '@/shared/fieldConf'
import type { ApprovalField, FlowNode, UserDecision } from '../approval'
import { launchRights, mustDecide, viewRights } from './rights'

/**
 * The default type matters: an unnamed field of type '1' would be writable for the creator, so the
 * other cases must not have it.
 */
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
const people = (...statuses: [number, number][]): UserDecision[] =>
  statuses.map(([userId, status]) => ({ userId, status, nickname: '' }))

// The id `read` has the right R in three cases, yet gives H, W and R: records are decided before
// the node's right counts, groups keep it, and other fields need W.
test.each<[string, ApprovalField, FieldRight]>([
  ['an editable field', field('open'), 'W'],
  ['a read-only field', field('read'), 'H'],
  ['a field that the node does not name', field('other'), 'H'],
  ['a static text that the node does not name', field('other', { type: '1' }), 'W'],
  ['a record, whatever the node says', field('read', { category: 'COMPONENT', type: '1003' }), 'W'],
  ['a read-only group of rows', field('read', { category: 'COMPONENT', type: '2000' }), 'R'],
  ['a field of an added row', field('row2', { oldId: 'open' }), 'W'],
])('right of the creator on %s', (_, of, right) => {
  expect(launchRights({ id: 1, type: 'FQR', ...given({ open: 'W', read: 'R' }) }).on(of)).toBe(right)
})

const flows: FlowNode[] = [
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
    userAuthorityList: [{ userId: 2, status: 3, forwardedPerson: 6 }],
    ...given({ price: 'R', cost: 'H' }),
  },
  {
    id: 3,
    type: 'CSR',
    status: '3',
    approvalOrder: 3,
    userAuthorityList: people([5, 3]),
    ...given({ cost: 'H' }),
  },
  {
    id: 4,
    type: 'SPR',
    status: '2',
    approvalOrder: '4',
    userAuthorityList: people([3, 2], [4, 3]),
    ...given({ price: 'R', cost: 'W' }),
  },
]
/**
 * The new rights replace the old ones entirely, so `cost` is now unnamed and hidden.
 */
const refused = flows.map((node) => (node.id === 4 ? { ...node, status: '4', ...given({ price: 'H' }) } : node))
/** User 7 has just handed the decision on, and will be informed later. */
const handedOn: FlowNode[] = [
  ...flows.slice(0, 3),
  { ...flows[3], userAuthorityList: [{ userId: 4, status: 2, forwardedPerson: 7 }] },
  { id: 5, type: 'CSR', status: '1', approvalOrder: 5, userAuthorityList: people([7, 1]), ...given({ price: 'H' }) },
]
/**
 * The fields tested by `rightsOf` have no `parentId`, so this group does not make `other` visible.
 */
const rows = field('rows', { category: 'COMPONENT', type: '2000' })

/** Returns a user's rights on the fields that the nodes name, and on one that they do not. */
const rightsOf = (viewType: number, me: number, at = flows) => {
  const { on } = viewRights(viewType, { flows: at, fields: [rows] }, me, mustDecide(at, me))
  // The node names `price`, not `price_0`, so the right is found through `configFieldId`. The
  // letters stand in the order price, cost, other.
  return ['price', 'cost', 'other'].map((id) => on(field(`${id}_0`, { configFieldId: id }))).join('')
}

const { waiting, decided, launched, copied } = APPROVAL_LIST
// User 4 gets node 4's W on `cost` as R, because they need not decide. User 7 gets RRH from node
// 4; node 5, still ahead, would give HRR.
test.each<[user: string, viewType: number, me: number, rights: string, at?: FlowNode[]]>([
  ['who decides now', waiting, 3, 'RWH'],
  ['who has decided before', decided, 2, 'RHH'],
  ['who has refused', decided, 3, 'HHH', refused],
  ['who has handed the decision on', decided, 7, 'RRH', handedOn],
  ['who has launched it', launched, 1, 'RHH'],
  ['who is informed', copied, 5, 'RHR'],
  // Links and messages open every approval as waiting.
  ['who has decided at the current node and uses a link', waiting, 4, 'RRH'],
  ['who has decided before and uses a link', waiting, 2, 'RHH'],
  ['who has handed the decision on and uses a link', waiting, 6, 'RHH'],
  ['who has refused and uses a link', waiting, 3, 'HHH', refused],
  ['who has launched it and uses a link', waiting, 1, 'RHH'],
  ['who is informed and uses a link', waiting, 5, 'RHR'],
])('a user %s has the rights of their node', (_, viewType, me, rights, at) => {
  expect(rightsOf(viewType, me, at)).toBe(rights)
})

test('rows and records are shown even if the node does not name them', () => {
  // Editing is allowed here, so each R below is the default for an unnamed field, not a reduced W.
  const { on, within } = viewRights(waiting, { flows, fields: [rows] }, 3, true)
  const suite = field('suite', { category: 'COMPONENT', type: '1003' })
  const inRow = [field('count', { parentId: 'rows' }), field('added', { oldId: 'count' })]
  expect([rows, suite, ...inRow].map(on)).toEqual(['R', 'R', 'R', 'R'])
  // Node 4 gives W on `cost` itself, but a record's field is looked up under the joined key
  // `costsuite`, which it does not name.
  expect(within(suite, 'cost')).toBe('R')
})

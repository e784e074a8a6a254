import { expect, test } from 'vitest'
import type { WorkflowNode } from '@/shared/nodes'
import type { ProjectMember } from '@/shared/people'
import { assignedUsers, groupMembers, mergeMembers, postedMembers, withTicked } from './members'

const member = (participator: number, participatorType?: number | string, fromConfig?: 1): ProjectMember => ({
  participator,
  participatorType,
  participatorName: `${participator}`,
  fromConfig,
})
const all = [member(1, '9', 1), member(2, 5), member(3, 1), member(4, '1'), member(5, 1)]
const members = groupMembers(all)
const ids = (list: ProjectMember[]) => list.map(({ participator }) => participator)
const user = (id: number) => ({ id, nickname: `新${id}`, portraitUrl: '' })

test('the owner, sub-owners and other members are separate', () => {
  expect([members.owner?.participator, ids(members.leaders), ids(members.others)]).toEqual([1, [2], [3, 4, 5]])
})

test('members with tasks, launches or decisions in the plan are recognised', () => {
  const nodes = [
    {
      nodeType: 'TASK',
      task: { projectTaskParticipators: [{ participator: 3 }] },
      points: [{ pointUsers: [{ userId: 4 }] }],
    },
    { nodeType: 'COMPONENT', starterId: 5 },
  ] as unknown as WorkflowNode[]
  expect(assignedUsers(nodes)).toEqual([3, 4, 5])
})

test('existing members keep their role and come first, new ones follow', () => {
  const data = Object.fromEntries([1, 7, 3, 5].map((id) => [id, user(id)]))
  const ticked = withTicked(members, { data, maps: [1, 7, 3, 5] }, 9)
  expect([ids(ticked.leaders), ids(ticked.others), ticked.others[2].participatorName]).toEqual([[], [3, 5, 7], '新7'])
  expect(ids(withTicked(members, { data, maps: [1, 3] }, 5).leaders)).toEqual([2])
})

test("only this user's changes are applied to the current list", () => {
  const after = { ...members, others: [{ ...member(3, 5) }, member(4, 1), member(8, 1)] }
  // In the meantime a colleague has added 6 and 7, removed 4, and 2 is no longer a sub-owner. The role of 7 is missing.
  const now = [member(1, '9', 1), member(2, 1), member(3, 1), member(5, 1), member(6, 1), member(7)]
  const merged = mergeMembers(members, after, groupMembers(now))
  expect(postedMembers(merged).map((each) => [each.participator, each.participatorType])).toEqual([
    [1, '9'],
    [3, '5'],
    [2, '1'],
    [6, '1'],
    [7, undefined],
    [8, '1'],
  ])
})

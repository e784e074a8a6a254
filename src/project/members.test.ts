/*
 * Checks how a project's members are sorted, matched against the plan, changed by the picker and
 * merged after concurrent edits. Members are reduced to their ids where only presence and order
 * matter. The last test runs the whole path of a save: rows are built from members, merged as form
 * values, turned back into members and prepared for sending.
 */
import { expect, test } from 'vitest'
import { withSent } from '@/fields/attempts'
import { mergeForms } from '@/fields/mergeForms'
import type { WorkflowNode } from '@/shared/nodes'
import type { ProjectMember } from '@/shared/people'
import { assignedUsers, memberRows, MEMBERS, membersIn, postedMembers, sortedMembers, withTicked } from './members'

/**
 * Types may be numbers or text, because both forms have to be recognised as the same role.
 */
const member = (participator: number, participatorType?: number | string, fromConfig?: 1): ProjectMember => ({
  participator,
  participatorType,
  participatorName: `${participator}`,
  fromConfig,
})
const ids = (list: ProjectMember[]) => list.map(({ participator }) => participator)

test('the owner comes first, then the sub-owners', () => {
  // The owner's type is the text '9' and the others are numbers. The plain members 3 and 4 keep
  // their given order.
  const all = [member(3, 1), member(4), member(2, 5), member(1, '9', 1)]
  expect(ids(sortedMembers(all))).toEqual([1, 2, 3, 4])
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
  // 3 executes the task, 4 decides on a point of that same task, and 5 launches the approval.
  expect(assignedUsers(nodes)).toEqual([3, 4, 5])
})

test('a choice among all colleagues keeps those who joined or left while the picker was open', () => {
  // Compared with this list, 4 has left and 6 has joined by the time the choice is applied.
  const offered = [member(1, '9'), member(3, 5), member(4, 1), member(5, 1)]
  const now = [member(1, '9'), member(3, 5), member(5, 1), member(6, 1)]
  const data = { 7: { id: 7, nickname: '新7', portraitUrl: '' } }
  // 5 was offered and is no longer ticked, so it goes. 6 was never offered, so its missing tick
  // means nothing. 4 is ticked but was offered already, so it does not count as joining and stays
  // away. Only 7 is new, which is why `data` needs no other user.
  const ticked = withTicked(now, offered, { data, maps: [1, 3, 4, 7] })
  expect(ids(ticked)).toEqual([1, 3, 6, 7])
  expect(ticked[3]).toMatchObject({ participatorName: '新7', participatorType: '1' })
})

test("only this user's changes are applied to the current members, also after a save without a reply", () => {
  const [before, sent, theirs, mine] = [
    [member(1, '9', 1), member(2, 5), member(3, 1), member(4, 1)],
    [member(1, '9', 1), member(2, 5), member(3, 5), member(4, 1), member(7, 1), member(8, 1)],
    // The changes were stored. Meanwhile, a colleague has added 6, who looks like 8, and removed 4 and 8.
    [member(1, '9', 1), member(2), member(3, 5), member(6, 1), member(7, 1)],
    // The user changes their mind about 3 and 7, and adds 9.
    [member(1, '9', 1), member(2, 5), member(3, 1), member(4, 1), member(8, 1), member(9, 1)],
  ].map((members) => ({ [MEMBERS.key]: memberRows(members) }))
  // Takes the unanswered save into account first, so that the merge can tell the user's later
  // changes from those that the server has already stored.
  const known = withSent([MEMBERS], [{ base: before, values: sent }], { before, theirs, mine })
  const conflicts: unknown[] = []
  const merged = mergeForms([MEMBERS], known.before, theirs, known.mine, { conflict: (field) => conflicts.push(field) })
  const posted = postedMembers(membersIn(merged))
  // 2 loses the role as the colleague decided, and 3 returns to a plain member as the user
  // decided. 4 stays removed, since the user only left it unchanged, while 8 is still the user's
  // own addition. 7 goes because the user dropped it again.
  expect(posted.map((each) => [each.participator, each.participatorType, each.fromConfig])).toEqual([
    [1, '9', 1],
    [2, undefined, null],
    [3, '1', null],
    [6, '1', null],
    [8, '1', null],
    [9, '1', null],
  ])
  expect(conflicts).toEqual([])
})

/*
 * Checks who may change the members of a project, which members cannot be removed and how their
 * tasks are counted. The tests look up an operation by its path and run it with `resultOf` as a
 * chosen user. They run inside `undone` and create the projects they need, whose members they then
 * compare with the expected ones.
 */
import { expect, test } from 'vitest'
import { MEMBER_TYPE, type MemberType } from '@/shared/nodes'
import type { User } from '../store/firm'
import { transaction } from '../store/transaction'
import { grantAllBut, operationsAt, resultOf, undone } from '../testing/operations'
import { boss, colleague, me, project, secretUser, task } from '../testing/operations/records'

const { member, subOwner } = MEMBER_TYPE
const [owner, deputy, otherDeputy, ordinary] = [boss, colleague, secretUser, me]
/**
 * The owner is not part of this list. The update is posted with the owner in front, yet the stored
 * members are expected without.
 */
const TEAM: [User, MemberType][] = [
  [deputy, subOwner],
  [otherDeputy, subOwner],
  [ordinary, member],
]
const listOf = (team: [User, MemberType][]) =>
  team.map(([{ id }, participatorType]) => ({ participator: id, participatorType }))
const without = (left: User) => TEAM.filter(([user]) => user !== left)
/**
 * Returns a new list in the same order, which matters because `toEqual` compares positions.
 */
const withRole = (changed: User, role: MemberType) =>
  TEAM.map(([user, type]): [User, MemberType] => [user, user === changed ? role : type])

// A text as `expected` is the message of a refusal, a list is the team after success. The
// sub-owner who appoints another one gets no refusal, but the team stays as it was.
test.each<[what: string, by: User, posted: [User, MemberType][], expected: string | [User, MemberType][]]>([
  ['the owner removes a sub-owner', owner, without(deputy), without(deputy)],
  ['the owner appoints a sub-owner', owner, withRole(ordinary, subOwner), withRole(ordinary, subOwner)],
  ['a sub-owner removes an ordinary member', deputy, without(ordinary), without(ordinary)],
  ['a sub-owner removes another one', deputy, without(otherDeputy), '只有项目负责人可以移除子负责人'],
  ['a sub-owner appoints another one', deputy, withRole(ordinary, subOwner), TEAM],
  ['an ordinary member removes another one', ordinary, without(deputy), '您没有管理项目成员的权限'],
])('%s', (_, by, posted, expected) =>
  undone(async () => {
    grantAllBut([])
    const testProject = project(owner)
    testProject.participators = listOf(TEAM).map((each) => ({ ...each, fromConfig: null }))
    const input = {
      id: testProject.relId,
      workflowProjectParticipatorList: listOf([[owner, MEMBER_TYPE.owner], ...posted]),
    }
    const [update] = operationsAt('project/updateWorkflowParticipator')
    // Turns the outcome into a value, undefined for success, so that message and members can be
    // compared together.
    const refusal = await transaction(() => resultOf(update, by, input)).then(
      () => undefined,
      ({ message }: Error) => message,
    )
    const after = testProject.participators.map(({ participator, participatorType }) => ({
      participator,
      participatorType,
    }))
    // After a refusal the members must still be those of `TEAM`.
    expect([refusal, after]).toEqual(
      typeof expected === 'string' ? [expected, listOf(TEAM)] : [undefined, listOf(expected)],
    )
  }),
)

test('members who take part in the plan or come from the template stay in the project', () =>
  undone(async () => {
    const [remove] = operationsAt('project/removeParticipator')
    // Two separate reasons keep a member in the project: carrying out a task in it, or an entry
    // with `fromConfig` set.
    for (const involve of [
      (testProject: ReturnType<typeof project>) => void task(ordinary, testProject),
      (testProject: ReturnType<typeof project>) => (testProject.participators[0].fromConfig = 1),
    ]) {
      const testProject = project(owner, [ordinary])
      involve(testProject)
      const input = { id: testProject.relId, projectParticipator: ordinary.id }
      await expect(transaction(() => resultOf(remove, owner, input))).rejects.toThrow('无法移除')
    }
  }))

test('the list of members shows how many tasks each of them carries out', () =>
  undone(async () => {
    const testProject = project(owner, [ordinary, deputy])
    for (const executor of [ordinary, ordinary, deputy]) task(executor, testProject)
    // This task belongs to another project and must not be counted: the member carries out three
    // tasks, but the list shows 2.
    task(ordinary, project(owner, [ordinary]))
    const [list] = operationsAt('project/queryParticipator')
    expect(await resultOf(list, owner, { id: testProject.relId })).toMatchObject([
      { participator: owner.id, taskCount: 0 },
      { participator: ordinary.id, taskCount: 2 },
      { participator: deputy.id, taskCount: 1 },
    ])
  }))

/*
 * Tries out the access rules of the operations. Each rule builds a request that is first sent as
 * the entitled user, whose reply sets the measure for the other users, the missing rights and the
 * sample roles tried after it. Two more tests look across the whole set: one restricts text fields
 * and searches the replies for their content, the other finds operations that have neither a rule
 * nor an exemption. The tests that send requests run inside `undone` and set the rights with
 * `grantAllBut` before the attempts that depend on them.
 */
import { expect, test } from 'vitest'
import { kindOf } from '@/shared/fieldConf'
import { WORKFLOWS } from '@/shared/modules'
import { restrictedTo } from './data/people'
import type { Input, Operation } from './store/area'
import type { User } from './store/firm'
import { recordModuleOf } from './store/module'
import { Refusal } from './store/outcome'
import { transaction } from './store/transaction'
import { allOperations, grantAllBut, operationsAt, resultOf, rules, undone } from './testing/operations'
import { boss, colleague, DETAIL, me, outsider, SECRET, world } from './testing/operations/records'
import type { Rule } from './testing/operations/rules'
import { needsNoRight } from './testing/operations/unrestricted'

/** Returns the sample roles that have any of these rights. */
const rolesWith = (rights: string[]) =>
  world.roles
    .filter(({ id }) =>
      world.menus.some((menu) => menu.rights[id]?.some((right) => rights.includes(menu.code + right))),
    )
    .map(({ roleName }) => roleName)

/** Returns an operation's reply as text, or the refusal. */
async function replyText(operation: Operation, user: User, input: Input) {
  try {
    // `JSON.stringify` gives `undefined` for a result of `undefined`, so the empty text stands for
    // success without data.
    return JSON.stringify(await transaction(() => resultOf(operation, user, input))) ?? ''
  } catch (error) {
    if (error instanceof Refusal) return error
    // Other errors must fail the test; returned like a refusal, a crash would pass for a denied
    // request.
    throw error
  }
}

test.each(rules.map((rule): [string, Rule] => [rule.path, rule]))(
  '%s is only open to users with the right',
  (path, { rights, makeRequest, makeForbiddenRequest, access }) =>
    undone(async () => {
      // Without this, a misspelt path would pass, as the loop would have nothing to try.
      expect(operationsAt(path)).not.toHaveLength(0)
      for (const operation of operationsAt(path)) {
        grantAllBut([])
        const expected = await replyText(operation, me, makeRequest(me))
        if (expected instanceof Refusal) expect.fail(`The entitled user is refused: ${expected.message}`)
        // If the entitled user's reply reveals the record, no other reply may. Otherwise the request must be refused.
        const succeeds = async (user: User, input: Input) => {
          const reply = await replyText(operation, user, input)
          if (reply instanceof Refusal) return false
          // A reply without the record is no success: if the entitled user's reply holds SECRET
          // and an outsider gets `[]`, this is false. If the entitled user's reply is `''`,
          // whatever is not a refusal counts as success.
          return !expected.includes(SECRET) || reply.includes(SECRET)
        }
        const wrongUsers = []
        if (access === 'own' && (await succeeds(colleague, makeRequest(me)))) wrongUsers.push('a colleague')
        if (access !== 'new' && (await succeeds(outsider, makeRequest(me)))) wrongUsers.push('another firm')
        if (makeForbiddenRequest && (await succeeds(me, makeForbiddenRequest(me))))
          wrongUsers.push('a user who may only see the record')
        // All the rule's rights go at once, since any one of them is expected to be enough.
        grantAllBut(rights)
        if (rights.length && (await succeeds(me, makeRequest(me)))) wrongUsers.push('a user without the right')
        expect(wrongUsers.join(), 'other users who succeed').toBe('')

        if (!rights.length) continue
        const allowedRoles = []
        for (const role of world.roles) {
          grantAllBut([])
          const input = makeRequest(me)
          if (await succeeds({ ...me, roleId: role.id }, input)) allowedRoles.push(role.roleName)
        }
        // Both lists keep the order of `world.roles`, so they can be compared directly.
        expect(allowedRoles, 'the roles that succeed').toEqual(rolesWith(rights))
      }
    }),
)

const textFields = [...world.menus.map(({ code }) => code), WORKFLOWS].flatMap((code) => {
  const { fields = [], title } = recordModuleOf(code) ?? {}
  return fields.filter((field) => ['text', 'lines'].includes(kindOf(field) ?? '') && field.formCode !== title)
})

test('no operation reveals a field that the user may not see', () =>
  undone(async () => {
    grantAllBut([])
    const before = textFields.map((field) => field.confAccountFieldAuthorityList)
    for (const field of textFields) Object.assign(field, restrictedTo({ editors: [boss.id] }))
    const revealing = []
    for (const { path, makeRequest } of rules)
      for (const operation of operationsAt(path))
        if (String(await replyText(operation, me, makeRequest(me))).includes(DETAIL)) revealing.push(path)
    // Restored before the expectation, so that a failed one does not leave the fields restricted.
    textFields.forEach((field, i) => (field.confAccountFieldAuthorityList = before[i]))
    expect(revealing).toEqual([])
  }))

test('every operation has a rule or needs no right', () => {
  const known = new Set(rules.map(({ path }) => path))
  const unknown = allOperations.map(({ path }) => path).filter((path) => !known.has(path) && !needsNoRight(path))
  expect(unknown, 'add rules for these to testing/operations').toEqual([])
})

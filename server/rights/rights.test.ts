/*
 * Calls the operations' handlers directly, without HTTP, and checks who gets through. The rules of
 * five tables are matched to the registered operations by path; the entitled user's reply is then
 * compared with those of a colleague, another firm, a user without the right and the sample roles.
 * Further tests search the replies for restricted fields and look for operations without a rule.
 * All attempts share one `world`, and the rights of the test role are set anew before they are
 * relied on.
 */
import { expect, test } from 'vitest'
import '../api'
import { kindOf } from '@/shared/fieldConf'
import { WORKFLOWS } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import { restrictedTo } from '../data/people'
import { operations, type Context, type Input } from '../store/area'
import type { User } from '../store/firm'
import { recordModuleOf } from '../store/module'
import { Refusal } from '../store/outcome'
import { catalogueRights } from './catalogue'
import { customerRights } from './customers'
import { officeRights } from './office'
import { projectRights } from './projects'
import { boss, colleague, DETAIL, me, outsider, SECRET, TEST_ROLE, world } from './records'
import type { Rule } from './rules'
import { tradeRights } from './trade'
import { needsNoRight } from './unrestricted'

const table = [...customerRights, ...catalogueRights, ...tradeRights, ...projectRights, ...officeRights]
/**
 * Areas register their operations when they are constructed, so `../api` must be loaded before
 * this runs. Removing the prefix lets paths match the rules: `/Api/signIn/save` becomes
 * `signIn/save`. The spread leaves the registered operations unchanged.
 */
const all = operations().map((operation) => ({ ...operation, path: operation.path.replace('/Api/', '') }))

/** Gives the test users all rights except these. */
function grantAllBut(taken: string[]) {
  // Replaces the test role's rights in every menu, so a call needs no undoing before the next.
  // Other roles keep theirs. Menu code and right are compared together, so taking the view right
  // of one module leaves it in the others.
  for (const { code, rights } of world.menus)
    rights[TEST_ROLE] = Object.values(RIGHT).filter((right) => !taken.includes(code + right))
}

/** Returns the sample roles that have any of these rights. */
const rolesWith = (rights: string[]) =>
  world.roles
    .filter(({ id }) =>
      world.menus.some((menu) => menu.rights[id]?.some((right) => rights.includes(menu.code + right))),
    )
    .map(({ roleName }) => roleName)

/**
 * The password always counts as confirmed, so that a missing confirmation can't be mistaken for a
 * missing right.
 */
const session = { open() {}, closeOthers() {}, confirm() {}, useConfirmation: () => true }

/** Returns an operation's reply as text; `undefined` if the request is refused. */
async function replyText({ handler }: (typeof all)[number], user: User, input: Input) {
  try {
    const ctx = { world, user, input, session, clientAddress: '', fileUrl: (key) => key } satisfies Context
    // Success without data becomes `''`, which keeps it apart from the `undefined` of a refusal.
    return JSON.stringify(await handler(ctx)) ?? ''
  } catch (error) {
    if (error instanceof Refusal) return
    throw error
  }
}

test.each(table.map((rule): [string, Rule] => [rule.path, rule]))(
  '%s is only open to users with the right',
  async (path, { rights, makeRequest, makeForbiddenRequest, access }) => {
    const methods = all.filter((operation) => operation.path === path)
    expect(methods).not.toHaveLength(0)
    for (const operation of methods) {
      grantAllBut([])
      const expected = await replyText(operation, me, makeRequest(me))
      expect(expected, 'the reply to the entitled user').toBeDefined()
      // If the entitled user's reply reveals the record, no other reply may. Otherwise the request must be refused.
      const succeeds = async (user: User, input: Input) => {
        const reply = await replyText(operation, user, input)
        // `expected` is defined here because the expectation above has passed. For a list that
        // shows SECRET to the entitled user, `[]` is no success; for a save that replies `''`,
        // another `''` is.
        return expected!.includes(SECRET) ? !!reply?.includes(SECRET) : reply !== undefined
      }
      const wrongUsers = []
      if (access === 'own' && (await succeeds(colleague, makeRequest(me)))) wrongUsers.push('a colleague')
      // Rules with access `new` are left out, so an outsider may succeed with those.
      if (access !== 'new' && (await succeeds(outsider, makeRequest(me)))) wrongUsers.push('another firm')
      if (makeForbiddenRequest && (await succeeds(me, makeForbiddenRequest(me))))
        wrongUsers.push('a user who may only see the record')
      grantAllBut(rights)
      if (rights.length && (await succeeds(me, makeRequest(me)))) wrongUsers.push('a user without the right')
      expect(wrongUsers.join(), 'other users who succeed').toBe('')

      if (!rights.length) continue
      const allowedRoles = []
      for (const role of world.roles) {
        grantAllBut([])
        // Made anew for each role, so that no attempt reuses the input of the one before.
        const input = makeRequest(me)
        if (await succeeds({ ...me, roleId: role.id }, input)) allowedRoles.push(role.roleName)
      }
      expect(allowedRoles, 'the roles that succeed').toEqual(rolesWith(rights))
    }
  },
)

const textFields = [...world.menus.map(({ code }) => code), WORKFLOWS].flatMap((code) => {
  const { fields = [], title } = recordModuleOf(code) ?? {}
  // Titles are left out, so they may still appear in replies while the other text fields are
  // restricted.
  return fields.filter((field) => ['text', 'lines'].includes(kindOf(field) ?? '') && field.formCode !== title)
})

test('no operation reveals a field that the user may not see', async () => {
  grantAllBut([])
  const before = textFields.map((field) => field.confAccountFieldAuthorityList)
  // Changes the shared field objects themselves, which is why the old lists are kept by index and
  // put back before the expectation.
  for (const field of textFields) Object.assign(field, restrictedTo({ editors: [boss.id] }))
  const revealing = []
  for (const { path, makeRequest } of table)
    for (const operation of all.filter((each) => each.path === path))
      if ((await replyText(operation, me, makeRequest(me)))?.includes(DETAIL)) revealing.push(path)
  textFields.forEach((field, i) => (field.confAccountFieldAuthorityList = before[i]))
  expect(revealing).toEqual([])
})

test('every operation has a rule or needs no right', () => {
  const known = new Set(table.map(({ path }) => path))
  // An operation added without a rule shows up here by its path, unless `needsNoRight` exempts it.
  const unknown = all.map(({ path }) => path).filter((path) => !known.has(path) && !needsNoRight(path))
  expect(unknown).toEqual([])
})

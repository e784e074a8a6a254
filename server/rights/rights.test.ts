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
import { needsNoRight } from './unrestricted'
import { officeRights } from './office'
import { projectRights } from './projects'
import { boss, colleague, DETAIL, me, outsider, TEST_ROLE, SECRET, world } from './records'
import type { Rule } from './rules'
import { tradeRights } from './trade'

const table = [...customerRights, ...catalogueRights, ...tradeRights, ...projectRights, ...officeRights]
const all = operations().map((operation) => ({ ...operation, path: operation.path.replace('/Api/', '') }))

/** Gives the users of these tests every right but some. */
function grantAllBut(taken: string[]) {
  for (const { code, rights } of world.menus)
    rights[TEST_ROLE] = Object.values(RIGHT).filter((right) => !taken.includes(code + right))
}

/** The sample roles that hold any of these rights. */
const rolesWith = (rights: string[]) =>
  world.roles
    .filter(({ id }) =>
      world.menus.some((menu) => menu.rights[id]?.some((right) => rights.includes(menu.code + right))),
    )
    .map(({ roleName }) => roleName)

const session = { open() {}, closeOthers() {}, confirm() {}, useConfirmation: () => true }

/** What an operation answers, as a text; `undefined` when it refuses. */
async function answered({ handler }: (typeof all)[number], user: User, input: Input) {
  try {
    const ctx = { world, user, input, session, from: '', address: (key) => key } satisfies Context
    return JSON.stringify(await handler(ctx)) ?? ''
  } catch (error) {
    if (error instanceof Refusal) return
    throw error
  }
}

test.each(table.map((rule): [string, Rule] => [rule.path, rule]))(
  '%s is for those alone who have the right to it',
  async (path, { rights, makeRequest, makeForbiddenRequest, access }) => {
    const asked = all.filter((operation) => operation.path === path)
    expect(asked).not.toHaveLength(0)
    for (const operation of asked) {
      grantAllBut([])
      const answer = await answered(operation, me, makeRequest(me))
      expect(answer, 'the answer to the entitled user').toBeDefined()
      // Where the answer tells of the record, nobody else may be told of it; anything else is to be refused.
      const gets = async (user: User, input: Input) => {
        const given = await answered(operation, user, input)
        return answer!.includes(SECRET) ? !!given?.includes(SECRET) : given !== undefined
      }
      const wrongly = []
      if (access === 'own' && (await gets(colleague, makeRequest(me)))) wrongly.push('a colleague')
      if (access !== 'new' && (await gets(outsider, makeRequest(me)))) wrongly.push('another firm')
      if (makeForbiddenRequest && (await gets(me, makeForbiddenRequest(me))))
        wrongly.push('a user who may only see the record')
      grantAllBut(rights)
      if (rights.length && (await gets(me, makeRequest(me)))) wrongly.push('a user without the right')
      expect(wrongly.join(), 'who gets an answer besides').toBe('')

      if (!rights.length) continue
      const answeredRoles = []
      for (const role of world.roles) {
        grantAllBut([])
        const input = makeRequest(me)
        if (await gets({ ...me, roleId: role.id }, input)) answeredRoles.push(role.roleName)
      }
      expect(answeredRoles, 'the roles that get an answer').toEqual(rolesWith(rights))
    }
  },
)

const textFields = [...world.menus.map(({ code }) => code), WORKFLOWS].flatMap((code) => {
  const { fields = [], title } = recordModuleOf(code) ?? {}
  return fields.filter((field) => ['text', 'lines'].includes(kindOf(field) ?? '') && field.formCode !== title)
})

test('no operation tells what stands in a field that is closed to the user', async () => {
  grantAllBut([])
  const before = textFields.map((field) => field.confAccountFieldAuthorityList)
  for (const field of textFields) Object.assign(field, restrictedTo({ editors: [boss.id] }))
  const telling = []
  for (const { path, makeRequest } of table)
    for (const operation of all.filter((each) => each.path === path))
      if ((await answered(operation, me, makeRequest(me)))?.includes(DETAIL)) telling.push(path)
  textFields.forEach((field, i) => (field.confAccountFieldAuthorityList = before[i]))
  expect(telling).toEqual([])
})

test('every operation is in the table, or among those that take no right', () => {
  const known = new Set(table.map(({ path }) => path))
  const unknown = all.map(({ path }) => path).filter((path) => !known.has(path) && !needsNoRight(path))
  expect(unknown).toEqual([])
})

import { expect, test } from 'vitest'
import '../api'
import { kindOf } from '@/shared/fieldConf'
import { WORKFLOWS } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import { onlyFor } from '../data/people'
import { operations, type Ask, type Input } from '../store/area'
import type { Person } from '../store/firm'
import { recordModuleOf } from '../store/module'
import { Refusal } from '../store/outcome'
import { catalogueRights } from './catalogue'
import { customerRights } from './customers'
import { takesNoRight } from './free'
import { officeRights } from './office'
import { projectRights } from './projects'
import { boss, colleague, DETAIL, me, outsider, ROLE, SECRET, world } from './records'
import type { Rule } from './rules'
import { tradeRights } from './trade'

const table = [...customerRights, ...catalogueRights, ...tradeRights, ...projectRights, ...officeRights]
const all = operations().map((operation) => ({ ...operation, path: operation.path.replace('/Api/', '') }))

/** Gives the users of these tests every right but some. */
function grantAllBut(taken: string[]) {
  for (const { code, rights } of world.menus)
    rights[ROLE] = Object.values(RIGHT).filter((right) => !taken.includes(code + right))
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
async function answered({ answer }: (typeof all)[number], user: Person, input: Input) {
  try {
    const ask = { world, user, input, session, from: '', address: (key) => key } satisfies Ask
    return JSON.stringify(await answer(ask)) ?? ''
  } catch (error) {
    if (error instanceof Refusal) return
    throw error
  }
}

test.each(table.map((rule): [string, Rule] => [rule.path, rule]))(
  '%s is for those alone who have the right to it',
  async (path, { rights, send, sendSeen, whose }) => {
    const asked = all.filter((operation) => operation.path === path)
    expect(asked).not.toHaveLength(0)
    for (const operation of asked) {
      grantAllBut([])
      const answer = await answered(operation, me, send(me))
      expect(answer, 'the answer to the entitled user').toBeDefined()
      // Where the answer tells of the record, nobody else may be told of it; anything else is to be refused.
      const gets = async (user: Person, input: Input) => {
        const given = await answered(operation, user, input)
        return answer!.includes(SECRET) ? !!given?.includes(SECRET) : given !== undefined
      }
      const wrongly = []
      if (whose === 'own' && (await gets(colleague, send(me)))) wrongly.push('a colleague')
      if (whose !== 'new' && (await gets(outsider, send(me)))) wrongly.push('another firm')
      if (sendSeen && (await gets(me, sendSeen(me)))) wrongly.push('a user who may only see the record')
      grantAllBut(rights)
      if (rights.length && (await gets(me, send(me)))) wrongly.push('a user without the right')
      expect(wrongly.join(), 'who gets an answer besides').toBe('')

      if (!rights.length) continue
      const answeredRoles = []
      for (const role of world.roles) {
        grantAllBut([])
        const input = send(me)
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
  for (const field of textFields) Object.assign(field, onlyFor({ editors: [boss.id] }))
  const telling = []
  for (const { path, send } of table)
    for (const operation of all.filter((each) => each.path === path))
      if ((await answered(operation, me, send(me)))?.includes(DETAIL)) telling.push(path)
  textFields.forEach((field, i) => (field.confAccountFieldAuthorityList = before[i]))
  expect(telling).toEqual([])
})

test('every operation is in the table, or among those that take no right', () => {
  const known = new Set(table.map(({ path }) => path))
  const unknown = all.map(({ path }) => path).filter((path) => !known.has(path) && !takesNoRight(path))
  expect(unknown).toEqual([])
})

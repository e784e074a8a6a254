/**
 * A request for every operation, and the users who may send it. These tables say what tests expect; the server itself
 * decides by `store/rights.ts` and the checks in `api/`.
 */
import '../../api'
import { RIGHT } from '@/shared/rights'
import { operations, type Context, type Input, type Operation } from '../../store/area'
import type { User } from '../../store/firm'
import { transaction } from '../../store/transaction'
import { catalogueRules } from './catalogue'
import { customerRules } from './customers'
import { officeRules } from './office'
import { projectRules } from './projects'
import { TEST_ROLE, world } from './records'
import { tradeRules } from './trade'

export const rules = [...customerRules, ...catalogueRules, ...tradeRules, ...projectRules, ...officeRules]

export const allOperations = operations().map((operation) => ({
  ...operation,
  path: operation.path.replace('/Api/', ''),
}))

/** Returns the operations of a path, which may have several methods. */
export const operationsAt = (path: string) => allOperations.filter((operation) => operation.path === path)

const session = { open() {}, closeOthers() {}, confirm() {}, useConfirmation: () => true }

/** Returns the result of an operation for a user; call it within a `transaction`, as the server does. */
export const resultOf = ({ handler }: Operation, user: User, input: Input) =>
  handler({ world, user, input, session, clientAddress: '', fileUrl: (key) => key } satisfies Context)

/** Runs a test and undoes all its changes, since the tests share the world. */
export async function undone(test: () => Promise<void>) {
  const end = new Error('The test has passed')
  await transaction(async () => {
    await test()
    throw end
  }).catch((error: unknown) => {
    if (error !== end) throw error
  })
}

/** Gives the test users all rights except these. */
export function grantAllBut(taken: string[]) {
  for (const { code, rights } of world.menus)
    rights[TEST_ROLE] = Object.values(RIGHT).filter((right) => !taken.includes(code + right))
}

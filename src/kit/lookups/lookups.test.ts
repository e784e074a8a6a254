/*
 * Runs the operations of the test server, each in a transaction, notes the paths that changed data
 * and expects `lookupOf` to know each of them.
 */
import { expect, test } from 'vitest'
import { hasChanges, transaction } from '../../../server/store/transaction'
import { grantAllBut, operationsAt, resultOf, rules } from '../../../server/testing/operations'
import { me } from '../../../server/testing/operations/records'
import { lookupOf } from '.'

test('every operation that changes data tells what has become of it after a lost reply', async () => {
  grantAllBut([])
  const changing = new Set<string>()
  for (const { path, makeRequest } of rules)
    for (const operation of operationsAt(path)) {
      const request = makeRequest(me)
      await transaction(async () => {
        await resultOf(operation, me, request)
        if (hasChanges()) changing.add(path)
      }).catch(() => {})
    }
  const isUnknown = (path: string) => !lookupOf(`Api/${path.replace(/:\w+/g, '1')}`)
  expect([...changing].filter(isUnknown)).toEqual([])
  // Without this the test would also pass if no operation had run through, because the list of
  // unknown paths would then be empty.
  expect(changing.size).toBeGreaterThan(80)
})

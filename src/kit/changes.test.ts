import { expect, test } from 'vitest'
import { hasChanges, transaction } from '../../server/store/transaction'
import { grantAllBut, operationsAt, resultOf, rules } from '../../server/testing/operations'
import { me } from '../../server/testing/operations/records'
import { isChange } from './changes'

/** Preparations of an approval, which nobody else sees. */
const HARMLESS = ['approval/deleteFields']

test('the app knows every operation that changes data', async () => {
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
  const isUnknown = (path: string) => !isChange(`Api/${path.replace(/:\w+/g, '1')}`)
  expect([...changing].filter(isUnknown)).toEqual(HARMLESS)
  expect(changing.size).toBeGreaterThan(80)
})

test('operations that only read are not taken for changes', () => {
  const reading = rules.map(({ path }) => path).filter((path) => /\/(query|find|get|check)[^/]*$/.test(path))
  expect(reading.filter((path) => isChange(`Api/${path}`))).toEqual([])
  expect(reading.length).toBeGreaterThan(80)
})

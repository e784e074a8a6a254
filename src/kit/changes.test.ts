// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { hasChanges, transaction } from '../../server/store/transaction'
import { grantAllBut, operationsAt, resultOf, rules } from '../../server/testing/operations'
import { me } from '../../server/testing/operations/records'
import { isChange, sendChange, upToDate } from './changes'

/** Preparations of an approval, which nobody else sees. */
const HARMLESS = ['approval/deleteFields']

// Runs each operation as `me` in a transaction and collects the paths after which `hasChanges()`
// holds. An operation that throws is skipped, so it never reaches the set.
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
  // `isChange` tests real paths, so placeholders become a number: `:id` turns into `1`.
  const isUnknown = (path: string) => !isChange(`Api/${path.replace(/:\w+/g, '1')}`)
  expect([...changing].filter(isUnknown)).toEqual(HARMLESS)
  // Failures are swallowed above, so this makes sure that enough operations really ran.
  expect(changing.size).toBeGreaterThan(80)
})

test('operations that only read are not taken for changes', () => {
  const reading = rules.map(({ path }) => path).filter((path) => /\/(query|find|get|check)[^/]*$/.test(path))
  expect(reading.filter((path) => isChange(`Api/${path}`))).toEqual([])
  // Without enough paths, the empty result above would prove nothing.
  expect(reading.length).toBeGreaterThan(80)
})

test('a reply from before several changes is requested again once, unless it has been replaced', async () => {
  vi.useFakeTimers()
  const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
  const takes = (ms: number) => sendChange(() => wait(ms).then(() => ({ ret: { code: 200 } })))
  let stored = 0
  const read = vi.fn(async () => {
    // Taken before the wait, so that the reply shows the state when the request was sent.
    const reply = stored
    await wait(1000)
    return { reply }
  })
  // Both reads start at 0 ms with 0 stored and reply at 1000, after the first change has ended.
  // The newest then waits until the last ends at 2500 and reads 3; the replaced one keeps 0. That
  // makes three reads.
  for (const ms of [500, 1500, 2500]) takes(ms).then(() => stored++)
  const [newest, replaced] = [upToDate(read), upToDate(read, () => false)]
  await vi.runAllTimersAsync()
  expect([await newest, await replaced]).toEqual([{ reply: 3 }, { reply: 0 }])
  expect(read).toHaveBeenCalledTimes(3)

  // A change without a reply does not delay others until it fails.
  takes(30_000)
  // This one ends before the read replies at 1000 ms, which makes the reply outdated. The wait for
  // the other stops after 3000 ms, and the second read takes 1000: about 5000 in all.
  takes(500)
  const start = Date.now()
  const patient = upToDate(read).then(() => Date.now() - start)
  await vi.runAllTimersAsync()
  expect(await patient).toBeLessThan(6000)
  vi.useRealTimers()
})

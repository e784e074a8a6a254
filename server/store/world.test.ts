/*
 * Guards the start and the search against slow code. It compares the work done at two sizes of
 * sample data, starts the server at very small and large sizes, and times one search over a
 * greatly enlarged table.
 */
import { expect, test } from 'vitest'
import { signedIn, testApp } from '../testing'
import { recordModuleOf } from './module'

const METHODS = [
  'every',
  'filter',
  'find',
  'findIndex',
  'findLast',
  'findLastIndex',
  'flatMap',
  'forEach',
  'includes',
  'indexOf',
  'map',
  'reduce',
  'some',
] as const

/** Returns how many list entries are visited while the sample records are created. */
function steps(scale: number) {
  let count = 0
  const originals = METHODS.map((name) => [name, Array.prototype[name]] as const)
  const put = (methods: object) => Object.assign(Array.prototype, methods)
  put(
    Object.fromEntries(
      originals.map(([name, method]) => [
        name,
        function (this: unknown[], ...given: never[]) {
          // Adds the whole length even where `find` or `some` stops early, so the count is an
          // upper bound that doesn't depend on the machine's speed.
          count += this.length
          return (method as (...given: never[]) => unknown).apply(this, given)
        },
      ]),
    ),
  )
  try {
    testApp({ scale })
  } finally {
    // The patched methods serve the whole process, so they are put back even if the start fails.
    put(Object.fromEntries(originals))
  }
  return count
}

test('the work at the start grows in proportion to the sample data', () => {
  // Work in proportion plus a fixed part stays below 4; comparing every record with every other
  // would approach 16.
  expect(steps(4) / steps(1)).toBeLessThan(4)
}, 60_000)

test('the server starts with little and with much sample data, without duplicate titles', () => {
  for (const scale of [0.04, 0.1, 0.15, 0.5, 20]) expect(() => testApp({ scale }), `scale ${scale}`).not.toThrow()
}, 60_000)

test('ten thousand records are searched quickly', async () => {
  const app = testApp()
  const table = app.world.table(recordModuleOf('customer')!)
  // Adds 50 copies of each customer without its id: 200 customers would become 10,200.
  for (const { id, ...record } of table.all()) for (let i = 0; i < 50; i++) table.add({ ...record, followers: [id] })
  const page = await signedIn(app, 'admin')
  // Processor time, since the machine may be busy.
  const start = process.cpuUsage()
  const { data } = await page.json('Api/customer/queryList', { seachkey: '照明', pageListType: 1 })
  // `cpuUsage` counts microseconds, so the limit is 500 milliseconds.
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(500)
  // Makes sure that the timed search really found many records.
  expect(data.total).toBeGreaterThan(100)
})

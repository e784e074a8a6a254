import { expect, test } from 'vitest'
import { signedIn, testApp } from '../testing'
import { recordModuleOf } from './module'

const WALKS = [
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

/** How many entries of lists are gone through while the sample records are made. */
function steps(scale: number) {
  let count = 0
  const own = WALKS.map((name) => [name, Array.prototype[name]] as const)
  const put = (walks: object) => Object.assign(Array.prototype, walks)
  put(
    Object.fromEntries(
      own.map(([name, walk]) => [
        name,
        function (this: unknown[], ...given: never[]) {
          count += this.length
          return (walk as (...given: never[]) => unknown).apply(this, given)
        },
      ]),
    ),
  )
  try {
    testApp({ scale })
  } finally {
    put(Object.fromEntries(own))
  }
  return count
}

test('four times the records take four times the work at the start, not their square', () => {
  expect(steps(4) / steps(1)).toBeLessThan(4)
}, 60_000)

test('twenty times the sample data has no two new records of one title, which would stop the start', () => {
  expect(() => testApp({ scale: 20 })).not.toThrow()
}, 60_000)

test('ten thousand records are listed and searched without a wait', async () => {
  const app = testApp()
  const table = app.world.table(recordModuleOf('customer')!)
  for (const { id, ...record } of table.all()) for (let i = 0; i < 50; i++) table.add({ ...record, followers: [id] })
  const page = await signedIn(app, 'admin')
  // Processor time: the machine may be busy with other things.
  const start = process.cpuUsage()
  const { data } = await page.json('Api/customer/queryList', { seachkey: '照明', pageListType: 1 })
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(500)
  expect(data.total).toBeGreaterThan(100)
})

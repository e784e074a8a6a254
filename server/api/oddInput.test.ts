/*
 * Runs the operations with odd and with very large input, and expects that none of them crashes or
 * takes long. `namesOf` first runs an operation with a proxy that records which parameters it
 * reads. The tests then put one value into all of these parameters and call the handler directly,
 * through `failureOf`. The calls share one `world`.
 */
import { expect, test } from 'vitest'
import { operations, type Context, type Input, type Operation } from '../store/area'
import { recordModuleOf } from '../store/module'
import { Refusal } from '../store/outcome'
import { dayFromNow, testApp } from '../testing'

const { world } = testApp({ sendSms: () => undefined })
const session = { open() {}, closeOthers() {}, confirm() {}, useConfirmation: () => true }

/** Returns the error with which an operation fails. Refusals are expected. */
async function failureOf({ handler }: Operation, input: Input) {
  try {
    await handler({
      world,
      user: world.user(101)!,
      input,
      session,
      clientAddress: '',
      fileUrl: (key) => key,
    } satisfies Context)
  } catch (error) {
    // A refusal gives undefined, just as success does; what remains is an unexpected error.
    if (!(error instanceof Refusal)) return error
  }
}

const KNOWN = {
  id: 1,
  ids: '1',
  businessCode: '1002',
  businessId: 1,
  customerId: 1,
  demandId: 1,
  workflowId: 1,
  month: dayFromNow(0),
  year: dayFromNow(0),
}

/** Returns the names of the parameters that an operation reads. */
async function namesOf(operation: Operation) {
  // The fields of the module are added up front, because the run below ends at the first refusal
  // and may not get as far as reading them.
  const names = new Set(recordModuleOf(operation.path.split('/')[2])?.fields.map(({ formCode }) => formCode))
  await failureOf(
    operation,
    new Proxy<Input>(
      { ...KNOWN },
      {
        get(known, name) {
          names.add(String(name))
          // Returning the known values lets the operation run further and so reveal more names.
          return known[String(name)]
        },
      },
    ),
  )
  return [...names]
}

// `constructor` is found on plain objects through their prototype, and the URL ends in an
// incomplete escape, on which `decodeURIComponent` throws.
test.each<[what: string, value: unknown]>([
  ['the name of a built-in property', 'constructor'],
  ['a malformed URL', 'http://x/store/%E0%A4%A'],
  ['a list of nulls', [null]],
  ['a list of empty records', [{}]],
  ['a record of invalid values', { type: {}, prov: 5, beginTime: 5, dicKey: [] }],
  ['a number', -1.5],
])('no operation crashes on %s', async (_, value) => {
  const failures: unknown[] = []
  for (const operation of operations()) {
    const odd = Object.fromEntries((await namesOf(operation)).map((name) => [name, value]))
    // The second call runs only if the first did not fail. There the known values replace the odd
    // ones of the same name, so that the operation gets past its lookups and meets the odd values
    // later.
    const failure = (await failureOf(operation, odd)) ?? (await failureOf(operation, { ...odd, ...KNOWN }))
    if (failure) failures.push(operation.path, failure)
  }
  expect(failures).toEqual([])
})

test.each<[what: string, value: unknown]>([
  ['a text of two million letters', 'x'.repeat(2_000_000)],
  ['a list of thirty thousand ids', Array(30_000).fill('1')],
  ['a record of twenty thousand values', Object.fromEntries(Array.from({ length: 20_000 }, (_, i) => [`a${i}`, '1']))],
  ['a very large number', Number.MAX_SAFE_INTEGER],
])(
  'no operation takes long for %s',
  async (_, value) => {
    const slow: unknown[] = []
    for (const operation of operations()) {
      const large = Object.fromEntries((await namesOf(operation)).map((name) => [name, value]))
      // The last input has a large search text and a parameter of an arbitrary name, with the
      // known values intact.
      for (const input of [large, { ...large, ...KNOWN }, { ...KNOWN, seachkey: value, anyName: value }]) {
        // Processor time, since the machine may be busy with other things.
        const start = process.cpuUsage()
        await failureOf(operation, input)
        // `cpuUsage` counts microseconds, so the limit of 300 ms is a difference of 300,000.
        const ms = process.cpuUsage(start).user / 1000
        if (ms > 300) slow.push(operation.path, ms)
      }
    }
    expect(slow).toEqual([])
  },
  60_000,
)

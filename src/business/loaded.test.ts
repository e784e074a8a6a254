// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { http } from '@/kit/http'
import { pagedList } from './list/pagedList'
import { startingWith, useLoaded } from './loaded'

/** The record on the server, and a request that reads it. Its reply takes longer than a change. */
let name: string
const read = async () => {
  // The name is taken before the wait, so a reply carries the state from when it was requested,
  // even if a change lands within the 20 ms.
  const now = name
  await new Promise((resolve) => setTimeout(resolve, 20))
  return now
}
async function change() {
  vi.stubGlobal('fetch', async () => ((name = '新'), Response.json({ code: 200 })))
  await http.json('Api/demand/edit', { id: 1 })
}

test('a reply that was requested before a change does not show the old state', async () => {
  name = '旧'
  const record = useLoaded(read)
  const list = pagedList(async () => ({ list: [{ id: await read() }] }))
  // Both reads have already taken '旧' when the change sets '新', so the expected result needs each
  // of them to be asked again.
  await Promise.all([record.load(), list.refresh(), change()])
  expect([record.data.value, list.state.rows]).toEqual(['新', [{ id: '新' }]])
})

test('an action does not fail because of a reload that was under way', async () => {
  let replies = 0
  // The first load yields 1 and the reload yields `undefined`, a failure. `settled` waits for that
  // reload, sees `failed` and loads once more, which yields 3.
  const record = useLoaded(async () => (await read(), ++replies === 2 ? undefined : replies))
  await record.load()
  record.load()
  expect(await record.settled()).toBe(true)
  expect(record.data.value).toBe(3)
})

test('a page that waits for its content gets it, also if it loads again in the meantime', async () => {
  const record = useLoaded(read)
  const first = record.load()
  record.load()
  // The second load outdates the first, whose promise then resolves with the second's.
  await first
  expect(record.data.value).toBe(name)
})

test('a page starts with what its opener knows, unless a change without a reply may have made it outdated', async () => {
  expect(await startingWith('已知', read)()).toBe('已知')
  // The change is stored although its request throws, so known content can no longer be relied on.
  vi.stubGlobal('fetch', async () => {
    name = '新'
    throw new TypeError('Failed to fetch')
  })
  await http.json('Api/demand/edit', { id: 1 })
  expect(await startingWith('已知', read)()).toBe('新')
})

/*
 * Checks how `useList` passes events between the window and the list, without a real window or
 * server. The fake page keeps the listeners that `useList` registers; a test plays the window by
 * calling them and awaiting the promise they return. Messages to the window are read from `told`,
 * and requests are recorded by the test's own fetch function.
 */
import { expect, test } from 'vitest'
import type { Page } from '@/kit/page'
import { useList } from './listFrame'

/** The page of a list, which records what the window is told. */
function listPage() {
  const listeners: Record<string, (payload?: object) => unknown> = {}
  // Holds just the last payload of each event, so a later message replaces the earlier one.
  const told: Record<string, object> = {}
  const page = {
    answers: () => {},
    sendToWindow(event: string, payload: object) {
      told[event] = payload
    },
    listen(event: string, fn: () => unknown) {
      listeners[event] = fn
    },
  } as unknown as Page
  return { page, listeners, told }
}

test('the window learns which filter is in force, and when it is cleared', async () => {
  const { page, listeners, told } = listPage()
  const filters: unknown[] = []
  useList(
    page,
    () => '1003',
    async (_, { filter }) => {
      filters.push(filter)
      return {}
    },
  )
  const [queryKeys, queryNames] = [{ chargeUser: [7] }, { chargeUser: ['程越'] }]
  await listeners.setFilterOptionEvent({ formData: queryKeys, tableData: queryNames })
  expect(told.setFilterOptionEventToWin).toEqual({ queryKeys, queryNames })
  await listeners.commonAddSuccessEvent()
  expect(told.setFilterOptionEventToWin).toEqual({ queryKeys: {}, queryNames: {} })
  expect(filters).toEqual([queryKeys, {}])
})

test("a new record of the list's module reloads it from the top; others keep the search and position", async () => {
  const { page, listeners } = listPage()
  const requests: unknown[] = []
  const { ask, more, state } = useList(
    page,
    () => '1003',
    async ({ page: number }, { search }) => {
      requests.push([number, search])
      return {
        list: Array.from({ length: 10 }, (_, i) => ({ id: number * 10 + i })),
        total: 45,
        totalPage: 5,
      }
    },
  )
  await ask('search', { search: '电源' })
  await more()
  // A record of another module only refreshes: pages 1 and 2 are requested again, with the search
  // kept.
  await listeners.commonAddSuccessEvent({ businessCode: '1013' })
  expect(state.rows).toHaveLength(20)
  await listeners.commonAddSuccessEvent({ businessCode: '1003' })
  // Without a payload the module is unknown, which counts as the list's own, so this starts again
  // from page 1 without the search.
  await listeners.commonAddSuccessEvent()
  expect(requests.slice(2)).toEqual([
    [1, '电源'],
    [2, '电源'],
    [1, ''],
    [1, ''],
  ])
})

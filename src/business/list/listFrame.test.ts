import { expect, test } from 'vitest'
import type { Page } from '@/kit/page'
import { useList } from './listFrame'

test("a new record of the list's module reloads it from the top; others keep the search and position", async () => {
  const listeners: Record<string, (payload?: object) => unknown> = {}
  const page = {
    answers: () => {},
    sendToWindow: () => {},
    listen: (event: string, fn: () => unknown) => {
      listeners[event] = fn
    },
  } as unknown as Page
  const requests: unknown[] = []
  const { ask, more, state } = useList(
    page,
    () => '1003',
    async (number, { search }) => {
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
  await listeners.commonAddSuccessEvent({ businessCode: '1013' })
  expect(state.rows).toHaveLength(20)
  await listeners.commonAddSuccessEvent({ businessCode: '1003' })
  await listeners.commonAddSuccessEvent()
  expect(requests.slice(2)).toEqual([
    [1, '电源'],
    [2, '电源'],
    [1, ''],
    [1, ''],
  ])
})

// @vitest-environment happy-dom
import { describe, expect, it, vi } from 'vitest'
import { watch } from 'vue'
import { reloadPages, sendChange } from '@/kit/changes'
import { pagedList, type AjaxResult, type ListRow, type Paging, type Terms } from './pagedList'

const ids = (list: { state: { rows: ListRow[] } }) => list.state.rows.map(({ id }) => id)
/**
 * Both ends are included. If `to` lies below `from`, the result is empty: page 4 of 25 records
 * asks for 31 to 25 and gets no rows.
 */
const numbers = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, i) => from + i)

/** A server with records whose requests can fail. */
function server(records: number[], size = 10) {
  const requests: [number, Terms][] = []
  // Tests change this object between requests: `down` fails every request, `downFrom` those from
  // that page on, and `sent` holds replies back until it resolves.
  const sample = { records, requests, down: false, downFrom: Infinity, sent: Promise.resolve() }
  const list = pagedList(async ({ page }, terms) => {
    requests.push([page, terms])
    if (sample.down || page >= sample.downFrom) return undefined
    // The rows are chosen before the wait for `sent`, so a reply that is held back shows the
    // records as they were when it was requested.
    const found = sample.records.filter((id) => String(id).includes(terms.search))
    await sample.sent
    return {
      list: found.slice((page - 1) * size, page * size).map((id) => ({ id })),
      total: found.length,
      totalPage: Math.ceil(found.length / size),
    }
  })
  return { sample, list, pages: () => requests.map(([page]) => page) }
}

describe('paging', () => {
  it('stops after the last page', async () => {
    const { list, pages } = server(numbers(1, 25))
    await list.ask('refresh')
    // Two of the five calls load pages 2 and 3; the other three must not send anything.
    for (let i = 0; i < 5; i++) await list.more()
    expect(ids(list)).toEqual(numbers(1, 25))
    expect(pages()).toEqual([1, 2, 3])
  })

  it('knows the total by either of its names', async () => {
    for (const total of [{ total: 30 }, { totalResult: '30' }]) {
      const list = pagedList(async () => ({ list: [{ id: 1 }], ...total }))
      await list.refresh()
      expect(list.state.total).toBe(30)
    }
  })

  // `more` also loads the first page if nothing has been asked for yet. The list is complete with
  // page 3 of 3, so the fourth call leaves the 25 rows alone.
  it('relies on the number of pages if the server sends no total', async () => {
    const list = pagedList(async ({ page }) => ({
      list: numbers(page * 10 - 9, Math.min(page * 10, 25)).map((id) => ({ id })),
      totalPage: 3,
    }))
    const seen = []
    for (let i = 0; i < 4; i++) {
      await list.more()
      seen.push([list.state.rows.length, list.state.isComplete])
    }
    await list.refresh()
    expect([...seen, list.state.rows.length]).toEqual([[10, false], [20, false], [25, true], [25, true], 25])
  })

  it('continues until an empty page if the server sends neither', async () => {
    const fetchPage = vi.fn(async ({ page }: Paging) => ({
      list: numbers(page * 10 - 9, Math.min(page * 10, 25)).map((id) => ({ id })),
    }))
    const list = pagedList(fetchPage)
    for (let i = 0; i < 6; i++) await list.more()
    expect(ids(list)).toEqual(numbers(1, 25))
    expect(list.state.total).toBe(25)
    // Three pages bring 10, 10 and 5 rows. A short page does not count as the end; only the empty
    // fourth one does, and the last two calls send nothing.
    expect(fetchPage).toHaveBeenCalledTimes(4)
  })

  // Both rows have the id `undefined`, which must not make the second a duplicate of the first.
  it('shows all rows of a server that sends no ids', async () => {
    const list = pagedList(async () => ({ list: [{}, {}] as ListRow[], totalPage: 1 }))
    await list.ask('refresh')
    expect(list.state.rows).toHaveLength(2)
  })

  it('retries a failed page and keeps the rows in the meantime', async () => {
    const { sample, list } = server(numbers(1, 25))
    await list.ask('refresh')
    sample.down = true
    await list.more()
    expect(list.state.failed).toBe(true)
    expect(ids(list)).toEqual(numbers(1, 10))
    sample.down = false
    // The failed page does not count as loaded, so page 2 is requested again instead of page 3.
    await list.more()
    expect(ids(list)).toEqual(numbers(1, 20))
  })

  it('loads again after a lost reply, also if it has failed or found nothing', async () => {
    const { sample, list } = server([])
    sample.down = true
    await list.ask('refresh')
    sample.down = false
    reloadPages()
    // `reloadPages` is not awaited here, so the test polls until the reply has arrived.
    await vi.waitFor(() => expect(list.state.total).toBe(0))
    sample.records = [1]
    reloadPages()
    await vi.waitFor(() => expect(ids(list)).toEqual([1]))
  })

  it('never appends to rows of an older search', async () => {
    const { sample, list } = server(numbers(1, 45))
    await list.ask('refresh')
    await list.more()
    sample.down = true
    await list.ask('search', { search: '4' })
    sample.down = false
    // The rows shown still belong to the old search, so this has to load page 1 of the new one and
    // replace them. Ten of the 45 ids contain a 4, which is exactly one page.
    await list.more()
    expect(ids(list)).toEqual([4, 14, 24, 34, 40, 41, 42, 43, 44, 45])
  })

  it('marks rows as outdated after a new search, but not after a failed refresh', async () => {
    const { sample, list, pages } = server(numbers(1, 45))
    await list.ask('refresh')
    await list.more()
    sample.down = true
    await list.ask('refresh')
    expect(list.state.outdated).toBe(false)
    sample.down = false
    await list.more()
    // The failed refresh has requested page 1, but the rows of pages 1 and 2 are still valid, so
    // `more` goes on with page 3.
    expect(pages()).toEqual([1, 2, 1, 3])

    sample.down = true
    await list.ask('search', { search: '4' })
    expect(list.state.outdated).toBe(true)
    sample.down = false
    await list.ask('refresh')
    expect(list.state.outdated).toBe(false)
  })

  it('does not retry a failing page on every scroll event', async () => {
    vi.useFakeTimers()
    const { sample, list, pages } = server(numbers(1, 25))
    await list.ask('refresh')
    sample.down = true
    // The first call requests page 2 and fails; the other 49 come without any time passing on the
    // fake clock and must not repeat it. After 5 seconds a new attempt is allowed.
    for (let i = 0; i < 50; i++) await list.nearEnd()
    expect(pages()).toEqual([1, 2])
    vi.advanceTimersByTime(5000)
    sample.down = false
    await list.nearEnd()
    expect(ids(list)).toEqual(numbers(1, 20))
    vi.useRealTimers()
  })

  it('shows a record once if others were added in the meantime', async () => {
    const { sample, list } = server(numbers(1, 25))
    await list.ask('refresh')
    // Record 99 pushes the others back by one, so page 2 now begins with record 10, which is
    // already shown and must be dropped. Record 99 does not appear, as page 1 is not replaced.
    sample.records = [99, ...sample.records]
    for (let i = 0; i < 3; i++) await list.more()
    expect(ids(list)).toEqual(numbers(1, 25))
  })

  // Deleted rows move the later ones forward. With pages of 10 and two of them loaded, records 21
  // to 23 slip onto page 2, and page 3 starts with 24, so simply requesting the next page would
  // miss three rows. With pages of 20, the same happens to 41 to 43.
  describe.each([10, 20])('misses none of 62 rows in pages of %i', (size) => {
    const gone = [3, 4, 12]
    const remaining = numbers(1, 62).filter((id) => !gone.includes(id))

    it('after some were deleted', async () => {
      const { sample, list } = server(numbers(1, 62), size)
      await list.ask('refresh')
      await list.more()
      sample.records = remaining
      // The ids are passed as strings although the rows hold numbers; `remove` has to match both.
      for (const id of gone) list.remove(String(id))
      expect(list.state.total).toBe(59)
      while (!list.state.isComplete) await list.more()
      expect(ids(list)).toEqual(remaining)
    })

    it('if some are deleted while the next page is loading', async () => {
      const { sample, list } = server(numbers(1, 62), size)
      await list.ask('refresh')
      let arrive = () => {}
      sample.sent = new Promise((resolve) => {
        arrive = resolve
      })
      // This reply is fixed before the records change. With pages of 10 it still contains record
      // 12, which is removed while the reply is on its way or just arriving and must not come
      // back.
      const loading = list.more()
      sample.records = remaining
      await sendChange(async () => ({ ret: { code: 200 } }))
      arrive()
      for (const id of gone) list.remove(id)
      await loading
      while (!list.state.isComplete) await list.more()
      expect(ids(list)).toEqual(remaining)
    })

    it('if shown ones no longer match the filter, also after a failure', async () => {
      const { sample, list } = server(numbers(1, 62), size)
      await list.ask('refresh')
      sample.records = remaining
      sample.downFrom = 2
      await list.more()
      sample.downFrom = Infinity
      while (!list.state.isComplete) await list.more()
      // Records on the first page stay although they no longer match, so 61 rows are shown with
      // pages of 10 and 62 with pages of 20. They are sorted because rows that had slipped forward
      // may be appended out of order.
      expect(ids(list).toSorted((a, b) => Number(a) - Number(b))).toEqual(
        numbers(1, 62).filter((id) => id <= size || remaining.includes(id)),
      )
      // The server reports 59, fewer than the rows shown, so the total has to follow the rows.
      expect(list.state.total).toBe(list.state.rows.length)
    })
  })

  it('refreshes all visible pages in one update and continues from there', async () => {
    const { sample, list, pages } = server(numbers(1, 45))
    await list.ask('search', { search: '' })
    await list.more()
    sample.records = [99, ...sample.records.filter((id) => id !== 3)]
    const updates: number[] = []
    const stop = watch(
      () => list.state.rows,
      (rows) => updates.push(rows.length),
      { flush: 'sync' },
    )
    await list.refresh()
    stop()
    expect(updates).toEqual([20])
    expect(pages()).toEqual([1, 2, 1, 2])
    expect(ids(list)).toEqual([99, ...numbers(1, 20).filter((id) => id !== 3)])
    for (let i = 0; i < 4; i++) await list.more()
    expect(ids(list)).toEqual(sample.records)
  })

  it('keeps all rows if one of several pages fails to refresh', async () => {
    const { sample, list } = server(numbers(1, 45))
    for (let i = 0; i < 3; i++) await list.more()
    sample.records = numbers(100, 145)
    sample.downFrom = 2
    await list.refresh()
    // Page 1 did arrive with new records, but mixing them with old rows of pages 2 and 3 could
    // lose or repeat some, so nothing is replaced.
    expect([ids(list), list.state.failed]).toEqual([numbers(1, 30), true])
    sample.downFrom = Infinity
    await list.more()
    // The next page is still the fourth, which now holds records 130 to 139.
    expect(ids(list)).toEqual([...numbers(1, 30), ...numbers(130, 139)])
  })

  it('keeps its rows if a later page is empty', async () => {
    const answers = [
      { list: [{ id: 1 }], total: 11, totalPage: 2 },
      { list: undefined, total: 0, totalPage: 0 },
    ]
    const list = pagedList(async () => answers.shift())
    await list.ask('refresh')
    await list.more()
    expect([ids(list), list.state.total]).toEqual([[1], 11])
  })
})

it('ignores outdated replies, in whatever order they arrive', async () => {
  const waiting: ((result: AjaxResult<ListRow>) => void)[] = []
  const list = pagedList<ListRow>(
    () =>
      new Promise((resolve) => {
        waiting.push(resolve)
      }),
  )
  const answer = (i: number, id: number) => waiting[i]({ list: [{ id }], total: 30, totalPage: 3 })

  const first = list.ask('refresh')
  answer(0, 1)
  await first
  const later = [list.more(), list.more(), list.ask('search', { search: 'a' }), list.ask('search', { search: 'ab' })]
  // The requests are the refresh, page 2 and the two searches: the second `more` sends none while
  // page 2 is loading.
  expect(waiting).toHaveLength(4)
  answer(2, 3)
  // The timer lets all pending promises settle first. If the search for "a" were finished by its
  // own outdated reply, the check below would run too early and still find record 1.
  setTimeout(() => {
    answer(3, 4)
    answer(1, 2)
  })
  // A search that has been overtaken resolves only when the reply to the latest one is in place.
  await later[2]
  expect(ids(list)).toEqual([4])
  await Promise.all(later)
  expect(ids(list)).toEqual([4])
  expect(list.state.loading).toBe(false)
})

// Each case lists the trigger, the terms given with it and the terms expected afterwards. A new
// filter replaces the old one instead of being merged with it, while a new kind clears both filter
// and search.
it.each([
  ['refresh', {}, { filter: { a: 1 }, search: 'x', kind: 0 }],
  ['search', { search: 'y' }, { filter: { a: 1 }, search: 'y', kind: 0 }],
  ['filter', { filter: { b: 2 } }, { filter: { b: 2 }, search: 'x', kind: 0 }],
  ['kind', { kind: 2 }, { filter: {}, search: '', kind: 2 }],
  ['renew', {}, { filter: {}, search: '', kind: 0 }],
] as const)('%s leaves in force what it should', async (trigger, given, terms) => {
  // All requests fail here, yet the terms still change: they follow what was asked, not what was
  // answered.
  const list = pagedList(async () => undefined)
  await list.ask('filter', { filter: { a: 1 }, search: 'x' })
  await list.ask(trigger, given)
  expect(list.state.terms).toEqual(terms)
})

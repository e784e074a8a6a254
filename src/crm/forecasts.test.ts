/*
 * Checks which kinds of forecast lists the menus offer, how months and totals become columns, and
 * how the filter keeps its choices between calls. The filter tests run `findTerms` against a
 * mocked page whose replies depend on the requested path. Since `findTerms` keeps state, each test
 * creates its own server, and the order of the `find` calls within a test matters. The numbers
 * passed to `find` are places in `kinds`, which follows the order of `ALL`.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { createFields } from '@/shared/fieldConf'
import { setPrefs } from '@/kit/prefs'
import type { AccountMenu } from '@/shared/rights'
import { withGroups, withTotals } from './forecastColumns'
import { findTerms } from './forecastTerms'
import { offeredKinds } from './forecasts'

/**
 * `rights` is the number of functions in the menu; 0 makes a module that is listed but can't be
 * opened.
 */
const menu = (businessCode: string, rights = 1, appIfEnabled = '1') =>
  ({ businessCode, appIfEnabled, menuFunList: Array(rights).fill({ funId: 1 }) }) as AccountMenu
const ALL = ['1043', '1047', '1042', '1046'].map((code) => menu(code))

it.each([
  ['all of them', ALL, ['1043', '1047', '1042', '1046']],
  ['one', [menu('1043')], ['1043', '1047']],
  ['another', [menu('1047')], ['1042', '1046']],
  ['one that is switched off', [menu('1043', 1, '0'), menu('1042')], ['1042', '1046']],
  [
    'those that a sales user may open',
    [menu('1043'), menu('1047'), menu('1042', 0), menu('1046', 0)],
    ['1043', '1047'],
  ],
  ['none', [], []],
])('of the forecast modules, %s offer their kinds of list', (_, menus, codes) => {
  expect(offeredKinds(menus).map(({ code }) => code)).toEqual(codes)
})

it('adds up the existing months', () => {
  // 5 + 7 = 12: the null of the second month and the absent months add nothing.
  const row = { id: 1, r1ForecastAmount: 5, r3ForecastAmount: 7, r3ForecastTotalCash: 1.5, r2ForecastAmount: null }
  expect(withTotals(row)).toMatchObject({ totalForecastAmount: 12, totalForecastTotalCash: 1.5 })
})

it("adds three columns below each period and two below the total, with the server's names if present", () => {
  // The one son from the server takes the first place, so its name replaces the default there
  // while the price and the sum keep theirs.
  const son = createFields({ fieldCode: 'r1ForecastAmount', fieldName: '颗数' })
  const [period, total] = withGroups([
    createFields({ fieldCode: 'r1', fieldName: '1月', fieldType: '11', sonFields: [son] }),
    createFields({ fieldCode: 'statistics', fieldName: '合计', fieldType: '8' }),
  ])
  expect(period.sonFields!.map(({ fieldName, tableCode }) => [fieldName, tableCode])).toEqual([
    ['颗数', 'r1ForecastAmount'],
    ['单价', 'r1ForecastPrice'],
    ['金额', 'r1ForecastTotalCash'],
  ])
  expect(total.sonFields!.map(({ tableCode }) => tableCode)).toEqual(['totalForecastAmount', 'totalForecastTotalCash'])
})

describe('the filter of a list of forecasts', () => {
  const kinds = offeredKinds(ALL)
  // The current month is recognised by its label, not by the clock, so the expected key stays the
  // same whenever the tests run.
  const months = [
    { key: '2026-05-01', value: '2026-05' },
    { key: '2026-06-01', value: '本月' },
  ]
  const others = [{ key: 104, value: '程越' }]
  const me = { key: 102, value: '陆知遥' }

  /** A server with months and users. Records the last filter that the window received. */
  function server(people = [...others, me]) {
    // The current user is last in the default list, so the tests can show that they are moved
    // ahead of the others.
    const sendToWindow = vi.fn()
    const ajaxGet = vi.fn(async (path: string) => ({
      code: 200,
      data: path.endsWith('getMonthList') ? months : { viewUserAuthorityList: people },
    }))
    return {
      ajaxGet,
      // The filter is the second argument of `sendToWindow`, after the name of the message.
      lastFilter: () => sendToWindow.mock.lastCall?.[1],
      find: findTerms({ ajaxGet, sendToWindow } as never, kinds),
    }
  }
  // `findTerms` reads the user once, when it is created, so this must be set before `server()` is
  // called.
  beforeEach(() => setPrefs('userInfo', { id: 102 }))

  it('starts with the current user and month', async () => {
    const { find, lastFilter } = server()
    expect((await find(0, {}))?.terms).toEqual({ month: '2026-06-01', createUserList: [102], pageListType: 1 })
    expect(lastFilter().fields[0].dictionaryList.map(({ dicValue }: { dicValue: string }) => dicValue)).toEqual([
      '全部',
      '我的',
      '程越',
    ])
  })

  it('starts with all users if the current user has no forecasts', async () => {
    expect((await server(others).find(0, {}))?.terms).toMatchObject({ createUserList: [] })
  })

  it('keeps the choices when a filter is cleared, and the user when the kind of list changes', async () => {
    const { find, lastFilter } = server()
    await find(0, {})
    const chosen = { month: '2026-05-01', createUserList: ['104'], pageListType: 1 }
    // The key is a string here and a number in the server's list; the choice must still be found
    // by name and is sent as given.
    expect((await find(0, { createUser: '104', month: '2026-05-01', productId: [1] }))?.terms).toEqual({
      ...chosen,
      productId: [1],
    })
    expect((await find(0, {}))?.terms).toEqual(chosen)
    expect(lastFilter()).toMatchObject({
      queryNames: { createUser: '程越' },
      resetQueryNames: { createUser: '我的', month: '本月' },
    })

    const year = `${new Date().getFullYear()}-01-01`
    // The second kind goes by year, so the chosen month gives way to the current year while user
    // 104 stays.
    expect(await find(1, {})).toMatchObject({
      columnTerms: { year, fieldAuthType: 1 },
      terms: { year, createUserList: ['104'] },
    })
    // This kind has no user filter, so the terms must not contain `createUserList` at all.
    expect((await find(3, {}))?.terms).toEqual({ year, pageListType: 1 })
  })

  it('ignores a kind of list that the user has left again before its choices have loaded', async () => {
    const { find, lastFilter } = server()
    await find(0, {})
    // Not awaited on purpose: the next call has to start while this one is still loading. That
    // call needs no request, since the choices of kind 0 are already known.
    const left = find(1, {})
    expect((await find(0, {}))?.terms).toMatchObject({ month: '2026-06-01' })
    expect(await left).toBeUndefined()
    // The overtaken call must not have sent its years to the window either.
    expect(lastFilter().queryNames.month).toBe('本月')
  })

  it('reloads choices that have failed to load', async () => {
    const { find, ajaxGet } = server()
    // Just the first request fails, the one for the months; the users load, but one missing reply
    // is enough to give up.
    ajaxGet.mockResolvedValueOnce(undefined as never)
    expect(await find(0, {})).toBeUndefined()
    expect(await find(0, {})).toBeDefined()
  })
})

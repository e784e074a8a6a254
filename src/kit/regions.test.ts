// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { conversion_address, getAddressCopy, provinces } from './regions'

const tree = [
  {
    regionCode: '1005',
    regionName: '广东省',
    subordinates: [
      {
        regionCode: '10050006',
        regionName: '深圳市',
        subordinates: [{ regionCode: '100500060002', regionName: '南山区' }],
      },
    ],
  },
]

/**
 * Picks the list by the part of the URL after `region/`. A path without a list still gets code
 * 200, only without data.
 */
const answers = (lists: Record<string, unknown>) =>
  vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async (url) => Response.json({ code: 200, data: lists[String(url).split('region/')[1]] }))

test('a region code is shown as the known names down to its level', async () => {
  // The first request fails.
  answers({ queryAll: tree }).mockRejectedValueOnce(new TypeError('Failed to fetch'))
  // Must precede the first lookup, which starts the load: the retry is set 2000 ms after the
  // failure, so advancing by 3000 ms covers it.
  vi.useFakeTimers()
  expect(getAddressCopy('1005')).toBe('')
  await vi.advanceTimersByTimeAsync(3000)
  vi.useRealTimers()
  expect(getAddressCopy('1005')).toBe('广东省')
  // Lookups try the whole code, then its first 8 and first 4 digits. So `100500070002` has no city
  // `10050007` and falls back to `1005`, and 15 digits skip the district. `0000` is zero as a
  // number and counts as text.
  const names = {
    '1005': '广东省',
    '10050006': '广东省深圳市',
    '100500060002': '广东省深圳市南山区',
    '100500060009': '广东省深圳市',
    '100500070002': '广东省',
    '100500': '广东省',
    '100500060002001': '广东省深圳市',
    '9999': '',
    '100': '',
    '': '',
    '0000': '0000',
    '科技园路 1 号': '科技园路 1 号',
  }
  expect(Object.fromEntries(Object.keys(names).map((code) => [code, getAddressCopy(code)]))).toEqual(names)
  provinces.value = [{ regionCode: '1005', regionName: '广东' }]
  expect(getAddressCopy('100500060002')).toBe('广东')
})

test('region names are loaded level by level, and a missing level keeps the names above it', async () => {
  const city = tree[0].subordinates[0]
  const lists: Record<string, unknown> = {
    queryAllProvince: tree,
    '1005/queryCity': [city],
    '10050006/queryDistrict': city.subordinates,
  }
  const server = answers(lists)
  server.mockClear()
  expect(await conversion_address('')).toBe('')
  expect(server).toHaveBeenCalledTimes(0)
  expect(await conversion_address('10050006')).toBe('广东省深圳市')
  // One request for the provinces and one for the cities of `1005`.
  expect(server).toHaveBeenCalledTimes(2)
  expect(await conversion_address('100500060002')).toBe('广东省深圳市南山区')
  // The city request still succeeds, so its level just adds no name.
  delete lists['1005/queryCity']
  expect(await conversion_address(10050006)).toBe('广东省')
})

import { expect, test } from 'vitest'
import { getQueryVariable, getUrlParamValue, GetRequest, parseParam } from './query'

test('a record is converted to a query and back', () => {
  expect(parseParam({ type: 'task', id: 5, taskProjectId: 7 })).toBe('type=task&id=5&taskProjectId=7')
  expect(parseParam({ ids: [1, { a: '微 尔' }], to: { x: 0 } })).toBe('ids[0]=1&ids[1].a=%E5%BE%AE%20%E5%B0%94&to.x=0')
  const record = { name: 'a&b=c+d 100%', empty: '' }
  expect(GetRequest(`?${parseParam(record)}`)).toEqual(record)
})

test('single parameters are read from a query', () => {
  const query = '?userId=4&Name=%E5%BE%AE&half=100%&flag'
  expect(['name', 'half', 'flag', 'user'].map((name) => getUrlParamValue(name, query))).toEqual([
    '微',
    '100%',
    null,
    null,
  ])
  expect(['Name', 'name', 'userId'].map((name) => getQueryVariable(query, name))).toEqual(['%E5%BE%AE', false, '4'])
})

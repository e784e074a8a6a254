/*
 * Pins down how visits turn durations and times into display texts, including empty input.
 */
import { expect, test } from 'vitest'
import { calcUseTime, endsOf } from './visits'

// 3599 seconds round up to 60 minutes, hence 1h0m; an empty text counts as zero and is raised to
// one minute.
test.each([
  [59, '1m'],
  [60, '1m'],
  [61, '2m'],
  [3599, '1h0m'],
  [3661, '1h2m'],
  [7199, '2h0m'],
  ['', '1m'],
])('a stay of %s seconds is shown as %s', (seconds, text) => {
  expect(calcUseTime(seconds)).toBe(text)
})

test('a visit has an arrival, and a departure once the user has left', () => {
  const arrival = { id: 1, customerId: 1, arriveTime: '2027-01-02 09:05:00', arriveLocation: '深圳' }
  const departure = { leaveTime: '2027-01-02 10:40:00', leaveLocation: '东莞' }
  const ends = (visit: object) => endsOf({ ...arrival, ...visit }).map(({ time, place }) => `${time} ${place}`)
  expect(ends(departure)).toEqual(['2027-01-02 09:05 深圳', '2027-01-02 10:40 东莞'])
  // Without a leave time the place is dropped too.
  expect(ends({ leaveLocation: '东莞' })[1].trim()).toBe('')
})

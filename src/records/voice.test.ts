/*
 * Checks that the shown length and the sent length of a voice note follow the same rounding and
 * cap.
 */
import { expect, test } from 'vitest'
import { lengthOf, voiceRecord } from './voice'

// 9001 ms round up to 10 s, while 75 s are cut to 60.
test.each([
  [0, '0:00'],
  [9000, '0:09'],
  [9001, '0:10'],
  [59_000, '0:59'],
  [59_001, '1:00'],
  [75_000, '1:00'],
])('a note of %s ms is %s long', (recordTime, text) => {
  expect(lengthOf({ recordTime })).toBe(text)
})

test('a short voice note is sent with two digits, the longest with sixty', () => {
  expect(voiceRecord({ samples: new Float32Array(), millisecond: 4200 }, 'fs:a', 'a')).toMatchObject({
    voiceName: 'a',
    recordTime: 4200,
    recordSecond: '05',
    recordPath: 'fs:a',
  })
  // 60.1 s round up to 61 and are then capped.
  expect(voiceRecord({ samples: new Float32Array(), millisecond: 60_100 }, 'fs:a', 'a').recordSecond).toBe(60)
})

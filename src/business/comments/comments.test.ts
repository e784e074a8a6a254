// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { setPrefs } from '@/kit/prefs'
import { commentTime, fileName, mentionMessage, saveBody } from './comments'
import { draftOf } from './drafts'
import { typedAt } from './mentions'

// Each row holds the text before, the text after and the expected position. In the second row the
// texts differ from index 0, so the new "@" is found there and not at 2. The third row gains two
// "@" at once, which counts as pasted, not typed.
test.each([
  ['麻烦', '麻烦@', 2],
  ['a@b', '@a@b', 0],
  ['', '@a@b', -1],
  ['@', '', -1],
  ['a', 'ab', -1],
])('typing one "@" opens the list of colleagues: "%s" to "%s"', (before, now, position) => {
  expect(typedAt(now, before)).toBe(position)
})

test('only colleagues whose names are still in the text are notified', () => {
  // One nickname is the beginning of another, so a plain prefix search could pick the wrong
  // colleague.
  const mentioned = [
    { id: 1, nickname: 'Lee' },
    { id: 2, nickname: '季舟' },
    { id: 3, nickname: '季舟行' },
  ]
  expect(mentionMessage({ businessCode: 1012, businessId: 8 }, '@Lee 请看', mentioned)).toMatchObject({
    businessIdStr: 8,
    ids: [1],
  })
  // The longest name is tried first, so id 3 matches and id 2 does not; "Lee" lacks its "@".
  expect(mentionMessage({ businessCode: 1012 }, '@季舟行 和 Lee', mentioned).ids).toEqual([3])
  // With this code the id comes from `chatId`, 9, whereas 1012 above takes `businessId`, 8.
  expect(mentionMessage({ businessCode: '1006', businessId: 8, chatId: 9 }, '', mentioned)).toMatchObject({
    businessIdStr: 9,
    ids: [],
  })
})

test('orders and tasks have their own keys', () => {
  // `businessId` is left out for an order, although it was given.
  expect(saveBody({ businessCode: '1025', businessId: 1, businessIdStr: 'SO-1' })).toEqual({
    businessCode: '1025',
    businessIdStr: 'SO-1',
    commentType: 0,
  })
  expect(saveBody({ businessCode: 1011, businessId: 1, projectId: 7 })).toEqual({
    businessCode: 1011,
    businessId: 1,
    id: 7,
  })
})

test('times and file names are shortened', () => {
  // A fixed date in midyear keeps the result independent of the day and time zone of the run.
  const now = new Date('2021-08-01')
  expect([commentTime('2021-03-07 14:05:33', now), commentTime('2020-12-31 09:30:00', now)]).toEqual([
    '03-07 14:05',
    '2020-12-31 09:30:00',
  ])
  // Shortening the first name would give 21 characters instead of 18, so it stays whole.
  expect([fileName('quarterly-plan.pdf'), fileName(`velmor_${'0123456789abcdef'.repeat(2)}.jpg`)]).toEqual([
    'quarterly-plan.pdf',
    'velmor_...0123456789abcde.jpg',
  ])
})

test('an unsent comment is kept for its user and record only', () => {
  const text = (userId: number, businessId: number) => {
    setPrefs('userId', userId)
    return draftOf({ businessCode: '1003', businessId }).text
  }
  text(101, 1).value = '样品已寄出'
  // The last call gets the same draft object from memory; the watcher that stores it has not run
  // yet.
  expect([text(101, 2).value, text(102, 1).value, text(101, 1).value]).toEqual(['', '', '样品已寄出'])
})

import { expect, test } from 'vitest'
import { withoutNulls, withPlainTimes } from './network'

test.each([
  ['keys without a value', '{"id":1,"name":null}', { id: 1 }],
  ['at every depth', '{"user":{"dept":{"id":3,"head":null}}}', { user: { dept: { id: 3 } } }],
  [
    'in every record of a list',
    '{"list":[{"id":1,"tag":null},{"id":2,"tag":"a"}]}',
    { list: [{ id: 1 }, { id: 2, tag: 'a' }] },
  ],
  ['but not items of a list', '[1,null,{"a":null}]', [1, null, {}]],
  [
    'and not empty values',
    '{"a":0,"b":"","c":false,"d":[],"e":{},"f":"null"}',
    { a: 0, b: '', c: false, d: [], e: {}, f: 'null' },
  ],
  ['also next to names that objects inherit', '{"constructor":null,"toString":1,"x":null}', { toString: 1 }],
])('null is removed: %s', (_, reply, kept) => expect(withoutNulls(JSON.parse(reply))).toStrictEqual(kept))

const local = new Date(2026, 2, 12, 13, 34)
test.each([
  ['ISO 8601', { createTime: local.toISOString() }, { createTime: '2026-03-12 13:34:00' }],
  [
    'a time zone without a colon',
    { endDate: local.toISOString().replace('Z', '+0000') },
    { endDate: '2026-03-12 13:34:00' },
  ],
  ['milliseconds', { createTime: local.getTime() }, { createTime: '2026-03-12 13:34:00' }],
  ['days', { expectDate: new Date(2026, 2, 12).getTime() }, { expectDate: '2026-03-12' }],
  [
    'but not other numbers and texts',
    { phone: 142000056781, text: '"2026-03-12T13:34"', recordTime: 12000 },
    undefined,
  ],
])('times are rewritten in the format of the pages: %s', (_, reply, rewritten = reply as never) =>
  expect(JSON.parse(withPlainTimes(JSON.stringify(reply)))).toEqual(rewritten),
)

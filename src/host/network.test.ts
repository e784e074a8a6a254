/*
 * Parses each reply from JSON text and compares the result of `withoutNulls` by strict equality,
 * so a key left behind as `undefined` would fail too.
 */
import { expect, test } from 'vitest'
import { withoutNulls } from './network'

// The first column only completes the test's title. Lists keep their `null` items, so
// `[1,null,{"a":null}]` still has three entries, with the last one emptied.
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

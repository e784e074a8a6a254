import { expect, test } from 'vitest'
import { withoutNulls } from './network'

test.each([
  ['a key without a value', '{"id":1,"name":null}', { id: 1 }],
  ['at every depth', '{"user":{"dept":{"id":3,"head":null}}}', { user: { dept: { id: 3 } } }],
  [
    'in each record of a list',
    '{"list":[{"id":1,"tag":null},{"id":2,"tag":"a"}]}',
    { list: [{ id: 1 }, { id: 2, tag: 'a' }] },
  ],
  ['but no place in a list', '[1,null,{"a":null}]', [1, null, {}]],
  [
    'and no value that is only empty',
    '{"a":0,"b":"","c":false,"d":[],"e":{},"f":"null"}',
    { a: 0, b: '', c: false, d: [], e: {}, f: 'null' },
  ],
  ['also beside names that objects have', '{"constructor":null,"toString":1,"x":null}', { toString: 1 }],
])('null is dropped: %s', (_, reply, kept) => expect(withoutNulls(JSON.parse(reply))).toStrictEqual(kept))

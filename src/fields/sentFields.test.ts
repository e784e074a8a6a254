// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { completeField } from '@/kit/fieldConfs'
import type { FieldConf } from '@/shared/fieldConf'
import { textOf } from './kinds'
import { moduleFields, readFields } from './moduleFields'

/**
 * All three codes are the same text, so cases can remove one or two and the record's value is
 * still stored under the remaining one.
 */
const industry: FieldConf = {
  fieldId: 10032003,
  fieldType: '3',
  fieldCode: 'industry',
  formCode: 'industry',
  tableCode: 'industry',
  fieldName: '行业',
  dictionaryList: [
    { dicKey: '1', dicValue: '电源' },
    { dicKey: '2', dicValue: '照明' },
  ],
}

/** Returns the label and the value that a form shows for a record with the industry 2. */
async function shown(sent: object) {
  // Keys given as `undefined` in `sent` overwrite those of `industry`, which is how a case takes a
  // property away.
  const confs = [completeField({ ...industry, ...sent })]
  const [field] = moduleFields(confs)
  return [field.label, textOf(field, readFields(confs, { industry: 2 })[field.key])]
}

// The stored 2 is a number while most option keys are texts, and both must match. Where no option
// supplies a text, the key "2" itself is shown instead of nothing, and a missing name gives an
// empty label.
test.each([
  ['all is there', {}, ['行业', '照明']],
  ['codes are numbers', { fieldType: 3, dictionaryList: [{ dicKey: 2, dicValue: '照明' }] }, ['行业', '照明']],
  ['a code is missing', { formCode: undefined }, ['行业', '照明']],
  ['all codes but one are missing', { formCode: undefined, fieldCode: undefined }, ['行业', '照明']],
  ['the name is missing', { fieldName: undefined }, ['', '照明']],
  ['an option has no text', { dictionaryList: [{ dicKey: '2' }] }, ['行业', '2']],
  ['an option has no key', { dictionaryList: [{ dicValue: '照明' }] }, ['行业', '2']],
  ['the options are missing', { dictionaryList: undefined }, ['行业', '2']],
])('a configured field can be shown when %s', async (_, sent, texts) => expect(await shown(sent)).toEqual(texts))

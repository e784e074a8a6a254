/*
 * Builds the tests that decide whether a record belongs in a list. Filters compare stored values
 * field by field, while the search box looks at the text shown for them. The caller must require
 * all tests to pass; with no filter and no search there are none, and every record matches.
 */
import { entryOf } from '@/shared/codes'
import { kindOf, type FieldConf, type KindName } from '@/shared/fieldConf'
import type { Context, Input } from './area'
import { searchIn } from './input'
import { titlesOf, valuesOf } from './module'
import { showText, valueTest, type ShownField, type Titles } from './values'

type Test<R> = (record: R) => boolean

type SearchedField = ShownField & Pick<FieldConf, 'formCode'>

function filterTests<R extends object>(fields: SearchedField[], wanted: Input): Test<R>[] {
  // One date for all filters, so they agree even around midnight.
  const today = new Date()
  return fields.flatMap((field) => {
    const test = valueTest(wanted[field.formCode], field, today)
    // A value that the record lacks is tested as ''.
    return test ? [(record: R) => test(valuesOf(record)[field.formCode] ?? '')] : []
  })
}

/** Whether the search box of a list searches fields of this kind. */
const SEARCHED: Record<KindName, boolean> = {
  text: true,
  lines: true,
  option: false,
  address: true,
  date: false,
  files: false,
  images: false,
  number: false,
  relation: true,
  switch: false,
  options: false,
  answer: false,
  link: false,
}

function searchTest<R extends object>(fields: SearchedField[], text: unknown, titles: Titles): Test<R> {
  const searched = fields.filter((field) => entryOf(SEARCHED, kindOf(field)))
  const isFound = searchIn(text)
  // One matching field is enough. Searching the shown text lets users type what they read in the
  // list.
  return (record) => searched.some((field) => isFound(showText(valuesOf(record)[field.formCode], field, titles)))
}

/** Returns the tests that a record must pass to match a list's filters and search. */
export function testsOf<R extends object>(
  ctx: Context,
  fields: SearchedField[],
  input: Input,
  titles = titlesOf(ctx),
): Test<R>[] {
  const tests = filterTests<R>(fields, input)
  return input.seachkey ? [...tests, searchTest(fields, input.seachkey, titles)] : tests
}

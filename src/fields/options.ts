import type { DictionaryItem } from '@/shared/fieldConf'
import { businessFieldCodeMap } from '@/shared/modules'
import { getMenuAuthority } from '@/kit/rights'
import { same } from '@/shared/codes'
import type { DropDownItem, FieldRecord } from './record'

const fromText = (text: string): DictionaryItem => ({ dicKey: text, dicValue: text })
const fromItem = (item: DictionaryItem | DropDownItem): DictionaryItem =>
  'dicKey' in item ? item : { dicKey: String(item.key), dicValue: item.value }

/** Everything a field knows by name: the options of its configuration, given as records, as texts or as one comma text. */
export function knownOptions({ dictionaryList, options, select }: FieldRecord): DictionaryItem[] {
  if (dictionaryList) return dictionaryList.map(fromItem)
  const texts = options?.length ? options : select || []
  return (typeof texts === 'string' ? texts.split(',') : texts).map(fromText)
}

/** What a person may choose from: nothing while the module that the field draws on is switched off. */
export function optionsOf(record: FieldRecord): DictionaryItem[] {
  const module = businessFieldCodeMap[record.fieldCode ?? '']
  return module && !getMenuAuthority(module) ? [] : knownOptions(record)
}

/** The option that a stored value stands for. Older records hold an option's text in place of its key. */
export function optionFor(value: unknown, record: FieldRecord) {
  const options = knownOptions(record)
  return options.find(({ dicKey }) => same(dicKey, value)) ?? options.find(({ dicValue }) => same(dicValue, value))
}

/** The answers of an extension group, "yes" first; stored are "1" and "0", or the answer itself. */
const ANSWERS = ['1', '0']

export const answerFor = (value: unknown, record: FieldRecord) =>
  optionFor(value, record) ?? knownOptions(record)[ANSWERS.indexOf(String(value))]

/** What an answer means for the group: "1" shows its children. An answer beyond yes and no leaves it as it was. */
export function expValueOf(value: unknown, record: FieldRecord) {
  if (value === '' || value == null) return ''
  return ANSWERS[knownOptions(record).findIndex(({ dicKey }) => same(dicKey, value))] ?? record.expValue ?? ''
}

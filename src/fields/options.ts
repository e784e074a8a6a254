import { same, type Code } from '@/shared/codes'
import type { DictionaryItem } from '@/shared/fieldConf'
import { businessFieldCodeMap } from '@/shared/modules'
import { getMenuAuthority } from '@/kit/rights'

/** A record as a choice, with its id and title. */
export interface DropDownItem {
  key: Code
  value?: string
}

/** Returns the title, or the id if there is none. */
export const titleOf = ({ key, value }: DropDownItem) => String(value ?? key)

type Sent = Record<string, Code | undefined>
/** The reply to a request for choices: a list or a page, of choices or of records. */
export type ReplyItems = Sent[] | { list?: Sent[] }

/** Returns the choices in a reply. `titleKey` is the field with a record's title. Items without an id are dropped. */
export function dropDownItems(sent: ReplyItems = [], titleKey = '') {
  const items = Array.isArray(sent) ? sent : (sent.list ?? [])
  return items.flatMap(({ id, key = id, value, ...record }): DropDownItem[] => {
    const title = value ?? record[titleKey]
    return key === undefined ? [] : [{ key, value: title === undefined ? undefined : String(title) }]
  })
}

export interface OptionSource {
  fieldCode?: string
  dictionaryList?: (DictionaryItem | DropDownItem)[]
  options?: (string | SentOption)[] | string
  select?: string[] | string
}

type SentOption = Partial<DictionaryItem & DropDownItem>
const isOption = (item: SentOption): item is DictionaryItem => item.dicKey !== undefined && item.dicValue !== undefined

/**
 * Converts all forms of an option. The key stays unchanged. A missing key is replaced by the text, and the other way
 * round.
 */
function toOption(item: SentOption | string): DictionaryItem {
  if (typeof item === 'string') return { dicKey: item, dicValue: item }
  // Called for every table cell, so avoid copies.
  if (isOption(item)) return item
  const { key, value, dicKey = key, dicValue = value } = item
  return { dicKey: dicKey ?? dicValue ?? '', dicValue: dicValue ?? String(dicKey ?? '') }
}

/**
 * Returns the options in a field's configuration: a list of options or records, a list of texts, or a text with commas.
 */
export function knownOptions({ dictionaryList, options, select }: OptionSource): DictionaryItem[] {
  if (dictionaryList) return dictionaryList.map(toOption)
  const given = options?.length ? options : select || []
  return (typeof given === 'string' ? given.split(',') : given).map(toOption)
}

/** Whether a text field contains the name of a company, which is looked up in the company register. */
export const isCompanyName = (fieldCode?: string) => fieldCode === 'customerName' || fieldCode === 'companyName'

/** Whether the module that provides a field's choices is switched on. */
export function isModuleEnabled(fieldCode = '') {
  const module = businessFieldCodeMap[fieldCode]
  return !module || getMenuAuthority(module)
}

const byKey = (value: unknown, options: DictionaryItem[]) => options.find(({ dicKey }) => same(dicKey, value))
const byText = (value: unknown, options: DictionaryItem[]) => options.find(({ dicValue }) => same(dicValue, value))

/** Finds the option for a stored value. Older records contain an option's text instead of its key. */
export const optionFor = (value: unknown, options: DictionaryItem[] = []) =>
  byKey(value, options) ?? byText(value, options)
/** Finds the option for a value in a list. Lists contain texts, which may equal the key of another option. */
export const listedOption = (value: unknown, options: DictionaryItem[] = []) =>
  byText(value, options) ?? byKey(value, options)

export const optionText = (value: unknown, options?: DictionaryItem[]) =>
  optionFor(value, options)?.dicValue ?? String(value ?? '')
/** Returns the texts of several choices, which are separated by semicolons. */
export const optionTexts = (value: unknown, options: DictionaryItem[], find = optionFor) =>
  String(value)
    .split(';')
    .map((each) => find(each, options)?.dicValue ?? each)
    .join(';')

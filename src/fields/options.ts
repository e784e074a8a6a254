import { same, type Code } from '@/shared/codes'
import type { DictionaryItem } from '@/shared/fieldConf'
import { businessFieldCodeMap } from '@/shared/modules'
import { getMenuAuthority } from '@/kit/rights'

/** An option made from a record: its id and its title. */
export interface DropDownItem {
  key: Code
  value?: string
}

/** What people read of it: without a title, its id. */
export const titleOf = ({ key, value }: DropDownItem) => String(value ?? key)

type Sent = Record<string, Code | undefined>
/** What servers answer when they are asked for choices: a list or a page, of options or of the records themselves. */
export type ReplyItems = Sent[] | { list?: Sent[] }

/** Reads the choices in either form; `titleKey` names the field with the title of a record. What has no id cannot be chosen. */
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
  options?: string[] | string
  select?: string[] | string
}

const fromText = (text: string): DictionaryItem => ({ dicKey: text, dicValue: text })
type SentOption = Partial<DictionaryItem & DropDownItem>
const isOption = (item: SentOption): item is DictionaryItem => item.dicKey !== undefined && item.dicValue !== undefined

/** Either way of writing an option; its key stays as the server wrote it. Where one of key and text is missing, the other stands in for it. */
export function toOption(item: SentOption): DictionaryItem {
  // Tables ask for each of their cells: what is complete is not copied.
  if (isOption(item)) return item
  const { key, value, dicKey = key, dicValue = value } = item
  return { dicKey: dicKey ?? dicValue ?? '', dicValue: dicValue ?? String(dicKey ?? '') }
}

/** Everything a field knows by name: the options of its configuration, given as records, as texts or as one comma text. */
export function knownOptions({ dictionaryList, options, select }: OptionSource): DictionaryItem[] {
  if (dictionaryList) return dictionaryList.map(toOption)
  const texts = options?.length ? options : select || []
  return (Array.isArray(texts) ? texts : String(texts).split(',')).map(fromText)
}

/** Whether the module that a field draws on is switched on. */
export function isModuleEnabled(fieldCode = '') {
  const module = businessFieldCodeMap[fieldCode]
  return !module || getMenuAuthority(module)
}

/** The option that a stored value stands for. Older records hold an option's text in place of its key. */
export const optionFor = (value: unknown, options: DictionaryItem[] = []) =>
  options.find(({ dicKey }) => same(dicKey, value)) ?? options.find(({ dicValue }) => same(dicValue, value))

export const optionText = (value: unknown, options?: DictionaryItem[]) =>
  optionFor(value, options)?.dicValue ?? String(value ?? '')
export const optionTexts = (value: unknown, options?: DictionaryItem[]) =>
  String(value ?? '')
    .split(';')
    .map((key) => optionText(key, options))
    .join(';')

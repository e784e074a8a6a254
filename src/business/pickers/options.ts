import type { RecordSource } from '@/fields/field'
import { dropDownItems, type ReplyItems } from '@/fields/options'
import { answerEvent, answerField, answerPage } from '@/kit/answers'
import type { Page } from '@/kit/page'
import type { Opener } from '@/kit/payloads'
import type { DictionaryItem } from '@/shared/fieldConf'
import { same, type Code } from '@/shared/codes'
import type { UserInfo } from '@/shared/people'
import { TASK_COLOURS } from '@/shared/taskFields'
import { personChoice, recordChoice, type Choice, type ListPicker } from './choices'

/**
 * Choices given by the opener: options, records with id and title, colleagues, or periods identified by their position.
 */
type Option = DictionaryItem | { key: Code; value: string } | Pick<UserInfo, 'id' | 'nickname'> | { dateRange: string }

export function optionChoice(option: Option, position: number): Choice {
  if ('dicKey' in option) return { key: option.dicKey, text: option.dicValue ?? String(option.dicKey) }
  if ('key' in option) return { key: option.key, text: option.value }
  if ('dateRange' in option) return { key: position, text: option.dateRange }
  return personChoice(option)
}

interface OptionParam extends Opener {
  options?: Option[]
  /** Where the records come from, if there are no options. */
  source?: RecordSource
  /** "component": opened by a field; "frame": opened by a page. */
  type?: 'component' | 'frame'
  refsId?: Code
  /** An id set by the opener, returned with the answer. */
  itemType?: string
}

/** Loads the records to choose from. They are requested each time, so that new ones are included. */
async function recordsFrom(page: Page, { path, query, otherQueries = [], fieldCode }: RecordSource) {
  if (!path) return []
  const replies = await Promise.all(
    [query, ...otherQueries].map((each) => page.ajaxGet<ReplyItems>(path, each, { unnamed: true })),
  )
  if (replies.every((reply) => !!reply))
    return replies.flatMap((reply) => dropDownItems(reply.data, fieldCode)).map(recordChoice)
}

const rows: ListPicker<OptionParam>['rows'] = (page) => {
  const { options, source = {} } = page.pageParam
  return options ? options.map(optionChoice) : recordsFrom(page, source)
}
const toItem = ({ key, text }: Choice) => ({ dicKey: key, dicValue: text })

/** Keys of this type have a suffix, so that position 0 is not an empty key. */
const POSITIONS = 'uintType'
const POSITION_MARK = '--'

export interface SingleParam extends OptionParam {
  selectedKey?: Code
  /** The title of the selected record, which need not be among the records that are offered. */
  selectedText?: string
  targetFormCode?: string
  field_combination?: string
}

export const singleOption: ListPicker<SingleParam> = {
  rows,
  chosen({ selectedKey, selectedText, itemType }, options) {
    const key = itemType === POSITIONS ? selectedKey && String(selectedKey).replace(POSITION_MARK, '') : selectedKey
    const found = options.find((option) => key !== '' && same(option.key, key))
    if (found) return [found]
    return selectedKey && selectedText ? [{ key: selectedKey, text: selectedText }] : []
  },
  answer(param, [chosen]) {
    const { type, refsId, itemType, field_combination, targetFormCode } = param
    const selected = chosen ? toItem(chosen) : { dicKey: '', dicValue: '' }
    if (type === 'component') return answerField(param, refsId, 'updateValSearch', selected)
    if (itemType === POSITIONS) selected.dicKey = `${chosen?.key ?? null}${POSITION_MARK}`
    answerEvent(param, 'selectInput_change', { selected, itemType: itemType ?? null, field_combination })
    if (targetFormCode) answerPage(param, 'updateSelectVal', targetFormCode, selected.dicKey, selected.dicValue)
  },
}

export interface SeveralParam extends OptionParam {
  selectedKeys?: Code[]
}

export const severalOptions: ListPicker<SeveralParam> = {
  rows,
  many: true,
  chosen: ({ selectedKeys = [] }, options) =>
    options.filter(({ key }) => selectedKeys.some((selected) => same(selected, key))),
  answer(param, chosen) {
    const { type, refsId, itemType } = param
    const selected = chosen.map(toItem)
    if (type === 'component') answerField(param, refsId, 'updateValSearch', selected)
    else answerEvent(param, 'selectMultipleInput_change', { selected, itemType: itemType ?? null })
  },
}

const [noColour, ...colours] = TASK_COLOURS.map((colour, key): Choice => ({ key, ...colour }))

export interface ColourParam extends Opener {
  selectedKey?: Code
}

export const colour: ListPicker<ColourParam> = {
  rows: () => [...colours, noColour],
  chosen: ({ selectedKey }, options) =>
    options.filter(({ key }) => selectedKey !== undefined && same(key, selectedKey)),
  needsChoice: '',
  answer: (param, [{ key }]) => answerPage(param, 'selectColor', key),
}

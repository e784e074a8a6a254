import type { SelectedBusiness } from '@/kit/payloads'
import type { Code } from '@/shared/codes'
import type { DictionaryItem } from '@/shared/fieldConf'
import type { AnswerMethod } from '@/kit/answers'
import type { Page } from '@/kit/page'
import type { AddrInfo } from './address'
import type { Address, Field, FieldKind, Linked, RecordSource } from './field'
import { linkedModule } from './links'

/** What there is to choose from: options, or records, whose ids stay as the server wrote them. */
export type Choices = DictionaryItem[] | { key: Code; value: string }[]
type FieldWithChoices = Omit<Field, 'options'> & { options?: Choices }

interface Picker {
  /** Opens the window that asks. The field answers to the name `ref`. */
  open: (page: Page, field: FieldWithChoices, value: unknown, ref: string) => void
  method: AnswerMethod
  // Each picker answers in its own way; see the table in `answers.ts`.
  // eslint-disable-next-line @typescript-eslint/no-explicit-any
  take: (answer: any, value: unknown) => unknown
}

const option: Picker = {
  open: (page, { options = [] }, value, refsId) =>
    page.openWin('com_select_win', {
      pageParam: { ...page.opener, type: 'component', refsId, options, selectedKey: value as Code },
    }),
  method: 'updateValSearch',
  take: ({ dicKey }: Partial<DictionaryItem>) => dicKey || undefined,
}

const options: Picker = {
  open: (page, { options = [] }, value, refsId) =>
    page.openWin('com_select_multiple_win', {
      pageParam: { ...page.opener, type: 'component', refsId, options, selectedKeys: value as Code[] },
    }),
  method: 'updateValSearch',
  take: (items: DictionaryItem[]) => items.map(({ dicKey }) => dicKey),
}

/** The choices are records: an id alone would say nothing to people. */
const relation: Picker = {
  ...option,
  open: (page, field, value, ref) => option.open(page, field, (value as Linked | undefined)?.id, ref),
  take: ({ dicKey, dicValue = '' }: { dicKey?: Code; dicValue?: string }): Linked | undefined =>
    dicKey ? { id: dicKey, text: dicValue } : undefined,
}

const region: Picker = {
  open: (page, { levels }, _, id) =>
    page.openWin('address_select_win', { pageParam: { ...page.opener, data: { id }, format: levels } }),
  method: 'setNewVal',
  take: ({ addrInfo: { addrCode: code, addr: area } }: { addrInfo: AddrInfo }, value): Address => ({
    ...(value as Address | undefined),
    code,
    area,
  }),
}

/** A field as the pickers of records know it. */
export interface RecordPickerField extends Omit<RecordSource, 'module' | 'path'> {
  id: Code
  businessCode?: Code
  apiRest?: string
  /** Only what its own scope allows is offered. */
  isScoped?: boolean
}
const pickerField = (
  { kind, source: { module, path, ...source } = {} }: FieldWithChoices,
  id: string,
): RecordPickerField => ({
  ...source,
  id,
  businessCode: module,
  apiRest: path,
  isScoped: kind === 'link',
})
const takeRecord = ({ id, name }: SelectedBusiness): Linked | undefined => (id ? { id, text: name } : undefined)

/** A record of another module, out of those that the field's own scope allows. */
const link: Picker = {
  open: (page, field, value, id) =>
    page.openWin('approval_bussiness_select_win', {
      pageParam: {
        ...page.opener,
        pageTitle: linkedModule(field.source?.module)?.name ?? '',
        data: pickerField(field, id),
        value: value as Linked | undefined,
      },
    }),
  method: 'setNewVal',
  take: takeRecord,
}

/** The same for a field that stands below another record. */
const record: Picker = {
  ...link,
  open: (page, field, value, refsId) =>
    page.openWin('common_bussiness_select_win', {
      pageParam: {
        ...page.opener,
        pageTitle: field.label,
        refsId,
        data: pickerField(field, refsId),
        queryUrl: linkedModule(field.source?.module)?.choices,
        value: value as Linked | undefined,
      },
    }),
}

/** Records that the server looks for while the person types. */
const search: Picker = {
  ...link,
  open: (page, field, value, refsId) =>
    page.openWin('common_bussiness_search_win', {
      pageParam: {
        ...page.opener,
        pageTitle: field.label,
        refsId,
        data: pickerField(field, refsId),
        value: value as Linked | undefined,
      },
    }),
}

/** Firms are looked up rather than written, so that one firm has one name. */
const company: Picker = {
  open: (page, { label }, value, id) => {
    const name = (value as string | undefined) ?? ''
    page.openWin('common_company_search_win', {
      pageParam: {
        ...page.opener,
        pageTitle: label,
        data: { id },
        type: 'approvl_add',
        value: { id: name || 0, text: name },
      },
    })
  },
  method: 'updateVal',
  take: (name: string, value) => name || value,
}

const none = undefined

/** The window that answers for each kind of field; the others are answered in place. */
const PICKERS: Record<FieldKind, Picker | undefined> = {
  option,
  options,
  relation,
  link,
  address: region,
  text: none,
  lines: none,
  number: none,
  date: none,
  switch: none,
  answer: none,
  files: none,
  images: none,
  rows: none,
  record: none,
}
const OTHERS: Record<NonNullable<Field['picker']>, Picker> = { search, record, company }

export const pickerOf = ({ kind, picker }: Pick<Field, 'kind' | 'picker'>) => (picker ? OTHERS[picker] : PICKERS[kind])

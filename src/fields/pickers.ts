import type { AddrInfo, SelectedBusiness } from '@/kit/payloads'
import type { Code } from '@/shared/codes'
import type { DictionaryItem } from '@/shared/fieldConf'
import { isBlank } from '@/shared/text'
import type { AnswerMethod } from '@/kit/answers'
import type { Page } from '@/kit/page'
import type { Address, Field, FieldKind, Linked, RecordSource } from './field'
import { linkedModule } from './links'

interface Picker {
  /** Opens the picker. `ref` identifies the field in its result. */
  open: (page: Page, field: Field, value: unknown, ref: string) => void
  method: AnswerMethod
  // The type of the result depends on the picker, see the table in `answers.ts`.
  // eslint-disable-next-line @typescript-eslint/no-explicit-any
  toValue: (answer: any, value: unknown) => unknown
}

const option: Picker = {
  open: (page, { options = [] }, value, refsId) =>
    page.openWin('com_select_win', {
      pageParam: { ...page.opener, type: 'component', refsId, options, selectedKey: value as Code },
    }),
  method: 'updateValSearch',
  toValue: ({ dicKey }: Partial<DictionaryItem>) => (isBlank(dicKey) ? undefined : dicKey),
}

const options: Picker = {
  open: (page, { options = [] }, value, refsId) =>
    page.openWin('com_select_multiple_win', {
      pageParam: { ...page.opener, type: 'component', refsId, options, selectedKeys: value as Code[] },
    }),
  method: 'updateValSearch',
  toValue: (items: DictionaryItem[]) => items.map(({ dicKey }) => dicKey),
}

/** The choices are records, so the value includes the title. The picker loads them, unless the field has options. */
const relation: Picker = {
  ...option,
  open(page, { options, source }, value, refsId) {
    const { id: selectedKey, text: selectedText } = (value ?? {}) as Partial<Linked>
    page.openWin('com_select_win', {
      pageParam: { ...page.opener, type: 'component', refsId, options, source, selectedKey, selectedText },
    })
  },
  toValue: ({ dicKey = '', dicValue = '' }: Partial<DictionaryItem>): Linked | undefined =>
    isBlank(dicKey) ? undefined : { id: dicKey, text: dicValue },
}

const region: Picker = {
  open: (page, { levels }, _, id) =>
    page.openWin('address_select_win', { pageParam: { ...page.opener, data: { id }, format: levels } }),
  method: 'setNewVal',
  toValue: ({ addrInfo: { addrCode: code, addr: area } }: { addrInfo: AddrInfo }, value): Address => ({
    ...(value as Address | undefined),
    code,
    area,
  }),
}

/** The parameters of a field for record pickers. */
export interface RecordPickerField extends Omit<RecordSource, 'module' | 'path'> {
  id: Code
  businessCode?: Code
  apiRest?: string
  /** Whether only records within the field's scope are offered. */
  isScoped?: boolean
}
const pickerField = ({ kind, source: { module, path, ...source } = {} }: Field, id: string): RecordPickerField => ({
  ...source,
  id,
  businessCode: module,
  apiRest: path,
  isScoped: kind === 'link',
})
const toRecord = ({ id, name }: SelectedBusiness): Linked | undefined => (id ? { id, text: name } : undefined)

/** Offers the records of another module within the field's scope. */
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
  toValue: toRecord,
}

/** The same, for fields of another record. */
const record: Picker = {
  ...link,
  open: (page, field, value, refsId) =>
    page.openWin('common_bussiness_select_win', {
      pageParam: {
        ...page.opener,
        pageTitle: field.label,
        refsId,
        data: pickerField(field, refsId),
        queryUrl: field.source?.path ?? linkedModule(field.source?.module)?.choices,
        value: value as Linked | undefined,
      },
    }),
}

/** Searches records on the server while the user types. */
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

/** Looks up firms by name, so that each firm is always spelled the same. */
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
  toValue: (name: string, value) => name || value,
}

const none = undefined

/** The picker for each kind of field. The other kinds are edited in place. */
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

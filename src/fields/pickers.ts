import type { AnswerMethod, SelectedBusiness } from '@/kit/answers'
import { isCorvalen } from '@/kit/config'
import type { DictionaryItem } from '@/shared/fieldConf'
import { readAddress, writeAddress, type AddrInfo } from './address'
import type { KindName, Linked } from './kinds'
import { isProject, linkedModule } from './links'
import { optionsOf } from './options'
import { PROFILES, type ProfileName } from './profiles'
import type { ChildField } from './record'

/** The field that asks. */
export interface Asking {
  profile: ProfileName
  record: ChildField
  value: unknown
  /** The value as the field shows it. */
  text: string
}

/** What the field takes from an answer: its value, and what the form's record keeps beside it. */
export interface Taken { value: unknown; beside?: Partial<ChildField> }

interface Picker {
  win: string
  pageParam: (asking: Asking) => Record<string, unknown>
  /** How the field takes the answer. Without it, the answer goes to the form. */
  answer?: {
    method: AnswerMethod
    // Each picker answers in its own way; see the table in `answers.ts`.
    // eslint-disable-next-line @typescript-eslint/no-explicit-any
    take: (answer: any, asking: Asking) => Taken
  }
}

const NO_CHOICE = { id: 0, text: '' }

const option: Picker = {
  win: 'com_select_win',
  pageParam: ({ record }) => ({ type: 'component', refsId: record.id, options: optionsOf(record), value: NO_CHOICE }),
  answer: { method: 'updateValSearch', take: ({ dicKey = '' }: Partial<DictionaryItem>) => ({ value: dicKey }) },
}

const options: Picker = {
  ...option,
  win: 'com_select_multiple_win',
  answer: { method: 'updateValSearch', take: (items: DictionaryItem[]) => ({ value: items.map(({ dicKey }) => dicKey).join(';') }) },
}

/** Forms of a module's configuration take the choice by themselves: one that is not being edited saves it at once. */
const formOption: Picker = {
  win: 'com_select_win',
  pageParam: ({ record, value }) => ({
    type: 'frame', itemType: 'formCode', targetFormCode: record.formCode, options: optionsOf(record), selectedKey: value, value: NO_CHOICE,
  }),
}

const region: Picker = {
  win: 'address_select_win',
  pageParam: ({ record }) => ({ data: record, formCode: record.id, tableCode: record.id, format: record.format }),
  answer: {
    method: 'setNewVal',
    take: ({ addrInfo }: { addrInfo: AddrInfo }, { value, profile }) => (profile === 'row'
      ? { value: addrInfo.addrCode, beside: { addr: addrInfo.addr } }
      : { value: writeAddress({ area: addrInfo.addr, code: addrInfo.addrCode, detail: readAddress(value).detail }) }),
  },
}

const formRegion: Picker = {
  win: 'address_select_win',
  pageParam: ({ record }) => ({ formCode: record.formCode, tableCode: record.tableCode }),
}

const linkedRecord: Picker = {
  win: 'approval_bussiness_select_win',
  pageParam: ({ record, value, text }) => ({
    pageTitle: linkedModule(record.businessCode)?.name ?? '',
    data: record,
    value: { id: (value as Linked | undefined)?.id || 0, text },
  }),
  answer: {
    method: 'setNewVal',
    take: ({ id, name }: SelectedBusiness, { record }) => ({
      value: { id, text: name },
      beside: { businessShowName: name, ...isProject(record.businessCode) && { workflowTitleName: name } },
    }),
  },
}

/** In the rows of a form, a record is held by its id, its title beside it. */
const recordTitle: Picker = {
  win: 'common_bussiness_select_win',
  pageParam: ({ record }) => ({
    pageTitle: record.label,
    refsId: record.id,
    data: record,
    queryUrl: `Api/${linkedModule(record.businessCode)?.word}/queryDropDownList`,
    corvalen: isCorvalen(),
    value: NO_CHOICE,
  }),
  answer: {
    method: 'setNewVal',
    take: ({ id, name }: SelectedBusiness) => ({ value: id ? String(id) : '', beside: { showValue: id ? name : '' } }),
  },
}

const relationTitle: Picker = { ...recordTitle, win: 'common_bussiness_search_win' }

const company: Picker = {
  win: 'common_company_search_win',
  pageParam: ({ profile, record }) => ({
    pageTitle: record.fieldName, data: { ...record, id: record[PROFILES[profile].keys.name] }, type: 'approvl_add', value: NO_CHOICE,
  }),
  answer: { method: 'updateVal', take: (name: string) => ({ value: name }) },
}

/** Firms are not written by hand but looked up, so that one firm has one name. A partner's own form is where its name begins. */
const namesCompany = ({ fieldCode }: ChildField, profile: ProfileName) =>
  fieldCode === 'customerName' || (fieldCode === 'companyName' && profile !== 'generic')

const inForms = { option, options, address: region, link: linkedRecord }

const PICKERS: Record<ProfileName, Partial<Record<KindName, Picker>>> = {
  input: inForms,
  view: inForms,
  row: { ...inForms, link: recordTitle, relation: relationTitle },
  generic: { option: formOption, relation: formOption, address: formRegion },
  suite: {},
}

/** The picker that a field opens; nothing for fields that are answered in place. */
export const pickerOf = (kind: KindName, profile: ProfileName, record: ChildField) =>
  (kind === 'text' && namesCompany(record, profile) ? company : PICKERS[profile][kind])

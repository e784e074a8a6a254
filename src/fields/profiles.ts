import type { KindName } from './kinds'
import type { FieldRecord } from './record'

/** What a family of fields does in its own way. All else is the same wherever a kind of field stands. */
export interface Profile {
  /** Which keys of the record hold the field's reference name, label, required mark and hint. */
  keys: Readonly<Record<'name' | 'label' | 'required' | 'hint', keyof FieldRecord>>
  /** Shown while a field without a hint of its own is empty. */
  hints: Readonly<Partial<Record<KindName, string>>>
  /** Kinds whose stored text may hold markup of the web editor, which is taken out before it is edited. */
  cleans: readonly KindName[]
  /** Blanks around a text of several lines are no part of it. */
  trims: boolean
  /** Characters that can be typed. */
  maxLength: Readonly<Partial<Record<KindName, number>>>
  belowZero: boolean
  /** What happens to digits beyond a module field's own number of decimals. */
  spareDecimals: 'round' | 'cut'
  /** Whether a date is followed by a time of day. */
  hasTime: (format?: string | null) => boolean
  /** A date stays when the time after it is not chosen. */
  keepsDate: boolean
  /** The value can be emptied by a button. */
  clears: boolean
  /** Kinds that tell the approval pages when a condition of the flow has changed. */
  tellsCondition: readonly KindName[]
  /** Files go through the server, or straight to the object store. */
  uploads: 'server' | 'store'
  /** Asked before a file goes from the list. */
  removalQuestion?: { files: string; images: string }
}

const TEXTS = { text: '请输入', lines: '请输入', number: '请输入' } as const

/** The form of an approval or a project that is being filled in. */
const input: Profile = {
  keys: { name: 'id', label: 'label', required: 'required', hint: 'placeholder' },
  hints: { ...TEXTS, date: '请选择日期' },
  cleans: ['text', 'lines'],
  trims: true,
  maxLength: { number: 50 },
  belowZero: false,
  spareDecimals: 'round',
  hasTime: (format) => format !== 'yyyy-MM-dd',
  keepsDate: false,
  clears: false,
  tellsCondition: ['option', 'number'],
  uploads: 'server',
  removalQuestion: { files: '确定删除附件吗？', images: '确定删除图片吗？' },
}

export type ProfileName = 'input' | 'view' | 'row' | 'generic' | 'suite'

export const PROFILES: Record<ProfileName, Profile> = {
  input,
  /** The same form shown later: to be read, or changed in place. */
  view: { ...input, cleans: ['lines'], spareDecimals: 'cut', removalQuestion: undefined },
  /** Fields that a form places below a linked record, a suite or a project. */
  row: {
    ...input,
    hasTime: (format) => format === 'yyyy-MM-dd HH:mm',
    keepsDate: true,
    belowZero: true,
    tellsCondition: [],
    removalQuestion: { files: '确定删除吗?', images: '确定删除吗?' },
  },
  /** A record of any module, by the module's field configuration. */
  generic: {
    ...input,
    keys: { name: 'formCode', label: 'fieldName', required: 'ifRequired', hint: 'inputPrompt' },
    hints: { text: '暂未填写', lines: '暂未填写', number: '暂未填写', date: '暂未选择', address: '暂未选择' },
    cleans: [],
    trims: false,
    maxLength: { text: 32, number: 32 },
    belowZero: true,
    hasTime: () => false,
    clears: true,
    tellsCondition: [],
    uploads: 'store',
  },
  /** A record that an approval creates. */
  suite: {
    ...input,
    keys: { name: 'fieldId', label: 'fieldName', required: 'ifRequired', hint: 'placeholder' },
    cleans: ['text', 'lines'],
    trims: false,
    tellsCondition: ['number'],
  },
}

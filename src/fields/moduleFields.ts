import { attachmentsOf, FILE, PICTURE, type BizAttachment } from '@/shared/attachments'
import { entryOf, same, type Code } from '@/shared/codes'
import { kindOf, type FieldConf, type KindName } from '@/shared/fieldConf'
import { CUSTOMERS } from '@/shared/modules'
import { fieldRights } from '@/kit/fieldRights'
import { getRegionCode } from '@/kit/regions'
import { isBlank, MASK } from '@/shared/text'
import type { Field, FieldKind, ValueOf, Values } from './field'
import { isAttached } from './kinds'
import { numericValue, normalizeNumber } from './numbers'
import { isModuleEnabled, knownOptions, optionFor } from './options'

/**
 * Forms of a module's field configuration: records hold keys and codes under the `formCode` of their fields, and the texts
 * that people read under the `tableCode`.
 */
type Stored = Record<string, unknown> & {
  bizAttachmentList?: BizAttachment[]
  /** The region codes of a manufacturer, whose address fields hold names. */
  addressMap?: Record<string, Code | undefined>
}

const WRITE_HINT = '暂未填写'
const CHOOSE_HINT = '暂未选择'

/** What sets the fields of one kind apart from the others. Kinds that hold a text need not say how it is read. */
type Codec<V> = {
  hint?: string
  /** What the control needs to know besides. */
  more?: (conf: FieldConf) => Partial<Field>
  /** Makes what is posted of a value, which is the value itself otherwise. */
  write?: (value: V, field: WritableField) => unknown
} & ([V] extends [string] ? { read?: Reader<V> } : { read: Reader<V> })
type WritableField = Pick<Field, 'kind'> & Partial<Field>
/** Makes of what a record holds what the control takes. */
type Reader<V> = (stored: unknown, conf: FieldConf, record: Stored) => V

/** Records written long ago hold texts in place of keys. */
const keyOf = (value: unknown, conf: FieldConf) => optionFor(value, knownOptions(conf))?.dicKey ?? (value as Code)
const offered = (conf: FieldConf) => ({ options: isModuleEnabled(conf.fieldCode) ? knownOptions(conf) : [] })
const attached = (about: Partial<BizAttachment>): Codec<BizAttachment[]> => ({
  more: () => ({ uploads: 'store', attachmentInfo: { businessCode: '', businessId: '', ...about } }),
  read: (_, { formCode }, { bizAttachmentList }) => attachmentsOf(bizAttachmentList, formCode),
})

/** `undefined` for the kinds that the forms of modules have no control for. */
const CODECS: { [K in KindName]: Codec<ValueOf[K]> | undefined } = {
  text: {
    hint: WRITE_HINT,
    more: ({ fieldCode, inputPrompt }) =>
      fieldCode === 'customerName' ? { picker: 'company', hint: inputPrompt || CHOOSE_HINT } : {},
  },
  lines: { hint: WRITE_HINT },
  number: {
    hint: WRITE_HINT,
    // What counts things has no decimals, and there are never fewer than none.
    more: ({ decimalPointNum: places }) => ({
      places: isBlank(places) ? undefined : Number(places),
      signed: !same(places, 0),
    }),
    write: (typed, field) => (field.numeric ? numericValue(typed) : normalizeNumber(typed, field)),
  },
  date: { hint: CHOOSE_HINT },
  option: { more: offered, read: keyOf },
  options: {
    more: offered,
    read: (stored, conf) =>
      String(stored)
        .split(';')
        .map((key) => keyOf(key, conf)),
    write: (keys) => keys.join(';'),
  },
  switch: {},
  address: {
    hint: CHOOSE_HINT,
    read(stored, { formCode }, { addressMap }) {
      const held = String(addressMap?.[formCode] || stored)
      return { code: getRegionCode(held) ?? held }
    },
    write: ({ code }) => code,
  },
  relation: {
    more: ({ apiRest, fieldCode }) => ({ source: { path: apiRest, fieldCode } }),
    // `withTitles` loads a title that the record lacks.
    read(stored, { tableCode, fieldCode }, record) {
      const title = [record[tableCode], record[fieldCode]].find((text) => !isBlank(text) && !same(text, stored))
      return { id: stored as Code, text: String(title ?? stored) }
    },
    write: ({ id }) => id,
  },
  files: attached({ ...FILE, fileSource: '附件', uploadMode: '附件' }),
  images: attached({ ...PICTURE, fileSource: '图片', uploadMode: '图片' }),
  answer: undefined,
  link: undefined,
}
const codecOf = (kind?: FieldKind) => entryOf(CODECS, kind) as Partial<Codec<unknown>> | undefined

/** What sets the fields of one form apart from those of others, by their kinds. */
export type KindOverrides = { [K in KindName]?: Partial<Field> }

/** The older forms, one for each module or area, describe files only by their text. */
export const olderWays: KindOverrides = { files: { withoutDetails: true }, images: { withoutDetails: true } }

/** Returns `undefined` for a field that no form has a control for. */
export function moduleField(conf: FieldConf, ways: KindOverrides = {}): Field | undefined {
  const kind = kindOf(conf)
  const codec = codecOf(kind)
  if (!kind || !codec) return
  return {
    key: conf.formCode,
    kind,
    label: conf.fieldName,
    raw: conf,
    hint: conf.inputPrompt || codec.hint || '请选择',
    required: same(conf.ifRequired, 1),
    readOnly: !fieldRights(conf).mayFill,
    ...codec.more?.(conf),
    ...ways[kind],
  }
}

/** The fields that a form has controls for. Whoever has chosen a customer chooses among the customer's own contacts. */
export function moduleFields(confs: FieldConf[], ways?: KindOverrides) {
  const wordOf = ({ source }: Field) => /Api\/(\w+)\//.exec(source?.path ?? '')?.[1]
  const fields = confs.flatMap((conf) => moduleField(conf, ways) ?? [])
  const customer = fields.find((field) => wordOf(field) === 'customer')
  return fields.map((field): Field =>
    customer && wordOf(field) === 'linkman' ? { ...field, dependsOn: { key: customer.key, query: contactsOf } } : field,
  )
}
const contactsOf = (businessId: Code) => ({ businessCode: CUSTOMERS, businessId })

/** What a record holds in a field; files stand in a list of their own. */
export function readField(conf: FieldConf, record: Stored): unknown {
  const stored = record[conf.formCode]
  const kind = kindOf(conf)
  if (!isAttached(kind) && (stored === undefined || stored === null || stored === '')) return undefined
  if (stored === MASK) return MASK
  const { read = String } = codecOf(kind) ?? {}
  return read(stored, conf, record)
}

export const readFields = (confs: FieldConf[], record: Stored): Values =>
  Object.fromEntries(
    confs.map((conf) => [conf.formCode, readField(conf, record)]).filter(([, value]) => value !== undefined),
  )

/** What is posted of a value; files go along in a list of their own. */
export function writeField(field: WritableField, value: unknown): unknown {
  if (value === undefined || value === null) return ''
  const { write = (held: unknown) => held } = codecOf(field.kind) ?? {}
  return write(value, field)
}

import { everyProduct } from '@/kit/rights'
import { attachmentsOf, FILE, PICTURE, type BizAttachment } from '@/shared/attachments'
import { entryOf, same, type Code } from '@/shared/codes'
import { kindOf, type FieldConf, type KindName } from '@/shared/fieldConf'
import { businessFieldCodeMap, CUSTOMERS } from '@/shared/modules'
import { fieldRights } from '@/kit/fieldRights'
import { getRegionCode } from '@/kit/regions'
import { isBlank } from '@/shared/text'
import type { ServerTime } from '@/shared/dates'
import { MASK } from '@/shared/masks'
import type { Field, FieldKind, ValueOf, Values } from './field'
import { isAttached } from './kinds'
import { numericValue, normalizeNumber } from './numbers'
import { isCompanyName, knownOptions, optionFor } from './options'

/**
 * A record as the server stores it: keys and codes under the `formCode` of a field, texts to show under its
 * `tableCode`.
 */
type Stored = Record<string, unknown> & {
  bizAttachmentList?: BizAttachment[]
  /** The region codes of a manufacturer. Its address fields contain names. */
  addressMap?: Record<string, Code | undefined>
}

const WRITE_HINT = '暂未填写'
const CHOOSE_HINT = '暂未选择'

/** The rules for one kind of field. `read` can be omitted if the value is a text. */
type Codec<V> = {
  hint?: string
  /** Returns further properties of the field. */
  more?: (conf: FieldConf) => Partial<Field>
  /** Converts a value for requests. By default, it is sent unchanged. */
  write?: (value: V, field: WritableField) => unknown
} & ([V] extends [string] ? { read?: Reader<V> } : { read: Reader<V> })
type WritableField = Pick<Field, 'kind'> & Partial<Field>
/** Converts a stored value for the control. */
type Reader<V> = (stored: unknown, conf: FieldConf, record: Stored) => V

/** Older records contain texts instead of keys. */
const keyOf = (value: unknown, conf: FieldConf) => optionFor(value, knownOptions(conf))?.dicKey ?? (value as Code)
const offered = (conf: FieldConf) => ({ options: knownOptions(conf) })
const attached = (about: Partial<BizAttachment>): Codec<BizAttachment[]> => ({
  more: () => ({ uploads: 'store', attachmentInfo: { businessCode: '', businessId: '', ...about } }),
  read: (_, { formCode }, { bizAttachmentList }) => attachmentsOf(bizAttachmentList, formCode),
})

/** `undefined` for kinds that forms of modules do not support. */
const CODECS: { [K in KindName]: Codec<ValueOf[K]> | undefined } = {
  text: {
    hint: WRITE_HINT,
    more: ({ fieldCode, inputPrompt }) =>
      isCompanyName(fieldCode) ? { picker: 'company', hint: inputPrompt || CHOOSE_HINT } : {},
  },
  lines: { hint: WRITE_HINT },
  number: {
    hint: WRITE_HINT,
    // A field without decimals contains a count, which cannot be negative.
    more: ({ decimalPointNum: places }) => ({ places, signed: places !== 0 }),
    write: (typed, field) => (field.numeric ? numericValue(typed) : normalizeNumber(typed, field)),
  },
  date: {
    hint: CHOOSE_HINT,
    more: ({ format = '' }) => ({ withTime: /h:m/i.test(format) }),
    read: (stored) => stored as ServerTime,
  },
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
    more: ({ apiRest, fieldCode }) => ({
      source: { path: apiRest, fieldCode, query: everyProduct(businessFieldCodeMap[fieldCode]) },
    }),
    // `withTitles` adds titles that are missing in the record.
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

/** Properties that a form sets for all of its fields of a kind. */
export type KindOverrides = { [K in KindName]?: Partial<Field> }

/** The older forms, which only exist for single modules, send no details of files. */
export const olderFormOverrides: KindOverrides = { files: { withoutDetails: true }, images: { withoutDetails: true } }

/** Returns `undefined` if forms do not support the field's kind. */
export function moduleField(conf: FieldConf, overrides: KindOverrides = {}): Field | undefined {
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
    ...overrides[kind],
  }
}

/** Returns the supported fields. Once customers are chosen, only their contacts are offered. */
export function moduleFields(confs: FieldConf[], overrides?: KindOverrides) {
  const apiNameOf = ({ source }: Field) => /Api\/(\w+)\//.exec(source?.path ?? '')?.[1]
  const fields = confs.flatMap((conf) => moduleField(conf, overrides) ?? [])
  const [key, ...otherKeys] = fields.filter((field) => apiNameOf(field) === 'customer').map((field) => field.key)
  return fields.map((field): Field =>
    key && apiNameOf(field) === 'linkman' ? { ...field, dependsOn: { key, otherKeys, query: contactsOf } } : field,
  )
}
const contactsOf = (businessId: Code) => ({ businessCode: CUSTOMERS, businessId })

/** Returns the value of a field in a record. Files are in a separate list of the record. */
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

/** Converts a value for requests. Files are sent in a separate list. */
export function writeField(field: WritableField, value: unknown): unknown {
  if (value === undefined || value === null) return ''
  const { write = (held: unknown) => held } = codecOf(field.kind) ?? {}
  return write(value, field)
}

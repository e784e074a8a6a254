import { attachmentsOf, FILE, PICTURE, type BizAttachment } from '@/shared/attachments'
import { same, type Code } from '@/shared/codes'
import { kindOf, type FieldConf } from '@/shared/fieldConf'
import { CUSTOMERS } from '@/shared/modules'
import { fieldRights } from '@/kit/fieldRights'
import { getRegionCode } from '@/kit/regions'
import type { Field, Linked, ValueOf, Values } from './field'
import { isOffered, knownOptions, optionFor } from './options'

/**
 * Forms of a module's field configuration: records hold keys and codes under the `formCode` of their fields, and the texts
 * that people read under the `tableCode`.
 */
type Stored = Record<string, unknown> & { bizAttachmentList?: BizAttachment[] }

const OWN_PICTURE = { ...PICTURE, fileSource: '图片', uploadMode: '图片' }
const OWN_FILE = { ...FILE, fileSource: '附件', uploadMode: '附件' }

const HINTS: Partial<Record<Field['kind'], string>> = {
  text: '暂未填写',
  lines: '暂未填写',
  number: '暂未填写',
  date: '暂未选择',
  address: '暂未选择',
}

/** What counts things has no decimals, and there are never fewer than none. */
const isCount = ({ decimalPointNum }: FieldConf) => same(decimalPointNum, 0)

/** Nothing for a field that no form has a control for. */
export function moduleField(conf: FieldConf): Field | undefined {
  const kind = kindOf(conf)
  if (!kind || kind === 'answer' || kind === 'link') return
  const { formCode: key, fieldName: label, fieldCode, apiRest, decimalPointNum } = conf
  return {
    key,
    kind,
    label,
    raw: conf,
    hint: conf.inputPrompt || HINTS[kind] || '请选择',
    required: same(conf.ifRequired, 1),
    fixed: !fieldRights(conf).mayFill,
    ...(kind === 'text' && fieldCode === 'customerName' && { picker: 'company' }),
    ...(kind === 'number' && {
      places: decimalPointNum == null ? undefined : Number(decimalPointNum),
      signed: !isCount(conf),
    }),
    ...((kind === 'option' || kind === 'options') && { options: isOffered(fieldCode) ? knownOptions(conf) : [] }),
    ...(kind === 'relation' && { source: { path: apiRest, fieldCode } }),
    ...((kind === 'files' || kind === 'images') && {
      uploads: 'store',
      about: { businessCode: '', businessId: '', ...(kind === 'images' ? OWN_PICTURE : OWN_FILE) },
    }),
  }
}

/** The fields that a form has controls for. Whoever has chosen a customer chooses among the customer's own contacts. */
export function moduleFields(confs: FieldConf[]) {
  const wordOf = ({ source }: Field) => /Api\/(\w+)\//.exec(source?.path ?? '')?.[1]
  const fields = confs.flatMap((conf) => moduleField(conf) ?? [])
  const customer = fields.find((field) => wordOf(field) === 'customer')
  return fields.map((field): Field =>
    customer && wordOf(field) === 'linkman' ? { ...field, within: { key: customer.key, query: contactsOf } } : field,
  )
}
const contactsOf = (businessId: Code) => ({ businessCode: CUSTOMERS, businessId })

/** What a record holds in a field. Records written long ago hold texts in place of keys. */
export function readField(conf: FieldConf, record: Stored): unknown {
  const { formCode, tableCode } = conf
  const stored = record[formCode]
  const kind = kindOf(conf)
  if (kind === 'files' || kind === 'images') return attachmentsOf(record.bizAttachmentList, formCode)
  if (stored === undefined || stored === null || stored === '') return undefined
  const keyOf = (value: unknown) => optionFor(value, knownOptions(conf))?.dicKey ?? String(value)
  switch (kind) {
    case 'option':
      return keyOf(stored)
    case 'options':
      return String(stored).split(';').map(keyOf)
    case 'relation':
      return { id: stored, text: String(record[tableCode] ?? stored) }
    case 'address':
      return { code: getRegionCode(String(stored)) ?? String(stored) }
    default:
      return String(stored)
  }
}

export const readFields = (confs: FieldConf[], record: Stored): Values =>
  Object.fromEntries(
    confs.map((conf) => [conf.formCode, readField(conf, record)]).filter(([, value]) => value !== undefined),
  )

/** What is posted of a value; files go along in a list of their own. */
export function writeField({ kind }: Pick<Field, 'kind'>, value: unknown): unknown {
  if (value === undefined || value === null) return ''
  switch (kind) {
    case 'options':
      return (value as string[]).join(';')
    case 'relation':
      return (value as Linked).id
    case 'address':
      return (value as ValueOf['address']).code
    default:
      return value
  }
}

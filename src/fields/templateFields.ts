import type { BizAttachment } from '@/shared/attachments'
import { same, type Code } from '@/shared/codes'
import { GROUP_TYPE, kindOf } from '@/shared/fieldConf'
import { PROJECT_NAME } from '@/shared/nodes'
import { isBlank } from '@/shared/text'
import type { ServerTime } from '@/shared/dates'
import { MASK } from '@/shared/masks'
import { readAddress, writeAddress } from './address'
import { type Field, type FieldKind, type FormRow, type Linked, type ValueOf, type Values } from './field'
import { isAttached } from './kinds'
import { linkedModule } from './links'
import { isCompanyName, knownOptions, type OptionSource } from './options'

/**
 * A field of a template for approvals or projects. Its id identifies it, and values are stored as shown to users:
 * options by their text, addresses with names.
 */
export interface TemplateField extends OptionSource {
  id: Code
  /** One of `FIELD_TYPE`, or `GROUP_TYPE.rows`. */
  type?: Code
  label?: string
  placeholder?: string
  required?: Code
  /** For dates, "yyyy-MM-dd" means no time of day. For addresses, the levels to choose. */
  format?: string
  precision?: Code
  decimals?: Code
  /** "1": the address includes an input for the street. */
  withAdded?: Code
  addedLabel?: string
  addedPlaceholder?: string
  /** The module of linked records, and restrictions of the choice. */
  businessCode?: Code
  workflowConfigId?: Code
  authScope?: unknown
  fieldDataAuthorityList?: unknown[]
  /** The id of the group that contains the field. */
  parentId?: Code
  /** The fields of a group, in stored projects. */
  detailFields?: TemplateField[]
}

/** Kinds that only fields of modules can have. */
const OF_MODULES: (FieldKind | undefined)[] = ['relation', 'switch']

function templateKindOf({ type }: TemplateField): FieldKind | undefined {
  if (same(type, GROUP_TYPE.rows)) return 'rows'
  const kind = kindOf({ fieldType: type })
  return OF_MODULES.includes(kind) ? undefined : kind
}

/** The rules for one kind of field. `read` can be omitted if the value is a text. */
type Codec<V> = {
  /** Returns further properties of the field. */
  more?: (raw: TemplateField) => Partial<Field>
  /** Converts a value for storage. By default, it is stored unchanged. */
  write?: (value: V) => unknown
} & ([V] extends [string] ? { read?: Reader<V> } : { read: Reader<V> })
/** Converts a stored value for the control. The id of a linked record is passed separately. */
type Reader<V> = (stored: unknown, id?: Code) => V

const offered = (raw: TemplateField) => ({ options: knownOptions(raw) })
const uploaded: Codec<BizAttachment[]> = {
  more: () => ({ uploads: 'server' }),
  // Some servers store a mark instead of the files.
  read: (stored) => (Array.isArray(stored) ? stored : []),
}

const linked: Codec<Linked> = {
  // The id is stored separately, or after the title: "华强电子,1203".
  read(stored, id) {
    const [, text = String(stored ?? ''), behind = 0] = id ? [] : (/^(.*),(\d+)$/s.exec(String(stored)) ?? [])
    return { id: id || behind, text }
  },
  write: ({ id }) => id,
}

const CODECS: { [K in FieldKind]: Codec<ValueOf[K]> } = {
  text: {
    more: ({ id, fieldCode }) => ({
      ...(isCompanyName(fieldCode) && { picker: 'company', hint: '请选择' }),
      mayHoldMarkup: id !== PROJECT_NAME,
    }),
  },
  lines: { more: () => ({ mayHoldMarkup: true, trimmed: true }) },
  number: {
    // The text "0" means whole numbers. Servers send the number 0 if nothing is configured.
    more({ precision, decimals }) {
      const places = [precision, decimals].find((given) => !isBlank(given) && given !== 0)
      return places === undefined ? {} : { places: Number(places), padded: true }
    },
  },
  date: {
    more: ({ format, placeholder }) => ({ withTime: format !== 'yyyy-MM-dd', hint: placeholder || '请选择日期' }),
    read: (stored) => stored as ServerTime,
  },
  option: { more: offered, read: String },
  options: { more: offered, read: (stored) => String(stored).split(';'), write: (keys) => keys.join(';') },
  switch: {},
  answer: { more: offered },
  address: {
    more: ({ format, withAdded, addedLabel, addedPlaceholder }) => ({
      levels: format,
      street: same(withAdded, 1)
        ? { label: addedLabel || '详细地址', hint: addedPlaceholder || '请输入详细地址' }
        : undefined,
    }),
    read: readAddress,
    write: writeAddress,
  },
  relation: linked,
  link: {
    ...linked,
    more: ({ businessCode, workflowConfigId, authScope, fieldDataAuthorityList }) => ({
      hint: `请选择${linkedModule(businessCode)?.name ?? ''}`,
      source: {
        module: String(businessCode),
        workflowConfigId,
        authScope,
        fieldDataAuthorityList,
      },
    }),
  },
  files: uploaded,
  images: uploaded,
  rows: {
    // The placeholder of a group is the label of its button.
    more: ({ placeholder }) => ({ addLabel: placeholder || '新增' }),
    read: (stored) => stored as FormRow[],
  },
  record: { read: (stored) => stored as Values },
}
const codecOf = (kind: FieldKind) => CODECS[kind] as Partial<Codec<unknown>>

/** Returns `undefined` for types that forms of templates do not show. */
export function templateField(raw: TemplateField): Field | undefined {
  const kind = templateKindOf(raw)
  if (!kind) return
  const { id, label = '', placeholder, required } = raw
  return {
    key: String(id),
    kind,
    label,
    hint: placeholder || undefined,
    // A choice of several options may always be empty.
    required: same(required, 1) && kind !== 'options',
    raw,
    ...codecOf(kind).more?.(raw),
  }
}

/** Creates the fields of a form, with those of each group inside it. `make` can change or omit fields. */
export function templateFields<T extends TemplateField>(
  raws: T[],
  make: (raw: T) => Field | undefined = templateField,
) {
  const fieldsIn = (group: T) =>
    (group.detailFields as T[] | undefined) ?? raws.filter(({ parentId }) => same(parentId, group.id))
  const fieldOf = (raw: T): Field[] => {
    const field = make(raw)
    if (!field) return []
    if (field.kind !== 'rows' && field.kind !== 'answer') return [field]
    const fields = fieldsIn(raw).flatMap(fieldOf)
    return [field.kind === 'rows' ? { ...field, fields, hasNoRowIds: true } : { ...field, fields }]
  }
  return raws.filter(({ parentId }) => isBlank(parentId)).flatMap(fieldOf)
}

/** Converts a stored value for the form. `id` is that of a linked record, if it is stored separately. */
export function readTemplate({ kind }: Pick<Field, 'kind'>, stored: unknown, id?: Code): unknown {
  if (stored === MASK) return MASK
  const { read = String } = codecOf(kind)
  // A linked record that was deleted has no title any more, but the form must keep it.
  const isLinked = kind === 'link' && !isBlank(id) && !same(id, 0)
  return isBlank(stored) && !isLinked ? undefined : read(stored, id)
}

/** Converts a value for storage. */
export function writeTemplate({ kind }: Pick<Field, 'kind'>, value: unknown): unknown {
  if (value === undefined || value === null) return isAttached(kind) ? [] : ''
  const { write } = codecOf(kind)
  return write ? write(value) : value
}

type Stored = Record<string, unknown>

/**
 * Converts the stored values of a whole form. They are stored by field id, those below a question next to its answer,
 * and rows as a list of such records. `ids` contains the ids of linked records.
 */
export const readForm = (fields: Field[], stored: Stored, ids: Record<string, Code | undefined> = {}): Values =>
  Object.fromEntries(
    fields.flatMap(({ key, kind, isMasked, fields: below = [] }): [string, unknown][] => {
      if (isMasked) return [[key, MASK]]
      if (kind === 'rows' && stored[key] !== MASK)
        return [
          [
            key,
            // Servers store an empty record if there are no rows.
            Array.isArray(stored[key])
              ? stored[key].map((row: Stored, i): FormRow => ({ id: i + 1, values: readForm(below, row) }))
              : undefined,
          ],
        ]
      return [
        [key, readTemplate({ kind }, stored[key], ids[key])],
        ...(kind === 'answer' ? Object.entries(readForm(below, stored, ids)) : []),
      ]
    }),
  )

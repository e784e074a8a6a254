import type { BizAttachment } from '@/shared/attachments'
import { same, type Code } from '@/shared/codes'
import { GROUP_TYPE, kindOf } from '@/shared/fieldConf'
import { PROJECT_NAME } from '@/shared/nodes'
import { asMarkup, getText, isBlank, MASK, stripMarkup } from '@/shared/text'
import { readAddress, writeAddress } from './address'
import { type Field, type FieldKind, type FormRow, type Linked, type ValueOf, type Values } from './field'
import { isAttached } from './kinds'
import { knownOptions, type OptionSource } from './options'

/**
 * A field of a template, from which approvals and projects are made. It is known by its id, and what it holds is stored as
 * people read it: a choice by its text, an address with its names.
 */
export interface TemplateField extends OptionSource {
  id: Code
  /** One of `FIELD_TYPE`, or `GROUP_TYPE.rows`. */
  type?: Code
  label?: string
  placeholder?: string
  required?: Code
  /** Of a date: "yyyy-MM-dd" asks for no time. Of an address: the levels that can be chosen. */
  format?: string
  precision?: Code
  decimals?: Code
  /** "1": the address has a line for the street. */
  withAdded?: Code
  addedLabel?: string
  addedPlaceholder?: string
  /** The module of a linked record, and what narrows down the choice. */
  businessCode?: Code
  workflowConfigId?: Code
  authScope?: unknown
  fieldDataAuthorityList?: unknown[]
  /** The group that the field stands in. */
  parentId?: Code
  /** The same the other way round, in stored projects. */
  detailFields?: TemplateField[]
}

/** Kinds that only the configured fields of modules have. */
const OF_MODULES: (FieldKind | undefined)[] = ['relation', 'switch']

function templateKindOf({ type }: TemplateField): FieldKind | undefined {
  if (same(type, GROUP_TYPE.rows)) return 'rows'
  const kind = kindOf({ fieldType: type })
  return OF_MODULES.includes(kind) ? undefined : kind
}
const COMPANY = ['customerName', 'companyName']

/** What sets the fields of one kind apart from the others. Kinds that hold a text need not say how it is read. */
type Codec<V> = {
  /** What the control needs to know besides. */
  more?: (raw: TemplateField) => Partial<Field>
  /** Makes what is stored of a value, which is the value itself otherwise. */
  write?: (value: V) => unknown
} & ([V] extends [string] ? { read?: Reader<V> } : { read: Reader<V> })
/** Makes of a stored value what the control takes. A linked record's id comes with it. */
type Reader<V> = (stored: unknown, id?: Code) => V

const offered = (raw: TemplateField) => ({ options: knownOptions(raw) })
const uploaded: Codec<BizAttachment[]> = {
  more: () => ({ uploads: 'server' }),
  // In place of the files, some servers hold a mark that there are any.
  read: (stored) => (Array.isArray(stored) ? stored : []),
}

const linked: Codec<Linked> = {
  // The id stands elsewhere, or behind the title: "华强电子,1203".
  read(stored, id) {
    const [, text = String(stored), behind = 0] = id ? [] : (/^(.+),(\d+)$/s.exec(String(stored)) ?? [])
    return { id: id || behind, text }
  },
  write: ({ id }) => id,
}

const CODECS: { [K in FieldKind]: Codec<ValueOf[K]> } = {
  text: {
    more: ({ fieldCode }) => ({ picker: COMPANY.includes(fieldCode ?? '') ? 'company' : undefined }),
    read: (stored) => stripMarkup(String(stored)),
    write: asMarkup,
  },
  lines: { read: (stored) => getText(String(stored)).trim(), write: asMarkup },
  number: {
    // Whole numbers are asked for by the text "0": the number 0 is what servers write where nothing was set.
    more({ precision, decimals }) {
      const places = [precision, decimals].find((given) => !isBlank(given) && given !== 0)
      return places === undefined ? {} : { places: Number(places), padded: true }
    },
  },
  date: { more: ({ format }) => ({ withTime: format !== 'yyyy-MM-dd' }) },
  option: { more: offered, read: String },
  options: { more: offered, read: (stored) => String(stored).split(';'), write: (keys) => keys.join(';') },
  switch: {},
  answer: { more: offered },
  address: {
    more: ({ format, withAdded, addedLabel, addedPlaceholder }) => ({
      levels: format ?? undefined,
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
      source: {
        module: String(businessCode),
        workflowConfigId: workflowConfigId ?? undefined,
        authScope,
        fieldDataAuthorityList: fieldDataAuthorityList ?? undefined,
      },
    }),
  },
  files: uploaded,
  images: uploaded,
  rows: {
    // The hint of a group is what its button says.
    more: ({ placeholder }) => ({ addLabel: placeholder || '新增' }),
    read: (stored) => stored as FormRow[],
  },
  record: { read: (stored) => stored as Values },
}
const codecOf = (kind: FieldKind) => CODECS[kind] as Partial<Codec<unknown>>

/** Returns `undefined` for a type that the forms of templates do not show. */
export function templateField(raw: TemplateField): Field | undefined {
  const kind = templateKindOf(raw)
  if (!kind) return
  const { id, label = '', placeholder, required } = raw
  return {
    key: String(id),
    kind,
    label,
    hint: placeholder || undefined,
    required: same(required, 1),
    raw,
    ...codecOf(kind).more?.(raw),
  }
}

/** The fields of a form, each group with its own. `make` may leave fields out, or change them. */
export function templateFields<T extends TemplateField>(
  raws: T[],
  make: (raw: T) => Field | undefined = templateField,
) {
  const within = (group: T) =>
    (group.detailFields as T[] | undefined) ?? raws.filter(({ parentId }) => same(parentId, group.id))
  const fieldOf = (raw: T): Field[] => {
    const field = make(raw)
    if (!field) return []
    if (field.kind !== 'rows' && field.kind !== 'answer') return [field]
    const fields = within(raw).flatMap(fieldOf)
    return [field.kind === 'rows' ? { ...field, fields, hasNoRowIds: true } : { ...field, fields }]
  }
  return raws.filter(({ parentId }) => isBlank(parentId)).flatMap(fieldOf)
}

/** The name of a project is stored as it is typed; other texts may hold markup. */
type Coded = Pick<Field, 'kind'> & Partial<Pick<Field, 'key'>>

/** What a stored value says. `id` is that of a linked record, where it stands elsewhere. */
export function readTemplate({ kind, key }: Coded, stored: unknown, id?: Code): unknown {
  if (stored === MASK) return MASK
  if (key === PROJECT_NAME && !isBlank(stored)) return String(stored)
  const { read = String } = codecOf(kind)
  return isBlank(stored) ? undefined : read(stored, id)
}

/** What is stored of a value. */
export function writeTemplate({ kind, key }: Coded, value: unknown): unknown {
  if (value === undefined || value === null) return isAttached(kind) ? [] : ''
  const { write } = codecOf(kind)
  return write && key !== PROJECT_NAME ? write(value) : value
}

type Stored = Record<string, unknown>

/**
 * The values of a whole form as they are stored: by the fields' ids, those below a question beside its answer, rows as a list
 * of such records. `ids` tells those of linked records.
 */
export const readForm = (fields: Field[], stored: Stored, ids: Record<string, Code | undefined> = {}): Values =>
  Object.fromEntries(
    fields.flatMap(({ key, kind, fields: below = [] }): [string, unknown][] => {
      if (kind === 'rows' && stored[key] !== MASK)
        return [
          [
            key,
            // Servers hold an empty record where there are no rows.
            Array.isArray(stored[key])
              ? stored[key].map((row: Stored, i): FormRow => ({ id: i + 1, values: readForm(below, row) }))
              : undefined,
          ],
        ]
      return [
        [key, readTemplate({ kind, key }, stored[key], ids[key])],
        ...(kind === 'answer' ? Object.entries(readForm(below, stored, ids)) : []),
      ]
    }),
  )

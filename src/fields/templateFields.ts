import { same, type Code } from '@/shared/codes'
import { GROUP_TYPE, kindOf } from '@/shared/fieldConf'
import { getText, isBlank, stripMarkup } from '@/shared/text'
import { readAddress, writeAddress } from './address'
import { rowsOf, type Address, type Field, type FieldKind, type FormRow, type Linked, type Values } from './field'
import { knownOptions, type Choosable } from './options'

/**
 * A field of a template, from which approvals and projects are made. It is known by its id, and what it holds is stored as
 * people read it: a choice by its text, an address with its names.
 */
export interface TemplateField extends Choosable {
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

const templateKindOf = ({ type }: TemplateField): FieldKind | undefined =>
  same(type, GROUP_TYPE.rows) ? 'rows' : kindOf({ fieldType: type })
const COMPANY = ['customerName', 'companyName']

const SPECIAL: { [K in FieldKind]?: (raw: TemplateField) => Partial<Field> } = {
  text: ({ fieldCode }) => ({ picker: COMPANY.includes(fieldCode ?? '') ? 'company' : undefined }),
  number({ precision, decimals }) {
    const places = precision ?? decimals
    return isBlank(places) ? {} : { places: Number(places), padded: true }
  },
  date: ({ format }) => ({ withTime: format !== 'yyyy-MM-dd' }),
  option: (raw) => ({ options: knownOptions(raw) }),
  options: (raw) => ({ options: knownOptions(raw) }),
  answer: (raw) => ({ options: knownOptions(raw) }),
  address: ({ format, withAdded, addedLabel, addedPlaceholder }) => ({
    levels: format ?? undefined,
    street: same(withAdded, 1)
      ? { label: addedLabel || '详细地址', hint: addedPlaceholder || '请输入详细地址' }
      : undefined,
  }),
  link: ({ businessCode, workflowConfigId, authScope, fieldDataAuthorityList }) => ({
    source: {
      module: String(businessCode),
      workflowConfigId: workflowConfigId ?? undefined,
      authScope,
      fieldDataAuthorityList: fieldDataAuthorityList ?? undefined,
    },
  }),
  files: () => ({ uploads: 'server' }),
  images: () => ({ uploads: 'server' }),
  // The hint of a group is what its button says.
  rows: ({ placeholder }) => ({ addLabel: placeholder || '新增' }),
}

/** Nothing for what is no field of its own. */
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
    ...SPECIAL[kind]?.(raw),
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
    return [
      field.kind === 'rows' || field.kind === 'answer' ? { ...field, fields: within(raw).flatMap(fieldOf) } : field,
    ]
  }
  return raws.filter(({ parentId }) => isBlank(parentId)).flatMap(fieldOf)
}

/** What a stored value says. A linked record's id stands elsewhere, or behind its title: "华强电子,1203". */
export function readTemplate({ kind }: Pick<Field, 'kind'>, stored: unknown, id?: Code): unknown {
  if (isBlank(stored)) return undefined
  switch (kind) {
    case 'files':
    case 'images':
    case 'rows':
      return stored
    case 'options':
      return String(stored).split(';')
    case 'address':
      return readAddress(stored)
    case 'link': {
      const [, text = String(stored), linked = 0] = id ? [] : (/^(.+),(\d+)$/s.exec(String(stored)) ?? [])
      return { id: id || linked, text }
    }
    case 'lines':
      return getText(String(stored)).trim()
    case 'text':
      return stripMarkup(String(stored))
    default:
      return String(stored)
  }
}

/** What is stored of a value; of a linked record its id. */
export function writeTemplate({ kind }: Pick<Field, 'kind'>, value: unknown): unknown {
  if (value === undefined || value === null) return kind === 'files' || kind === 'images' ? [] : ''
  switch (kind) {
    case 'options':
      return (value as string[]).join(';')
    case 'address':
      return writeAddress(value as Address)
    case 'link':
      return (value as Linked).id
    default:
      return value
  }
}

type Stored = Record<string, unknown>

/**
 * The values of a whole form as they are stored: by the fields' ids, those below a question beside its answer, rows as a list
 * of such records. `ids` tells those of linked records.
 */
export const readForm = (fields: Field[], stored: Stored, ids: Record<string, Code | undefined> = {}): Values =>
  Object.fromEntries(
    fields.flatMap(({ key, kind, fields: below = [] }): [string, unknown][] => {
      if (kind === 'rows')
        return [
          [
            key,
            (stored[key] as Stored[] | null)?.map((row, i): FormRow => ({ id: i + 1, values: readForm(below, row) })),
          ],
        ]
      return [
        [key, readTemplate({ kind }, stored[key], ids[key])],
        ...(kind === 'answer' ? Object.entries(readForm(below, stored, ids)) : []),
      ]
    }),
  )

export const writeForm = (fields: Field[], values: Values): Stored =>
  Object.fromEntries(
    fields.flatMap(({ key, kind, fields: below = [] }): [string, unknown][] => {
      if (kind === 'rows') return [[key, rowsOf(values[key]).map((row) => writeForm(below, row.values))]]
      return [
        [key, writeTemplate({ kind }, values[key])],
        ...(kind === 'answer' ? Object.entries(writeForm(below, values)) : []),
      ]
    }),
  )

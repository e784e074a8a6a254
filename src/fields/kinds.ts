import { FIELD_KINDS, type KindName } from '@/shared/fieldConf'
import { getRegionCode } from '@/kit/regions'
import { same, type Code } from '@/shared/codes'
import { getText, stripMarkup } from '@/shared/text'
import { addressText, readAddress } from './address'
import { readNumber } from './numbers'
import { answerFor, optionFor } from './options'
import type { Profile } from './profiles'
import type { FieldRecord } from './record'

export type { KindName }

/** Nothing for what is no field of its own: a suite, a group of rows. */
export const kindOf = ({ fieldType, type }: FieldRecord) => FIELD_KINDS[String(fieldType ?? type)]

export const holdsFiles = (record: FieldRecord) => ['files', 'images'].includes(kindOf(record)!)

/** What a person writes by hand: the value that a text means, and the text to go on writing from. */
export interface Written {
  read: (text: string, record: FieldRecord, profile: Profile) => string | number
  write: (value: unknown, profile: Profile) => string
}

/** The record that a linked-record field names. An id of 0 is none. */
export interface Linked { id: Code; text: string }

export interface Kind {
  /** Whether a required field still waits for an answer. Zero is one. */
  isEmpty: (value: unknown, record: FieldRecord) => boolean
  /** The value as people read it. */
  text: (value: unknown, record: FieldRecord) => string
  /** The key that belongs to a stored text: records written long ago hold texts in place of keys. */
  key?: (value: unknown, record: FieldRecord) => unknown
  written?: Written
}

const asText = (value: unknown) => String(value ?? '')
const isBlankText = (value: unknown) => !asText(value).trim()
const isLinked = (value: unknown): value is Linked => typeof value === 'object' && value !== null
const isNoId = (id: unknown) => isBlankText(id) || same(id, 0)
const isEmptyList = (value: unknown) => !(value as unknown[] | null | undefined)?.length

const chosen: Kind = {
  isEmpty: isBlankText,
  text: (value, record) => optionFor(value, record)?.dicValue ?? asText(value),
  key: (value, record) => optionFor(value, record)?.dicKey,
}
const attached: Kind = { isEmpty: isEmptyList, text: () => '' }

/** The rules of every kind of field, without a view: forms, required checks, summaries and table cells all ask here. */
export const KINDS: Record<KindName, Kind> = {
  text: {
    isEmpty: isBlankText,
    text: asText,
    written: {
      read: (text) => text,
      write: (value, profile) => (profile.cleans.includes('text') ? stripMarkup(asText(value)) : asText(value)),
    },
  },
  lines: {
    isEmpty: isBlankText,
    text: asText,
    written: {
      read: (text, _record, profile) => (profile.trims ? text.trim() : text),
      write: (value, profile) => (profile.cleans.includes('lines') ? getText(asText(value)) : asText(value)),
    },
  },
  number: {
    isEmpty: isBlankText,
    text: asText,
    written: { read: readNumber, write: asText },
  },
  option: chosen,
  // An id without its record says nothing to people.
  relation: { isEmpty: isBlankText, text: (value, record) => optionFor(value, record)?.dicValue ?? '' },
  options: {
    isEmpty: isBlankText,
    text: (value, record) => asText(value).split(';').map((key) => chosen.text(key, record)).join(';'),
  },
  answer: {
    isEmpty: isBlankText,
    text: (value, record) => answerFor(value, record)?.dicValue ?? asText(value),
  },
  address: {
    isEmpty(value, { withAdded }) {
      if (!asText(value).includes(',')) return isBlankText(value)
      const { area, code, detail } = readAddress(value)
      return [area, code, ...same(withAdded, 1) ? [detail] : []].some(isBlankText)
    },
    text: addressText,
    key: (value) => getRegionCode(asText(value)),
  },
  date: { isEmpty: isBlankText, text: asText },
  files: attached,
  images: attached,
  switch: { isEmpty: () => false, text: (value) => (value === '1' ? '是' : '否') },
  link: {
    isEmpty: (value) => isNoId(isLinked(value) ? value.id : value),
    text: (value) => (isLinked(value) ? value.text : asText(value)),
  },
}

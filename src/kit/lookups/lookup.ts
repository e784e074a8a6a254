/**
 * How the app finds out what has become of a change whose reply was lost. Each operation that changes something has an
 * entry in one of the tables of this folder, so pages need no code for this.
 */
import { isSameFile, type BizAttachment } from '@/shared/attachments'
import { same, type Code } from '@/shared/codes'
import { momentOf, type ServerTime } from '@/shared/dates'
import { compare, plainNumber } from '@/shared/decimals'
import { isBlank } from '@/shared/text'
import type { Fields } from '../http'

/** Reads from the server. Returns the reply's data, or `undefined` if the server refuses. */
export interface Reads {
  get: <T = Row>(path: string, query?: Fields) => Promise<T | undefined>
  form: <T = Row>(path: string, fields?: Fields) => Promise<T | undefined>
  json: <T = Row>(path: string, body?: unknown) => Promise<T | undefined>
  /** Returns the rows of a list, or of a page of results. Servers omit an empty list. */
  rows: <R = Row>(how: 'get' | 'json', path: string, fields?: Fields) => Promise<R[] | undefined>
  /** Returns whether the server accepts the form. */
  accepts: (path: string, fields: Fields) => Promise<boolean>
}

/** A record as the server returns it. */
export type Row = Record<string, unknown>

/** What an entry needs to find out about a change. */
export interface Ask extends Reads {
  userId: Code
  /** The time of the change, in ms. */
  sentAt: number
}

/**
 * What has become of a change: true or the data of the lost reply if it is stored, false if it is not, `undefined` if
 * that cannot be told.
 */
export type Answer = unknown

/**
 * Finds out what has become of a change. `sent` contains the fields of the body and the query, the ids in the path by
 * their names in the table, and what the page has added as `known`.
 */
type Find<Sent> = (sent: Sent, ask: Ask) => Answer | Promise<Answer>

export interface Lookup {
  find: Find<object>
  /** Shown in place of the lost success message. */
  done: string
  /** The change can happen only once. If the server refuses it because it has happened already, that is a success. */
  once?: true
}

/** The entries by path, such as "Api/signIn/{id}/edit". */
export type Lookups = Record<string, Lookup>

export const lookup = <Sent extends object>(done: string, find: Find<Sent>): Lookup => ({
  done,
  find: find as Find<object>,
})
export const onceOnly = <Sent extends object>(done: string, find: Find<Sent>): Lookup => ({
  ...lookup(done, find),
  once: true,
})

/** Whether two values are equal, however a server writes them: 1.5 and "1.50", 1 and "1", missing and empty. */
function isEqual(sent: unknown, stored: unknown): boolean {
  if (isBlank(sent) || isBlank(stored)) return isBlank(sent) && isBlank(stored)
  if (Array.isArray(sent))
    return Array.isArray(stored) && sent.every((item) => stored.some((one) => isEqual(item, one)))
  if (typeof sent === 'object')
    return 'dicKey' in sent!
      ? isSameFile(sent as BizAttachment, stored as BizAttachment)
      : typeof stored === 'object' && contains(stored as Row, sent as Row)
  if (same(sent, stored)) return true
  const numbers = [plainNumber(sent), plainNumber(stored)]
  if (numbers.every((number) => number !== undefined)) return compare(...(numbers as [string, string])) === 0
  return isSameTime(sent, stored)
}

/** "2027-01-02" and "2027-01-02 00:00:00" are the same time. */
const isSameTime = (sent: unknown, stored: unknown) =>
  momentOf(sent as ServerTime).isSame(momentOf(stored as ServerTime), 'minute')

/** Whether a record holds these values. Without a record the answer is false. */
export const contains = (record: Row | undefined, values: Row) =>
  !!record && Object.entries(values).every(([key, value]) => isEqual(value, record[key]))

/** Whether a record's files have changed as an edit asks: files with an id are removed, others are added. */
export const hasFiles = (
  { bizAttachmentList = [] }: { bizAttachmentList?: BizAttachment[] },
  sent: BizAttachment[] = [],
) => sent.every((file) => bizAttachmentList.some((stored) => isSameFile(file, stored)) === !file.id)

/** Phones and servers may disagree about the time by this much, in minutes. */
const CLOCK_DIFFERENCE = 5

/**
 * Looks for a new record of the current user among the rows of a list. An older record with the same values leaves the
 * question open, because the user may have entered it twice on purpose.
 */
export function findNew(rows: Row[] | undefined, { sentAt, userId }: Ask, values: Row): Answer {
  const alike = rows?.filter((row) => contains(row, values) && (!row.createUser || same(row.createUser, userId)))
  const earliest = sentAt - CLOCK_DIFFERENCE * 60_000
  const isNew = (row: Row) => momentOf(row.createTime as ServerTime).isAfter(earliest)
  const found = alike?.find(isNew)
  if (found) return found.id ?? true
  return alike?.length === 0 ? false : undefined
}

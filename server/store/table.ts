import type { BizAttachment } from '@/shared/attachments'
import { edit, onRollback } from './transaction'

/** A stored file or picture of a record. */
export type StoredFile = BizAttachment & Required<Pick<BizAttachment, 'dicKey' | 'dicValue'>>

/** The properties of every stored record; the module's own values are stored beside them, by `formCode`. */
export interface Stored {
  id: number
  /** The firm that owns the record; other firms do not see it. */
  accKey: string
  createUser: number
  createTime: string
  updateUser: number
  updateTime: string
  bizAttachmentList: StoredFile[]
  /** The ids of the users who follow it. */
  followers: number[]
  changes: FieldChange[]
}

/** An entry in a record's change log. */
export interface FieldChange {
  formCode: string
  fieldName: string
  createUser: number
  createTime: string
  beforeValue: string
  afterValue: string
}

/** A record to be stored, without what the table adds. */
export type New<R extends Stored> = Omit<R, keyof Stored> &
  Pick<Stored, 'accKey' | 'createUser' | 'createTime'> &
  Partial<Pick<Stored, 'bizAttachmentList' | 'followers' | 'changes'>>

/** The records of one module, in the order in which they were added. */
export class Table<R extends Stored> {
  private readonly records: R[] = []
  private readonly byId = new Map<number, R>()
  private readonly byFirm = new Map<string, R[]>()
  private readonly indexes = new Map<string, (value: unknown) => readonly R[]>()
  private lastId: number

  constructor(
    private readonly code: string,
    firstId = 1,
  ) {
    this.lastId = firstId - 1
  }

  add(values: New<R> & { id?: number }): R {
    const record = {
      id: ++this.lastId,
      updateUser: values.createUser,
      updateTime: values.createTime,
      bizAttachmentList: [],
      followers: [],
      changes: [],
      ...values,
    } as unknown as R
    this.setFiles(record, record.bizAttachmentList)
    if (!this.byFirm.has(record.accKey)) this.byFirm.set(record.accKey, [])
    this.byId.set(record.id, record)
    for (const list of this.listsOf(record)) list.push(record)
    this.indexes.clear()
    onRollback(() => this.takeOut(record))
    return record
  }

  /** Returns a free id, which `add` accepts for a record that is stored later. */
  reserve() {
    return ++this.lastId
  }

  isReserved(id: number) {
    return Number.isInteger(id) && id > 0 && id <= this.lastId && !this.byId.has(id)
  }

  /** Replaces a record's files and links each file to the record. */
  setFiles(record: R, files: StoredFile[]) {
    for (const file of files) Object.assign(file, { businessCode: this.code, businessId: record.id })
    edit(record).bizAttachmentList = files
  }

  find(id: unknown) {
    return this.byId.get(Number(id))
  }

  ofFirm(accKey: string): readonly R[] {
    return this.byFirm.get(accKey) ?? []
  }

  all() {
    return [...this.records]
  }

  /** Returns the records with this value, from an index. The values of `key` must never change. */
  where(key: keyof R & string, value: unknown) {
    let found = this.indexes.get(key)
    if (!found) this.indexes.set(key, (found = grouped(this.records, (record) => record[key])))
    return found(value)
  }

  remove(record: R) {
    if (this.byId.has(record.id)) onRollback(this.takeOut(record))
  }

  private listsOf({ accKey }: R) {
    return [this.records, this.byFirm.get(accKey)!]
  }

  /** Removes a record; the returned function puts it back in its place. */
  private takeOut(record: R) {
    const places = this.listsOf(record).map((list) => ({ list, at: list.lastIndexOf(record) }))
    for (const { list, at } of places) list.splice(at, 1)
    this.byId.delete(record.id)
    this.indexes.clear()
    return () => {
      for (const { list, at } of places) list.splice(at, 0, record)
      this.byId.set(record.id, record)
      this.indexes.clear()
    }
  }
}

export function follow(record: Stored, userId: number) {
  edit(record).followers = [...new Set([...record.followers, userId])]
}
export function unfollow(record: Stored, userId: number) {
  edit(record).followers = record.followers.filter((id) => id !== userId)
}

/** Groups records; the returned function looks up a group. */
export function grouped<R>(records: Iterable<R>, by: (record: R) => unknown) {
  const groups = new Map<unknown, R[]>()
  for (const record of records) {
    const group = groups.get(by(record))
    if (group) group.push(record)
    else groups.set(by(record), [record])
  }
  return (key: unknown): readonly R[] => groups.get(key) ?? []
}

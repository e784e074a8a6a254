import dayjs from 'dayjs'
import type { FieldConf } from '@/shared/fieldConf'
import { Bucket, type BucketOptions } from './bucket'
import { timeText } from './dates'
import { FailedLogins } from './failedLogins'
import type { Dept, Firm, Menu, Role, Scope, User } from './firm'
import { Notices } from './notices'
import { ObjectStore } from './objects'
import { storePassword, type StoredPassword } from './passwords'
import type { Random } from './random'
import { Sms } from './sms'
import { Table, type New, type Stored } from './table'
import { StoredMap } from './transaction'

export interface WorldOptions {
  /** Multiplies the number of sample records. */
  scale?: number
  /** The maximum size of an uploaded file. */
  maxMB?: number
  /** Where phones store files, instead of on the server. */
  bucket?: BucketOptions
  /** Sends a text message; by default it is printed on the console. */
  sendSms?: (phone: string, text: string) => void
}

/**
 * Creates the sample records of a table, oldest first. `world.table(…)` returns the records of other tables to build
 * on.
 */
type MakeSamples<R extends Stored = Stored> = (world: World) => New<R>[]

/** A type of record with its own table. */
export interface TableDefinition<R extends Stored> {
  code: string
  /** The id of the first record; 1 by default. */
  firstId?: number
  sample?: MakeSamples<R>
}

/** The data with which the server starts. */
export interface InitialData {
  firms: Firm[]
  depts: Dept[]
  roles: Role[]
  users: () => User[]
  /** The password of all sample accounts. */
  password: string
  menus: Menu[]
  /** By role id. */
  scopes: Record<number, Scope>
  /** Returns the content of a sample record's file. */
  file: (name: string) => Buffer | undefined
  /** The sample records of the tables that the store itself defines, by code. */
  samples: Record<string, MakeSamples>
  /** Adds what users have done with the sample records, such as decided approvals. */
  addHistory: (world: World) => void
}

/** A column's position and width, as a user has set them. */
export type ColumnSettings = Pick<FieldConf, 'appShowSort' | 'appFieldWidth'>

const tableDefinitions: TableDefinition<Stored>[] = []

/** Registers a table; its sample records are created when the server starts. */
export function defineTable<R extends Stored>(given: TableDefinition<R>) {
  tableDefinitions.push(given)
  return given
}

/** The data of the server, which are kept in memory and created at every start. */
export class World {
  /** By `accKey`. */
  readonly firms: Map<string, Firm>
  readonly depts: Dept[]
  readonly roles: Role[]
  readonly menus: Menu[]
  readonly scopes: InitialData['scopes']
  private readonly usersById: Map<number, User>
  readonly passwords = new StoredMap<number, StoredPassword>()
  /** The column settings by user and list, then by field id. */
  readonly columnSettings = new StoredMap<string, Map<string, ColumnSettings>>()
  readonly objects: ObjectStore
  readonly notices = new Notices()
  readonly sms: Sms
  readonly failedLogins = new FailedLogins()
  readonly scale: number
  /** When the server started; sample records are dated before it. */
  readonly start = new Date()
  private readonly tables = new Map<string, Table<Stored>>()
  private lastId = 2_000_000
  private fixedTime = ''

  constructor(
    private readonly initialData: InitialData,
    options: WorldOptions = {},
  ) {
    const { scale = 1, maxMB = 300, bucket, sendSms = (phone, text) => console.log(`SMS ${phone}: ${text}`) } = options
    const { firms, depts, roles, users, password, menus, scopes, file } = initialData
    this.firms = new StoredMap(firms.map((firm) => [firm.accKey, firm]))
    this.depts = depts
    this.roles = roles
    this.menus = menus
    this.scopes = scopes
    this.usersById = new StoredMap(users().map((user) => [user.id, user]))
    const stored = storePassword(password)
    for (const id of this.usersById.keys()) this.passwords.set(id, stored)
    this.objects = new ObjectStore(file, maxMB, bucket && new Bucket(bucket))
    this.sms = new Sms(sendSms)
    this.scale = scale
    // All sample records must exist before the first change: they are built on each other, not on later changes.
    for (const each of tableDefinitions) this.table(each)
    initialData.addHistory(this)
  }

  /**
   * Returns the table of a record type. Sample records are created on first use, so that tables can build on each
   * other.
   */
  table<R extends Stored>({ code, firstId, sample }: TableDefinition<R>): Table<R> {
    let table = this.tables.get(code) as Table<R> | undefined
    if (!table) {
      table = new Table<R>(code, firstId)
      this.tables.set(code, table)
      const makeSamples = sample ?? (this.initialData.samples[code] as MakeSamples<R> | undefined)
      for (const values of makeSamples?.(this) ?? []) table.add(values)
    }
    return table
  }

  get users() {
    return [...this.usersById.values()]
  }

  user(id: unknown) {
    return this.usersById.get(Number(id))
  }

  /** Returns a user's name; empty for an unknown id. */
  nameOf(id: unknown) {
    return this.user(id)?.nickname ?? ''
  }

  addUser(values: Omit<User, 'id'>) {
    const user = { ...values, id: Math.max(...this.usersById.keys()) + 1 }
    this.usersById.set(user.id, user)
    return user
  }

  colleagues({ accKey }: Pick<User, 'accKey'>) {
    return this.users.filter((user) => user.accKey === accKey)
  }

  /** The start of the day on which the server started. */
  get today() {
    return dayjs(this.start).startOf('day')
  }

  /** The current time, in the format of all records. */
  now() {
    return this.fixedTime || timeText()
  }

  /** Runs a function as if it were another time. */
  runAt(time: string, work: () => void) {
    this.fixedTime = time
    work()
    this.fixedTime = ''
  }

  /** Returns random times within working hours, `days` before the start at most, earliest first. */
  workingTimes(count: number, days: number, random: Random) {
    const [year, month, day] = [this.start.getFullYear(), this.start.getMonth(), this.start.getDate()]
    return Array.from({ length: count }, () =>
      timeText(new Date(year, month, day - random.whole(1, days), 0, random.whole(9 * 60, 18 * 60))),
    ).sort()
  }

  /**
   * Returns a unique id for anything without a table: files, and the stages and nodes of projects. No record has the
   * same id.
   */
  nextId() {
    return ++this.lastId
  }
}

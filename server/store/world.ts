import dayjs from 'dayjs'
import type { FieldConf } from '@/shared/fieldConf'
import { timeText } from './dates'
import type { Dept, Firm, Menu, User, Role, Scope } from './firm'
import { FailedLogins } from './failedLogins'
import { Notices } from './notices'
import { ObjectStore } from './objects'
import { storePassword, type StoredPassword } from './passwords'
import type { Random } from './random'
import { Sms } from './sms'
import { Table, type New, type Stored } from './table'

export interface WorldOptions {
  /** How many times the usual number of records. */
  scale?: number
  /** The day that the sample records lead up to. */
  today?: Date
  /** How large a file may be that somebody uploads. */
  maxMB?: number
  /** Takes the text messages; the console does by default. */
  sendSms?: (phone: string, text: string) => void
}

/** Makes the records that a table has at the start, oldest first. `world.table(…)` gives those of others to lean on. */
export type MakeSamples<R extends Stored = Stored> = (world: World) => New<R>[]

/** A kind of records that has a table of its own. */
export interface TableDefinition<R extends Stored> {
  code: string
  /** Where the ids begin, if not at 1. */
  firstId?: number
  sample?: MakeSamples<R>
}

/** What the world begins with. */
export interface InitialData {
  firms: Firm[]
  depts: Dept[]
  roles: Role[]
  users: () => User[]
  /** Everybody's. */
  password: string
  menus: Menu[]
  /** By role id. */
  scopes: Record<number, Scope>
  /** The content of the files that sample records speak of. */
  file: (name: string) => Buffer | undefined
  /** The sample records of the store's own tables, by their codes. */
  samples: Record<string, MakeSamples>
  /** What people have done with the records since. */
  addHistory: (world: World) => void
}

/** A column as somebody arranged it for themselves. */
export type ColumnSettings = Pick<FieldConf, 'appShowSort' | 'appFieldWidth'>

const tableDefinitions: TableDefinition<Stored>[] = []

/** Makes a kind of records known: its sample records are there from the start. */
export function defineTable<R extends Stored>(given: TableDefinition<R>) {
  tableDefinitions.push(given)
  return given
}

/** Everything the server knows, made anew at every start. */
export class World {
  readonly firms: Firm[]
  readonly depts: Dept[]
  readonly roles: Role[]
  readonly menus: Menu[]
  readonly scopes: InitialData['scopes']
  private readonly usersById: Map<number, User>
  readonly passwords = new Map<number, StoredPassword>()
  /** How people arranged the columns of their lists, by person and list, each column by its field's id. */
  readonly columnSettings = new Map<string, Map<string, ColumnSettings>>()
  readonly objects: ObjectStore
  readonly notices = new Notices()
  readonly sms: Sms
  readonly failedLogins = new FailedLogins()
  readonly scale: number
  readonly start: Date
  private readonly tables = new Map<string, Table<Stored>>()
  private lastId = 2_000_000
  private fixedTime = ''

  constructor(
    private readonly initialData: InitialData,
    options: WorldOptions = {},
  ) {
    const {
      scale = 1,
      today = new Date(),
      maxMB = 300,
      sendSms = (phone, text) => console.log(`SMS ${phone}: ${text}`),
    } = options
    const { firms, depts, roles, users, password, menus, scopes, file } = initialData
    this.firms = [...firms]
    this.depts = depts
    this.roles = roles
    this.menus = menus
    this.scopes = scopes
    this.usersById = new Map(users().map((person) => [person.id, person]))
    const stored = storePassword(password)
    for (const id of this.usersById.keys()) this.passwords.set(id, stored)
    this.objects = new ObjectStore(file, maxMB)
    this.sms = new Sms(sendSms)
    this.scale = scale
    this.start = today
    // Before anybody writes: what leans on other records must not lean on what people have added.
    for (const each of tableDefinitions) this.table(each)
    initialData.addHistory(this)
  }

  /** The records of one kind. The sample ones are made when they are first asked for, so that each may lean on others. */
  table<R extends Stored>({ code, firstId, sample }: TableDefinition<R>): Table<R> {
    let table = this.tables.get(code) as Table<R> | undefined
    if (!table) {
      table = new Table<R>(code, firstId)
      this.tables.set(code, table as unknown as Table<Stored>)
      const begin = sample ?? (this.initialData.samples[code] as MakeSamples<R> | undefined)
      for (const values of begin?.(this) ?? []) table.add(values)
    }
    return table
  }

  get users() {
    return [...this.usersById.values()]
  }

  user(id: unknown) {
    return this.usersById.get(Number(id))
  }

  /** Empty for nobody. */
  nameOf(id: unknown) {
    return this.user(id)?.nickname ?? ''
  }

  addUser(values: Omit<User, 'id'>) {
    const person = { ...values, id: Math.max(...this.usersById.keys()) + 1 }
    this.usersById.set(person.id, person)
    return person
  }

  colleagues({ accKey }: Pick<User, 'accKey'>) {
    return this.users.filter((person) => person.accKey === accKey)
  }

  /** The day that the sample records lead up to. */
  get today() {
    return dayjs(this.start).startOf('day')
  }

  /** The time as records keep it. */
  now() {
    return this.fixedTime || timeText()
  }

  /** Does something as if it were another time. */
  runAt(moment: string, work: () => void) {
    this.fixedTime = moment
    work()
    this.fixedTime = ''
  }

  /** Moments in working hours of the days before the start, the earliest first. */
  workingTimes(count: number, days: number, random: Random) {
    const [year, month, day] = [this.start.getFullYear(), this.start.getMonth(), this.start.getDate()]
    return Array.from({ length: count }, () =>
      timeText(new Date(year, month, day - random.whole(1, days), 0, random.whole(9 * 60, 18 * 60))),
    ).sort()
  }

  /** For files, for the stages and nodes of projects, and for all else that has no table of its own. No record bears such an id. */
  nextId() {
    return ++this.lastId
  }
}

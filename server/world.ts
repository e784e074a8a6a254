import dayjs from 'dayjs'
import { sampleMessages, type Message } from './data/messages'
import { depts, ownFirm, partnerFirm, people, roles, SAMPLE_PASSWORD, type Dept, type Firm, type Person, type Role } from './data/people'
import { timeText } from './dates'
import { Guesses } from './guesses'
import { Notices } from './notices'
import { Objects } from './objects'
import type { OwnColumns } from './ownColumns'
import { storePassword, type StoredPassword } from './passwords'
import type { Random } from './random'
import { Sms } from './sms'
import { Table, type New, type Stored } from './table'

export interface WorldOptions {
  /** How many times the usual number of records. */
  scale?: number
  /** The day that the sample records lead up to. */
  today?: Date
  /** Takes the text messages; the console does by default. */
  sendSms?: (phone: string, text: string) => void
}

/** Where a module's records come from at the start, oldest first. */
export interface Source<R extends Stored> {
  code: string
  /** Where the ids begin, if not at 1. */
  firstId?: number
  sample: (world: World) => New<R>[]
}

/** Everything the server knows, made anew at every start. */
export class World {
  readonly firms: Firm[] = [ownFirm, partnerFirm]
  readonly depts: Dept[] = [...depts]
  readonly roles: Role[] = [...roles]
  private readonly peopleById = new Map(people().map((person) => [person.id, person]))
  readonly passwords = new Map<number, StoredPassword>()
  readonly ownColumns: OwnColumns = new Map()
  readonly objects = new Objects()
  readonly notices = new Notices()
  readonly sms: Sms
  readonly guesses = new Guesses()
  readonly scale: number
  readonly start: Date
  private readonly tables = new Map<string, Table<Stored>>()
  private ownMessages?: Message[]
  private lastId = 2_000_000

  constructor({ scale = 1, today = new Date(), sendSms = (phone, text) => console.log(`SMS ${phone}: ${text}`) }: WorldOptions = {}) {
    this.scale = scale
    this.start = today
    this.sms = new Sms(sendSms)
    for (const id of this.peopleById.keys()) this.passwords.set(id, storePassword(SAMPLE_PASSWORD))
  }

  /** The records of a module. The sample ones are made when they are first asked for, so modules may lean on each other. */
  table<R extends Stored>({ code, firstId, sample }: Source<R>): Table<R> {
    let table = this.tables.get(code) as Table<R> | undefined
    if (!table) {
      table = new Table<R>(firstId)
      this.tables.set(code, table as unknown as Table<Stored>)
      for (const values of sample(this)) {
        const { id, bizAttachmentList } = table.add(values)
        for (const file of bizAttachmentList) Object.assign(file, { businessCode: code, businessId: id })
      }
    }
    return table
  }

  get messages() {
    return this.ownMessages ??= sampleMessages(this)
  }

  get people() {
    return [...this.peopleById.values()]
  }

  person(id: unknown) {
    return this.peopleById.get(Number(id))
  }

  /** Empty for nobody. */
  nameOf(id: unknown) {
    return this.person(id)?.nickname ?? ''
  }

  addPerson(values: Omit<Person, 'id'>) {
    const person = { ...values, id: Math.max(...this.peopleById.keys()) + 1 }
    this.peopleById.set(person.id, person)
    return person
  }

  colleagues({ accKey }: Pick<Person, 'accKey'>) {
    return this.people.filter((person) => person.accKey === accKey)
  }

  /** The day that the sample records lead up to. */
  get today() {
    return dayjs(this.start).startOf('day')
  }

  /** The time as records keep it. */
  now() {
    return timeText()
  }

  /** Moments in working hours of the days before the start, the earliest first. */
  times(count: number, days: number, random: Random) {
    return Array.from({ length: count }, () =>
      timeText(this.today.subtract(random.whole(1, days), 'day').add(random.whole(9 * 60, 18 * 60), 'minute'))).sort()
  }

  /** For files, for the stages and nodes of projects, and for all else that has no table of its own. No record bears such an id. */
  nextId() {
    return ++this.lastId
  }
}

import { depts, ownFirm, partnerFirm, people, roles, SAMPLE_PASSWORD, type Dept, type Firm, type Person, type Role } from './data/people.ts'
import { storePassword, type StoredPassword } from './passwords.ts'

export interface WorldOptions {
  /** How many times the usual number of records. */
  scale?: number
  /** The day that the sample records lead up to. */
  today?: Date
}

/** Everything the server knows, made anew at every start. */
export class World {
  readonly firms: Firm[] = [ownFirm, partnerFirm]
  readonly depts: Dept[] = [...depts]
  readonly roles: Role[] = [...roles]
  readonly people: Person[] = people()
  readonly passwords = new Map<number, StoredPassword>()
  readonly scale: number
  readonly today: Date

  constructor({ scale = 1, today = new Date() }: WorldOptions = {}) {
    this.scale = scale
    this.today = today
    for (const { id } of this.people) this.passwords.set(id, storePassword(SAMPLE_PASSWORD))
  }

  person(id: unknown) {
    return this.people.find((person) => String(person.id) === String(id))
  }

  colleagues({ accKey }: Person) {
    return this.people.filter((person) => person.accKey === accKey)
  }

  deptsOf({ deptIds }: Person) {
    return this.depts.filter((dept) => deptIds.includes(dept.id))
  }
}

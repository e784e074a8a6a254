import type { FieldConf } from '@/shared/fieldConf'
import type { Ask, Input } from './area'
import type { Stored } from './table'
import { showValue, type Titles, type Value } from './values'
import { source, type Source } from './world'

/** What sets the records of one module apart from those of others. */
export interface Module<R extends Stored> extends Source<R> {
  /** The `formCode` of the field that names a record. */
  title: keyof R & string
  fields: FieldConf[]
  /**
   * Whose the records are, the one in charge first. With it, a role that sees only its own or its department's records
   * sees those; without it, all.
   */
  owners?: (keyof R & string)[]
  /** Narrows further who sees a record. */
  shownTo?: (record: R, ask: Ask) => boolean
  /** Whether a record is private to others: they find it masked in lists, and nothing else tells them of it. */
  closedTo?: (record: R, ask: Ask) => boolean
  /** The rights of which any allows to add; the module's own by default. */
  addRights?: string[]
  /** Turns what callers name in their own way into filter values by `formCode`. */
  filters?: (input: Input) => Input
  /** Gives a new record what its form leaves out. */
  complete?: (values: Partial<R>, ask: Ask) => Partial<R>
  /** The app keeps the titles from its start on, and asks for them before anybody has signed in. */
  askedAtStart?: boolean
  /** What a record is read with besides its fields. */
  also?: (record: R, ask: Ask) => object
}

// A module is asked for by its code or its path word, whatever its records are like.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
const modules = new Map<string, Module<any>>()

export const moduleOf = (codeOrWord: unknown) => modules.get(String(codeOrWord))

export function register<R extends Stored>(word: string, module: Module<R>) {
  modules.set(word, module).set(module.code, module)
  source(module)
}

/** A record's values by `formCode`, whatever its type. */
export const valuesOf = (record: object) => record as Record<string, Value | undefined>

/** The names of people and records, those of one's own firm only. */
export const titlesOf = ({ world, user }: Ask): Titles => (word, id) => {
  const module = moduleOf(word)
  const found = module ? world.table(module).find(id) : word === 'user' ? world.person(id) : undefined
  return found?.accKey === user.accKey ? String(found[module?.title ?? 'nickname']) : ''
}

/** What people read of a record, by `tableCode`. */
export function textsOf(ask: Ask, fields: FieldConf[]) {
  const titles = titlesOf(ask)
  return (record: object) => Object.fromEntries(fields.map((field) => [field.tableCode, showValue(valuesOf(record)[field.formCode], field, titles)]))
}

import type { FieldConf } from '@/shared/fieldConf'
import { RIGHT } from '@/shared/rights'
import type { Context, Input } from './area'
import { hasRight, visibleOwners } from './rights'
import type { Stored } from './table'
import { showValue, type Titles, type Value } from './values'
import { defineTable, type TableDefinition } from './world'

/** What sets the records of one module apart from those of others. */
export interface RecordModule<R extends Stored> extends TableDefinition<R> {
  /** The `formCode` of the field that names a record. */
  title: keyof R & string
  fields: FieldConf[]
  /**
   * Whose the records are, the one in charge first. With it, a role that sees only its own or its department's records
   * sees those; without it, all.
   */
  owners?: (keyof R & string)[]
  /** The record of another module that each belongs to. Users who do not see that one do not see these either. */
  belongsTo?: { code: string; key: keyof R & string }
  /** A field whose linked record has to belong to the one in another field. */
  dependentField?: {
    key: keyof R & string
    owner: keyof R & string
    isValid: (ctx: Context, id: unknown, ownerId: unknown) => boolean
  }
  /** Narrows further who sees a record. */
  isVisible?: (record: R, ctx: Context) => boolean
  /** Whether a record is private to others: they find it masked in lists, and nothing else tells them of it. */
  isPrivate?: (record: R, ctx: Context) => boolean
  /** Whether another firm's record has come to the person's own, which then reads and discusses it, too. */
  isReceived?: (record: R, ctx: Context) => boolean
  /** Whether the user's firm knows another firm's record by its title, because something that it has received names it. */
  isTitleKnown?: (record: R, ctx: Context) => boolean
  /** The rights of which any allows to add; the module's own by default. */
  addRights?: string[]
  /** Turns what callers name in their own way into filter values by `formCode`. */
  filters?: (input: Input) => Input
  /** Gives a new record what its form leaves out. */
  complete?: (values: Partial<R>, ctx: Context) => Partial<R>
  /** Gives a changed record what was posted besides its fields. */
  completeChange?: (posted: Input, ctx: Context) => Partial<R>
  /** What a new record brings about. */
  afterAdd?: (record: R, ctx: Context) => void
  /** The app keeps the titles from its start on, and asks for them before anybody has signed in. */
  isPreloaded?: boolean
  /** What a record is read with besides its fields. */
  extras?: (record: R, ctx: Context) => object
  /** Parts of a record are discussed under the module's code as well: gives the id of the record that a part belongs to. */
  recordOfPart?: (partId: unknown, ctx: Context) => number | undefined
}

// A module is asked for by its code or its path word, whatever its records are like.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
const modules = new Map<string, RecordModule<any>>()

export const recordModuleOf = (codeOrWord: unknown) => modules.get(String(codeOrWord))

export function register<R extends Stored>(word: string, module: RecordModule<R>) {
  modules.set(word, module).set(module.code, module)
  defineTable(module)
}

interface Visibility<R> {
  /** Whether the user may know of a record. */
  canList: (record: R) => boolean
  /** Whether they may read it. */
  canRead: (record: R) => boolean
}

/**
 * What the user sees of a module's records. `everybodys` looks past whose they are: for look-ups that name or show what
 * another record is linked with, never for a change.
 */
export function visibilityOf<R extends Stored>(
  module: RecordModule<R>,
  ctx: Context,
  everybodys = false,
): Visibility<R> {
  const { owners, belongsTo } = module
  const mayView = hasRight(ctx, module.code + RIGHT.view)
  const people = everybodys ? undefined : visibleOwners(ctx)
  const isReached = (record: R, by: (keyof R & string)[]) =>
    !people || by.some((key) => people.has(Number(record[key])))

  const whole = belongsTo && recordModuleOf(belongsTo.code)!
  const wholes = whole && { table: ctx.world.table(whole), ...visibilityOf(whole, ctx, everybodys) }
  function seesWhole(record: R) {
    // What another firm has sent belongs to a record of theirs.
    if (!wholes || record.accKey !== ctx.user.accKey) return true
    const found = wholes.table.find(record[belongsTo!.key])
    // Once that is deleted, the creator still sees what belonged to it.
    return found ? wholes.canRead(found) : isReached(record, ['createUser'])
  }

  const canList = (record: R) =>
    mayView && (!owners || isReached(record, owners)) && seesWhole(record) && (module.isVisible?.(record, ctx) ?? true)
  return { canList, canRead: (record) => canList(record) && !module.isPrivate?.(record, ctx) }
}

/** A record's values by `formCode`, whatever its type. */
export const valuesOf = (record: object) => record as Record<string, Value | undefined>

/** The names of people and records: those of the user's firm, and what it knows of other firms. */
export function titlesOf(ctx: Context): Titles {
  const { world, user } = ctx
  return (word, id) => {
    const module = recordModuleOf(word)
    const found = module ? world.table(module).find(id) : word === 'user' ? world.user(id) : undefined
    if (!found) return ''
    const isKnown =
      found.accKey === user.accKey || module?.isReceived?.(found, ctx) || module?.isTitleKnown?.(found, ctx)
    return isKnown ? String(found[module?.title ?? 'nickname']) : ''
  }
}

/** The same for what a record is about to be linked with: only what the person sees. */
export function linkableTitles(ctx: Context): Titles {
  const titles = titlesOf(ctx)
  return (word, id) => {
    const module = recordModuleOf(word)
    const record = module && ctx.world.table(module).find(id)
    return !module || (record && visibilityOf(module, ctx).canRead(record)) ? titles(word, id) : ''
  }
}

/** What people read of a record, by `tableCode`. */
export function textsOf(ctx: Context, fields: FieldConf[]) {
  const titles = titlesOf(ctx)
  return (record: object) =>
    Object.fromEntries(
      fields.map((field) => [field.tableCode, showValue(valuesOf(record)[field.formCode], field, titles)]),
    )
}

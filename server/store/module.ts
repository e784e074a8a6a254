import type { FieldConf } from '@/shared/fieldConf'
import { RIGHT } from '@/shared/rights'
import type { Context, Input } from './area'
import { hasRight, visibleOwners } from './rights'
import type { Stored } from './table'
import { showValue, type Titles, type Value } from './values'
import { defineTable, type TableDefinition } from './world'

/** What distinguishes the records of one module from those of others. */
export interface RecordModule<R extends Stored> extends TableDefinition<R> {
  /** The `formCode` of the field that holds a record's title. */
  title: keyof R & string
  fields: FieldConf[]
  /**
   * The fields that hold the owners of a record, the main owner first. Roles that see only their own or their
   * department's records see those of these users. Without owners, every record is visible.
   */
  owners?: (keyof R & string)[]
  /** The module and field of the parent record. Users who cannot see the parent cannot see the record. */
  belongsTo?: { code: string; key: keyof R & string }
  /** A field whose linked record must belong to the record linked in another field, `owner`. */
  dependentField?: {
    key: keyof R & string
    owner: keyof R & string
    isValid: (ctx: Context, id: unknown, ownerId: unknown) => boolean
  }
  /** A further condition for seeing a record. */
  isVisible?: (record: R, ctx: Context) => boolean
  /** Whether a record is private to other users: lists show it masked, and no other reply mentions it. */
  isPrivate?: (record: R, ctx: Context) => boolean
  /** Whether the user's firm has received this record from another firm. It can then be read and commented on. */
  isReceived?: (record: R, ctx: Context) => boolean
  /**
   * Whether the user's firm may see the title of another firm's record, because a record that it has received refers to
   * it.
   */
  isTitleKnown?: (record: R, ctx: Context) => boolean
  /** Any one of these rights is enough to add a record; by default the module's own right. */
  addRights?: string[]
  /** Converts filters that callers name differently to filters by `formCode`. */
  filters?: (input: Input) => Input
  /** Returns values that the form of a new record leaves out. */
  complete?: (values: Partial<R>, ctx: Context) => Partial<R>
  /** Returns values of a changed record that were posted but are no configured fields. */
  completeChange?: (posted: Input, ctx: Context) => Partial<R>
  /** Runs after a record was added. */
  afterAdd?: (record: R, ctx: Context) => void
  /** Whether the app loads the titles at its start, even before signing in. */
  isPreloaded?: boolean
  /** Returns values that are sent along with the record's fields. */
  extras?: (record: R, ctx: Context) => object
  /**
   * Comments on parts of a record are stored under the module's code, too. Returns the id of the record to which a part
   * belongs.
   */
  recordOfPart?: (partId: unknown, ctx: Context) => number | undefined
}

// The map holds modules with any type of record.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
const modules = new Map<string, RecordModule<any>>()

export const recordModuleOf = (codeOrApiName: unknown) => modules.get(String(codeOrApiName))

export function register<R extends Stored>(apiName: string, module: RecordModule<R>) {
  modules.set(apiName, module).set(module.code, module)
  defineTable(module)
}

interface Visibility<R> {
  /** Whether the user may know that a record exists. */
  canList: (record: R) => boolean
  /** Whether the user may read a record. */
  canRead: (record: R) => boolean
}

/**
 * Returns which records of a module the user may see. `anyOwner` ignores the owners: for lookups that show the name of
 * a linked record, never for changes.
 */
export function visibilityOf<R extends Stored>(module: RecordModule<R>, ctx: Context, anyOwner = false): Visibility<R> {
  const { owners, belongsTo } = module
  const mayView = hasRight(ctx, module.code + RIGHT.view)
  const userIds = anyOwner ? undefined : visibleOwners(ctx)
  const hasVisibleOwner = (record: R, keys: (keyof R & string)[]) =>
    !userIds || keys.some((key) => userIds.has(Number(record[key])))

  const parent = belongsTo && recordModuleOf(belongsTo.code)!
  const parents = parent && { table: ctx.world.table(parent), ...visibilityOf(parent, ctx, anyOwner) }
  function canReadParent(record: R) {
    // The parent of a record received from another firm belongs to that firm.
    if (!parents || record.accKey !== ctx.user.accKey) return true
    const found = parents.table.find(record[belongsTo.key])
    // If the parent has been deleted, the creator still sees the record.
    return found ? parents.canRead(found) : hasVisibleOwner(record, ['createUser'])
  }

  const canList = (record: R) =>
    mayView &&
    (!owners || hasVisibleOwner(record, owners)) &&
    canReadParent(record) &&
    (module.isVisible?.(record, ctx) ?? true)
  return { canList, canRead: (record) => canList(record) && !module.isPrivate?.(record, ctx) }
}

/** Returns a record as its values by `formCode`, whatever its type. */
export const valuesOf = (record: object) => record as Record<string, Value | undefined>

/**
 * Returns a lookup for the titles of records and the names of users, within the user's firm and what it may see of
 * others.
 */
export function titlesOf(ctx: Context): Titles {
  const { world, user } = ctx
  return (apiName, id) => {
    const module = recordModuleOf(apiName)
    const found = module ? world.table(module).find(id) : apiName === 'user' ? world.user(id) : undefined
    if (!found) return ''
    const isKnown =
      found.accKey === user.accKey || module?.isReceived?.(found, ctx) || module?.isTitleKnown?.(found, ctx)
    return isKnown ? String(found[module?.title ?? 'nickname']) : ''
  }
}

/** Returns the titles of the records that the user can link: they are empty for records that the user may not see. */
export function linkableTitles(ctx: Context): Titles {
  const titles = titlesOf(ctx)
  return (apiName, id) => {
    const module = recordModuleOf(apiName)
    const record = module && ctx.world.table(module).find(id)
    return !module || (record && visibilityOf(module, ctx).canRead(record)) ? titles(apiName, id) : ''
  }
}

/** Returns a function that converts a record's values to display texts, by `tableCode`. */
export function textsOf(ctx: Context, fields: FieldConf[]) {
  const titles = titlesOf(ctx)
  return (record: object) =>
    Object.fromEntries(
      fields.map((field) => [field.tableCode, showValue(valuesOf(record)[field.formCode], field, titles)]),
    )
}

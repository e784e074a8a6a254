/**
 * The common operations of all modules: field configuration, lists with paging, search and filters, reading, saving,
 * deleting, following and lookups.
 *
 * To add a module, add its row to `shared/modules.ts`, and:
 * 1. `data/<area>.ts`: the type of its records, the fields (`fieldsOf`) and a `RecordModule` with sample records,
 *    oldest first. `world.table(customers)` returns the records of another module to build on.
 * 2. `api/<area>.ts`: `records('thing', things)`. The name is part of all its paths.
 * 3. `api/index.ts`: the import.
 * 4. `data/menus.ts`: the rights of each role. The compiler asks for them.
 * 5. `testing/operations/`: a line by which tests check who may use its operations: `...writes('thing', things, thing)`.
 *
 * To add an operation, add a line after `records(…)`, or after `area('name')` if there are no records:
 *   .get(':id/findThings', ({ input, all }) => all().filter(({ ownerId }) => same(ownerId, input.id)))
 * `input` holds path, query and body, unchecked: read what you store with `textIn` and `recordsIn`.
 * Users must be signed in, except for `publicGet` and `publicPost`. The result is sent as `data`; `done(msg, data)`
 * adds a message, `refuse(msg)` ends the operation with an error, and `need(ctx, CUSTOMERS + RIGHT.edit)` requires a
 * right. A path that is added again replaces the common operation. `recordsOf(ctx, code)` returns the records of any
 * module, as far as the user may use them.
 * Call `edit` on a stored object before you write to it; then all changes are undone if the operation fails.
 * Every operation needs a line in `testing/operations/`, so that tests check its rights; one fails without it.
 * `sendMessage(ctx, userIds, { type, notice, … })` sends a push notice and a message. Records without a module, such as
 * the steps of a demand, have a table of their own (`defineTable`).
 */
import { same } from '@/shared/codes'
import { rightsOn } from '@/shared/fieldConf'
import { PAGE_LIST_TYPE } from '@/shared/recordTypes'
import { RIGHT } from '@/shared/rights'
import { matchesSearch } from '@/shared/text'
import { MASK } from '@/shared/masks'
import { Area, type Context, type Input } from './area'
import { withFileUrls } from './attachments'
import { withColumnSettings } from './columnSettings'
import { discussionOf } from './comments'
import { isFileField } from './fields'
import { searchIn } from './input'
import { recordModuleOf, register, textsOf, titlesOf, valuesOf, visibilityOf, type RecordModule } from './module'
import { done, refuse } from './outcome'
import { paged } from './paging'
import { need, needAny } from './rights'
import { addRecord, changeRecord } from './saving'
import { testsOf } from './search'
import { follow, unfollow, type FieldChange, type Stored, type StoredFile, type Table } from './table'
import { authorOf } from './users'
import { showValue } from './values'

/** A record as it is sent to the app. */
export type RecordReply = Record<string, unknown>

/** What the handlers of a module get in addition to the context. */
export interface RecordsContext<R extends Stored> {
  table: Table<R>
  /** Returns the records that the user can read, newest first. */
  all: () => R[]
  /** Returns these and the private records, which lists show masked. */
  listed: () => R[]
  canRead: (record: R) => boolean
  /** Returns the record with this id, or with the request's; refuses if the user cannot read it. */
  one: (id?: unknown) => R
  /**
   * Returns a record for a form: codes and ids by `formCode`, and texts where a field has a separate `tableCode`. What
   * the user may not see is masked, here and in `displayReply`.
   */
  formReply: (record: R) => RecordReply
  /** Returns a record for display: texts by `tableCode`. */
  displayReply: (record: R) => RecordReply
  /** Returns the files of a record that the user may see, as they are stored. */
  files: (record: R) => StoredFile[]
  /** Saves the posted values and logs the changes. */
  change: (record: R, posted: Input) => void
  /** Returns the changes of a record, oldest first. */
  changesOf: (record: R) => (FieldChange & ReturnType<typeof authorOf>)[]
}

const capitalise = (text: string) => text[0].toUpperCase() + text.slice(1)

/** The operations of a module whose records are only read; they are created elsewhere. */
export function readOnly<R extends Stored>(apiName: string, module: RecordModule<R>) {
  register(apiName, module)
  return readOperations(apiName, module)
}

/** The read operations of a module under another API name, for all or some of its records. */
export function readOperations<R extends Stored>(apiName: string, module: RecordModule<R>) {
  const Name = capitalise(apiName)
  return new Area<RecordsContext<R>>(apiName, (ctx) => recordsContext(module, ctx))
    .get('queryFieldConf', (ctx) => {
      const fields = withColumnSettings(ctx, module.code, module.fields)
      return same(ctx.input.fieldAuthType, 1)
        ? fields.filter((field) => rightsOn(field, ctx.user.id).isVisible)
        : fields
    })
    .post('queryList', (ctx) => list(module, ctx))
    .get('queryPage', (ctx) => list(module, ctx))
    .post('queryPage', (ctx) => list(module, ctx))
    .get('queryDropDownList', (ctx) => choices(module, ctx), module.isPreloaded ? [] : undefined)
    .post('queryDropDownListJurisdiction', (ctx) => choices(module, ctx))
    .get(`:id/find${Name}`, (ctx) => ({ ...ctx.formReply(ctx.one()), ...discussionOf(ctx, module.code, ctx.input.id) }))
    .get(`:id/find${Name}ForApp`, (ctx) => ({
      ...ctx.displayReply(ctx.one()),
      ...discussionOf(ctx, module.code, ctx.input.id),
    }))
}

export function records<R extends Stored>(apiName: string, module: RecordModule<R>) {
  const Name = capitalise(apiName)
  const right = (name: keyof typeof RIGHT) => module.code + RIGHT[name]
  return readOnly(apiName, module)
    .post('save', (ctx) => {
      needAny(ctx, module.addRights ?? [right('add')])
      return done('新增成功', addRecord(module, ctx).id)
    })
    .post('edit', (ctx) => {
      need(ctx, right('edit'))
      ctx.change(ctx.one(), ctx.input)
      return done('修改成功')
    })
    .postForm('delete', (ctx) => {
      const { input, one, table } = ctx
      need(ctx, right('delete'))
      String(input.ids ?? '')
        .split(',')
        .map((id) => one(id))
        .forEach((record) => table.remove(record))
      return done('删除成功')
    })
    .postForm(`add${Name}Follow`, ({ user, input, one }) => follow(one(input[`${apiName}Id`]), user.id))
    .postForm(`remove${Name}Follow`, ({ user, input, one }) => unfollow(one(input[`${apiName}Id`]), user.id))
}

/** Returns the records of a module, as far as the user may use them (`anyOwner`: see `visibilityOf`). */
export function recordsOf<R extends Stored = Stored>(
  ctx: Context,
  codeOrApiName: unknown,
  anyOwner = false,
): RecordsContext<R> & { module: RecordModule<R> } {
  const module: RecordModule<R> = recordModuleOf(codeOrApiName) ?? refuse('没有这个业务模块')
  return { module, ...recordsContext(module, ctx, anyOwner) }
}

/** Whether another record of the module has this title. */
export function isTitleTaken(ctx: Context, codeOrApiName: unknown, title: string, exceptId?: unknown) {
  const { module, table } = recordsOf(ctx, codeOrApiName)
  const trimmed = title.trim()
  return (
    trimmed !== '' &&
    table
      .ofFirm(ctx.user.accKey)
      .some((record) => !same(record.id, exceptId) && String(valuesOf(record)[module.title]).trim() === trimmed)
  )
}

/** Returns a module's list, for operations with another path; `toRow` changes its rows. */
export function moduleList<R extends Stored = Stored>(
  ctx: Context,
  codeOrApiName: unknown,
  toRow?: (record: R, reply: RecordReply) => RecordReply,
  anyOwner = false,
) {
  const { module, ...more } = recordsOf<R>(ctx, codeOrApiName, anyOwner)
  return list(module, {
    ...ctx,
    ...more,
    ...(toRow && { displayReply: (record: R) => toRow(record, more.displayReply(record)) }),
  })
}

function recordsContext<R extends Stored>(module: RecordModule<R>, ctx: Context, anyOwner = false): RecordsContext<R> {
  const { world, user, input } = ctx
  const table = world.table(module)
  const { canList, canRead } = visibilityOf(module, ctx, anyOwner)
  const parts = replyParts(module, ctx)
  const replyWith = (values: (record: R) => RecordReply) => (record: R) =>
    canRead(record)
      ? { ...parts.common(record), ...values(record), ...module.extras?.(record, ctx) }
      : masked(module, record)
  return {
    table,
    all: () => table.ofFirm(user.accKey).filter(canRead).reverse(),
    listed: () => table.ofFirm(user.accKey).filter(canList).reverse(),
    canRead,
    one(id = input.id) {
      const record = table.find(id)
      if (!record || (record.accKey !== user.accKey && !module.isReceived?.(record, ctx)))
        return refuse('数据不存在或已被删除')
      if (!canRead(record)) refuse('您没有查看此条数据的权限')
      return record
    },
    formReply: replyWith((record) => ({ ...parts.texts(record), ...parts.codes(record) })),
    displayReply: replyWith((record) => ({ ...parts.codes(record), ...parts.texts(record) })),
    files: (record) => (canRead(record) ? parts.files(record) : []),
    change: (record, posted) => changeRecord(module, ctx, record, posted),
    changesOf: parts.changes,
  }
}

const masked = <R extends Stored>({ fields }: RecordModule<R>, { id }: R) => ({
  ...Object.fromEntries(
    fields.flatMap(({ formCode, tableCode }) => [
      [formCode, MASK],
      [tableCode, MASK],
    ]),
  ),
  id,
  bizAttachmentList: [],
})

/** Returns the functions that convert a record to what the user may see of it. */
function replyParts<R extends Stored>(module: RecordModule<R>, ctx: Context) {
  const hidden = new Set(
    module.fields.filter((field) => !rightsOn(field, ctx.user.id).isVisible).map(({ formCode }) => formCode),
  )
  const fields = module.fields.filter((field) => !isFileField(field) && !hidden.has(field.formCode))
  const files = ({ bizAttachmentList }: R) => bizAttachmentList.filter(({ fieldCode }) => !hidden.has(fieldCode!))
  return {
    files,
    common: (record: R) => ({
      id: record.id,
      isFollow: record.followers.includes(ctx.user.id) ? '1' : '0',
      bizAttachmentList: withFileUrls(files(record), ctx),
    }),
    codes: (record: R) =>
      Object.fromEntries(fields.map(({ formCode }) => [formCode, valuesOf(record)[formCode] ?? ''])),
    texts: textsOf(ctx, fields),
    changes: ({ changes }: R) =>
      changes
        .filter(({ formCode }) => !hidden.has(formCode))
        .map((change) => ({ ...change, ...authorOf(ctx, change.createUser) })),
  }
}

function list<R extends Stored>(module: RecordModule<R>, ctx: Context & RecordsContext<R>) {
  const { user, all, listed, displayReply } = ctx
  need(ctx, module.code + RIGHT.view)
  const input = { ...ctx.input, ...module.filters?.(ctx.input) }
  const tests = testsOf<R>(
    ctx,
    module.fields.filter((field) => rightsOn(field, user.id).isVisible),
    input,
  )
  if (same(input.pageListType, PAGE_LIST_TYPE.mine))
    tests.push((record) => same(record[module.owners?.[0] ?? 'createUser'], user.id))
  if (same(input.pageListType, PAGE_LIST_TYPE.followed)) tests.push((record) => record.followers.includes(user.id))
  // Filtering private records would reveal their values.
  const found = tests.length ? all().filter((record) => tests.every((test) => test(record))) : listed()
  // An exact match of the title comes first.
  const title = input[module.title]
  const isExactMatch = (record: R) =>
    Number(matchesSearch(title, record[module.title]) && matchesSearch(record[module.title], title))
  if (title) found.sort((a, b) => isExactMatch(b) - isExactMatch(a))
  return paged(found, input, displayReply)
}

const NOT_SEARCH_TEXT = [
  'rows',
  'page',
  '_',
  'isAll',
  'pageListType',
  'businessCode',
  'businessId',
  'formCode',
  'authScope',
  'fieldDataAuthorityList',
  'originalFactoryAccKey',
]

/**
 * Returns ids and titles. Callers name the search text after the field they fill, so its key varies. `isAll` asks for
 * the records of all owners; only modules whose titles the app loads anyway allow it, since a title may be confidential
 * (that of a follow-up is its whole text).
 */
function choices<R extends Stored>(module: RecordModule<R>, ctx: Context) {
  const { input } = ctx
  const { table, all, canRead } = recordsContext(module, ctx, same(input.isAll, 1) && module.isPreloaded)
  const [, text] = Object.entries(input).find(([key]) => !NOT_SEARCH_TEXT.includes(key)) ?? []
  const isFound = searchIn(text)
  const tests = testsOf<R>(ctx, module.fields, module.filters?.(input) ?? {})
  // The title of a quotation is its customer.
  const title = module.fields.find(({ formCode }) => formCode === module.title)
  const titles = titlesOf(ctx)
  const titleOf = (record: R) =>
    title ? showValue(valuesOf(record)[module.title], title, titles) : record[module.title]
  const { isTitleKnown } = module
  const others = isTitleKnown
    ? table.all().filter((record) => record.accKey !== ctx.user.accKey && canRead(record) && isTitleKnown(record, ctx))
    : []
  return [...all(), ...others]
    .filter((record) => isFound(titleOf(record)) && tests.every((test) => test(record)))
    .slice(0, Number(input.rows) || undefined)
    .map((record) => ({ key: record.id, value: titleOf(record) }))
}

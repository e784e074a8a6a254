/**
 * The record store: one place that answers for every module what all modules are asked, from its field configuration to
 * lists with paging, search and filters, reading, saving, deleting, following and look-ups.
 *
 * A new module has its row in `shared/modules.ts`, and here two files and a few lines:
 * 1. `data/<area>.ts`: the type of a record, its fields (`fieldsOf`) and a `RecordModule` with its sample records, the
 *    oldest first. `world.table(customers)` gives the records of another module to lean on.
 * 2. `api/<area>.ts`: `records('thing', things)`. The word stands in all its paths.
 * 3. `api/index.ts`: a line that imports it.
 * 4. `data/menus.ts`: what each role may do. The compiler asks for it.
 * 5. `rights/`: a line that tells who may use its operations: `...writes('thing', things, thing)`.
 *
 * A new operation is a line behind `records(…)`, or behind `area('word')` where there are no records:
 *   .get(':id/findThings', ({ input, all }) => all().filter(({ ownerId }) => same(ownerId, input.id)))
 * Path, query and body all arrive in `input`, whatever they hold: what is kept of it is read by `textIn` and `recordsIn`.
 * Only signed-in people get in (others by `openGet` and `openPost`). What the operation returns goes out as `data`,
 * `done(msg, data)` adds a message, `refuse(msg)` ends it with one, and `need(ask, CUSTOMERS + RIGHT.edit)` asks for a
 * right. A path given again replaces the common answer. `recordsOf(ask, code)` gives any module's records as this person may
 * use them.
 * Every operation has a line in `rights/`, which tells who may use it; a test fails without one.
 * `remind(ask, userIds, { type, notice, … })` leaves people a message and tells their phones. Records that are no module of
 * their own, such as the steps of a demand, are a `source`.
 */
import { same } from '@/shared/codes'
import { rightsOn } from '@/shared/fieldConf'
import { WHOSE } from '@/shared/recordTypes'
import { RIGHT } from '@/shared/rights'
import { isFound, MASK } from '@/shared/text'
import { Area, type Context, type Input } from './area'
import { withAddresses } from './attachments'
import { discussionOf } from './comments'
import { isFileField } from './fields'
import { searchIn } from './input'
import { recordModuleOf, register, visibilityOf, textsOf, titlesOf, valuesOf, type RecordModule } from './module'
import { done, refuse } from './outcome'
import { withColumnSettings } from './columnSettings'
import { paged } from './paging'
import { authorOf } from './users'
import { need, needAny } from './rights'
import { addRecord, changeRecord } from './saving'
import { testsOf } from './search'
import { follow, unfollow, type FieldChange, type Stored, type Table } from './table'
import { showValue } from './values'

/** A record as the app gets it. */
export type RecordReply = Record<string, unknown>

/** What the operations of a module are given besides. */
export interface RecordsContext<R extends Stored> {
  table: Table<R>
  /** What the person may see, newest first. */
  all: () => R[]
  /** The same and what is closed to them, for lists to show masked. */
  listed: () => R[]
  canRead: (record: R) => boolean
  /** The record that the request names by its id, when the person may see it. */
  one: (id?: unknown) => R
  /**
   * A record as forms take it: codes under each `formCode`, and texts where a field has a `tableCode` of its own. What
   * the person may not see is masked, here and in `shown`.
   */
  formReply: (record: R) => RecordReply
  /** A record as lists show it: texts under each `tableCode`. */
  displayReply: (record: R) => RecordReply
  /** Gives a record the posted values and keeps in mind what changed. */
  change: (record: R, posted: Input) => void
  /** Who changed what, the earliest first. */
  changesOf: (record: R) => (FieldChange & ReturnType<typeof authorOf>)[]
}

const capitalised = (word: string) => word[0].toUpperCase() + word.slice(1)

/** A module whose records are only read here: they come about in a way of their own. */
export function readOnly<R extends Stored>(word: string, module: RecordModule<R>) {
  register(word, module)
  return readOperations(word, module)
}

/** Records that are kept elsewhere, some or all of them, read under a word of their own. */
export function readOperations<R extends Stored>(word: string, module: RecordModule<R>) {
  const Word = capitalised(word)
  return new Area<RecordsContext<R>>(word, (ctx) => recordsContext(module, ctx))
    .get('queryFieldConf', (ctx) => {
      const fields = withColumnSettings(ctx, module.code, module.fields)
      return same(ctx.input.fieldAuthType, 1) ? fields.filter((field) => rightsOn(field, ctx.user.id).isSeen) : fields
    })
    .post('queryList', (ctx) => list(module, ctx))
    .get('queryPage', (ctx) => list(module, ctx))
    .post('queryPage', (ctx) => list(module, ctx))
    .get('queryDropDownList', (ctx) => choices(module, ctx), module.isPreloaded ? [] : undefined)
    .post('queryDropDownListJurisdiction', (ctx) => choices(module, ctx))
    .get(`:id/find${Word}`, (ctx) => ({ ...ctx.formReply(ctx.one()), ...discussionOf(ctx, module.code, ctx.input.id) }))
    .get(`:id/find${Word}ForApp`, (ctx) => ({
      ...ctx.displayReply(ctx.one()),
      ...discussionOf(ctx, module.code, ctx.input.id),
    }))
}

export function records<R extends Stored>(word: string, module: RecordModule<R>) {
  const Word = capitalised(word)
  const right = (name: keyof typeof RIGHT) => module.code + RIGHT[name]
  return readOnly(word, module)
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
    .postForm(`add${Word}Follow`, ({ user, input, one }) => follow(one(input[`${word}Id`]), user.id))
    .postForm(`remove${Word}Follow`, ({ user, input, one }) => unfollow(one(input[`${word}Id`]), user.id))
}

/** The records of a module that is named by its code or path word, as the person may use them (`everybodys`: see `sightOf`). */
export function recordsOf<R extends Stored = Stored>(
  ctx: Context,
  codeOrWord: unknown,
  everybodys = false,
): RecordsContext<R> & { module: RecordModule<R> } {
  const module: RecordModule<R> = recordModuleOf(codeOrWord) ?? refuse('没有这个业务模块')
  return { module, ...recordsContext(module, ctx, everybodys) }
}

/** Whether a record of a module bears a title, apart from the one that is named by its id. */
export function isTitleTaken(ctx: Context, codeOrWord: unknown, title: string, exceptId?: unknown) {
  const { module, table } = recordsOf(ctx, codeOrWord)
  const asked = title.trim()
  return (
    asked !== '' &&
    table
      .ofFirm(ctx.user.accKey)
      .some((record) => !same(record.id, exceptId) && String(valuesOf(record)[module.title]).trim() === asked)
  )
}

/** A module's list, for those that are asked for it under another path; `row` tells its rows in another way. */
export function moduleList<R extends Stored = Stored>(
  ctx: Context,
  codeOrWord: unknown,
  row?: (record: R, shown: RecordReply) => RecordReply,
  everybodys = false,
) {
  const { module, ...more } = recordsOf<R>(ctx, codeOrWord, everybodys)
  return list(module, {
    ...ctx,
    ...more,
    ...(row && { displayReply: (record: R) => row(record, more.displayReply(record)) }),
  })
}

function recordsContext<R extends Stored>(
  module: RecordModule<R>,
  ctx: Context,
  everybodys = false,
): RecordsContext<R> {
  const { world, user, input } = ctx
  const table = world.table(module)
  const { canList, canRead } = visibilityOf(module, ctx, everybodys)
  const view = replyParts(module, ctx)
  const told = (values: (record: R) => RecordReply) => (record: R) =>
    canRead(record)
      ? { ...view.common(record), ...values(record), ...module.extras?.(record, ctx) }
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
    formReply: told((record) => ({ ...view.texts(record), ...view.codes(record) })),
    displayReply: told((record) => ({ ...view.codes(record), ...view.texts(record) })),
    change: (record, posted) => changeRecord(module, ctx, record, posted),
    changesOf: view.changes,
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

/** What the person may see of a record. */
function replyParts<R extends Stored>(module: RecordModule<R>, ctx: Context) {
  const hidden = new Set(
    module.fields.filter((field) => !rightsOn(field, ctx.user.id).isSeen).map(({ formCode }) => formCode),
  )
  const fields = module.fields.filter((field) => !isFileField(field) && !hidden.has(field.formCode))
  return {
    common: ({ id, followers, bizAttachmentList }: R) => ({
      id,
      isFollow: followers.includes(ctx.user.id) ? '1' : '0',
      bizAttachmentList: withAddresses(
        bizAttachmentList.filter(({ fieldCode }) => !hidden.has(fieldCode!)),
        ctx,
      ),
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
    module.fields.filter((field) => rightsOn(field, user.id).isSeen),
    input,
  )
  if (same(input.pageListType, WHOSE.mine))
    tests.push((record) => same(record[module.owners?.[0] ?? 'createUser'], user.id))
  if (same(input.pageListType, WHOSE.followed)) tests.push((record) => record.followers.includes(user.id))
  // A filter that found what is closed would tell of it.
  const found = tests.length ? all().filter((record) => tests.every((test) => test(record))) : listed()
  // Who asks for a title wants the record that bears it, before those that merely contain it.
  const title = input[module.title]
  const isIt = (record: R) => Number(isFound(title, record[module.title]) && isFound(record[module.title], title))
  if (title) found.sort((a, b) => isIt(b) - isIt(a))
  return paged(found, input, displayReply)
}

const NO_SEARCH_TEXT = [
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
 * Ids and titles. Callers name the search text after the field they fill. With `isAll` they ask for everybody's records,
 * which is open where the app knows all names anyway: elsewhere a title may be the whole text of a follow-up.
 */
function choices<R extends Stored>(module: RecordModule<R>, ctx: Context) {
  const { input } = ctx
  const { table, all, canRead } = recordsContext(module, ctx, same(input.isAll, 1) && module.isPreloaded)
  const [, text] = Object.entries(input).find(([key]) => !NO_SEARCH_TEXT.includes(key)) ?? []
  const isFound = searchIn(text)
  const tests = testsOf<R>(ctx, module.fields, module.filters?.(input) ?? {})
  // Quotations are named by their customer.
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

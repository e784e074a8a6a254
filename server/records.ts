/**
 * The record store: one place that answers for every module what all modules are asked, from its field configuration to
 * lists with paging, search and filters, reading, saving, deleting, following and look-ups.
 *
 * A new module takes three steps:
 * 1. `data/<area>.ts`: the type of a record, its fields (`fieldsOf`) and a `Module` with its sample records, the oldest
 *    first. `world.table(customers)` gives the records of another module to lean on.
 * 2. `api/<area>.ts`: `export const thing = records('thing', things)`. The word stands in all its paths.
 * 3. `api/areas.ts`: its name in the list.
 *
 * A new operation is a line behind it, or behind `area('word')` where there are no records:
 *   .get(':id/findThings', ({ user, input, one, all }) => all().filter(({ ownerId }) => same(ownerId, input.id)))
 * Path, query and body all arrive in `input`; only signed-in people get in (others by `openGet` and `openPost`). What the
 * operation returns goes out as `data`, `done(msg, data)` adds a message, `refuse(msg)` ends it with one, and
 * `need(user, '10030003')` asks for a right. A path given again replaces the common answer. `recordsOf(ask, code)` gives
 * any module's records as this person may use them, and `world.notify(userIds, notice)` reaches people's phones.
 */
import type { FieldConf } from '@/script/fieldConf'
import { same } from '@/script/prefs'
import { Area, done, refuse, type Ask, type Input } from './area'
import { keepAttachment, postedAttachments, withAddresses } from './attachments'
import { comments } from './data/comments'
import { RIGHT } from './data/menus'
import { launches } from './data/plan'
import { relations } from './data/relations'
import { discussionOf } from './comments'
import { KIND, mayEdit, maySee, withOwnColumns } from './fields'
import { paged } from './paging'
import { holds, need, needAny, reach } from './rights'
import type { New, Stored, Table } from './table'
import { keepValue, showText, showValue, valueTest, type Titles, type Value } from './values'
import type { Source, World } from './world'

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

/** A record as the app gets it. */
export type Told = Record<string, unknown>

/** What the operations of a module are given besides. */
export interface RecordsAsk<R extends Stored> {
  table: Table<R>
  /** What the person may see, newest first. */
  all: () => R[]
  /** The same and what is closed to them, for lists to show masked. */
  listed: () => R[]
  sees: (record: R) => boolean
  /** The record that the request names by its id, when the person may see it. */
  one: (id?: unknown) => R
  /**
   * A record as forms take it: codes under each `formCode`, and texts where a field has a `tableCode` of its own. What
   * the person may not see is masked, here and in `shown`.
   */
  stored: (record: R) => Told
  /** A record as lists show it: texts under each `tableCode`. */
  shown: (record: R) => Told
  /** Gives a record the posted values and keeps in mind what changed. */
  change: (record: R, posted: Input) => void
}

// A module is asked for by its code or its path word, whatever its records are like.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
const modules = new Map<string, Module<any>>()

export const moduleOf = (codeOrWord: unknown) => modules.get(String(codeOrWord))

/** Makes the sample records of every module and all that belongs to them: nobody waits, and new records start without a past. */
export const fillTables = (world: World) => new Set([...modules.values(), comments, launches, relations]).forEach((source) => world.table(source))

const capitalised = (word: string) => word[0].toUpperCase() + word.slice(1)

/** A module whose records are only read here: they come about in a way of their own. */
export function readOnly<R extends Stored>(word: string, module: Module<R>) {
  const Word = capitalised(word)
  modules.set(word, module).set(module.code, module)

  return new Area<RecordsAsk<R>>(word, (ask) => recordsAsk(module, ask))
    .get('queryFieldConf', ({ world, user, input }) => {
      const fields = withOwnColumns(module.fields, world.ownColumns.get(`${user.id} ${module.code}`))
      return same(input.fieldAuthType, 1) ? fields.filter((field) => maySee(field, user)) : fields
    })
    .post('queryList', (ask) => list(module, ask))
    .get('queryPage', (ask) => list(module, ask))
    .post('queryPage', (ask) => list(module, ask))
    .get('queryDropDownList', (ask) => choices(module, ask), module.askedAtStart ? [] : undefined)
    .post('queryDropDownListJurisdiction', (ask) => choices(module, ask))
    .get(`:id/find${Word}`, (ask) => ({ ...ask.stored(ask.one()), ...discussionOf(ask, module.code, ask.input.id) }))
    .get(`:id/find${Word}ForApp`, (ask) => ({ ...ask.shown(ask.one()), ...discussionOf(ask, module.code, ask.input.id) }))
}

export function records<R extends Stored>(word: string, module: Module<R>) {
  const Word = capitalised(word)
  const right = (name: keyof typeof RIGHT) => module.code + RIGHT[name]
  return readOnly(word, module)
    .post('save', (ask) => {
      needAny(ask.user, module.addRights ?? [right('add')])
      return done('新增成功', add(module, ask).id)
    })
    .post('edit', ({ user, input, one, change }) => {
      need(user, right('edit'))
      change(one(), input)
      return done('修改成功')
    })
    .post('delete', ({ user, input, one, table }) => {
      need(user, right('delete'))
      String(input.ids ?? '').split(',').map((id) => one(id)).forEach((record) => table.remove(record))
      return done('删除成功')
    })
    .post(`add${Word}Follow`, ({ user, input, one }) => void one(input[`${word}Id`]).followers.add(user.id))
    .post(`remove${Word}Follow`, ({ user, input, one }) => void one(input[`${word}Id`]).followers.delete(user.id))
}

/** The records of a module that is named by its code or path word, as the person may use them. */
export function recordsOf<R extends Stored = Stored>(ask: Ask, codeOrWord: unknown): RecordsAsk<R> & { module: Module<R> } {
  const module: Module<R> = moduleOf(codeOrWord) ?? refuse('没有这个业务模块')
  return { module, ...recordsAsk(module, ask) }
}

/** A module's list, for those that are asked for it under another path; `row` tells its rows in another way. */
export function listOf<R extends Stored = Stored>(ask: Ask, codeOrWord: unknown, row?: (record: R, shown: Told) => Told) {
  const { module, ...more } = recordsOf<R>(ask, codeOrWord)
  return list(module, { ...ask, ...more, ...row && { shown: (record: R) => row(record, more.shown(record)) } })
}

function recordsAsk<R extends Stored>(module: Module<R>, ask: Ask): RecordsAsk<R> {
  const { world, user, input } = ask
  const table = world.table(module)
  const mayView = holds(user, module.code + RIGHT.view)
  const people = module.owners && !same(input.isAll, 1) ? reach(world, user) : undefined
  const knows = (record: R) =>
    mayView && (!people || module.owners!.some((key) => people.has(Number(record[key])))) && (module.shownTo?.(record, ask) ?? true)
  const sees = (record: R) => knows(record) && !module.closedTo?.(record, ask)
  const view = viewOf(module, ask)
  const told = (values: (record: R) => Told) => (record: R) =>
    sees(record) ? { ...view.common(record), ...values(record), ...module.also?.(record, ask) } : masked(module, record)
  return {
    table,
    all: () => table.of(user.accKey).filter(sees).reverse(),
    listed: () => table.of(user.accKey).filter(knows).reverse(),
    sees,
    one(id = input.id) {
      const record = table.find(id)
      if (record?.accKey !== user.accKey) refuse('数据不存在或已被删除')
      if (!sees(record!)) refuse('您没有查看此条数据的权限')
      return record!
    },
    stored: told((record) => ({ ...view.texts(record), ...view.codes(record) })),
    shown: told((record) => ({ ...view.codes(record), ...view.texts(record) })),
    change: (record, posted) => change(module, ask, record, posted),
  }
}

/** Stands where the person may not read. */
export const MASK = '******'
const masked = <R extends Stored>({ fields }: Module<R>, { id }: R) =>
  ({ ...Object.fromEntries(fields.flatMap(({ formCode, tableCode }) => [[formCode, MASK], [tableCode, MASK]])), id, bizAttachmentList: [] })

const holdsFiles = ({ fieldType }: FieldConf) => fieldType === KIND.files || fieldType === KIND.pictures
const isSystem = ({ ifSystem }: FieldConf) => same(ifSystem, 1)
const isRequired = ({ ifRequired, isAllowCustom }: FieldConf) => same(ifRequired, 1) && same(isAllowCustom, 1)

/** A record's values by `formCode`, whatever its type. */
export const valuesOf = (record: object) => record as Record<string, Value | undefined>

/** What the person may see of a record. */
function viewOf<R extends Stored>(module: Module<R>, ask: Ask) {
  const hidden = new Set(module.fields.filter((field) => !maySee(field, ask.user)).map(({ formCode }) => formCode))
  const fields = module.fields.filter((field) => !holdsFiles(field) && !hidden.has(field.formCode))
  return {
    common: ({ id, followers, bizAttachmentList }: R) => ({
      id,
      isFollow: followers.has(ask.user.id) ? '1' : '0',
      bizAttachmentList: withAddresses(bizAttachmentList.filter(({ fieldCode }) => !hidden.has(fieldCode!)), ask),
    }),
    codes: (record: R) => Object.fromEntries(fields.map(({ formCode }) => [formCode, valuesOf(record)[formCode] ?? ''])),
    texts: textsOf(ask, fields),
  }
}

/** What people read of a record, by `tableCode`. */
export function textsOf(ask: Ask, fields: FieldConf[]) {
  const titles = titlesOf(ask)
  return (record: object) => Object.fromEntries(fields.map((field) => [field.tableCode, showValue(valuesOf(record)[field.formCode], field, titles)]))
}

/** The names of people and records, those of one's own firm only. */
export const titlesOf = ({ world, user }: Ask): Titles => (word, id) => {
  const module = moduleOf(word)
  const found = module ? world.table(module).find(id) : word === 'user' ? world.person(id) : undefined
  return found?.accKey === user.accKey ? String(found[module?.title ?? 'nickname']) : ''
}

const MINE = 2
const FOLLOWED = 3
const SEARCHED: string[] = [KIND.text, KIND.lines, KIND.region, KIND.relation]

type Test<R> = (record: R) => boolean

function filterTests<R extends object>(fields: FieldConf[], wanted: Input): Test<R>[] {
  const today = new Date()
  return fields.flatMap((field) => {
    const test = valueTest(wanted[field.formCode], field, today)
    return test ? [(record: R) => test(valuesOf(record)[field.formCode] ?? '')] : []
  })
}

function searchTest<R extends object>(fields: FieldConf[], text: string, titles: Titles): Test<R> {
  const searched = fields.filter(({ fieldType }) => SEARCHED.includes(fieldType))
  return (record) => searched.some((field) => showText(valuesOf(record)[field.formCode], field, titles).toLowerCase().includes(text))
}

/** What a list's filter and search ask of each record. */
export function testsOf<R extends object>(ask: Ask, fields: FieldConf[], input: Input): Test<R>[] {
  const tests = filterTests<R>(fields, input)
  return input.seachkey ? [...tests, searchTest(fields, String(input.seachkey).toLowerCase(), titlesOf(ask))] : tests
}

function list<R extends Stored>(module: Module<R>, ask: Ask & RecordsAsk<R>) {
  const { user, all, listed, shown } = ask
  need(user, module.code + RIGHT.view)
  const input = { ...ask.input, ...module.filters?.(ask.input) }
  const tests = testsOf<R>(ask, module.fields.filter((field) => maySee(field, user)), input)
  if (same(input.pageListType, MINE)) tests.push((record) => same(record[module.owners?.[0] ?? 'createUser'], user.id))
  if (same(input.pageListType, FOLLOWED)) tests.push((record) => record.followers.has(user.id))
  // A filter that found what is closed would tell of it.
  const found = tests.length ? all().filter((record) => tests.every((test) => test(record))) : listed()
  // Who asks for a title wants the record that bears it, before those that merely contain it.
  const title = input[module.title]
  if (title) found.sort((a, b) => Number(b[module.title] === title) - Number(a[module.title] === title))
  return paged(found, input, shown)
}

const NO_SEARCH_TEXT = [
  'rows', 'page', '_', 'isAll', 'pageListType', 'businessCode', 'businessId', 'formCode', 'authScope', 'fieldDataAuthorityList', 'originalFactoryAccKey',
]

/** Ids and titles. Callers name the search text after the field they fill. */
function choices<R extends Stored>(module: Module<R>, { input, all }: Ask & RecordsAsk<R>) {
  const [, text = ''] = Object.entries(input).find(([key]) => !NO_SEARCH_TEXT.includes(key)) ?? []
  const tests = filterTests<R>(module.fields, module.filters?.(input) ?? {})
  return all()
    .filter((record) => String(record[module.title]).includes(String(text)) && tests.every((test) => test(record)))
    .slice(0, Number(input.rows) || undefined)
    .map((record) => ({ key: record.id, value: record[module.title] }))
}

/** The posted values that are new to the record, as they will be kept. */
function newValues<R extends Stored>(module: Module<R>, ask: Ask, before: object, posted: Input) {
  const titles = titlesOf(ask)
  return module.fields.flatMap((field) => {
    const old = valuesOf(before)[field.formCode] ?? ''
    const given = posted[field.formCode]
    if (given === undefined || isSystem(field) || holdsFiles(field) || same(given ?? '', old)) return []
    if (!mayEdit(field, ask.user)) refuse(`您没有修改${field.fieldName}的权限`)
    const value = keepValue(given, field, titles)
    if (value === '' && isRequired(field)) refuse(`${field.fieldName}不能为空`)
    return same(value, old) ? [] : [{ field, old, value }]
  })
}

function add<R extends Stored>(module: Module<R>, ask: Ask): R {
  const { world, user, input } = ask
  const values: Record<string, Value> = Object.fromEntries(module.fields.filter((field) => !isSystem(field) && !holdsFiles(field)).map(({ formCode }) => [formCode, '']))
  for (const { field, value } of newValues(module, ask, values, input)) values[field.formCode] = value
  Object.assign(values, module.complete?.(values as Partial<R>, ask))
  // A copy brings the files of the record it was made from.
  const files = postedAttachments(input.bizAttachmentVoList)
  const missing = module.fields.find((field) => isRequired(field)
    && (holdsFiles(field) ? !files.some(({ fieldCode }) => fieldCode === field.formCode) : values[field.formCode] === ''))
  if (missing) refuse(`${missing.fieldName}不能为空`)

  const record = world.table(module).add({ ...values, accKey: user.accKey, createUser: user.id, createTime: world.now() } as unknown as New<R>)
  record.bizAttachmentList = files.map((file) => keepAttachment(file, { businessCode: module.code, businessId: record.id }, ask, fieldOf(module, file)))
  return record
}

const fieldOf = <R extends Stored>(module: Module<R>, { fieldCode }: { fieldCode?: string }) =>
  module.fields.find((field) => field.formCode === fieldCode)

function change<R extends Stored>(module: Module<R>, ask: Ask, record: R, posted: Input) {
  const { world, user } = ask
  const titles = titlesOf(ask)
  const files = postedAttachments(posted.bizAttachmentVoList).map((file) => ({ file, field: fieldOf(module, file) }))
  const closed = files.find(({ field }) => field && !mayEdit(field, user))
  if (closed) refuse(`您没有修改${closed.field!.fieldName}的权限`)

  const note = (field: FieldConf | undefined, beforeValue: string, afterValue: string) => field && record.changes.push({
    formCode: field.formCode, fieldName: field.fieldName, createUser: user.id, createTime: world.now(), beforeValue, afterValue,
  })
  for (const { field, old, value } of newValues(module, ask, record, posted)) {
    note(field, showText(old, field, titles), showText(value, field, titles))
    valuesOf(record)[field.formCode] = value
  }
  for (const { file, field } of files) {
    // A file with an id is one to take away, a file without one is new.
    const gone = file.id && record.bizAttachmentList.find(({ id }) => same(id, file.id))
    if (gone) {
      record.bizAttachmentList.splice(record.bizAttachmentList.indexOf(gone), 1)
      note(field, gone.dicValue, '')
    } else if (!file.id) {
      record.bizAttachmentList.push(keepAttachment(file, { businessCode: module.code, businessId: record.id }, ask, field))
      note(field, '', file.dicValue)
    }
  }
  record.updateUser = user.id
  record.updateTime = world.now()
}

/** How approvals handle the records of modules, and colleagues. */
import { same } from '@/shared/codes'
import { isApprovalField } from '@/shared/approvals'
import { FIELD_TYPE, rightsOn, type FieldConf } from '@/shared/fieldConf'
import { COLLEAGUE_FIELD } from '@/shared/fieldIds'
import { COLLEAGUES, CONTACTS, CUSTOMERS } from '@/shared/modules'
import { postedAttachments, toStoredFile, withFileUrls } from '../store/attachments'
import { columns, isFileField, text } from '../store/fields'
import { recordModuleOf, titlesOf, valuesOf, type RecordModule } from '../store/module'
import { refuse } from '../store/outcome'
import { recordsOf } from '../store/records'
import { fullRegionName } from '../store/regions'
import { addRecord, changeRecord, strayField } from '../store/saving'
import type { Stored, StoredFile } from '../store/table'
import { userInfo } from '../store/users'
import { parseValue, showText, type Value } from '../store/values'
import type { FormField, RecordKind } from './approvalFields'

/**
 * `businessCode` wins over `type`. The result selects the module, its table and the record kind,
 * so these lookups must all go through here.
 */
export const recordCodeOf = ({ businessCode, type }: FormField) => businessCode ?? type
const moduleIn = (field: FormField): RecordModule<Stored> =>
  recordModuleOf(recordCodeOf(field)) ?? refuse('没有这个业务模块')

/**
 * Field rights and visible links were checked when the values were entered in the approval, so they are not checked
 * again.
 */
const withoutFieldRights = (field: FormField) => {
  const module = moduleIn(field)
  // Works on copies, so the shared module keeps its rights for everyone else.
  return { ...module, fields: module.fields.map((each) => ({ ...each, confAccountFieldAuthorityList: undefined })) }
}

/**
 * The record kind for every code that has none registered. `read` supplies the starting values,
 * `parse` merges posted ones into the entry, and `reply` prepares them for the app. The module's
 * record itself is written through `add` and `change`, which `writeRecords` and
 * `updateCreatedRecords` call.
 */
export const moduleRecords: RecordKind = {
  /** Suites offer the fields that users can fill in, links any field. */
  fields: (field) => moduleIn(field).fields.filter((conf) => !field.mode || isApprovalField(conf, recordCodeOf(field))),

  read(ctx, field, id) {
    if (!ctx.world.table(moduleIn(field)).find(id)) refuse(`${field.label}已不存在，请重新选择`)
    const record = recordsOf(ctx, recordCodeOf(field)).one(id)
    // Files are left out because an entry holds them in `files`, apart from its values. A missing
    // value becomes an empty string, so later comparisons have something to compare with.
    return {
      id: record.id,
      values: Object.fromEntries(
        moduleIn(field)
          .fields.filter((each) => !isFileField(each))
          .map(({ formCode }) => [formCode, valuesOf(record)[formCode] ?? '']),
      ),
    }
  },

  parse(ctx, { field, recordId, files, values: old }, data, open) {
    const titles = titlesOf(ctx)
    const values = { ...old }
    // Only open fields are visited, so posted values for other fields are ignored. A field missing
    // from the data keeps its old value, whereas null counts as empty.
    for (const each of open) {
      const { formCode } = each
      const given = data[formCode]
      if (given === undefined || isFileField(each)) continue
      const before = (old[formCode] ?? '') as Value
      // The app may send back either the stored key or its text. If 12 is shown as "North",
      // posting 12 or "North" both leave 12 in place.
      const isUnchanged = same(given ?? '', before) || same(given, showText(before, each, titles))
      // An approval that is launched again contains values that only its approvers may enter.
      if (isUnchanged) values[formCode] = before
      else if (rightsOn(each, ctx.user.id).mayFill) values[formCode] = parseValue(given, each, titles)
    }
    const valueOf = (code: string) => values[code] as Value | undefined
    // Runs after the loop because it judges the new values together. The field it returns is
    // emptied rather than refused.
    const stray = strayField(
      recordModuleOf(recordCodeOf(field)),
      ctx,
      valueOf,
      (code) => !same(values[code], old[code]),
    )
    if (stray) values[stray.formCode] = ''
    const given = data.bizAttachmentVoList === undefined ? files : postedAttachments(data.bizAttachmentVoList)
    const isOpen = ({ fieldCode }: StoredFile) => open.some(({ formCode }) => formCode === fieldCode)
    // A created record owns its files, so they are not stored here but handed on in `changedFiles`
    // for `change` to write. `given` is the same array as `files` only if no list was posted, and
    // then there is nothing to change.
    if (field.addCondition && recordId)
      return { values, files, changedFiles: given === files ? [] : given.filter(isOpen) }
    const isKept = ({ id }: StoredFile) => files.some((file) => same(file.id, id))
    // Files in closed fields stay, and those in open fields stay only if posted again. With files
    // 1 and 2 in an open field and 3 in a closed one, posting 2 and a new file gives 2, 3 and the
    // new one.
    return {
      values,
      files: [
        ...files.filter((file) => !isOpen(file) || given.some(({ id }) => same(id, file.id))),
        ...given
          .filter((file) => isOpen(file) && !isKept(file))
          .map((file) =>
            toStoredFile(
              file,
              ctx,
              open.find(({ formCode }) => formCode === file.fieldCode),
            ),
          ),
      ],
    }
  },

  text: (ctx, { values }, each) => showText(values[each.formCode] as Value, each, titlesOf(ctx)),

  /** Links get the keys in both; relations add their text as `formCode` and "Name". */
  reply(ctx, { field, recordId, values, files }, seen) {
    const titles = titlesOf(ctx)
    const bizAttachmentVoList = withFileUrls(
      files.filter(({ fieldCode }) => seen.some(({ formCode }) => formCode === fieldCode)),
      ctx,
    )
    // Called once for keys and once for texts; the callback decides what stands under `formCode`,
    // while the "Name" entry is text both times.
    const valuesWith = (value: (each: FieldConf, stored: Value) => unknown) => ({
      ...Object.fromEntries(
        seen
          .filter((each) => !isFileField(each))
          .flatMap((each) => {
            const stored = (values[each.formCode] ?? '') as Value
            return [
              [each.formCode, value(each, stored)],
              ...(each.apiRest ? [[`${each.formCode}Name`, showText(stored, each, titles)]] : []),
            ]
          }),
      ),
      bizAttachmentVoList,
    })
    // The app names this record when it launches a refused approval again.
    const keys = { ...valuesWith((_, stored) => stored), ...(field.addCondition && recordId && { id: recordId }) }
    // A function, so that links skip this work. A stored address becomes region name, key and a
    // trailing comma; an empty one is shown like any other value.
    const texts = () =>
      valuesWith((each, stored) =>
        each.fieldType === FIELD_TYPE.address && stored
          ? `${fullRegionName(String(stored))},${stored},`
          : showText(stored, each, titles),
      )
    return { keys, texts: field.mode ? texts() : keys }
  },

  /** A new contact belongs to the customer in the same approval. */
  add(ctx, { field, values, files }, customerId) {
    // Spread after the values, so it replaces a customer named there. For other modules this is
    // false, and spreading false adds nothing.
    const company = recordCodeOf(field) === CONTACTS && { businessCode: CUSTOMERS, businessId: customerId }
    const record = addRecord(
      withoutFieldRights(field),
      { ...ctx, input: { ...values, ...company, bizAttachmentVoList: files } },
      titlesOf(ctx),
    )
    return { id: record.id, files: record.bizAttachmentList }
  },

  change(ctx, { field, recordId }, changed, files) {
    // The record may have been deleted since the form was filled in, so it is looked up again
    // here.
    const record = ctx.world.table(moduleIn(field)).find(recordId) ?? refuse(`${field.label}不存在或已被删除`)
    changeRecord(withoutFieldRights(field), ctx, record, { ...changed, bizAttachmentVoList: files }, titlesOf(ctx))
    // Read after the change, so that the approval's entry takes over the files as the record now
    // has them.
    return record.bizAttachmentList
  },
}

/** The fields of colleagues that approvals can show; colleagues have no field configuration. */
export const colleagueFields = columns(
  COLLEAGUES,
  Object.entries({ roleName: '角色', deptNames: '部门', phone: '手机号', email: '邮箱' } satisfies Record<
    keyof typeof COLLEAGUE_FIELD,
    string
  >).map(([code, name]) => text(code, name, { fieldId: COLLEAGUE_FIELD[code as keyof typeof COLLEAGUE_FIELD] })),
)

/**
 * `parse`, `text` and `reply` can be inherited because they are handed their fields. `fields` and
 * `read` are replaced since the originals go through `moduleIn`.
 */
export const colleagueRecords: RecordKind = {
  ...moduleRecords,
  fields: () => colleagueFields,
  read(ctx, _, id) {
    // Searches only the user's colleagues, so an id from elsewhere is refused like an unknown one.
    const colleague = ctx.world.colleagues(ctx.user).find((each) => same(each.id, id)) ?? refuse('未找到该用户')
    const { roleName, deptNames, phone, email } = userInfo(colleague, ctx)
    return { id: colleague.id, values: { roleName, deptNames, phone, email } }
  },
}

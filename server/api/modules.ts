/** Operations for all modules, which are identified by their code. */
import { rightsOn } from '@/shared/fieldConf'
import { area, type Context } from '../store/area'
import { saveColumnSettings } from '../store/columnSettings'
import { recordsIn, searchIn, textIn } from '../store/input'
import { titlesOf, valuesOf } from '../store/module'
import { done, refuse } from '../store/outcome'
import { isTitleTaken, recordsOf } from '../store/records'
import { showText } from '../store/values'
import { findRecord } from './relations'

const requestedField = (ctx: Context, key: 'formCode' | 'fieldCode') =>
  recordsOf(ctx, ctx.input.businessCode).module.fields.find(
    (field) => field[key] === ctx.input[key] && rightsOn(field, ctx.user.id).isVisible,
  )

area('userConf')
  .post('updateShowField', (ctx) => {
    const { userFiledList, businessCode } = ctx.input
    const fields = recordsIn(userFiledList, '列设置')
    if (!fields.length || !/^\d{4,6}$/.test(String(businessCode))) refuse('缺少列设置')
    saveColumnSettings(ctx, businessCode, fields)
    return done('保存成功')
  })
  /** Returns the values that a field has in any record, as the options of a filter. */
  .post('queryFieldValueList', (ctx) => {
    const field = requestedField(ctx, 'formCode')
    if (!field) return []
    const isFound = searchIn(ctx.input.searchValue)
    const titles = titlesOf(ctx)
    const values = new Set(
      recordsOf(ctx, ctx.input.businessCode)
        .all()
        .map((record) => valuesOf(record)[field.formCode] ?? ''),
    )
    return [...values]
      .map((key) => ({ key, value: showText(key, field, titles) }))
      .filter(({ value }) => value !== '' && isFound(value))
  })

area('businessConf')
  /** Whether a record of the module already has this title. */
  .get('decideRepeatByBusinessCode', (ctx) =>
    isTitleTaken(ctx, ctx.input.businessCode, textIn(ctx.input.titleKey, '名称')),
  )

area('dictionary').get('queryDictionary', (ctx) => requestedField(ctx, 'fieldCode')?.dictionaryList ?? [])

area('dynamic')
  /** Returns the changes of a record, newest first. */
  .post('getFieldChangeDynamic', (ctx) => {
    const { one, changesOf } = recordsOf(ctx, ctx.input.businessCode)
    return changesOf(one(ctx.input.businessId))
      .reverse()
      .map((change) => ({ ...change, dynamicType: '1' }))
  })

area('approval')
  /** Whether the user can read a record. */
  .get('getAuthByCodeAndId', (ctx) => !!findRecord(ctx, [String(ctx.input.businessCode), Number(ctx.input.id)]))

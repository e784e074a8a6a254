/** Questions about any module, which is named by its code. */
import { rightsOn } from '@/shared/fieldConf'
import { area, type Ask } from '../store/area'
import { recordsIn, searchIn, textIn } from '../store/input'
import { titlesOf, valuesOf } from '../store/module'
import { done, refuse } from '../store/outcome'
import { arrange } from '../store/ownColumns'
import { isTitleTaken, recordsOf } from '../store/records'
import { showText } from '../store/values'

const fieldNamed = (ask: Ask, key: 'formCode' | 'fieldCode') =>
  recordsOf(ask, ask.input.businessCode).module.fields.find(
    (field) => field[key] === ask.input[key] && rightsOn(field, ask.user.id).isSeen,
  )

area('userConf')
  .post('updateShowField', (ask) => {
    const { userFiledList, businessCode } = ask.input
    const fields = recordsIn(userFiledList, '列设置')
    if (!fields.length || !/^\d{4,6}$/.test(String(businessCode))) refuse('缺少列设置')
    arrange(ask, businessCode, fields)
    return done('保存成功')
  })
  /** What the records hold in a field, to choose from in a filter. */
  .post('queryFieldValueList', (ask) => {
    const field = fieldNamed(ask, 'formCode')
    if (!field) return []
    const isFound = searchIn(ask.input.searchValue)
    const titles = titlesOf(ask)
    const values = new Set(
      recordsOf(ask, ask.input.businessCode)
        .all()
        .map((record) => valuesOf(record)[field.formCode] ?? ''),
    )
    return [...values]
      .map((key) => ({ key, value: showText(key, field, titles) }))
      .filter(({ value }) => value !== '' && isFound(value))
  })

area('businessConf')
  /** Whether a record of the module already bears the title. */
  .get('decideRepeatByBusinessCode', (ask) =>
    isTitleTaken(ask, ask.input.businessCode, textIn(ask.input.titleKey, '名称')),
  )

area('dictionary').get('queryDictionary', (ask) => fieldNamed(ask, 'fieldCode')?.dictionaryList ?? [])

area('dynamic')
  /** A record's changes, the latest first. */
  .post('getFieldChangeDynamic', (ask) => {
    const { one, changesOf } = recordsOf(ask, ask.input.businessCode)
    return changesOf(one(ask.input.businessId))
      .reverse()
      .map((change) => ({ ...change, dynamicType: '1' }))
  })

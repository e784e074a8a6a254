import { ownPanel, type FilterPanel } from '@/business/filter/filterPanels'
import { isAsked, OWN_RANGE, PERIODS, type DateRange } from '@/business/filter/filterSheet'
import type { Page } from '@/kit/page'
import { listOf } from '@/kit/requests'
import type { Code } from '@/shared/codes'
import { periodDays } from '@/shared/dates'
import { createFields } from '@/shared/fieldConf'
import { FILE_TYPE } from '@/shared/resources'

const DATE = '5'
const SELECT = '3'
const date = (fieldCode: string, fieldName: string) => createFields({ fieldCode, fieldName, fieldType: DATE })
const select = (fieldCode: string, fieldName: string, options: [key: Code, name: string][]) =>
  createFields({ fieldCode, fieldName, fieldType: SELECT, dictionaryList: options.map(([key, dicValue]) => ({ dicKey: String(key), dicValue })) })

const panel: FilterPanel = { ...ownPanel, periods: () => PERIODS }

async function creators(page: Page) {
  const users = await listOf(page.ajaxPostJson<{ id: Code; nickName: string }[] | null>('Api/resourceInfo/queryAllCreateUser', {}))
  return users && select('createUsers', '创建者', users.map(({ id, nickName }) => [id, nickName]))
}
const TYPES = select('fileTypes', '类型', [[FILE_TYPE.picture, '图片'], [FILE_TYPE.file, '文件']])

export const publicPanel: FilterPanel = {
  ...panel,
  async load(page) {
    const created = await creators(page)
    return created && [date('createTime', '创建时间'), date('updateTime', '更新时间'), created, TYPES]
  },
}

// ---- what a list asks for with the panel's answer in force

function range(name: string, period: unknown) {
  if (!isAsked(period)) return {}
  const { type = OWN_RANGE, beginTime, endTime } = period as DateRange
  const [first, last] = periodDays(type) ?? []
  return type === OWN_RANGE ? { [`${name}Start`]: beginTime, [`${name}End`]: endTime } : { [`${name}Start`]: `${first} 00:00:00`, [`${name}End`]: `${last} 23:59:59` }
}
const given = (choices: Record<string, unknown>) => Object.fromEntries(Object.entries(choices).filter(([, value]) => isAsked(value)))

export const publicTerms = ({ createTime, updateTime, ...lists }: Record<string, unknown>) =>
  ({ ...given(lists), ...range('createTime', createTime), ...range('time', updateTime) })

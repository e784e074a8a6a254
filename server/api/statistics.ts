/** Charts of the current records, limited to those that the user can see. */
import dayjs from 'dayjs'
import { sum } from '@/shared/decimals'
import { FIELD_TYPE, rightsOn, type FieldConf } from '@/shared/fieldConf'
import { sortByKey_desc } from '@/shared/lists'
import { CHART_STYLE } from '@/shared/recordTypes'
import { RIGHT } from '@/shared/rights'
import { sourceFields, statistics, type Statistic } from '../data/statistics'
import { area, type Context, type Input } from '../store/area'
import { recordIn } from '../store/input'
import { register, titlesOf, valuesOf } from '../store/module'
import { done } from '../store/outcome'
import { recordsOf } from '../store/records'
import { need } from '../store/rights'
import { testsOf } from '../store/search'
import { follow, grouped, unfollow } from '../store/table'
import { showText, type Value } from '../store/values'

register('statis', statistics)

/**
 * One bar or one point of a line: the label shown and the count or sum for it.
 */
interface Point {
  x: string
  y: number
}

/** Charts by user or company start with the largest values, and show as many as fit on the screen. */
const MAX_POINTS = 9

/**
 * The patterns also set how much of a stored time is kept: 7 characters turn 2026-06-14 10:00:00
 * into 2026-06. Stored times must therefore have the same layout.
 */
const PERIODS = { month: 'YYYY-MM', day: 'YYYY-MM-DD' }

/** Returns all periods from the first to the last, including those without records. */
function periods(found: string[], per: keyof typeof PERIODS) {
  // Needs a sorted list with at least one entry.
  const [first, last] = [found[0], found.at(-1)!]
  const all = []
  // Comparing as text works because the patterns put the year first and pad with zeros. From
  // 2026-01 to 2026-03 this gives three months, even if February has no records.
  for (let day = dayjs(first); day.format(PERIODS[per]) <= last; day = day.add(1, per))
    all.push(day.format(PERIODS[per]))
  return all
}

/**
 * Filters the records that the user can see, groups them by the field `by`, and measures each
 * group by its size or by the sum of one field. The order then depends on the chart: by time, by
 * dictionary or by value.
 */
export function pointsOf(ctx: Context, statistic: Statistic, filters: Input = {}): Point[] {
  const { of, by, per, sum: summed } = statistic
  const fields = sourceFields(statistic)
  const field = fields.find(({ formCode }) => formCode === by)!
  // Tests are built from the conditions that the user may see, not from whatever the filters name.
  const tests = testsOf<object>(ctx, conditionsOf(ctx, statistic), filters)
  const found = recordsOf(ctx, of)
    .all()
    .filter((record) => tests.every((test) => test(record)))

  // Records without a value share the empty key, which is later labelled 未填写.
  const keyOf = (record: object) =>
    per ? String(valuesOf(record)[by]).slice(0, PERIODS[per].length) : (valuesOf(record)[by] ?? '')
  const groupOf = grouped(found, keyOf)
  const sizeOf = (key: Value) =>
    summed ? Number(sum(groupOf(key).map((record) => valuesOf(record)[summed]))) : groupOf(key).length
  const keys = [...new Set(found.map(keyOf))]
  // `periods` cannot work without a first entry, hence the check for no keys. Periods that it
  // fills in have no records, so `sizeOf` must cope with an empty group.
  if (per) return keys.length ? periods(keys.map(String).sort(), per).map((x) => ({ x, y: sizeOf(x) })) : []

  const titles = titlesOf(ctx)
  const pointOf = (key: Value) => ({ x: showText(key, field, titles) || '未填写', y: sizeOf(key) })
  const options = field.dictionaryList?.map(({ dicKey }) => dicKey)
  // Dictionary charts follow the order of the options and are not cut to `MAX_POINTS`. A key
  // outside the dictionary has index -1 and therefore comes first.
  if (options) return keys.sort((a, b) => options.indexOf(String(a)) - options.indexOf(String(b))).map(pointOf)
  // With 12 customers, the 9 largest remain; sorting has to come before the cut.
  return sortByKey_desc(keys.map(pointOf), 'y').slice(0, MAX_POINTS)
}

/**
 * Serves both the list of filters and the filtering itself, so a field hidden from the user can
 * neither be offered nor applied.
 */
const conditionsOf = ({ user }: Context, statistic: Statistic) =>
  statistic.conditions
    .map((code) => sourceFields(statistic).find(({ formCode }) => formCode === code)!)
    .filter((field) => rightsOn(field, user.id).isVisible)

/** Returns a filter of a chart. Products are chosen from a list of records, everything else from a list of names. */
const conditionReply = (
  { fieldType, formCode, tableCode, fieldName, apiRest, dictionaryList }: FieldConf,
  sort: number,
) => ({
  conditionType: 0,
  formCode,
  tableCode,
  showName: fieldName,
  sort,
  dictionaryList,
  ...(formCode === 'productId'
    ? { fieldType: Number(FIELD_TYPE.link), apiRest: '/Api/product/queryPage?rows=1000' }
    : { fieldType: Number(fieldType), apiRest }),
})

export const definitionOf = ({ user }: Context, { id, title, xName, yName, followers }: Statistic) => ({
  id,
  statisticalTableTitle: title,
  abscissaName: xName,
  abscissaShowName: xName,
  ordinateName: yName,
  ordinateShowName: yName,
  isFollow: followers.includes(user.id) ? '1' : '0',
  sort: id,
})

/**
 * Checks the right to view charts before looking one up; the routes that take a chart id start
 * here.
 */
function one(ctx: Context, id: unknown) {
  need(ctx, statistics.code + RIGHT.view)
  return recordsOf<Statistic>(ctx, statistics.code).one(id)
}

area('statis')
  .get('queryAllStatis', (ctx) => {
    need(ctx, statistics.code + RIGHT.view)
    return recordsOf<Statistic>(ctx, statistics.code)
      .all()
      .map((statistic) => definitionOf(ctx, statistic))
  })
  .post('queryStatisData', (ctx) => {
    const statistic = one(ctx, ctx.input.statisId)
    const statisData = pointsOf(ctx, statistic, recordIn(ctx.input.conditionMap ?? {}, '筛选条件'))
    // An empty chart is answered with null instead of a reply with no points.
    if (!statisData.length) return null
    return {
      statisData,
      chartStyle: statistic.isLine ? CHART_STYLE.line : CHART_STYLE.bars,
      ifShowRecord: 1,
      abscissaShowName: statistic.xName,
      ordinateShowName: statistic.yName,
    }
  })
  .post('queryStatisCondition', (ctx) => conditionsOf(ctx, one(ctx, ctx.input.statisId)).map(conditionReply))
  .postForm('addStatisticalFollow', (ctx) => {
    follow(one(ctx, ctx.input.statisticaId), ctx.user.id)
    return done('关注成功')
  })
  .postForm('removeStatisticalFollow', (ctx) => {
    unfollow(one(ctx, ctx.input.statisticaId), ctx.user.id)
    return done('已取消关注')
  })

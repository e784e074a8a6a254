/*
 * Publishes four forecast reports that share their routes and differ in the grouping of rows and
 * in the period. For each request, the posted date becomes a period, which determines both the
 * columns and the amounts in the rows. The forecasts come from those the user can see, optionally
 * narrowed to chosen salespeople.
 */
import dayjs from 'dayjs'
import { same } from '@/shared/codes'
import {
  BUSINESS_FORECASTS,
  SUMMARY_FORECASTS,
  YEARLY_BUSINESS_FORECASTS,
  YEARLY_SUMMARY_FORECASTS,
} from '@/shared/modules'
import { area, type Context } from '../store/area'
import { withColumnSettings } from '../store/columnSettings'
import { isDate } from '../store/dates'
import { listIn } from '../store/input'
import { refuse } from '../store/outcome'
import { reportOf } from '../store/reports'
import {
  businessRows,
  forecastFields,
  forecasts,
  monthly,
  summaryRows,
  yearly,
  type ForecastPeriod,
} from './forecastTables'

/**
 * How far the last month on offer lies after the current one.
 */
const MONTHS_AHEAD = 6

/** Returns the months to choose from. */
function months() {
  const current = dayjs().startOf('month')
  // The offsets run from 0 + 6 - 11 = -5 to 11 + 6 - 11 = 6, so in May 2027 the choice reaches
  // from December 2026 to November 2027.
  return Array.from({ length: 12 }, (_, i) => current.add(i + MONTHS_AHEAD - 11, 'month')).map((month) => ({
    key: month.format('YYYY-MM-DD'),
    value: month.format(month.isSame(current) ? '本月（M月）' : 'YYYY-MM'),
  }))
}

const firstDay = (given: unknown) => (isDate(String(given)) ? String(given) : refuse('请选择时间'))
const byMonth = ({ input }: Context) => monthly(firstDay(input.month))
const byYear = ({ input }: Context) => yearly(firstDay(input.year))

/** Returns the forecasts that the user can see; if salespeople are chosen, only theirs. */
function chosenForecasts(ctx: Context) {
  // An empty selection means no filter, not an empty report.
  const userIds = listIn(ctx.input.createUserList, '业务员')
  const all = forecasts(ctx)
  return userIds.length ? all.filter(({ createUser }) => userIds.some((id) => same(id, createUser))) : all
}

/**
 * The keys also select the leading columns in forecastFields, so rows and columns of a kind stay
 * together.
 */
const kinds = { business: businessRows, summary: summaryRows }

const list = (apiName: string, code: string, kind: keyof typeof kinds, periodOf: (ctx: Context) => ForecastPeriod) =>
  area(apiName)
    .get('queryFieldConf', (ctx) => withColumnSettings(ctx, code, forecastFields(kind, code, periodOf(ctx))))
    .post('getList', (ctx) => {
      // Columns and rows must use the same period, because the codes of its spans, such as r1,
      // link the column groups to the amounts.
      const period = periodOf(ctx)
      return reportOf(ctx, code, forecastFields(kind, code, period), kinds[kind](chosenForecasts(ctx), period))
    })
    .get('getMonthList', months)
    /** Returns the salespeople whose forecasts the user can see. */
    .get('getUserForAddPermission', (ctx) => ({
      viewUserAuthorityList: [...new Set(forecasts(ctx).map(({ createUser }) => createUser))]
        .sort()
        .map((key) => ({ key, value: ctx.world.nameOf(key), type: 'view' })),
    }))

list('businessForecast', BUSINESS_FORECASTS, 'business', byMonth)
// A yearly period has no month, so the columns for the current month are left out.
list('businessForecastYear', YEARLY_BUSINESS_FORECASTS, 'business', byYear)
list('summaryForecast', SUMMARY_FORECASTS, 'summary', byMonth)
list('summaryForecastYear', YEARLY_SUMMARY_FORECASTS, 'summary', byYear)

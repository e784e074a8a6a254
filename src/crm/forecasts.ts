/*
 * Works out which of four kinds of forecasts the current user may see, and describes the list that
 * shows them. The kinds are a fixed table: offeredKinds filters it by the account's menus, and
 * forecastList gives each remaining kind its own request path. The same filtered kinds go on to
 * findTerms, so the filters match what is offered.
 */
import type { ListOf } from '@/business/list/recordLists'
import { getPrefs } from '@/kit/prefs'
import { same } from '@/shared/codes'
import {
  BUSINESS_FORECASTS,
  SUMMARY_FORECASTS,
  YEARLY_BUSINESS_FORECASTS,
  YEARLY_SUMMARY_FORECASTS,
} from '@/shared/modules'
import type { AccountMenu } from '@/shared/rights'
import { withGroups, withTotals } from './forecastColumns'
import { findTerms, type ForecastKind } from './forecastTerms'

const KINDS: ForecastKind[] = [
  { name: 'Froecast业务月度', code: BUSINESS_FORECASTS, apiName: 'businessForecast', byMonth: true, byUser: true },
  { name: 'Froecast业务年度', code: YEARLY_BUSINESS_FORECASTS, apiName: 'businessForecastYear', byUser: true },
  { name: 'Froecast汇总月度', code: SUMMARY_FORECASTS, apiName: 'summaryForecast', byMonth: true },
  { name: 'Froecast汇总年度', code: YEARLY_SUMMARY_FORECASTS, apiName: 'summaryForecastYear' },
]

/** The modules that enable forecasts by user, and those that enable the firm's summaries. */
const BUSINESS = [BUSINESS_FORECASTS]
const SUMMARY = [YEARLY_BUSINESS_FORECASTS, SUMMARY_FORECASTS, YEARLY_SUMMARY_FORECASTS]

/** The kinds of forecasts that are switched on and allowed for the current user. */
export function offeredKinds(menus: AccountMenu[]) {
  // The check with includes is strict, so the menu's code is turned into a string first.
  const isOn = (codes: string[]) =>
    menus.some(({ appIfEnabled, businessCode }) => same(appIfEnabled, 1) && codes.includes(String(businessCode)))
  // Only a menu entry of its own without functions closes a kind. A kind with no entry stays open:
  // the yearly business forecast then depends on the monthly code alone.
  const isClosed = (code: string) =>
    menus.some(({ businessCode, menuFunList }) => same(businessCode, code) && !menuFunList?.length)
  return KINDS.filter(({ code, byUser }) => isOn(byUser ? BUSINESS : SUMMARY) && !isClosed(code))
}

export const forecastList: ListOf<{ showName?: string }> = ({ showName }) => {
  // Without stored menus nothing is on, so there are no kinds and the title falls back to
  // showName.
  const kinds = offeredKinds(getPrefs('userPer') || [])
  return {
    ...KINDS[0],
    title: kinds.length ? undefined : showName,
    hasColumns: true,
    kinds: kinds.map((kind) => ({
      ...kind,
      rows: `Api/${kind.apiName}/getList`,
      show: kind.byMonth ? withTotals : undefined,
    })),
    shape: withGroups,
    findTerms: (page) => findTerms(page, kinds),
  }
}

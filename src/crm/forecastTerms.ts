/*
 * Turns the filter of a forecast list into the terms for its requests, and tells the window which
 * choices to offer. The function that `findTerms` returns keeps state between calls: the kind
 * whose choices are loaded, its fields, the current choices and those that a reset restores. A
 * call for another kind loads that kind's choices first; a call for the same kind just takes over
 * the new ones. It returns undefined if loading fails or a later call has overtaken it.
 */
import type { FilterField } from '@/business/filter/filterFields'
import type { FindTerms, ListKind } from '@/business/list/recordLists'
import { knownOptions, optionFor, type DropDownItem } from '@/fields/options'
import { createFields, FIELD_TYPE } from '@/shared/fieldConf'
import { trackNewest } from '@/kit/once'
import type { Page } from '@/kit/page'
import { getUserInfo } from '@/kit/prefs'
import { same, type Code } from '@/shared/codes'
import { dateText } from '@/shared/dates'
import { PAGE_LIST_TYPE } from '@/shared/recordTypes'

export interface ForecastKind extends ListKind {
  code: string
  apiName: string
  /** For a month and the following ones; otherwise for a year. */
  byMonth?: boolean
  /** The forecasts of a chosen user; otherwise those of the whole firm. */
  byUser?: boolean
}

const FIRST_YEAR = 2020
const EVERYBODY: DropDownItem = { key: '', value: '全部' }

async function findPeriods(
  page: Pick<Page, 'ajaxGet'>,
  { apiName, byMonth }: ForecastKind,
): Promise<{ periods: DropDownItem[]; present?: Code } | undefined> {
  // Years run from 2020 to next year: in 2026 the length is 2026 + 2 - 2020 = 8, ending with 2027.
  const year = new Date().getFullYear()
  if (!byMonth) {
    const periods = Array.from({ length: year + 2 - FIRST_YEAR }, (_, i) => ({
      key: `${FIRST_YEAR + i}-01-01`,
      value: `${FIRST_YEAR + i}年`,
    }))
    return { periods, present: `${year}-01-01` }
  }
  const reply = await page.ajaxGet<DropDownItem[]>(`Api/${apiName}/getMonthList`)
  const periods = reply?.data ?? []
  // A failed request passes its empty reply on, which `learn` takes as a failure; a reply without
  // a current month still counts as loaded.
  return reply && { periods, present: periods.find(({ value }) => value?.includes('本月'))?.key }
}

/** All users, the current user, and the colleagues whose forecasts the user may see. */
async function findPeople(page: Pick<Page, 'ajaxGet'>, { apiName }: ForecastKind, me: Code) {
  const reply = await page.ajaxGet<{ viewUserAuthorityList?: DropDownItem[] }>(`Api/${apiName}/getUserForAddPermission`)
  if (!reply) return
  const people = reply.data?.viewUserAuthorityList ?? []
  const isMe = ({ key }: DropDownItem) => same(key, me)
  // The current user comes second under a different name, and is left out if the server doesn't
  // list them.
  return [
    EVERYBODY,
    ...people.filter(isMe).map(({ key }) => ({ key, value: '我的' })),
    ...people.filter((user) => !isMe(user)),
  ]
}

const choice = (fieldCode: string, fieldName: string, options: DropDownItem[]): FilterField =>
  createFields({
    fieldCode,
    fieldName,
    fieldType: FIELD_TYPE.option,
    isSingle: true,
    isNotCancel: true,
    showSort: 0,
    dictionaryList: options.map(({ key, value }) => ({ dicKey: key, dicValue: value })),
  })

type Answers = Record<string, Code>

/** The choices and their names, for the existing fields. */
const namedChoices = (fields: FilterField[], answers: Answers) => [
  Object.fromEntries(fields.map(({ formCode }) => [formCode, answers[formCode]])),
  Object.fromEntries(
    fields.map((field) => [field.formCode, optionFor(answers[field.formCode], knownOptions(field))?.dicValue ?? '']),
  ),
]

/** Forecasts are always filtered by period, and by one or all users. Each kind of list keeps its own choices. */
export function findTerms(page: Pick<Page, 'ajaxGet' | 'sendToWindow'>, kinds: ForecastKind[]): FindTerms {
  const me = getUserInfo()?.id ?? ''
  const newest = trackNewest()
  // Set as the last step of a successful `learn`, so after a failure the next call loads again.
  let known: ForecastKind | undefined
  let fields: FilterField[] = []
  // Until the server names its current month, if it does.
  let chosen: Answers = { createUser: me, month: dateText(new Date(), 'yyyy-MM-01') }
  let usual = chosen

  async function learn(kind: ForecastKind, isNewest: () => boolean) {
    // A kind without users gets an empty list, which passes the check below, unlike the undefined
    // of a failed request.
    const [found, people] = await Promise.all([findPeriods(page, kind), kind.byUser ? findPeople(page, kind, me) : []])
    if (!found || !people || !isNewest()) return
    // A chosen user who isn't listed for the new kind falls back to everybody. Kinds without a
    // user filter keep the choice untouched, so it is still there for a later kind that has one.
    const listed = (key: Code) => (!kind.byUser || people.some((user) => same(user.key, key)) ? key : EVERYBODY.key)
    // The period isn't carried over when the kind changes, because keys of months and years don't
    // fit each other's lists.
    const month = found.present ?? chosen.month
    usual = { createUser: listed(me), month }
    chosen = { createUser: listed(chosen.createUser), month }
    fields = [
      ...(kind.byUser ? [choice('createUser', '人员', people)] : []),
      choice('month', kind.byMonth ? '月度' : '年度', found.periods),
    ]
    known = kind
  }

  // A cleared filter lacks these two keys, so the defaults keep the earlier choices. Taking them
  // out of `filter` also keeps them from being sent twice.
  return async (index, { createUser = chosen.createUser, month = chosen.month, ...filter }) => {
    const kind = kinds[index]
    // Going back to the shown kind also ends the change to another one.
    const isNewest = newest()
    if (known === kind) chosen = { createUser, month } as Answers
    else await learn(kind, isNewest)
    // `learn` reports failure just by leaving `known` as it was. Going on would send the window
    // the choices of another kind.
    if (known !== kind) return
    const [queryKeys, queryNames] = namedChoices(fields, chosen)
    const [resetQueryKeys, resetQueryNames] = namedChoices(fields, usual)
    page.sendToWindow('getExtraFilter', {
      fields,
      queryKeys,
      queryNames,
      resetQueryKeys,
      resetQueryNames,
    })

    const period = { [kind.byMonth ? 'month' : 'year']: chosen.month }
    // An empty list stands for all users. For kinds without users this is falsy, and spreading it
    // below adds nothing.
    const people = kind.byUser && { createUserList: chosen.createUser === EVERYBODY.key ? [] : [chosen.createUser] }
    return {
      columnTerms: { ...period, fieldAuthType: 1 },
      terms: { ...period, ...people, pageListType: PAGE_LIST_TYPE.all, ...filter },
    }
  }
}

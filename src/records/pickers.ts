/*
 * Defines three pickers: a customer's visits, the customer of a new visit, and projects or demands
 * to relate. Each loads rows with a key and a text, and its `answer` turns the chosen rows into an
 * event for the page that needs them. A failed request yields no rows array, which keeps it
 * distinct from an empty result.
 */
import { recordChoice, type ListPicker } from '@/business/pickers/choices'
import { dropDownItems, type DropDownItem, type ReplyItems } from '@/fields/options'
import { answerEvent } from '@/kit/answers'
import { sendEvent } from '@/kit/names'
import type { Opener } from '@/kit/payloads'
import { api } from '@/kit/http'
import { listOf } from '@/kit/reply'
import { same, type Code } from '@/shared/codes'
import { dateText, formatTime } from '@/shared/dates'
import { calcUseTime, type Visit } from './visits'

/** The customer's id. */
export interface VisitParam extends Opener {
  id: Code
}

const MOST = 100

/** A visit to a customer. */
export function visitTo(param: VisitParam): ListPicker<VisitParam> {
  // Rows carry only key and texts, but the answer must contain the whole visit, so the loaded
  // visits are kept here for each picker.
  let visits: Visit[] = []
  return {
    async rows(page) {
      if (!param.id) return []
      const found = await listOf(
        page.ajaxGet<Visit[]>(api`Api/routineFollowUpRecord/queryLocation/1/${MOST}/${param.id}`),
      )
      // A failed reload keeps the earlier visits, so rows from the previous load can still be
      // answered.
      visits = found ?? visits
      // A visit that has ended shows arrival, leaving time and duration; one without `leaveTime`
      // shows just the arrival.
      return found?.map(({ id: key, arriveTime, arriveLocation, leaveTime, consumeTime }) => ({
        key,
        text: leaveTime
          ? `${formatTime(arriveTime)} – ${dateText(leaveTime, 'HH:mm')}（${calcUseTime(consumeTime)}）`
          : `${formatTime(arriveTime)} 到达`,
        note: arriveLocation,
      }))
    },
    needsChoice: '请选择定位信息',
    // The `!` relies on the row keys being ids of the visits kept above.
    answer: (_, [{ key }]) => answerEvent(param, 'sing_select_evt', { data: visits.find(({ id }) => same(id, key))! }),
  }
}

export interface VisitedParam extends Opener {
  currentCustomer?: string
}

/** The customer of a new visit. */
export const visitedCustomer: ListPicker<VisitedParam> = {
  async rows(page, text) {
    const reply = await page.ajaxGet<ReplyItems>('Api/customer/queryDropDownList', { customerName: text || undefined })
    return reply && dropDownItems(reply.data).map(recordChoice)
  },
  searchedByServer: true,
  // Compares names because the parameter holds no id.
  chosen: ({ currentCustomer }, rows) => rows.filter(({ text }) => text === currentCustomer),
  tapAnswers: true,
  answer: (_, [{ key: id, text: name }]) => sendEvent('selectSignCustomer', { id, name }),
}

/**
 * The keys are the permitted types and also part of the request path; the values name the query
 * parameter for the search text.
 */
const TITLES = { project: 'projectName', demand: 'demandTitle' }

export interface RelateParam extends Opener {
  type: keyof typeof TITLES
  customerId?: Code
  /** The records that are already related. */
  selectedIds?: DropDownItem[]
}

/** Projects or demands related to a record. */
export const related: ListPicker<RelateParam> = {
  async rows(page, text) {
    const { type, customerId, selectedIds = [] } = page.pageParam
    // The type is checked at run time before it enters the path. `hasOwn` also rejects inherited
    // names such as "toString".
    if (!Object.hasOwn(TITLES, type)) return []
    const query = {
      [TITLES[type]]: text || undefined,
      customerId: type === 'project' ? customerId || undefined : undefined,
    }
    const reply = await page.ajaxGet<ReplyItems>(`Api/${type}/queryDropDownList`, query)
    // Records already related are removed here, after the reply, so fewer rows may appear than the
    // server sent.
    const isNew = ({ key }: DropDownItem) => !selectedIds.some((selected) => same(selected.key, key))
    return reply && dropDownItems(reply.data).filter(isNew).map(recordChoice)
  },
  searchedByServer: true,
  many: true,
  // Returns the choice as `key` and `value`, the form in which `selectedIds` is read.
  answer: (param, chosen) =>
    answerEvent(param, 'relateAddEvent', { param, info: chosen.map(({ key, text }) => ({ key, value: text })) }),
}

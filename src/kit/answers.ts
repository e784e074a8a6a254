/**
 * How pickers answer. Whoever opens a picker tells it where to answer: the window and frame that ask (`winName` and
 * `frameName`, or `wname` and `fname`) and the field. The choice goes there and nowhere else; then the picker closes.
 * One that is left answers nothing.
 *
 * A field takes it by its answer method:
 *
 * | picker | the field's name | method | answer |
 * |---|---|---|---|
 * | `com_select_win`, type "component" | `refsId` | `updateValSearch` | `DictionaryItem`, its texts empty for no choice |
 * | `com_select_multiple_win`, type "component" | `refsId` | `updateValSearch` | list of `DictionaryItem` as marked |
 * | `address_select_win` with `data` | `data.id` | `setNewVal` | { `param`: its page parameters, `addrInfo`: `AddrInfo` } |
 * | `approval_bussiness_select_win` | `data.id` | `setNewVal` | `SelectedBusiness` |
 * | `common_bussiness_select_win`, `common_bussiness_search_win` with `refsId` | `refsId` | `setNewVal` | `SelectedBusiness` |
 * | `common_company_search_win`, type "approvl_add" | `data.id` + `idx` | `updateVal` | the company's name |
 *
 * Forms made of a module's field configuration take the choice by themselves: they answer `updateSelectVal` (form code,
 * key, text) to `com_select_win` with `targetFormCode` and to `address_select_win` with `formCode`.
 *
 * A page that keeps its fields by itself hears an event:
 *
 * | picker | event | payload |
 * |---|---|---|
 * | `com_select_win`, type "frame" | `selectInput_change` | `selected`: `DictionaryItem`, `itemType`, `field_combination` |
 * | `com_select_multiple_win`, type "frame" | `selectMultipleInput_change` | `selected`: list of `DictionaryItem`, `itemType` |
 * | `address_select_win` | `addressSelectEvent` | `param`: its page parameters, `addrInfo` |
 * | `address_select_win`, `addressValue` "aprv" | `aprv_addressSelectEvent` | `AddrInfo` |
 * | `filter_date_win` | `filterDateSelectEvent` | `param`, `info`: { `startDate`, `endDate` } |
 * | `filter_time_win` | `filterTimeSelectEvent` | the same |
 * | `common_bussiness_select_win`, `common_bussiness_search_win` | `commonSelectBsnis` | `selected`: `SelectedBusiness`, `businessCode` |
 * | `approval_bussiness_select_win` | `approvalRelateSelectEvent` | `selected`: `SelectedBusiness`, `data` |
 * | `common_company_search_win` | `commonSelectCompany` | `selected`: the company's name |
 * | `common_at_user_win` | `selectAtUser` | `selected`: { `id`, `nickname` } |
 * | `common_participator_win` | `editParticipatorType` | `data`: records by user id, `maps`: the ids in order |
 *
 * or answers a function: `color_select_win` runs `selectColor` (key), `mask_select` runs `singleSelectFn` (text, value,
 * tag) and, however it ends, `closeSelectMask`.
 */
import { execScript, sendEvent } from '@/host/places'
import type { Answers, EventName, FunctionName, PageEvents, PageFunctions } from './names'
import type { Opener } from './payloads'

export type AnswerMethod = 'setNewVal' | 'updateValSearch' | 'updateVal'
type FieldAnswer<M extends AnswerMethod> = PageFunctions[`${string}.${M}`]

const placeOf = ({ wname, fname, winName = wname, frameName = fname }: Opener) => ({
  winName,
  frameName: frameName ?? '',
})
const functionName = <M extends string>(field: unknown, method: M) => `${field ?? ''}.${method}` as const

/** Runs a function of the page that opened the picker. A page that is gone, or does not know it, stays as it is. */
export function answerPage<F extends FunctionName>(opener: Opener, name: F, ...answer: PageFunctions[F]) {
  const { winName, frameName } = placeOf(opener)
  if (winName) execScript(winName, frameName, name, ...answer)
}

/** Gives the answer to the field that asked. */
export const answerField = <M extends AnswerMethod>(
  opener: Opener,
  field: unknown,
  method: M,
  ...answer: FieldAnswer<M>
) => answerPage(opener, functionName(field, method), ...answer)

/** Tells the page that opened the picker; where the picker does not know it, whoever listens. */
export function answerEvent<E extends EventName>(opener: Opener, event: E, payload: PageEvents[E]) {
  const { winName, frameName } = placeOf(opener)
  sendEvent(event, payload, (place) => !winName || (place.winName === winName && place.frameName === frameName))
}

/** A field's side, for `page.answers`: the one that asked last is the one that answers to the name. */
export const fieldAnswers = (
  field: unknown,
  methods: { [M in AnswerMethod]?: (...answer: FieldAnswer<M>) => unknown },
) => Object.fromEntries(Object.entries(methods).map(([method, fn]) => [functionName(field, method), fn])) as Answers

/**
 * How pickers return a choice. The page that opens a picker passes its window and frame (`winName` and `frameName`, or
 * `wname` and `fname`) and the field. Only that page receives the choice; then the picker closes. A cancelled picker
 * returns nothing.
 *
 * A field receives the choice through a function of its page:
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
 * Forms built from a module's field configuration offer `updateSelectVal` (form code, key, text) to `com_select_win` with
 * `targetFormCode` and to `address_select_win` with `formCode`.
 *
 * Other pages receive an event:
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
 * or a function call: `color_select_win` runs `selectColor` (key), `mask_select` runs `singleSelectFn` (text, value, tag)
 * and always `closeSelectMask` at the end.
 */
import { execScript, sendEvent } from '@/host/openPages'
import type { Answers, EventName, FunctionName, PageEvents, PageFunctions } from './names'
import type { Opener } from './payloads'

export type AnswerMethod = 'setNewVal' | 'updateValSearch' | 'updateVal'
type FieldAnswer<M extends AnswerMethod> = PageFunctions[`${string}.${M}`]

const pageOf = ({ wname, fname, winName = wname, frameName = fname }: Opener) => ({
  winName,
  frameName: frameName ?? '',
})
const functionName = <M extends string>(field: unknown, method: M) => `${field ?? ''}.${method}` as const

/** Runs a function of the page that opened the picker. Does nothing if that page has closed or lacks the function. */
export function answerPage<F extends FunctionName>(opener: Opener, name: F, ...answer: PageFunctions[F]) {
  const { winName, frameName } = pageOf(opener)
  if (winName) execScript(winName, frameName, name, ...answer)
}

/** Passes the answer to the field that opened the picker. */
export const answerField = <M extends AnswerMethod>(
  opener: Opener,
  field: unknown,
  method: M,
  ...answer: FieldAnswer<M>
) => answerPage(opener, functionName(field, method), ...answer)

/** Sends an event to the page that opened the picker, or to every listener if the picker does not know its opener. */
export function answerEvent<E extends EventName>(opener: Opener, event: E, payload: PageEvents[E]) {
  const { winName, frameName } = pageOf(opener)
  sendEvent(event, payload, (page) => !winName || (page.winName === winName && page.frameName === frameName))
}

/** The counterpart for `page.answers`: routes an answer to the field that opened its picker last. */
export const fieldAnswers = (
  field: unknown,
  methods: { [M in AnswerMethod]?: (...answer: FieldAnswer<M>) => unknown },
) => Object.fromEntries(Object.entries(methods).map(([method, fn]) => [functionName(field, method), fn])) as Answers

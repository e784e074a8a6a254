import { execScript, type PageFunction } from '@/host/places'

/** A record as pickers answer it. */
export interface SelectedBusiness { id: string | number; name: string }

/**
 * How pickers answer fields. Whoever opens a picker gives it the window and frame to answer in (`winName`, `frameName`)
 * and the name of the field that asks; the picker hands the choice to that field's answer method and closes.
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
 * Forms made of a module's field configuration answer `updateSelectVal` (field name, key, text) in place of that, and
 * pass key and text on to `updateVal` of the field.
 */
export type AnswerMethod = 'setNewVal' | 'updateValSearch' | 'updateVal'

const functionName = (field: unknown, method: string) => `${field ?? ''}.${method}`

/** A picker's side: gives the answer to the field that asked. A field or page that is gone takes none. */
export const answerField = (opener: { winName: string; frameName?: string }, field: unknown, method: AnswerMethod, ...answer: unknown[]) =>
  execScript(opener.winName, opener.frameName, functionName(field, method), ...answer)

/** A field's side, for `page.answers`: the one that asked last is the one that answers to the name. */
export const fieldAnswers = (field: unknown, methods: Partial<Record<AnswerMethod, PageFunction>>) =>
  Object.fromEntries(Object.entries(methods).map(([method, fn]) => [functionName(field, method), fn]))

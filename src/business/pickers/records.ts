import { answerEvent, answerField } from '@/kit/answers'
import { isProject, linkedModule } from '@/fields/links'
import { dropDownItems, type DropDownItem, type ReplyItems } from '@/fields/options'
import type { RecordPickerField } from '@/fields/pickers'
import type { Opener, SelectedBusiness } from '@/kit/payloads'
import { businessFieldCodeMap, COLLEAGUES, CONTACTS, CUSTOMERS, moduleOf, WORKFLOWS } from '@/shared/modules'
import { listOf } from '@/kit/reply'
import { everyProduct, getMenuAuthority } from '@/kit/rights'
import type { Page } from '@/kit/page'
import { same, type Code } from '@/shared/codes'
import { PROJECT_STATE } from '@/shared/nodes'
import type { UserInfo } from '@/shared/people'
import { matchesSearch } from '@/shared/text'
import { personChoice, recordChoice, type Choice, type ListPicker } from './choices'

export interface RecordParam extends Opener {
  /** The field that opened the picker. */
  data: RecordPickerField
  /** The path that lists the module's records. */
  queryUrl?: string
  businessCode?: Code
  refsId?: Code
  /** The linked record; an id of 0 means none. */
  value?: { id: Code; text: string }
}

type Reply = { data?: ReplyItems } | undefined

/** The search key for titles, where it differs from the module's title field. */
const SEARCH_KEYS: Record<string, string | undefined> = { [COLLEAGUES]: 'nickname', [WORKFLOWS]: 'workflowName' }
const PEOPLE = [CONTACTS, COLLEAGUES]

const choicesOf = (reply: Reply, titleKey: string, ofRecord = recordChoice) =>
  reply && dropDownItems(reply.data, titleKey).map(ofRecord)

/** Colleagues are shown with picture and department in all pickers. */
const colleagueChoice = ({ key, value }: DropDownItem) => personChoice({ id: Number(key), nickname: value })

/** How a picker loads the records of a field's module. */
interface PickerQueries {
  /** Returns the request for the projects of a template. */
  projects: (field: RecordPickerField) => [path: string, body: { rows: number } & Record<string, unknown>]
  /** Whether to offer only records within the field's scope. */
  isScoped: (field: RecordPickerField, code: string) => boolean
  /** Limits the unfiltered list; the search finds all records. */
  most?: { rows: number; page: number }
}

const scopeOf = ({ authScope = '', fieldDataAuthorityList = [] }: RecordPickerField) => ({
  authScope,
  fieldDataAuthorityList,
})

const recordRows =
  ({ projects, isScoped, most }: PickerQueries) =>
  async (page: Page<RecordParam>, text: string) => {
    const { data: field, queryUrl } = page.pageParam
    const code = String(field.businessCode)
    const module = linkedModule(code)
    if (!module || !getMenuAuthority(code)) return []

    const titleKey = SEARCH_KEYS[code] ?? moduleOf(code)!.title!
    const ask = (): Promise<Reply> => {
      if (isScoped(field, code))
        return page.ajaxPostJson(`Api/${module.apiName}/queryDropDownListJurisdiction`, {
          ...scopeOf(field),
          [titleKey]: text,
        })
      if (isProject(code)) {
        const [path, body] = projects(field)
        return page.ajaxPostJson(path, {
          ...body,
          configId: field.workflowConfigId,
          form: {},
          page: 1,
          type: 'all',
          workflowName: text,
          workflowStates: [Number(PROJECT_STATE.ongoing), Number(PROJECT_STATE.notStarted)],
        })
      }
      return page.ajaxGet(queryUrl ?? module.choices, {
        ...most,
        [titleKey]: text,
        ...everyProduct(code),
      })
    }
    return choicesOf(await ask(), titleKey, code === COLLEAGUES ? colleagueChoice : recordChoice)
  }

const linkedNow = ({ value }: RecordParam): Choice[] => (value?.id ? [{ key: value.id, text: value.text }] : [])
const selectedRecord = (choice?: Choice): SelectedBusiness => ({
  id: choice?.key ?? 0,
  name: choice?.text.replaceAll('\n', ' ') ?? '',
})

function answerRecord(param: RecordParam, [choice]: Choice[]) {
  const { refsId, businessCode } = param
  const selected = selectedRecord(choice)
  if (refsId) answerField(param, refsId, 'setNewVal', selected)
  else answerEvent(param, 'commonSelectBsnis', { selected, businessCode })
}

/** A record for a record field of a form, or for a field below one. */
export const record: ListPicker<RecordParam> = {
  rows: recordRows({
    projects: () => ['Api/workflow/getWorkflowList', { rows: 20 }],
    isScoped: (field, code) => !!field.isScoped && !PEOPLE.includes(code),
    most: { rows: 50, page: 1 },
  }),
  searchedByServer: true,
  chosen: linkedNow,
  needsChoice: '请选择内容',
  answer: answerRecord,
}

/** A record for the linked-record field of an approval or a project. */
export const linkedRecord: ListPicker<RecordParam> = {
  ...record,
  rows: recordRows({
    projects: (field) => ['Api/workflow/getWorkflowListJurisdiction', { ...scopeOf(field), rows: 50 }],
    isScoped: (_field, code) => !isProject(code) && !PEOPLE.includes(code),
  }),
  answer(param, [choice]) {
    const selected = selectedRecord(choice)
    const data = { ...param.data, businessId: selected.id, businessName: selected.name }
    answerEvent(param, 'approvalRelateSelectEvent', { selected, data })
    answerField(param, param.data.id, 'setNewVal', selected)
  },
}

/** A value for a field with its own look-up path. */
export const lookUp: ListPicker<RecordParam> = {
  async rows(page, text) {
    const { businessCode, fieldCode = '', apiRest } = page.pageParam.data
    const module = businessCode ?? businessFieldCodeMap[fieldCode]
    if (!apiRest || (module && !getMenuAuthority(module))) return []
    const searchKey = fieldCode === 'nickname' ? 'btNickname' : fieldCode
    const choices = choicesOf(
      await page.ajaxGet(apiRest, { [searchKey]: text, ...everyProduct(module) }),
      fieldCode,
      same(module, COLLEAGUES) ? colleagueChoice : recordChoice,
    )
    // The server does not search by this key, so filter here.
    return fieldCode === 'companyId' ? choices?.filter((choice) => matchesSearch(text, choice.text)) : choices
  },
  searchedByServer: true,
  chosen: linkedNow,
  answer: answerRecord,
}

/** A company for fields that store only its name. If the company register does not know it, the typed text is used. */
export interface CompanyParam extends RecordParam {
  type?: string
  idx?: string
}

const companyChoice = (name: string): Choice => ({ key: name.trim(), text: name.trim() })

export const company: ListPicker<CompanyParam> = {
  async rows(page, text) {
    const name = text.trim()
    if (!name) return []
    const firms = getMenuAuthority(CUSTOMERS)
      ? await listOf(page.ajaxPostForm<{ name?: string }[]>('Api/customer/findEnterpriseSim', { EnterpriseName: name }))
      : []
    // Companies are identified by their name.
    const found = firms?.flatMap((firm): Choice[] => (firm.name ? [companyChoice(firm.name)] : []))
    return found?.some((firm) => firm.text === name)
      ? found
      : found && [...found, { ...companyChoice(name), note: '使用输入的名称' }]
  },
  searchedByServer: true,
  typed: companyChoice,
  empty: '请在输入框中填写内容进行搜索',
  chosen: linkedNow,
  answer(param, [choice]) {
    const { type, data, idx = '' } = param
    const name = choice?.text ?? ''
    if (type === 'approvl_add') answerField(param, `${data.id}${idx}`, 'updateVal', name)
    else answerEvent(param, 'commonSelectCompany', { selected: name })
  },
}

/** A colleague to mention in a comment. */
export interface MentionParam extends Opener {
  queryUrl: string
  param: object
}

export const mention: ListPicker<MentionParam> = {
  rows: async (page) =>
    (await listOf(page.ajaxPostJson<UserInfo[]>(page.pageParam.queryUrl, page.pageParam.param)))?.map(personChoice),
  tapAnswers: true,
  empty: '没有可选人员',
  answer: (param, [{ key, text }]) =>
    answerEvent(param, 'selectAtUser', { selected: { id: Number(key), nickname: text } }),
}

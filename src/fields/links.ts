import { businessPostMap, businessTitleMap, COLLEAGUES, CONTACTS, PARTNERS, WORKFLOWS, type BusinessCode } from '@/shared/modules'
import { getAddressCopy } from '@/kit/regions'
import { same, type Code } from '@/shared/codes'
import { readAddress } from './address'
import { kindOf } from './kinds'
import type { ChildField, DropDownItem } from './record'

interface LinkedModule {
  /** As pickers and hints call it: "选择客户", "请选择客户". */
  name: string
  /** The path word of the module's lists. */
  word: string
  /** Reads one record; "{id}" stands for its id. */
  find: string
}

/** The modules whose records a field can link. */
const LINKED_MODULES: Record<string, LinkedModule | undefined> = {
  1002: { name: '需求', word: 'demand', find: 'Api/demand/{id}/findDemand' },
  1003: { name: '客户', word: 'customer', find: 'Api/customer/{id}/findCustomer' },
  1004: { name: '原厂', word: 'original', find: 'Api/cooperativePartner/10042/{id}/findCooperativePartner' },
  10041: { name: '代理商', word: 'agent', find: 'Api/cooperativePartner/10041/{id}/findCooperativePartner' },
  1005: { name: 'buglist', word: 'bugList', find: 'Api/bugList/{id}/findBugList' },
  1006: { name: 'wiki', word: 'wiki', find: 'Api/wiki/{id}/findWiki' },
  1007: { name: '产品', word: 'product', find: 'Api/product/{id}/findProduct' },
  1013: { name: '联系人', word: 'linkman', find: 'Api/linkman/{id}/find?isAll=1' },
  1017: { name: '同事', word: 'user', find: 'Api/user/{id}/findUser' },
  1022: { name: '项目', word: 'workflow', find: '' },
  1051: { name: '工程批进度表', word: 'engineeringBatchProgress', find: 'Api/engineerBatchProgress/{id}/findEngineeringBatchProgress' },
}

export const linkedModule = (code?: BusinessCode | null) => LINKED_MODULES[String(code)]

/** A project is no record of a module: its fields carry their own ids, and its values come as a list. */
export const isProject = (code?: BusinessCode | null) => same(code, WORKFLOWS)

/** People are linked whoever may see them. */
const PEOPLE = [CONTACTS, COLLEAGUES]

/** A title or an id whose record the server still has to name. */
export interface LookUp {
  child: ChildField
  path: string
  /** Sent with a GET. */
  query?: Record<string, unknown>
  /** Sent as JSON. */
  body?: Record<string, unknown>
  isSought: (item: DropDownItem) => boolean
}

/** Takes what a look-up has found over into its field; without a find the field stays empty. */
export function takeFound({ child, isSought }: LookUp, items?: DropDownItem[] | null) {
  const item = items?.find(isSought)
  if (item) Object.assign(child, { value: String(item.key), showValue: item.value })
}

const EMPTY = { value: '', showValue: '', addr: '', detailAddress: '' }

/** Files are never taken over: they belong to the record they were added to. */
function emptyChild(child: ChildField) {
  const kind = kindOf(child)
  Object.assign(child, EMPTY, (kind === 'files' || kind === 'images') && { value: [] })
  for (const row of child.compomentChild ?? []) row.vchildren?.forEach(emptyChild)
}

type RecordValues = Record<string, unknown> & { addressMap?: Record<string, unknown> | null }

/** Fills the fields below a linked record from the record. What it cannot tell by itself comes back to be looked up. */
export function fillFromRecord(children: ChildField[], record: RecordValues, module?: BusinessCode | null): LookUp[] {
  return children.flatMap((child) => {
    emptyChild(child)
    const value = record[child.formCode ?? ''] ?? ''
    switch (kindOf(child)) {
      case 'files':
      case 'images':
        return []
      case 'address':
        if (same(module, PARTNERS)) Object.assign(child, { value: record.addressMap?.[child.formCode ?? ''], addr: value })
        else Object.assign(child, { value, addr: getAddressCopy(value as Code) })
        return []
      case 'relation': {
        const title = record[child.fieldCode ?? '']
        if (!value || value === title) return titleLookUp(child, title)
        Object.assign(child, { value: String(value), showValue: title })
        return []
      }
      default:
        child.value = value
        return []
    }
  })
}

/** The look-up finds titles that merely hold the text, too: only the very title names the record. */
function titleLookUp(child: ChildField, title: unknown): LookUp[] {
  if (!child.apiRest || !child.fieldCode || !title) return []
  return [{ child, path: child.apiRest, query: { [child.fieldCode]: title }, isSought: (item) => item.value === title }]
}

/** A value of a project, as it is stored: for a linked record `value1` is the title and `value2` the id. */
export interface ProjectValue { configFieldId: Code; value1?: string | null; value2?: Code | null }

export function fillFromProject(children: ChildField[], values: ProjectValue[]): LookUp[] {
  return children.flatMap((child) => {
    emptyChild(child)
    const stored = values.find(({ configFieldId }) => same(configFieldId, child.id))
    const value = stored?.value1
    if (!value) return []
    switch (kindOf(child)) {
      case undefined:
      case 'files':
      case 'images':
        return []
      case 'address': {
        const { area, code, detail } = readAddress(value)
        Object.assign(child, { value: code, addr: area, detailAddress: same(child.withAdded, 1) ? detail : '' })
        return []
      }
      case 'link':
        return linkLookUp(child, value, stored.value2)
      default:
        child.value = value
        return []
    }
  })
}

/** Whether the person may see the linked record, only the server knows. */
function linkLookUp(child: ChildField, title: string, id?: Code | null): LookUp[] {
  const module = String(child.businessCode)
  if (!id) return []
  if (PEOPLE.includes(module)) {
    Object.assign(child, { value: id, showValue: title })
    return []
  }
  const word = businessPostMap[module] ?? linkedModule(module)?.word
  const titleKey = businessTitleMap[module]
  if (!word || !titleKey) return []
  const { authScope = '', fieldDataAuthorityList = [] } = child
  return [{
    child,
    path: `Api/${word}/queryDropDownListJurisdiction`,
    body: { authScope, fieldDataAuthorityList, [titleKey]: title },
    isSought: (item) => same(item.key, id),
  }]
}

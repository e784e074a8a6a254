import { same, type Code, type ProjectId, type WorkflowId } from '@/shared/codes'
import { moduleOf, PROJECTS, type BusinessCode, type ModuleOf } from '@/shared/modules'
import { detailParams, type RecordRef, type Refs } from './detailParams'
import type { Requester, Page } from './page'
import type { PageName, ParamsOf } from './pages'
import { getMenuAuthority, getProjectAuthority, getReadPermission, whyClosed, type ProjectMemberRef } from './rights'

/** What identifies a record in `openRecord`; depends on the module's window. */
type RefOf<C extends BusinessCode> = ModuleOf<C> extends { takes: infer T extends keyof Refs } ? Refs[T] : RecordRef
/** The parameters of the module's window. */
type ParamsIn<C extends BusinessCode> =
  ModuleOf<C> extends { detail: infer P extends PageName } ? Partial<ParamsOf<P>> : object

interface OpenRecordOptions<C extends BusinessCode = BusinessCode> {
  /** Opens the window with tabs for related records, which some modules share. Lists use it. */
  inTabs?: boolean
  /** The record was found outside its module's list, so ask the server whether the user may see it. */
  isElsewhere?: boolean
  /** What users are told who are not members of the project. */
  notMemberToast?: string
  /** Additional parameters for the window. */
  pageParam?: ParamsIn<C>
}

/**
 * Opens the detail window of any module's record: `openRecord(page, CUSTOMERS, id)`. Notifies the user if the record no
 * longer exists or they may not see it.
 */
export async function openRecord<C extends BusinessCode>(
  page: Page,
  code: C,
  record: RefOf<C>,
  options?: OpenRecordOptions<C>,
) {
  const found = await recordWindow(page, code, record, options)
  if (found) page.openNamed(found.page, found)
}

/** Returns the window and its parameters without opening it, for callers that use a window name of their own. */
export async function recordWindow<C extends BusinessCode>(
  page: Requester,
  code: C,
  record: RefOf<C>,
  options: OpenRecordOptions<C> = {},
) {
  const module = moduleOf(code)
  if (!module?.detail) return void page.toast('该功能即将上线，请先在电脑端查看')
  const { detail, rightsOf = code } = module
  if (!checkModuleOpen(page, rightsOf)) return
  if (
    options.isElsewhere &&
    !(await maySee(
      page,
      rightsOf,
      typeof record === 'object' ? (record as { id?: Code }) : { id: record },
      options.notMemberToast,
    ))
  )
    return
  const inTabs = options.inTabs && module.common
  const pageParam = await detailParams[inTabs ? 'row' : (module.takes ?? 'id')](page, record as never, String(code))
  return pageParam && { page: inTabs ? 'common_detail_win' : detail, pageParam: { ...pageParam, ...options.pageParam } }
}

/** Returns whether the module is switched on; notifies the user if not. */
export function checkModuleOpen(page: Requester, module: BusinessCode) {
  const isOn = getMenuAuthority(module)
  if (!isOn) page.toast(whyClosed())
  return isOn
}

const BUSY = { busy: true }

async function maySee(
  page: Requester,
  module: BusinessCode,
  { id, workflowId }: { id?: Code; workflowId?: WorkflowId },
  notMemberToast?: string,
) {
  if (!getReadPermission(module)) return void page.toast(whyClosed())
  if (same(module, PROJECTS)) return isMember(page, id ?? (await projectOf(page, workflowId)), notMemberToast)
  return isReadable(page, module, id)
}

/** Asks the server whether the current user may see a record, and tells them if not. */
export async function isReadable(page: Requester, businessCode: Code, id?: Code) {
  const reply = await page.ajaxGet('Api/approval/getAuthByCodeAndId', { id, businessCode }, BUSY)
  if (reply && !reply.data) page.toast('您没有查看此条数据的权限')
  return !!reply?.data
}

async function isMember(page: Requester, id?: ProjectId, notMemberToast = '您不在项目成员中，无查看权限') {
  const reply = id && (await page.ajaxGet<ProjectMemberRef[]>('Api/project/queryParticipator', { id }, BUSY))
  if (!reply) return
  const belongs = getProjectAuthority(reply.data, id)
  if (!belongs) page.toast(notMemberToast)
  return belongs
}

const projectOf = async (page: Requester, id?: WorkflowId) =>
  (await page.ajaxPostJson<{ relId: ProjectId }>('Api/workflow/get', { id, taskParam: null, conditionValue: 3 }, BUSY))
    ?.data?.relId

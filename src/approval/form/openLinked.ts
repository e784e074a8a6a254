import type { Linked } from '@/fields/field'
import { isProject } from '@/fields/links'
import { http } from '@/kit/http'
import { dataOf, succeeded } from '@/kit/reply'
import { checkModuleOpen, isReadable, openRecord } from '@/kit/openRecord'
import type { Page } from '@/kit/page'
import { REPLY_CODE, same } from '@/shared/codes'
import { AGENTS, COLLEAGUES, CONTACTS, PARTNERS, PROJECTS } from '@/shared/modules'

const COMING = [PARTNERS, AGENTS, CONTACTS, COLLEAGUES]

/** Opens a record that is linked in an approval, if it still exists and the user may see it. */
export async function openLinked(page: Page, module?: string, record?: Linked) {
  if (module && !checkModuleOpen(page, module)) return
  if (module && COMING.includes(module)) return page.toast('即将上线')
  if (!module || !record?.id) return page.toast('业务数据不存在，无法跳转')
  const { ret, err } = await page.busy(http.get('Api/approval/checkIsDelete', { businessCode: module, id: record.id }))
  if (err || same(ret.code, REPLY_CODE.signedOut)) return page.showFailure({ ret, err })
  if (!succeeded(ret)) return page.toast('该业务已被删除')
  if (!isProject(module)) return openRecord(page, module, record.id, { isElsewhere: true })
  if (await isReadable(page, module, record.id)) await openRecord(page, PROJECTS, { workflowId: record.id })
}

/** Opens a record that was chosen from a special list: the server says to which module it belongs. */
export async function openRelated(page: Page, apiRest?: string, record?: Linked) {
  if (!apiRest) return page.toast('当前field.apiRest不存在,请联系管理员')
  const module = await dataOf(
    page.ajaxGet<string>('Api/approval/getBusinessCodeByApiRest', { apiRest }, { busy: true }),
  )
  if (module === undefined) return
  return module ? openLinked(page, String(module), record) : page.toast('getBusinessCodeByApiRest异常,请联系管理员')
}

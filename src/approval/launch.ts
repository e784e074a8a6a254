import type { Page } from '@/kit/page'
import { dataOf } from '@/kit/requests'
import type { Code } from '@/shared/codes'
import { same } from '@/shared/codes'
import { WORKFLOWS } from '@/shared/modules'
import type { ApprovalBusinessData, ApprovalConfigDetail, ApprovalDetail, ProjectForm } from './records'

/** What the launch window is opened with. */
export interface LaunchParam {
  /** The template. */
  data: Pick<ApprovalConfigDetail, 'id' | 'approvalName'>
  /** The project's node that asks for the approval. */
  businessId?: Code
  /** "todo_remd": from the list of what there is to do. */
  fromPage?: string
  /** "replay": an earlier approval is launched again, */
  type?: string
  /** this one, */
  approvalDtlsData?: ApprovalDetail
  /** shown in this window, which the form takes the place of. */
  replayWinName?: string
}

/** Returns whether no other record has one of these titles, and tells the user if one has; `undefined` on failure. */
export async function areTitlesFree(page: Page, titles: { businessCode: string; titleKey: unknown }[]) {
  const replies = await Promise.all(
    titles.map((title) => page.ajaxGet<boolean>('Api/businessConf/decideRepeatByBusinessCode', title)),
  )
  if (replies.some((reply) => !reply)) return
  const isFree = replies.every((reply) => !reply!.data)
  if (!isFree) page.toast('提交失败，此业务的标题/名称已在列表中存在')
  return isFree
}

/** Adds the stored project to each entry that changes one; `undefined` if one could not be loaded. */
export async function withProjects(page: Page, entries: ApprovalBusinessData[]) {
  const all = await Promise.all(
    entries.map(async (entry) => {
      const id = (entry.data as ProjectForm)?.id
      if (!same(entry.businessCode, WORKFLOWS) || entry.mode !== 'EDIT' || !id) return entry
      const fields = await dataOf(
        page.ajaxPostJson<ProjectForm>('Api/workflow/get', {
          id: (entry.fields as ProjectForm | undefined)?.id ?? id,
          conditionValue: 3,
          taskParam: null,
        }),
      )
      return fields && { ...entry, fields }
    }),
  )
  return all.every((entry) => !!entry) ? all : undefined
}

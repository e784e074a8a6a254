import type { Page } from '@/kit/page'
import { dataOf } from '@/kit/http'
import type { Code } from '@/shared/codes'
import { same } from '@/shared/codes'
import { WORKFLOWS } from '@/shared/modules'
import type { ApprovalBusinessData, ApprovalConfigDetail, ApprovalDetail, ProjectForm } from './records'

/** The parameters of the launch window. */
export interface LaunchParam {
  /** The template. */
  data: Pick<ApprovalConfigDetail, 'id' | 'approvalName'>
  /** The project's node that requires the approval. */
  businessId?: Code
  /** "todo_remd": opened from the to-do list. */
  fromPage?: string
  /** "replay": launches an earlier approval again, */
  type?: string
  /** this one, */
  approvalDtlsData?: ApprovalDetail
  /** which is open in this window; the form replaces it. */
  replayWinName?: string
}

/**
 * Checks that no other record has one of these titles, and notifies the user otherwise. Returns `undefined` on failure.
 */
export async function areTitlesFree(page: Page, titles: { businessCode: string; titleKey: unknown }[]) {
  const replies = await Promise.all(
    titles.map((title) => page.ajaxGet<boolean>('Api/businessConf/decideRepeatByBusinessCode', title)),
  )
  if (replies.some((reply) => !reply)) return
  const isFree = replies.every((reply) => !reply!.data)
  if (!isFree) page.toast('提交失败，此业务的标题/名称已在列表中存在')
  return isFree
}

/** Adds the stored project's form to each entry that changes a project. Returns `undefined` if one fails to load. */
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

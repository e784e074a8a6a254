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

/** Projects that are to be changed travel as they stand now. Nothing when one of them could not be had. */
export async function withProjects(page: Page, entries: ApprovalBusinessData[]) {
  const all: ApprovalBusinessData[] = []
  for (const entry of entries) {
    const id = (entry.data as ProjectForm)?.id
    const isChanged = same(entry.businessCode, WORKFLOWS) && entry.mode === 'EDIT' && id
    const fields = isChanged
      ? await dataOf(page.ajaxPostJson<ProjectForm>('Api/workflow/get', { id, conditionValue: 3, taskParam: null }))
      : undefined
    if (isChanged && !fields) return
    all.push(fields ? { ...entry, fields } : entry)
  }
  return all
}

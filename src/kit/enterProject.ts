import { same, type Code, type ProjectId, type WorkflowId } from '@/shared/codes'
import { dateText } from '@/shared/dates'
import { PROJECTS } from '@/shared/modules'
import { PROJECT_STATE } from '@/shared/nodes'
import { openRecord } from './openRecord'
import type { Page } from './page'
import { getUserId } from './prefs'

/** A project as lists and searches know it. */
export interface ListedProject {
  id: WorkflowId
  relId?: ProjectId
  workflowName?: string
  chargeUser?: Code
  workflowState?: Code
  /** "1" when the owner has agreed to the plan. */
  isConfirm?: Code
}

/**
 * Opens a project. Before it has begun nobody gets in but its owner, who is asked to begin it unless they have agreed to its
 * plan. Answers whether they have done so: then it stays closed, and whatever shows it is to be loaded again. That goes for a
 * lost answer, too: the project may have begun.
 */
export async function enterProject(
  page: Page,
  { id, relId, workflowName, chargeUser, workflowState, isConfirm }: ListedProject,
) {
  if (same(workflowState, PROJECT_STATE.notBegun)) {
    if (!same(chargeUser, getUserId())) return void page.alert({ msg: '此项目暂未开始' })
    if (!same(isConfirm, 1)) return beginProject(page, id)
  }
  await openRecord(page, PROJECTS, { id: relId, workflowId: id, workflowName })
}

async function beginProject(page: Page, id: WorkflowId) {
  if ((await page.confirm({ msg: '已按项目模板生成计划\n您可做如下操作' }, '关闭弹窗', '立即开始')) !== '立即开始')
    return
  const reply = await page.saving(
    page.ajaxPostJson(
      'Api/workflow/update',
      { id, startDate: dateText(new Date(), 'yyyy-MM-dd HH:mm:ss') },
      { unnamed: true },
    ),
  )
  if (reply) page.toast('项目已开始')
  return true
}

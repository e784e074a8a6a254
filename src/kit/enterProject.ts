import { same, type Code, type ProjectId, type WorkflowId } from '@/shared/codes'
import { dateText } from '@/shared/dates'
import { PROJECTS } from '@/shared/modules'
import { PROJECT_STATE } from '@/shared/nodes'
import { openRecord } from './openRecord'
import type { Page } from './page'
import { getUserId } from './prefs'

/** A project as lists and searches return it. */
export interface ListedProject {
  id: WorkflowId
  relId?: ProjectId
  workflowName?: string
  chargeUser?: Code
  workflowState?: Code
  /** "1" once the owner has agreed to the plan. */
  isConfirm?: Code
}

/**
 * Opens a project. Before a project has started, only its owner can open it, and is first asked to start it unless they
 * have already agreed to its plan.
 *
 * Returns true if the owner chose to start the project: it is not opened then, and the caller reloads its list. This
 * includes a timed-out request, because the project may have started.
 */
export async function enterProject(
  page: Page,
  { id, relId, workflowName, chargeUser, workflowState, isConfirm }: ListedProject,
) {
  if (same(workflowState, PROJECT_STATE.notStarted)) {
    if (!same(chargeUser, getUserId())) return void page.alert({ msg: '此项目暂未开始' })
    if (!same(isConfirm, 1)) return beginProject(page, id)
  }
  await openRecord(page, PROJECTS, { id: relId, workflowId: id, workflowName })
}

async function beginProject(page: Page, id: WorkflowId) {
  if (!(await page.confirmed({ msg: '已按项目模板生成计划\n您可做如下操作' }, '立即开始', '关闭弹窗'))) return
  const started = { id, startDate: dateText(new Date(), 'yyyy-MM-dd HH:mm:ss') }
  await page.change('Api/workflow/update', started, { done: '项目已开始' })
  return true
}

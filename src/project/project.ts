import type { Page } from '@/kit/page'
import { http } from '@/kit/http'
import type { Code, ProjectId, WorkflowId } from '@/shared/codes'
import type { WorkflowNode, WorkTimeSetting } from '@/shared/nodes'
import type { ServerTime } from '@/shared/dates'

/** A stage of a project's plan. */
export interface WorkflowLink {
  id: Code
  workflowId: WorkflowId
  linkName?: string
  nodes?: WorkflowNode[]
}

/** A project with its plan. */
export interface Workflow extends WorkTimeSetting {
  id: WorkflowId
  relId: ProjectId
  /** The id of its template. */
  configId: Code
  workflowConfigName?: string
  workflowName?: string
  workflowState?: Code
  /** The current user's role: "1" member, "5" sub-owner, "9" owner. */
  power?: Code
  chargeUser?: Code
  customerId?: Code
  isFollow?: Code
  plannedBeginDate?: ServerTime
  actualBeginDate?: ServerTime
  /** The next milestone. */
  lastMilestone?: string
  links?: WorkflowLink[]
}

export const findProject = <W extends Workflow>(page: Page, id: WorkflowId | ProjectId) =>
  page.find<W>('Api/workflow/get', (path) => http.json(path, { id, taskParam: null }))

/** What the links in messages open. All of them check the rights on the module first. */
import { linkFields, linkQuery } from '@/kit/followLinks'
import { once } from '@/kit/once'
import { checkModuleOpen, openRecord } from '@/kit/openRecord'
import type { Page } from '@/kit/page'
import type { LinkAtParam } from '@/kit/payloads'
import { setPrefs } from '@/kit/prefs'
import { isLeaderType } from '@/shared/taskRights'
import { same, type Code, type ProjectId } from '@/shared/codes'
import { APPROVALS, moduleOf, PROJECTS, TASKS } from '@/shared/modules'
import { PROJECT_STATE } from '@/shared/nodes'
import type { Jump, WorkBenchMessage } from './messages'

/**
 * The result is `unknown` because some targets return a promise and others nothing. `messageJumps`
 * awaits either.
 */
type OpenTarget = (page: Page, message: WorkBenchMessage) => unknown

/**
 * A message knows only the `workflowId`, while `openRecord` also gets the project's own id, so the
 * server is asked for `relId` first. The same reply tells whether the user may look at the project
 * yet.
 */
const project: OpenTarget = async (page, { workflowId }) => {
  if (!workflowId) return page.toast('项目数据不存在，无法打开')
  const reply = await page.ajaxPostJson<{ relId: ProjectId; power?: Code; workflowState: string }>(
    'Api/workflow/get',
    { id: workflowId, taskParam: null, conditionValue: 3 },
    { busy: true, unnamed: true },
  )
  // Without a reply the jump ends silently. A reply without data means that the project is
  // missing, and the user is told so.
  if (!reply) return
  if (!reply.data) return page.toast('项目数据不存在，无法打开')
  const { relId, power, workflowState } = reply.data
  // Before the start only users with a leader's `power` get in. Everybody else gets an explanation
  // instead of the page.
  if (same(workflowState, PROJECT_STATE.notStarted) && !isLeaderType(power))
    return page.toast('项目暂未开始, 您无法查看详情')
  return openRecord(page, PROJECTS, { id: relId, workflowId })
}

const task: OpenTarget = (page, { nodeId }) =>
  nodeId ? openRecord(page, TASKS, nodeId) : page.toast('任务数据不存在，无法打开')

/** A project's node or its approval point. */
const node: OpenTarget = (page, message) => {
  const { workflowId, nodeId, pointId, nodeType } = message
  // Both ids are required for every kind of node, even for a task, which is opened by its `nodeId`
  // alone.
  if (!workflowId) return page.toast('项目数据不存在，无法打开')
  if (!nodeId) return page.toast('节点数据不存在，无法打开')
  // With a `pointId` the approval point opens. Without one the jump falls back to what contains
  // it: the task for a TASK, the project for a COMPONENT.
  if (nodeType === 'TASK')
    return pointId ? page.sendEvent('localOpenPointDtlsTask', { data: { nodeId, pointId } }) : task(page, message)
  if (nodeType === 'COMPONENT')
    return pointId
      ? page.sendEvent('localOpenPointDtlsCmpt', { data: { workflowId, nodeId, pointId } })
      : project(page, message)
  // Reached if the kind of node is missing or is neither of the two above.
  page.toast('数据不存在，无法打开')
}

/**
 * Pairs each jump with the module whose rights are checked and the function that opens the target.
 * The module is a function because for `link` it depends on the message: the module's `rightsOf`
 * if it has one, otherwise the `businessCode` itself.
 */
const TARGETS: Record<Jump, [module: (message: WorkBenchMessage) => Code, openTarget: OpenTarget]> = {
  project: [() => PROJECTS, project],
  task: [() => PROJECTS, task],
  node: [() => PROJECTS, node],
  // Only messages about milestones contain the kind of node.
  launch: [() => PROJECTS, (page, message) => node(page, { ...message, nodeType: 'COMPONENT' })],
  template: [
    () => PROJECTS,
    (page, { workflowConfigId: id, workflowConfigName: workflowName }) =>
      id && workflowName
        ? page.openWin('project_list_win', { pageParam: { data: { id, workflowName } } })
        : page.toast('项目模板数据不存在，无法打开'),
  ],
  approval: [
    () => APPROVALS,
    (page, { approvalId: id, userName }) =>
      id ? openRecord(page, APPROVALS, { id, userName }) : page.toast('审批参数不存在，无法打开'),
  ],
  link: [
    ({ businessCode = '' }) => moduleOf(businessCode)?.rightsOf ?? businessCode,
    (page, { url, businessCode, userName }) => {
      if (!url) return page.toast('url参数不存在，无法打开')
      const query = linkQuery(url)
      const link = { ...linkFields(query), ...(same(businessCode, APPROVALS) && { userName }) }
      if (!query) return
      // Going back leads to the messages.
      setPrefs('linkAtParam', link as unknown as LinkAtParam)
      // The call passes no data, so the link travels only through the `linkAtParam` pref, which
      // therefore has to be written first.
      page.execScript('root', '', 'appintentBack', null)
    },
  ],
}

export const messageJumps = (page: Page) =>
  once(async (jump: Jump, message: WorkBenchMessage) => {
    // `checkModuleOpen` runs before the target, so without the right neither a request nor a
    // window starts.
    const [module, openTarget] = TARGETS[jump]
    if (checkModuleOpen(page, module(message))) await openTarget(page, message)
  })

/** The actions of the to-do cards. Everything they open checks the rights first. */
import { sendDecision, waitsFor, type DecidedNode } from '@/business/nodes/approvalDecision'
import { changeTaskState, nextAction, type Questions } from '@/business/nodes/nodeActions'
import { once } from '@/kit/once'
import { notifyMissing, plannedNode } from '@/kit/detailParams'
import { checkModuleOpen, openRecord } from '@/kit/openRecord'
import type { Page } from '@/kit/page'
import { getColleagues, getPartners, getUserId } from '@/kit/prefs'
import { taskNode } from '@/kit/taskNode'
import { APPROVAL_ACTION, APPROVER, DECISION } from '@/shared/approvals'
import { same, type Code } from '@/shared/codes'
import { APPROVALS, PROJECTS, TASKS } from '@/shared/modules'
import type { useBoard } from './todoBoard'
import { pointNeedsForm, submitterOf, type Todo } from './todos'

/**
 * Each name needs a handler in the `actions` record below, which the compiler enforces.
 */
export type TodoAction = 'open' | 'openProject' | 'goOn' | 'agree' | 'refuse'

const QUESTIONS: Questions = {
  start: ['您确定开始这个任务?'],
  finish: ['是否完成任务?', '确定完成'],
}

/** The properties of an approval that affect how it can be decided. */
interface Decided {
  /**
   * The steps of the approval. `decideApproval` finds the user's own step here by its flow id and
   * hands the whole list on to `sendDecision`.
   */
  flows?: (DecidedNode & {
    approvalType?: string
    electronicSignatureState?: Code
    columeAuthorities?: { authority?: string }[]
  })[]
  /**
   * Fields can contain fields; `needsApprovalDetail` looks at one nested level and no deeper.
   */
  configFields?: { isRelCondition?: Code; fields?: { isRelCondition?: Code }[] }[]
}

/**
 * Whether the approval's own page is needed: for input, a signature, choosing approvers, or fields that affect the
 * flow.
 */
export const needsApprovalDetail = ({ flows = [], configFields }: Decided, flowId?: Code) =>
  flows.some(
    ({ id, status, approvalType, columeAuthorities, electronicSignatureState }) =>
      (same(status, DECISION.open) && columeAuthorities?.some(({ authority }) => authority === 'W')) ||
      approvalType === APPROVER.chosenBefore ||
      (same(id, flowId) && same(electronicSignatureState, 1)),
  ) ||
  !!configFields?.some((field) =>
    [field, ...(field.fields ?? [])].some(({ isRelCondition }) => same(isRelCondition, 1)),
  )

/**
 * Returns one function that runs an action by its name. Handlers read the current state from the
 * server before they change a task or decide an approval, since a card may be old; `update` then
 * corrects the card at once, and `refresh` loads the board again.
 */
export function todoActions(
  page: Page,
  { refresh, update }: Pick<ReturnType<typeof useBoard>, 'refresh' | 'update'>,
  isInProject: boolean,
) {
  /** The to-do is outdated: a colleague was faster, or the user has done it on another phone. */
  function isOver() {
    page.toast('该事项已被处理')
    refresh()
  }

  // Serves tasks and the approval points of tasks alike: `nodeId` is the task itself for the
  // former and the node that owns the point for the latter.
  const openTask = ({ nodeId }: Todo) =>
    openRecord(page, TASKS, nodeId!, {
      pageParam: { fromWin: 'mytodo', ismytodo: isInProject },
    })

  async function launch(todo: Todo) {
    const { approvalConfigId: id, approvalConfigName, approvalName, workflowId, nodeId } = todo
    if (!checkModuleOpen(page, APPROVALS) || !checkModuleOpen(page, PROJECTS)) return
    if (!id) return page.toast('审批已被删除')
    const node = await plannedNode(page, workflowId, nodeId)
    if (!node) return
    // The card offers a launch, so a node that is already running or finished means that somebody
    // has launched the approval since the board was loaded.
    if (node.nodeState === 'DOING' || node.nodeState === 'FINISH') return isOver()
    page.openWin('approval_add_win', {
      pageParam: {
        data: { id, approvalName: approvalName || approvalConfigName },
        businessId: nodeId,
        fromPage: 'todo_remd',
      },
    })
  }

  // Also the way out of `decideApproval` when the card is not enough for deciding. The name sent
  // with the to-do comes first; the directory is searched only without one.
  function openApproval(todo: Todo) {
    const { approvalId = '', approvalName } = todo
    const userName = todo.userName || submitterOf(todo, { colleagues: getColleagues(), partners: getPartners() })
    const pageParam = { fromLink: 'todo_reminder_frm' } as const
    return openRecord(page, APPROVALS, { id: approvalId, approvalId, userName, approvalName }, { pageParam })
  }

  /** Opens the approval that an approval point belongs to. To-dos contain only its position in the plan. */
  async function openLaunched({ workflowId, nodeId }: Todo) {
    if (!checkModuleOpen(page, APPROVALS) || !checkModuleOpen(page, PROJECTS)) return
    const node = await plannedNode(page, workflowId, nodeId)
    if (!node) return
    // A task node has no approval of its own, and an approval node without an id has nothing to
    // open; both end in `notifyMissing`.
    const id = node.nodeType === 'TASK' ? undefined : node.approvalInfo?.id
    return id ? openRecord(page, APPROVALS, id, { pageParam: { fromLink: 'todo_reminder_frm' } }) : notifyMissing(page)
  }

  async function moveTask(todo: Todo) {
    if (!checkModuleOpen(page, PROJECTS)) return
    const node = await taskNode(page, todo.businessId)
    if (!node) return void refresh()
    const { action, refusal } = nextAction(node, node.workflowState)
    // The card must show the state that the node has now. If it still says WAITING while the node
    // is DOING, going on would finish a task that the user meant to start. A node with a refusal
    // instead of an action also passes this line.
    if (node.nodeState !== todo.nodeState || !(action || refusal)) return isOver()
    if (node.nodeState === 'SUSPEND') return page.toast('任务暂停中')
    if (!(await changeTaskState(page, node, node.workflowState, QUESTIONS))) return
    // A started task keeps its card, now as running; after another action the card disappears. The
    // refresh then replaces this with the server's list.
    update(todo, action === 'start' ? { nodeState: 'DOING' } : undefined)
    refresh()
  }

  // Decides on the spot if the approver has nothing to fill in; otherwise the decision is left to
  // the form window.
  async function decidePoint(todo: Todo, agrees: boolean) {
    if (!checkModuleOpen(page, PROJECTS)) return
    const { businessId, workflowId = '', nodePointAuthorityToDoList } = todo
    if (!pointNeedsForm(todo)) {
      if (!(await page.confirmed({ title: agrees ? '确定审批同意?' : '确定审批拒绝?' }))) return
      const path = `Api/workflow/link/node/point/${agrees ? 'approval' : 'reject'}`
      // If the request fails, the card stays as it is and can be used again.
      if (!(await page.change(path, { pointId: businessId }, { asForm: true }))) return
      update(todo)
      return void refresh()
    }
    if (!(await page.confirmed({ title: '该审批单设置了审批人必须填写表单内容' }, '填写表单', '关闭'))) return
    // Agreeing and refusing open the same form; only `currentPoints` tells them apart. `data` maps
    // field ids to authorities, so field 1 with 'R' and field 2 with 'W' become {"1":"R","2":"W"}.
    // The list exists here, because `pointNeedsForm` is false without one.
    page.openWin('project_form_win', {
      pageParam: {
        id: workflowId,
        pid: businessId,
        pageTitle: '项目审批表单提交',
        ...(agrees && { currentPoints: { id: businessId, pointState: DECISION.open } }),
        data: JSON.stringify(
          Object.fromEntries(nodePointAuthorityToDoList!.map(({ fieldId, authority }) => [fieldId, authority])),
        ),
      },
    })
  }

  // The details are loaded first, because the to-do has neither the signature setting nor the
  // other steps, which decide whether a simple confirmation is enough.
  async function decideApproval(todo: Todo, agrees: boolean) {
    const { approvalId = '', flowId = '' } = todo
    if (!checkModuleOpen(page, APPROVALS)) return
    const reply = await page.ajaxPostForm<Decided>(
      'Api/approval/getApprovalDetails',
      { id: approvalId },
      { busy: true, unnamed: true },
    )
    if (!reply) return void refresh()
    const { data: approval = {} } = reply
    const node = approval.flows?.find(({ id }) => same(id, flowId))
    // Comes before the check for the detail page, so that an approval that no longer waits for
    // this user counts as over instead of being opened for a decision.
    if (!waitsFor(node, getUserId())) return isOver()
    if (needsApprovalDetail(approval, flowId)) return openApproval(todo)
    if (!(await page.confirmed({ title: agrees ? '确定审批同意?' : '确定审批拒绝?' }))) return
    const action = agrees ? APPROVAL_ACTION.agree : APPROVAL_ACTION.refuse
    const ended = await page.saving(sendDecision(page, action, { flowId, approvalId }, approval.flows))
    // With 'late', too, nothing is left to decide, so the card goes. After any other result it
    // stays.
    if (ended === 'done' || ended === 'late') update(todo)
  }

  const decide = (todo: Todo, agrees: boolean) => (todo.type === 'POINT' ? decidePoint : decideApproval)(todo, agrees)

  const actions: Record<TodoAction, (todo: Todo) => unknown> = {
    // Built anew for each to-do, because the target of a point depends on its node: the task whose
    // result is judged, or the approval that was launched.
    open: (todo) =>
      ({
        TASK: openTask,
        COMPONENT: launch,
        POINT: todo.nodeType === 'TASK' ? openTask : openLaunched,
        APPROVAL_FLOW: openApproval,
      })[todo.type](todo),
    openProject: ({ workflowRelId: id, workflowId }) => openRecord(page, PROJECTS, { id, workflowId }),
    goOn: moveTask,
    agree: (todo) => decide(todo, true),
    refuse: (todo) => decide(todo, false),
  }
  // All actions share a single `once` wrapper instead of having one each.
  return once(async (action: TodoAction, todo: Todo) => actions[action](todo))
}

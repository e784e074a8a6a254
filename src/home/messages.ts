/** The messages of the message centre, and the card of each kind. */
import type { ListRow } from '@/business/list/pagedList'
import { APPROVAL_STATE, DECISION } from '@/shared/approvals'
import { entryOf, same, type Code, type NodeId, type WorkflowId } from '@/shared/codes'
import { MESSAGE, type MessageType } from '@/shared/messages'
import { APPROVALS, moduleOf } from '@/shared/modules'
import type { WorkflowNode, WorkflowPoint } from '@/shared/nodes'
import type { ServerTime } from '@/shared/dates'
import { withBreaks } from '@/shared/markup'
import { getApprovalShowField } from '@/shared/summaries'

/**
 * Nearly all fields are optional, because which ones matter depends on `type`. The texts below
 * therefore have to cope with missing values.
 */
export interface WorkBenchMessage extends ListRow {
  /** One of `MESSAGE`. */
  type?: Code
  /** "1": read. */
  isRead?: Code
  reminderTime?: ServerTime
  /** For mentions and reminders: the record's module, and the query of a link to it. */
  businessCode?: Code
  url?: string
  title?: string
  content?: string
  userName?: string
  operatorName?: string
  workflowId?: WorkflowId
  workflowName?: string
  workflowConfigId?: Code
  workflowConfigName?: string
  chargeUserName?: string
  milestopleName?: string
  nodeType?: WorkflowNode['nodeType']
  nodeId?: NodeId
  pointId?: Code
  remark?: string
  taskContent?: string
  taskExecutorName?: string
  /** 1: the work was sent back, with this opinion. */
  isRollback?: Code
  opinion?: string
  approvalConfigName?: string
  starterName?: string
  pointUsers?: WorkflowPoint['pointUsers']
  approvalWay?: string
  /** As in `WorkflowPoint`. */
  pointState?: Code
  approvalId?: Code
  approvalName?: string
  /** The result of the user's own approval: an `APPROVAL_STATE`. */
  approvalType?: Code
  approvalState?: Code
  showFields?: string
  /** How many recipients have read the user's reminder. */
  readNum?: Code
  allReadNum?: Code
}

/** The targets of links on a card. */
export type Jump = 'project' | 'template' | 'task' | 'node' | 'launch' | 'approval' | 'link'
/**
 * Either fixed words or a function that reads them from the message when the card is built.
 * `undefined` counts as an empty text.
 */
type Text = string | ((message: WorkBenchMessage, names: Names) => string | undefined)
/** A text, or a link with its target. */
type Part = Text | [text: Text, jump: Jump]
/**
 * The label has to be a plain string, although its type also allows a function: `cardOf` passes it
 * on without calling it.
 */
type Line = [label: Text, ...parts: Part[]]
/** The colour of a label, by its class. */
export type Tone = 'good' | 'warn' | 'danger' | 'idle'
type Tag = [text: string, tone: Tone]

/**
 * `lines` and `tag` are functions where they depend on the message, and `cardOf` resolves them. A
 * tag function may return `undefined` for a card without a label.
 */
interface Kind {
  title: Part[]
  lines: Line[] | ((message: WorkBenchMessage) => Line[])
  tag: Tag | ((message: WorkBenchMessage) => Tag | undefined)
}

/** User names by id. */
export type Names = Record<string, { nickname?: string } | undefined>

/**
 * Makes a text that reads one field later, when the message is known. A missing field becomes '',
 * which `shown` then drops, so no card shows the word "undefined".
 */
const the =
  (field: keyof WorkBenchMessage): Text =>
  (message) =>
    String(message[field] ?? '')
const isRolledBack = ({ isRollback }: WorkBenchMessage) => same(isRollback, 1)

const PROJECT: Part = [the('workflowName'), 'project']
const TEMPLATE: Line = ['项目模版：', [the('workflowConfigName'), 'template']]
const taskText: Text = ({ taskContent }) => withBreaks(taskContent)
const TASK: Part = [taskText, 'task']
/**
 * For work that was not sent back this is empty and disappears from the title.
 */
const ROLLBACK: Text = (message) => (isRolledBack(message) ? '（回滚）' : '')

const ofProject: Line[] = [TEMPLATE, ['项目负责人：', the('chargeUserName')]]
/**
 * Unlike `ofProject` this needs the message, because the line with the opinion exists only for
 * work that was sent back.
 */
const inProject = (message: WorkBenchMessage): Line[] => [
  ['项目名称：', PROJECT],
  TEMPLATE,
  ...(isRolledBack(message) ? [['审批意见：', the('opinion')] as Line] : []),
]

/** The approvers, and whether one of them is sufficient. */
const approvers: Text = ({ pointUsers, approvalWay }, names) => {
  // Approvers who handed the decision on are left out. A user without a known nickname yields an
  // empty array, which `flatMap` removes, so no gap appears between the commas.
  const found = (pointUsers ?? [])
    .filter(({ resultCode }) => !same(resultCode, DECISION.handedOn))
    .flatMap(({ userId }) => names[String(userId)]?.nickname ?? [])
  const way = approvalWay === 'OR' ? ' (或签)' : approvalWay === 'AND' ? ' (会签)' : ''
  // One name needs no hint about how many must agree. With the users 102, 104 and 999, of whom
  // only the first two have names, and `OR`, the result is '陆知遥,程越 (或签)'.
  return found.join() + (found.length > 1 ? way : '')
}

/**
 * Used for the state of a point as well as for the result of a whole approval. Any other state
 * finds nothing, and the card gets no tag.
 */
const STATES: Record<string, Tag | undefined> = {
  [APPROVAL_STATE.ongoing]: ['审批中', 'warn'],
  [APPROVAL_STATE.approved]: ['已同意', 'good'],
  [APPROVAL_STATE.refused]: ['已拒绝', 'danger'],
  [APPROVAL_STATE.revoked]: ['已撤销', 'idle'],
}

const project = (title: Part[], ...tag: Tag): Kind => ({ title, lines: ofProject, tag })
/**
 * `happened` follows the task and the optional mark: a task sent back and started reads
 * '任务温升测试（回滚） ，已开始'.
 */
const task = (happened: string, ...tag: Tag): Kind => ({
  title: ['任务', TASK, ROLLBACK, ` ，${happened}`],
  lines: (message) => [['执行者：', the('taskExecutorName')], ...inProject(message)],
  tag,
})
/**
 * The caller's title has to end with an open '[' and the link, because the closing bracket is
 * added here, before the mark and '待审批'.
 */
const point = (...title: Part[]): Kind => ({
  title: [...title, ']', ROLLBACK, '待审批'],
  lines: (message) => [['审批人：', approvers], ...inProject(message)],
  // A revoked point shows no tag, whereas the cards made by `approval` do show '已撤销'.
  tag: ({ pointState }) => (same(pointState, APPROVAL_STATE.revoked) ? undefined : STATES[String(pointState)]),
})
const approval = (title: Part[]): Kind => ({
  title,
  // The rows come from the form fields stored in the message as JSON text, so their number differs
  // from message to message. Each field gives one line with its own label and value.
  lines: ({ showFields }) =>
    getApprovalShowField(showFields).map((field): Line => [field.aprv_show_label, field.aprv_show_value]),
  tag: ({ approvalState }) => STATES[String(approvalState)],
})
/**
 * Serves both the urge received and the one sent; only `readState` tells them apart. Any
 * `businessCode` other than that of approvals is shown as a task.
 */
const urge: Kind = {
  title: [the('title')],
  tag: ['催办', 'warn'],
  lines: ({ businessCode }) => [
    [
      '催办事项：',
      ...(same(businessCode, APPROVALS)
        ? ['[审批]', [the('approvalName'), 'link'] as Part]
        : ['[任务]', [taskText, 'link'] as Part]),
    ],
  ],
}
/**
 * `||` instead of `??`, so an empty remark also becomes '无'.
 */
const reason: Text = ({ remark }) => remark || '无'

/**
 * The `Record` over `MessageType` lets the type check demand an entry for every kind, so a new one
 * cannot be added without a card.
 */
const KINDS: Record<MessageType, Kind> = {
  [MESSAGE.joined]: project([the('operatorName'), '将', the('userName'), '加入项目', PROJECT], '新增项目成员', 'good'),
  [MESSAGE.milestone]: project(
    [PROJECT, '的里程碑[', [the('milestopleName'), 'node'], ']已完成'],
    '里程碑完成',
    'idle',
  ),
  [MESSAGE.started]: project([PROJECT, '已开始'], '项目开始', 'good'),
  [MESSAGE.paused]: project([PROJECT, '已暂停，[暂停原因]', reason], '项目暂停', 'warn'),
  [MESSAGE.resumed]: project([PROJECT, '已继续'], '项目继续', 'good'),
  [MESSAGE.archived]: project([PROJECT, '已归档，[归档说明]', reason], '项目归档', 'idle'),
  [MESSAGE.overdue]: project([PROJECT, '已超期'], '项目超期', 'danger'),
  [MESSAGE.warned]: project([PROJECT, '预警'], '项目预警', 'warn'),
  [MESSAGE.taskStarted]: task('已开始', '任务已开始', 'good'),
  [MESSAGE.taskFinished]: task('已完成', '任务已完成', 'idle'),
  [MESSAGE.taskPaused]: task('已暂停', '任务暂停', 'warn'),
  [MESSAGE.taskResumed]: task('已继续', '任务继续', 'good'),
  [MESSAGE.toLaunch]: {
    title: ['待发起', the('approvalConfigName')],
    lines: [['发起人：', the('starterName')], ['项目名称：', PROJECT], TEMPLATE],
    tag: ['待发起审批', 'warn'],
  },
  [MESSAGE.launchToDecide]: point(the('starterName'), '发起的审批[', [the('approvalConfigName'), 'launch']),
  [MESSAGE.mention]: {
    title: [({ userName, content }) => `[${userName ?? ''}@我]${content ?? ''}`],
    lines: [
      [
        '来自业务：',
        ({ businessCode }) => (moduleOf(businessCode) ? `[${moduleOf(businessCode)!.name}]` : ''),
        [the('title'), 'link'],
      ],
    ],
    tag: ['有人@我', 'warn'],
  },
  [MESSAGE.sentUrge]: urge,
  [MESSAGE.approvalResult]: approval([
    '您提交的',
    [the('approvalName'), 'approval'],
    ({ approvalType }) => (same(approvalType, APPROVAL_STATE.approved) ? '，已同意，请知晓' : '，已拒绝，请知晓'),
  ]),
  [MESSAGE.approvalCopy]: approval([
    the('userName'),
    '提交的',
    [the('approvalName'), 'approval'],
    '，抄送给您，请知晓',
  ]),
  [MESSAGE.taskWaiting]: task('待开始', '任务待开始', 'warn'),
  [MESSAGE.taskOverdue]: task('已超期', '任务超期', 'danger'),
  [MESSAGE.taskWarned]: task('已预警', '任务预警', 'warn'),
  [MESSAGE.taskToDecide]: point(the('taskExecutorName'), '执行的任务[', TASK),
  [MESSAGE.urge]: urge,
}

/**
 * Turns parts into texts with an optional jump and keeps their order. Empty texts are removed
 * after the functions have run, so a link whose field is missing vanishes instead of leaving
 * nothing to tap.
 */
const shown = (message: WorkBenchMessage, names: Names, parts: Part[]) =>
  parts
    .map((part) => {
      // A part in an array is a link with its target. A bare string or function is wrapped, which
      // leaves `jump` undefined.
      const [text, jump] = Array.isArray(part) ? part : [part]
      return { text: (typeof text === 'function' ? text(message, names) : text) ?? '', jump }
    })
    .filter(({ text }) => text)

/** Returns the content of a card, or `undefined` for unknown kinds of messages. */
export function cardOf(message: WorkBenchMessage, names: Names) {
  const kind = entryOf(KINDS, message.type)
  if (!kind) return
  const { title, lines, tag } = kind
  // Only approval results can fail this test; every other type passes at the first condition. The
  // title for results knows just two wordings and would call anything that is not approved
  // refused, so for an `approvalType` such as 6 the title stays empty while lines and tag remain.
  const hasEnded =
    !same(message.type, MESSAGE.approvalResult) ||
    same(message.approvalType, APPROVAL_STATE.approved) ||
    same(message.approvalType, APPROVAL_STATE.refused)
  return {
    title: hasEnded ? shown(message, names, title) : [],
    lines: (typeof lines === 'function' ? lines(message) : lines).map(([label, ...parts]) => ({
      label: label as string,
      parts: shown(message, names, parts),
    })),
    tag: typeof tag === 'function' ? tag(message) : tag,
  }
}

/** Returns whether a message has been read; for the user's own reminders, how many recipients have read them. */
export function readState({ type, isRead, readNum = 0, allReadNum = 0 }: WorkBenchMessage) {
  // For every type except the user's own reminder, the message's `isRead` decides.
  if (!same(type, MESSAGE.sentUrge)) return same(isRead, 1) ? '已读' : '未读'
  // Equal counts mean that all recipients have read it. The numbers follow only for more than one
  // recipient: 1 of 2 gives '对方未读 1/2', 1 of 1 gives just '对方已读'.
  return (
    (same(readNum, allReadNum) ? '对方已读' : '对方未读') + (Number(allReadNum) > 1 ? ` ${readNum}/${allReadNum}` : '')
  )
}

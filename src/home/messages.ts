/** The messages of the message centre, and what the card of each kind says. */
import type { ListRow } from '@/business/list/pagedList'
import { same, type Code, type NodeId, type WorkflowId } from '@/shared/codes'
import { APPROVALS, moduleOf } from '@/shared/modules'
import type { WorkflowNode, WorkflowPoint } from '@/shared/nodes'
import { getApprovalShowField } from '@/shared/text'

export interface WorkBenchMessage extends ListRow {
  /** "1" to "23", see `KINDS`. */
  type?: Code
  /** "1": read. */
  isRead?: Code
  reminderTime?: string
  /** The module of the record that a mention or an urge is about, and the query of a link to it. */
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
  /** How somebody's own approval has ended: "3" agreed, "4" refused. */
  approvalType?: Code
  approvalState?: Code
  showFields?: string
  /** How many of those whom one has urged have read it. */
  readNum?: Code
  allReadNum?: Code
}

/** Where a name on a card leads. */
export type Jump = 'project' | 'template' | 'task' | 'node' | 'approval' | 'link'
type Text = string | ((message: WorkBenchMessage, names: Names) => string | undefined)
/** A text, or one that leads on. */
type Part = Text | [text: Text, jump: Jump]
type Line = [label: Text, ...parts: Part[]]
type Tone = 'good' | 'warn' | 'danger' | 'idle'
type Tag = [text: string, tone: Tone]

interface Kind {
  title: Part[]
  lines: Line[] | ((message: WorkBenchMessage) => Line[])
  tag: Tag | ((message: WorkBenchMessage) => Tag | undefined)
}

/** What people are called, by their ids. */
export type Names = Record<string, { nickname?: string } | undefined>

const the =
  (field: keyof WorkBenchMessage): Text =>
  (message) =>
    String(message[field] ?? '')
const isRolledBack = ({ isRollback }: WorkBenchMessage) => same(isRollback, 1)

const PROJECT: Part = [the('workflowName'), 'project']
const TEMPLATE: Line = ['项目模版：', [the('workflowConfigName'), 'template']]
const TASK: Part = [the('taskContent'), 'task']
const ROLLBACK: Text = (message) => (isRolledBack(message) ? '（回滚）' : '')

const ofProject: Line[] = [TEMPLATE, ['项目负责人：', the('chargeUserName')]]
const inProject = (message: WorkBenchMessage): Line[] => [
  ['项目名称：', PROJECT],
  TEMPLATE,
  ...(isRolledBack(message) ? [['审批意见：', the('opinion')] as Line] : []),
]

/** Those who decide, and whether one of them is enough. */
const approvers: Text = ({ pointUsers, approvalWay }, names) => {
  const found = (pointUsers ?? []).flatMap(({ userId }) => names[String(userId)]?.nickname ?? [])
  const way = approvalWay === 'OR' ? ' (或签)' : approvalWay === 'AND' ? ' (会签)' : ''
  return found.join() + (found.length > 1 ? way : '')
}

const STATES: Record<string, Tag | undefined> = {
  2: ['审批中', 'warn'],
  3: ['已同意', 'good'],
  4: ['已拒绝', 'danger'],
  6: ['已撤销', 'idle'],
}

const project = (title: Part[], ...tag: Tag): Kind => ({ title, lines: ofProject, tag })
const task = (happened: string, ...tag: Tag): Kind => ({
  title: ['任务', TASK, ROLLBACK, ` ，${happened}`],
  lines: (message) => [['执行者：', the('taskExecutorName')], ...inProject(message)],
  tag,
})
const point = (...title: Part[]): Kind => ({
  title: [...title, ']', ROLLBACK, '待审批'],
  lines: (message) => [['审批人：', approvers], ...inProject(message)],
  tag: ({ pointState }) => (same(pointState, 6) ? undefined : STATES[String(pointState)]),
})
const approval = (title: Part[]): Kind => ({
  title,
  lines: ({ showFields }) =>
    getApprovalShowField(showFields).map((field): Line => [field.aprv_show_label, field.aprv_show_value]),
  tag: ({ approvalState }) => STATES[String(approvalState)],
})
const urge: Kind = {
  title: [the('title')],
  tag: ['催办', 'warn'],
  lines: ({ businessCode }) => [
    [
      '催办事项：',
      ...(same(businessCode, APPROVALS)
        ? ['[审批]', [the('approvalName'), 'link'] as Part]
        : ['[任务]', [the('taskContent'), 'link'] as Part]),
    ],
  ],
}
const reason: Text = ({ remark }) => remark || '无'

/** An urge that one has sent oneself. */
export const SENT_URGE = 16

const KINDS: Record<string, Kind | undefined> = {
  1: project([the('operatorName'), '将', the('userName'), '加入项目', PROJECT], '新增项目成员', 'good'),
  2: project([PROJECT, '的里程碑[', [the('milestopleName'), 'node'], ']已完成'], '里程碑完成', 'idle'),
  3: project([PROJECT, '已开始'], '项目开始', 'good'),
  4: project([PROJECT, '已暂停，[暂停原因]', reason], '项目暂停', 'warn'),
  5: project([PROJECT, '已继续'], '项目继续', 'good'),
  6: project([PROJECT, '已归档，[归档说明]', reason], '项目归档', 'idle'),
  7: project([PROJECT, '已超期'], '项目超期', 'danger'),
  8: project([PROJECT, '预警'], '项目预警', 'warn'),
  9: task('已开始', '任务已开始', 'good'),
  10: task('已完成', '任务已完成', 'idle'),
  11: task('已暂停', '任务暂停', 'warn'),
  12: task('已继续', '任务继续', 'good'),
  13: {
    title: ['待发起', the('approvalConfigName')],
    lines: [['发起人：', the('starterName')], ['项目名称：', PROJECT], TEMPLATE],
    tag: ['待发起审批', 'warn'],
  },
  14: point(the('starterName'), '发起的审批[', [the('approvalConfigName'), 'node']),
  15: {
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
  16: urge,
  17: approval([
    '您提交的',
    [the('approvalName'), 'approval'],
    ({ approvalType }) => (same(approvalType, 3) ? '，已同意，请知晓' : '，已拒绝，请知晓'),
  ]),
  18: approval([the('userName'), '提交的', [the('approvalName'), 'approval'], '，抄送给您，请知晓']),
  19: task('待开始', '任务待开始', 'warn'),
  20: task('已超期', '任务超期', 'danger'),
  21: task('已预警', '任务预警', 'warn'),
  22: point(the('taskExecutorName'), '执行的任务[', TASK),
  23: urge,
}

const shown = (message: WorkBenchMessage, names: Names, parts: Part[]) =>
  parts
    .map((part) => {
      const [text, jump] = Array.isArray(part) ? part : [part]
      return { text: (typeof text === 'function' ? text(message, names) : text) ?? '', jump }
    })
    .filter(({ text }) => text)

/** What a card says; nothing for kinds that the app does not know. */
export function cardOf(message: WorkBenchMessage, names: Names) {
  const kind = KINDS[String(message.type)]
  if (!kind) return
  const { title, lines, tag } = kind
  const hasEnded = !same(message.type, 17) || same(message.approvalType, 3) || same(message.approvalType, 4)
  return {
    title: hasEnded ? shown(message, names, title) : [],
    lines: (typeof lines === 'function' ? lines(message) : lines).map(([label, ...parts]) => ({
      label: label as string,
      parts: shown(message, names, parts),
    })),
    tag: typeof tag === 'function' ? tag(message) : tag,
  }
}

/** Whether a message has been read: by oneself, or by those whom one has urged. */
export function readState({ type, isRead, readNum = 0, allReadNum = 0 }: WorkBenchMessage) {
  if (!same(type, SENT_URGE)) return same(isRead, 1) ? '已读' : '未读'
  return (
    (same(readNum, allReadNum) ? '对方已读' : '对方未读') + (Number(allReadNum) > 1 ? ` ${readNum}/${allReadNum}` : '')
  )
}

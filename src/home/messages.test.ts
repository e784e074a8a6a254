// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import type { Page } from '@/kit/page'
import { setPrefs } from '@/kit/prefs'
import { PROJECTS } from '@/shared/modules'
import { messageJumps } from './messageJumps'
import { cardOf, readState, type WorkBenchMessage } from './messages'

/**
 * The keys are numbers here, while `decided` below names one user by the string '104'. Both forms
 * have to find the nickname.
 */
const names = { 102: { nickname: '陆知遥' }, 104: { nickname: '程越' } }
/**
 * `given` is spread last, so a case can replace any default, such as `isRead`.
 */
const message = (type: number, given: Partial<WorkBenchMessage> = {}) => ({
  id: 1,
  type: String(type),
  isRead: '0',
  reminderTime: '',
  ...given,
})

/** Returns a card as text, with its links in angle brackets. */
function written(given: WorkBenchMessage) {
  // The `!` makes a case with an unknown type fail right here instead of comparing an empty card.
  const { title, lines, tag } = cardOf(given, names)!
  const text = (parts: typeof title) => parts.map((part) => (part.jump ? `<${part.text}>` : part.text)).join('')
  // The order is title, lines, tag. An empty title or a missing tag stays in the list as an empty
  // string, so a vanished text shows up as a difference.
  return [text(title), ...lines.map(({ label, parts }) => label + text(parts)), tag?.join(' ') ?? '']
}

const project = { workflowName: '电源改版', workflowConfigName: '新品立项', chargeUserName: '程越' }
const task = { ...project, taskContent: '温升测试', taskExecutorName: '顾听澜' }
/**
 * User 999 has no entry in `names` and must be left out. Two names remain, which is still more
 * than one, so the '(或签)' of `OR` is expected after them.
 */
const decided = {
  pointUsers: [
    { userId: 102, status: 2 },
    { userId: '104', status: 2 },
    { userId: 999, status: 2 },
  ],
  approvalWay: 'OR',
}
const TEMPLATE = '项目模版：<新品立项>'

// The last two rows belong together: `approvalType` decides whether there is a title,
// `approvalState` decides the tag. With 4 both appear, with 6 the title is empty and only the tag
// '已撤销' is left.
test.each<[what: string, given: WorkBenchMessage, card: string[]]>([
  [
    'a project that pauses without a reason',
    message(4, project),
    ['<电源改版>已暂停，[暂停原因]无', TEMPLATE, '项目负责人：程越', '项目暂停 warn'],
  ],
  [
    'a task that was sent back',
    message(9, { ...task, isRollback: 1, opinion: '请重测' }),
    [
      '任务<温升测试>（回滚） ，已开始',
      '执行者：顾听澜',
      '项目名称：<电源改版>',
      TEMPLATE,
      '审批意见：请重测',
      '任务已开始 good',
    ],
  ],
  [
    'a result to decide about',
    message(22, { ...task, ...decided, pointState: 2 }),
    [
      '顾听澜执行的任务[<温升测试>]待审批',
      '审批人：陆知遥,程越 (或签)',
      '项目名称：<电源改版>',
      TEMPLATE,
      '审批中 warn',
    ],
  ],
  [
    'a mention',
    message(15, { userName: '程越', content: '请看', title: '降低功耗', businessCode: '1002' }),
    ['[程越@我]请看', '来自业务：[需求]<降低功耗>', '有人@我 warn'],
  ],
  [
    'an urge',
    message(23, { title: '请尽快审批', businessCode: '1021', approvalName: '请假申请' }),
    ['请尽快审批', '催办事项：[审批]<请假申请>', '催办 warn'],
  ],
  [
    "the end of one's own approval",
    message(17, {
      approvalName: '请假申请',
      approvalType: '4',
      approvalState: '4',
      showFields: '[{"label":"天数","value":3}]',
    }),
    ['您提交的<请假申请>，已拒绝，请知晓', '天数:3', '已拒绝 danger'],
  ],
  [
    'an unknown result',
    message(17, { approvalName: '请假申请', approvalType: '6', approvalState: '6' }),
    ['', '已撤销 idle'],
  ],
])('%s', (_, given, card) => {
  expect(written(given)).toEqual(card)
})

test('every known kind of message has a card', () => {
  // Tries the types 0 to 24. The numbers just outside the known range, 0 and 24, must give no
  // card, and a gap between them would appear in the list.
  expect(Array.from({ length: 25 }, (_, type) => type).filter((type) => !cardOf(message(type), names))).toEqual([0, 24])
})

test('a reminder shows how many have read it, other messages whether the user has', () => {
  // Type 16 is the reminder that the user sent. With 1 of 2 readers the count is shown; with 1 of
  // 1 it is left out, because a single recipient needs no count.
  expect(
    [
      message(1),
      message(1, { isRead: '1' }),
      message(16, { readNum: 1, allReadNum: 2 }),
      message(16, { readNum: 1, allReadNum: 1 }),
    ].map(readState),
  ).toEqual(['未读', '已读', '对方未读 1/2', '对方已读'])
})

test('a message about an approval to decide opens its point, although it does not name the kind of node', async () => {
  // The jump `launch` checks the rights on projects, so without this entry the test would stop
  // before the event.
  setPrefs('menuAuthority', [PROJECTS])
  const page = { toast: vi.fn(), sendEvent: vi.fn() }
  // Has no `nodeType` on purpose: the jump itself has to add `COMPONENT`.
  const point = { workflowId: 1, nodeId: 2, pointId: 3 } as Partial<WorkBenchMessage>
  // Takes the jump from the card instead of writing 'launch', so the test covers the way from the
  // card's link to the target.
  const { jump } = cardOf(message(14, { ...point, approvalConfigName: '样品申请' }), names)!.title.find(
    ({ jump }) => jump,
  )!
  await messageJumps(page as unknown as Page)(jump!, message(14, point))
  // The event with all three ids belongs to the branch for a COMPONENT with a point. The TASK
  // branch would send another event without the `workflowId`.
  expect(page.sendEvent).toHaveBeenCalledWith('localOpenPointDtlsCmpt', { data: point })
})

import { expect, test } from 'vitest'
import { needsApprovalDetail } from './todoActions'
import { COUNTERS, dueText, pointNeedsForm, todoInProject, todoOf, todoState, todoTitle, type ToDoItem } from './todos'

/**
 * User 300 is in both directories, which shows that the partner's firm wins over the nickname.
 */
const people = {
  colleagues: { 102: { nickname: '陆知遥' }, 300: { nickname: '外部' } },
  partners: { 300: { companyName: '云栖电子' } },
}
const todo = (given: Partial<ToDoItem>) => todoOf({ toDoType: 'TASK', id: 7, ...given })!
const decidedTask = { toDoType: 'POINT', nodeType: 'TASK', taskContent: '温升测试' } as const

test.each<[what: string, given: Partial<ToDoItem>, title: string]>([
  ['a task', { taskContent: '选型' }, '|选型|'],
  ['a task of two lines', { taskContent: '选型<br>打样' }, '|选型\n打样|'],
  [
    'an approval with markup in its name',
    { toDoType: 'APPROVAL', approvalName: 'a<br>b' },
    '(发起人已被删除)提交的|a<br>b|, 需要您审批',
  ],
  ['an approval to launch', { toDoType: 'COMPONENT', approvalConfigName: '样品申请' }, '需要您发起的|样品申请|'],
  [
    'an approval to launch with a name of its own',
    { toDoType: 'COMPONENT', approvalName: '首批样品', approvalConfigName: '样品申请' },
    '需要您发起的|首批样品|',
  ],
  ['one whose template is gone', { toDoType: 'COMPONENT' }, '需要您发起的|(审批已被删除)|'],
  ["a task's result", { ...decidedTask, taskExecutor: 102 }, '陆知遥执行的|温升测试|, 需要您审批'],
  [
    'the result of a deleted user',
    { ...decidedTask, taskExecutor: 999 },
    '(任务执行者已被删除)执行的|温升测试|, 需要您审批',
  ],
  [
    "a launched approval's result",
    { toDoType: 'POINT', nodeType: 'COMPONENT', starterId: 102, approvalConfigName: '样品申请' },
    '陆知遥发起的|样品申请|, 需要您审批',
  ],
  [
    'an approval',
    { toDoType: 'APPROVAL', createUserId: '102', approvalName: '请假申请' },
    '陆知遥提交的|请假申请|, 需要您审批',
  ],
  [
    'an approval from a partner',
    { toDoType: 'APPROVAL', createUserId: 300, approvalName: '客户报备' },
    '云栖电子提交的|客户报备|, 需要您审批',
  ],
])('the title of %s', (_, given, title) => {
  expect(Object.values(todoTitle(todo(given), people)).join('|')).toBe(title)
})

test('while names are loading after the sign-in, no user is shown as deleted', () => {
  // An empty list of colleagues counts as not loaded yet, so the name is left out. With at least
  // one colleague, the same to-do would get the text for a deleted user.
  expect(todoTitle(todo({ ...decidedTask, taskExecutor: 102 }), { colleagues: {}, partners: {} }).lead).toBe('执行的')
})

test('each counter shows its own cards; approval points belong to none', () => {
  const todos = [
    todo({ nodeState: 'DOING', alarmState: 'NORMAL' }),
    todo({ nodeState: 'DOING', alarmState: 'ALARM' }),
    todo({ nodeState: 'DOING', alarmState: 'OVERTIME' }),
    todo({ nodeState: 'WAITING', alarmState: 'OVERTIME' }),
    todo({ nodeState: 'SUSPEND' }),
    todo({ toDoType: 'COMPONENT' }),
    todo({ toDoType: 'APPROVAL' }),
    todo({ toDoType: 'POINT' }),
  ]
  expect(COUNTERS.map(({ holds }) => todos.flatMap((each, i) => (holds(each) ? [i] : [])))).toEqual([
    [0, 1, 2],
    [1],
    [2],
    [3, 4],
    [5],
    [6],
  ])
  // WAITING is checked before the alarm, so item 3 is not shown as overdue. A suspended task has
  // no state text.
  expect(todos.slice(0, 5).map((each) => todoState(each)?.text)).toEqual(['正常', '预警', '超期', '待开始', undefined])
})

test('a due date contains the weekday', () => {
  // This day is a Sunday, for which `day()` returns 0, the first character of the weekday string.
  expect([dueText('2026-06-21 18:00:00'), dueText(''), dueText(undefined)]).toEqual(['2026-06-21 18:00 (周日)', '', ''])
})

test('a card sends the ids of its to-do, also within a project', () => {
  // The empty `updateTime` makes the time fall back to `startDate`. `linkName` is dropped here,
  // since only the to-dos of a single project show their stage.
  const sent = { updateTime: '', startDate: '2026-06-01 09:30:00', linkName: '验证' }
  expect(todo(sent)).toMatchObject({ businessId: 7, nodeId: 7, time: '2026-06-01 09:30', linkName: undefined })
  const authorities = [
    { fieldId: 1, authority: 'R' },
    { fieldId: 2, authority: 'W' },
  ]
  // The point's id is text and `businessId` a number; `same` must still match them, or the
  // authorities would be lost and no form requested.
  const point = todoInProject({
    type: 'POINT',
    businessId: 5,
    data: {
      id: 31,
      nodeType: 'TASK',
      linkName: '验证',
      task: { taskContent: '温升测试' },
      points: [{ id: '5', authorities }],
    } as never,
  })!
  expect(point).toMatchObject({ businessId: 5, nodeId: 31, linkName: '验证', taskContent: '温升测试' })
  // Approvals come without a `businessId`, so the flow id takes its place. Both belong to approval
  // 1 and still need different ids, because `update` finds a card by its id.
  const approvals = [7, 8].map((flowId) =>
    todoInProject({ type: 'APPROVAL_FLOW', approvalInfo: { approvalId: 1, flowId } }),
  )
  expect(approvals.map((each) => each!.id)).toEqual(['APPROVAL_FLOW 7', 'APPROVAL_FLOW 8'])
  expect([
    pointNeedsForm(point),
    pointNeedsForm({ ...point, nodePointAuthorityToDoList: [authorities[0]] }),
    pointNeedsForm(todo({})),
  ]).toEqual([true, false, false])
})

test('an approval is decided on its card unless it needs input, a signature or a choice of approvers', () => {
  // Ids and flags are text in some places and numbers in others, as `same` has to accept both.
  // Status '2' is the open one: a writable field counts with it, but not with '1'.
  const flow = { id: 1, status: '2', electronicSignatureState: '0', columeAuthorities: [{ authority: 'R' }] }
  const needs = (changed: object, configFields: object[] = [], flowId = '1') =>
    needsApprovalDetail({ flows: [{ ...flow, ...changed }], configFields }, flowId)
  expect(needs({}, [{ isRelCondition: '0' }])).toBe(false)
  expect(needs({ status: '1', columeAuthorities: [{ authority: 'W' }] })).toBe(false)
  expect(needs({ columeAuthorities: [{ authority: 'W' }] })).toBe(true)
  expect(needs({ approvalType: 'AP290006' })).toBe(true)
  // A signature matters only in the user's own step: with flow id '2', step 1 is somebody else's.
  expect([needs({ electronicSignatureState: 1 }), needs({ electronicSignatureState: 1 }, [], '2')]).toEqual([
    true,
    false,
  ])
  expect(needs({}, [{ fields: [{ isRelCondition: 1 }] }])).toBe(true)
})

/*
 * Checks which action a task offers next, or which message refuses it, and when a reminder may be
 * sent. Cases build a node from a running task of the current user and override only what matters
 * to them. One table drives the checks of the next action, and its expected value stands for
 * either an action or a refusal text.
 */
import { expect, test } from 'vitest'
import type { PlannedTask } from '@/shared/nodes'
import { mayUrge, nextAction } from './nodeActions'

const ME = 103
/**
 * `given` overrides fields of the node and `task` those of the nested task, so the two can name
 * different executors.
 */
const node = (given: object = {}, task: object = {}) =>
  ({
    nodeState: 'DOING',
    taskExecutor: ME,
    task: { taskState: '1', bizAttachmentList: [], ...task },
    ...given,
  }) as unknown as PlannedTask
const files = (...codes: string[]) => ({
  bizAttachmentList: codes.map((fieldCode) => ({ fieldCode, dicKey: '', dicValue: '' })),
})
/**
 * Authority 0 marks a field that must be filled in; the last case of the table shows that '' and
 * '1' do not.
 */
const required = (...codes: string[]) => ({ authorities: codes.map((fieldCode) => ({ fieldCode, authority: 0 })) })

const BOTH = { taskPictureType: 1, taskAttachmentType: '1' }
const FIELDS = '请完善带*项'

/**
 * `next` is `undefined` if neither an action nor a refusal is expected.
 */
const cases: [what: string, node: PlannedTask, next: string | undefined, workflowState?: string][] = [
  ['a waiting task starts', node({ nodeState: 'WAITING' }, { taskState: '0' }), 'start'],
  ['a running task finishes', node(), 'finish'],
  ['whether a suspended one can, the server knows', node({ nodeState: 'SUSPEND', ...BOTH }), 'finish'],
  ['a done task stays', node({}, { taskState: 2 }), undefined],
  ["so does another one's", node({ taskExecutor: 102 }, { taskExecutor: ME }), undefined],
  ["and nobody's", node({ taskExecutor: '' }), undefined],
  ['the task itself may name who does it', node({ taskExecutor: undefined }, { taskExecutor: String(ME) }), 'finish'],
  ['an archived project is closed', node(), '项目已归档无法修改任务状态', '10'],

  ['a picture and a file are missing', node(BOTH), '请上传图片与附件后才能完成任务'],
  ['a file is missing', node(BOTH, files('taskImage')), '请上传附件后才能完成任务'],
  ['a picture is missing', node(BOTH, files('taskAttachment')), '请上传图片后才能完成任务'],
  ['both are there', node(BOTH, files('taskImage', 'taskAttachment')), 'finish'],

  ['the first colour is none', node({ ...required('labelColor'), labelColor: '0' }), FIELDS],
  ['any other is one', node({ ...required('labelColor'), labelColor: 3 }), 'finish'],
  [
    'a remark is missing beside a picture',
    node(required('taskImage', 'taskRemark'), { ...files('taskImage'), taskRemark: '' }),
    FIELDS,
  ],
  ['a required picture is missing', node(required('taskImage')), FIELDS],
  ['zero is a number', node(required('boards'), { boards: 0 }), 'finish'],
  [
    'what need not be filled in may be empty',
    node({
      authorities: [
        { fieldCode: 'taskRemark', authority: '' },
        { fieldCode: 'version', authority: '1' },
      ],
    }),
    'finish',
  ],
]

// Cases without a project state run with '05', in which tasks can proceed; only the archived one
// passes its own, '10'.
test.each(cases)('%s', (_, task, next, workflowState = '05') => {
  const { action, refusal } = nextAction(task, workflowState, ME)
  expect(action ?? refusal).toBe(next)
})

test('reminders are possible only for active tasks of active projects', () => {
  expect(['05', '02', '03', '01', '10', '-1'].map((state) => mayUrge(node(), state))).toEqual([
    true,
    true,
    true,
    false,
    false,
    false,
  ])
  // The project state '05' allows reminders above, so here the node's state alone rules them out.
  expect(mayUrge(node({ nodeState: 'NOTBEGIN' }), '05')).toBe(false)
})

// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { linkFields, linkQuery } from './followLinks'
import { linkTarget, sharedTarget } from './links'
import type { Requester } from './page'
import type { LinkAtParam, SharedRecord } from './payloads'
import { setPrefs } from './prefs'

/**
 * The two `authorities` become one JSON text keyed by `fieldId`, `{"31":"W","32":"H"}`, in the
 * form parameters expected below.
 */
const point = {
  id: 8,
  authorities: [
    { fieldId: 31, authority: 'W' },
    { fieldId: 32, authority: 'H' },
  ],
}
/**
 * The ids differ, so a mix-up fails the test: a link to task 3 must open a window with `id` 5 from
 * `businessId` and `projectId` 7 from `workflowRelId`.
 */
const node = {
  nodeType: 'TASK',
  businessId: 5,
  workflowId: 6,
  workflowRelId: 7,
  taskExecutor: 102,
  taskContent: '测试纹波',
  points: [point],
}
const approval = { id: 4, createUser: 102, approvalName: '样品申请' }
/**
 * The first link has no nodes, so the search for component 9 must get past `null` before it finds
 * the node in the second.
 */
const plan = {
  links: [
    { nodes: null },
    {
      nodes: [
        {
          nodeType: 'COMPONENT',
          id: 9,
          workflowId: 6,
          workflowRelId: 7,
          starterId: 102,
          nodeName: '样品申请',
          points: [point],
        },
      ],
    },
  ],
}

/**
 * Returns a page whose requests all get this reply, whatever their path or parameters. It has only
 * these four members, so tested code that calls another one fails.
 */
function answering(data: unknown) {
  const answer = async () => ({ code: 200, data })
  return { ajaxGet: answer, ajaxPostForm: answer, ajaxPostJson: answer, toast: () => {} } as unknown as Requester
}
/** Returns the parameters of the window that a link opens, given this reply. */
const opened = async (link: Partial<LinkAtParam>, data: unknown) =>
  (await linkTarget({ userId: 101, type: 2, ...link }, answering(data)))?.pageParam

test('a link may contain further question marks', () => {
  // Only the first question mark separates the query, so the one in `userName=?` stays. Text that
  // starts with "&" loses just that character.
  expect(['a/b?type=2&userName=?&id=5', '&id=5?', 'none'].map(linkQuery)).toEqual([
    'type=2&userName=?&id=5',
    'id=5?',
    '',
  ])
})

test('the fields of a link are read without decoding', () => {
  // The empty piece before the first "&" and `lonely` have no "=" and are dropped. `a=b=c` keeps
  // only `b`. Decoding `100%` would throw, because no hex digits follow the percent sign.
  expect(linkFields('&userId=7&type=0&id=55&a=b=c&userName=100%&lonely')).toEqual({
    userId: '7',
    type: '0',
    id: '55',
    a: 'b',
    userName: '100%',
  })
})

test('links open windows with the parameters that these need', async () => {
  setPrefs('queryAllUsersFull', { 102: { id: 102, nickname: '陆知遥', portraitUrl: 'lu.png' } })
  setPrefs('menuAuthority', ['1001', '1005', '1013', '1021'])
  setPrefs('userInfo', { id: 101, nickname: '沈砚秋' })
  // Links to points of tasks and of planned approvals share these parameters: `id` is the node's
  // `workflowId`, `pid` the point's own id.
  const form = {
    id: 6,
    pid: 8,
    data: '{"31":"W","32":"H"}',
    currentPoints: point,
  }
  const lu = { userName: '陆知遥', portraitUrl: 'lu.png' }
  // Link, reply and expected parameters, where `undefined` means that no window opens. Types and
  // ids occur as text too, since links parsed from a query hold nothing else. Links with a
  // `businessCode` rely on the type 2 that `opened` fills in.
  const cases: [Partial<LinkAtParam>, unknown, object | undefined][] = [
    [{ type: '0', id: '3' }, node, { id: 5, projectId: 7, newId: '3', workflowId: 6 }],
    [{ type: 0, id: 3 }, { ...node, labelColor: '******' }, undefined],
    [{ type: 0, id: 3 }, null, undefined],
    [{ type: 1, id: 4 }, approval, { id: 4, pageTitle: '陆知遥提交的样品申请', data: lu }],
    [{ type: 1, id: 4, userName: '方既明' }, { ...approval, isExternal: '1' }, { pageTitle: '方既明提交的样品申请' }],
    [{ type: 1, approvalConfigId: 2 }, { approvalName: '样品申请' }, { data: { approvalName: '样品申请' } }],
    [
      { type: 3, taskId: 3, pointId: '8' },
      node,
      { ...form, headerData: { ...lu, statusName: '执行者' }, pageTitle: '陆知遥执行的测试纹波' },
    ],
    [{ type: 3, taskId: 3, pointId: 1 }, node, undefined],
    [
      { type: 4, workflowId: 6, componentId: '9', pointId: 8 },
      plan,
      { ...form, headerData: { ...lu, statusName: '发起人' }, pageTitle: '陆知遥发起的样品申请' },
    ],
    [{ type: 4, workflowId: 6, componentId: 1, pointId: 8 }, plan, undefined],
    [
      { businessCode: 1005, id: 3 },
      { id: 3, bugTitle: '纹波过大' },
      { row_from_list: { id: 3, bugTitle: '纹波过大' }, pageBusinessCode: '1005' },
    ],
    [{ businessCode: 1013, id: 3 }, null, undefined],
  ]
  for (const [link, data, expected] of cases) {
    const params = await opened(link, data)
    if (expected) expect(params, JSON.stringify(link)).toMatchObject(expected)
    else expect(params, JSON.stringify(link)).toBeUndefined()
  }
})

test('shared links open records of every module except products', async () => {
  const codes = ['1001', '1002', '1003', '1005', '1006', '1007', '1010', '1012']
  setPrefs('userId', '101')
  setPrefs('menuAuthority', codes)
  setPrefs(
    'userPer',
    codes.map((businessCode) => ({ businessCode, menuFunList: [{ funId: `${businessCode}0001` }] })),
  )
  // Customers, needs, wikis and reports are answered with a plain yes or no, so their `id` is the
  // link's text '3'. Bugs and records take the number 3 from the reply, and the task takes 5 from
  // the node. The project opens for participator 101, the current user, but not for 102.
  const cases: [SharedRecord['type'], unknown, string | undefined, object?][] = [
    ['buglist', { id: 3 }, 'bug_detail_win', { row_from_list: { id: 3 } }],
    ['customer', true, 'customer_detail_win', { id: '3' }],
    ['need', true, 'need_detail_win', { id: '3' }],
    ['project', [{ participator: 101 }], 'project_detail_win', { id: '3' }],
    ['task', node, 'task_detail_win', { id: 5, projectId: 7 }],
    ['record', { id: 3 }, 'record_detail_win', { id: 3 }],
    ['wiki', true, 'wiki_detail_win', { id: '3' }],
    ['report', true, 'report_detail_win', { id: '3' }],
    ['product', true, undefined],
    ['customer', false, undefined],
    ['project', [{ participator: 102 }], undefined],
  ]
  for (const [type, data, window, pageParam = {}] of cases) {
    const target = await sharedTarget({ type, id: '3' }, answering(data))
    expect(target?.page, type).toBe(window)
    if (target) expect(target.pageParam, type).toMatchObject(pageParam)
  }
  // The reply would grant access, so it is the missing id that stops this link.
  expect(await sharedTarget({ type: 'customer' }, answering(true))).toBeUndefined()
})

// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { APPROVALS, BUGS, CONTACTS, CUSTOMERS, DEMANDS, PARTNERS, PROJECTS, TASKS, WIKI } from '@/shared/modules'
import { openRecord } from './openRecord'
import type { Page } from './page'
import { setPrefs } from './prefs'
import { noProjectAuthorityToast } from './rights'

/**
 * The expected title is built from these two names: 陆知遥 + 提交的 + 样品申请. The window's `id` comes from
 * `approvalId`.
 */
const approval = { approvalId: 8, userName: '陆知遥', approvalName: '样品申请' }
const demand = { id: 3, demandTitle: '电源模块', demandState: '跟进' }

/** The server's reply, and the result of the tap: a window with its parameters, or the message to the user. */
let answer: unknown
let outcome: unknown[]
/**
 * Stands in for all three request methods. It reads `answer` when called, so a test sets `answer`
 * before it opens a record.
 */
const ask = vi.fn(async () => ({ code: 200, data: answer }))
const page = {
  ajaxGet: ask,
  ajaxPostForm: ask,
  ajaxPostJson: ask,
  toast: (text: string) => outcome.push(text),
  // A window adds two entries to `outcome`, a toast only one.
  openNamed: (name: string, { pageParam }: { pageParam: object }) => outcome.push(name, pageParam),
} as unknown as Page

beforeEach(() => {
  localStorage.clear()
  // Forgets earlier calls but keeps the implementation, so the check for no requests counts only
  // its own test.
  ask.mockClear()
  outcome = []
  answer = undefined
  setPrefs('userId', '101')
  setPrefs('menuAuthority', ['1001', '1002', '1003', '1005', '1013', '1021'])
  // Only two of the six switched-on modules get functions, so a record can pass `checkModuleOpen`
  // and still be refused in `maySee`.
  setPrefs(
    'userPer',
    ['1001', '1002'].map((businessCode) => ({ businessCode, menuFunList: [{ funId: `${businessCode}0001` }] })),
  )
})

test('each window gets its parameters, and known data is not requested again', async () => {
  await openRecord(page, CUSTOMERS, 3)
  await openRecord(page, DEMANDS, demand)
  // The shared window takes the whole row, including `demandState`, which the call above leaves
  // out.
  await openRecord(page, DEMANDS, demand, { inTabs: true })
  await openRecord(page, CONTACTS, { id: 4 })
  await openRecord(page, PROJECTS, { workflowId: 6 })
  await openRecord(page, APPROVALS, approval, { pageParam: { type: 2 } })
  expect(outcome).toEqual([
    'customer_detail_win',
    { id: 3 },
    'need_detail_win',
    { id: 3, demandTitle: '电源模块' },
    'common_detail_win',
    { row_from_list: demand, pageBusinessCode: '1002' },
    'linkman_detail_win',
    { id: 4 },
    'project_detail_win',
    { workflowId: 6 },
    'approval_detail_win',
    { id: 8, data: approval, pageTitle: '陆知遥提交的样品申请', type: 2 },
  ])
  expect(ask).not.toHaveBeenCalled()

  answer = { id: 5, bugTitle: '纹波过大' }
  // A bare id is not enough for this window, so the record is requested and the reply becomes the
  // row. `outcome` still holds the twelve entries from above, hence the slice.
  await openRecord(page, BUGS, 5)
  expect(outcome.slice(-2)).toEqual(['bug_detail_win', { row_from_list: answer, pageBusinessCode: '1005' }])
})

test('users are notified of records that they may not see', async () => {
  const noRight = '您无查看权限，请联系贵司的管理员'
  const elsewhere = { isElsewhere: true }
  // Each case holds the call, the server's data and the expected message. In the last one user 101
  // is listed, but under project 8 while project 7 is opened, so they do not count as a member.
  const cases: [() => Promise<void>, unknown, string][] = [
    [() => openRecord(page, WIKI, 3), {}, noRight],
    [() => openRecord(page, PARTNERS, 3), {}, noRight],
    [() => openRecord(page, '1032', 3), {}, '该功能即将上线，请先在电脑端查看'],
    [() => openRecord(page, BUGS, 3), null, '数据不存在，无法打开'],
    [() => openRecord(page, TASKS, 3), { labelColor: '******' }, '您没有查看任务的权限'],
    // The module is switched on, but the user has no rights in it.
    [() => openRecord(page, CUSTOMERS, { id: 3 }, elsewhere), true, noRight],
    [() => openRecord(page, DEMANDS, demand, elsewhere), false, '您没有查看此条数据的权限'],
    [() => openRecord(page, PROJECTS, { id: 7 }, elsewhere), [{ participator: 102 }], '您不在项目成员中，无查看权限'],
    [
      () => openRecord(page, PROJECTS, { id: 7 }, { ...elsewhere, notMemberToast: noProjectAuthorityToast }),
      [{ projectId: 8, authUserList: [{ id: 101 }] }],
      '您无查看权限，原因：您不是项目成员',
    ],
  ]
  for (const [open, data, text] of cases) {
    answer = data
    // `beforeEach` runs once per test, not per case.
    outcome = []
    await open()
    // The exact match also proves that no window was opened. The second argument names the failing
    // case.
    expect(outcome, text).toEqual([text])
  }
  // Membership comes in two shapes. Both hold the number 101 while the stored `userId` is text,
  // and they must still match.
  for (const member of [{ participator: 101 }, { projectId: 7, authUserList: [{ id: 101 }] }]) {
    answer = [member]
    outcome = []
    await openRecord(page, PROJECTS, { id: 7 }, elsewhere)
    expect(outcome).toEqual(['project_detail_win', { id: 7 }])
  }
})

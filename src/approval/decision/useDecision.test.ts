// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createApp, defineComponent, h } from 'vue'
import type { Comment } from '@/business/comments/comments'
import { toastText } from '@/host/dialogs'
import { providePage } from '@/host/hostPage'
import { endPage, startPage } from '@/host/openPages'
import { openWin, windows } from '@/host/windows'
import { usePage } from '@/kit/page'
import { setPrefs } from '@/kit/prefs'
import { APPROVAL_ACTION, APPROVER, DECISION } from '@/shared/approvals'
import { createFields } from '@/shared/fieldConf'
import { CUSTOMERS } from '@/shared/modules'
import { COMMENT_TYPE } from '@/shared/recordTypes'
import type { ApprovalDetail, FlowNode } from '../approval'
import { idsOf, usersOf } from '../flow/chosenUsers'
import type { DiscussParam, Opinion } from './opinion'
import { useApproval, type ApprovalParam } from './useApproval'
import { useDecision } from './useDecision'

const ME = 1
/**
 * The configuration id is ten times the id, so the shared node has 20 and the following one 30.
 * The condition on the total refers to 20.
 */
const node = (id: number, more: Partial<FlowNode>): FlowNode => ({
  id,
  configFlowId: id * 10,
  approvalOrder: id,
  type: 'SPR',
  ...more,
})
const decides = (userId: number, status: string = DECISION.open) => ({ userId, status })
const user = (id: number) => ({ id, nickname: String(id) })

const launched = node(1, { type: 'FQR', status: DECISION.agreed, userAuthorityList: [decides(9, DECISION.agreed)] })
/**
 * With two approvers under "AND", the node can stay open after the other one has agreed. The
 * current user may change the total and the note here, but not `who`.
 */
const shared = node(2, {
  status: DECISION.open,
  approvalWay: 'AND',
  userAuthorityList: [decides(ME), decides(2)],
  columeAuthorities: [
    { fieldId: 'total', authority: 'W' },
    { fieldId: 'note', authority: 'W' },
    { fieldId: 'who', authority: 'R' },
  ],
})
/** The server's proposal does not replace a choice. */
const proposal = { users: [8], userList: [user(8)] }
const chosenBefore = { approvalType: APPROVER.chosenBefore, choseRange: 'ALL', choseType: 'MUlTI', ...proposal }
const following = node(3, { status: DECISION.ahead, ...chosenBefore })
/** A node that large totals add before the following one. It belongs to the approval only once it has been created. */
const additional = node(25, { configFlowId: undefined, ...chosenBefore })

/** The approval on the server. */
let stored: ApprovalDetail
/** The requests since the approval was opened, with the part of the body that matters here. */
let requests: [operation: string, content?: unknown][]
/** Replies that differ from success, by operation. */
let replies: Record<string, () => unknown>

/**
 * Overrides are looked up at the time of the request, so a test can change the outcome in the
 * middle of an action. An operation without a branch here, such as `changeUsers`, succeeds and
 * stores nothing; a test that needs the effect produces it in an override.
 */
function reply(operation: string, body: Record<string, unknown>): unknown {
  if (replies[operation]) return replies[operation]()
  if (operation === 'getApprovalDetails') return stored
  if (operation === 'getNextFlowsByConfigFlowId') {
    // The total is the one field on which the flow depends. "500" adds node 25 before the
    // following one, while "50" or "80" adds nothing.
    const [{ value }] = body.fields as { value: unknown }[]
    const added = Number(value) > 100 ? [additional] : []
    // A proposed node carries its configuration id as `id`, here 30, and has no `configFlowId`
    // yet.
    const next = [...added, { ...stored.flows[2], id: 30, configFlowId: undefined }]
    return { nextAllConfigFlowList: next, appendConfigFlowList: added }
  }
  // Turns the proposed node 25 into node 4 of the approval. Requests about its approvers must use
  // 4 from then on.
  if (operation === 'addFlowsByApprovalId') return [{ id: 4, configFlowId: 25 }]
  if (operation === 'save') return writeComment(body)
  if (operation === 'deleteComment') setComments(comments().filter(({ id }) => id !== body.id))
}

const comments = () => stored.flows[1].commentList ?? []
const setComments = (commentList: Comment[]) => changeNode({ commentList })
/** Changes the node at which the user decides. */
function changeNode(changes: Partial<FlowNode>) {
  const [first, second, ...others] = stored.flows
  // Builds new objects instead of editing the old ones, because the node constants are reused
  // between tests and one test keeps an earlier `stored` for a late reply.
  stored = { ...stored, flows: [first, { ...second, ...changes }, ...others] }
}
function writeComment(comment: object) {
  // Continues from the last comment, or starts at 1 if there is none.
  const id = (comments().at(-1)?.id ?? 0) + 1
  setComments([...comments(), { ...comment, id, createUser: ME }])
  return id
}
/**
 * Reduces a body to what the tests compare. Operations that are not listed are recorded by name
 * alone.
 */
const contentOf: Record<string, (body: Record<string, never>) => unknown> = {
  addFlowsByApprovalId: ({ flows }) => (flows as FlowNode[]).map(({ id, users }) => [id, users]),
  changeUsers: ({ approvalFlowId, flowUserIdList }) => [approvalFlowId, flowUserIdList],
  updateApproval: ({ condition }) => condition,
  flowAgree: ({ flowId }) => flowId,
  flowRefuse: ({ flowId }) => flowId,
  approvalOperation: ({ flowId, userId }) => [flowId, userId],
}

let close: () => void
beforeEach(() => {
  localStorage.clear()
  setPrefs('userId', ME)
  vi.stubGlobal('requestAnimationFrame', () => {})
  vi.stubGlobal('fetch', async (url: string, { body }: RequestInit) => {
    // Takes the last part of the path, so "Api/comment/save" becomes "save".
    const operation = /\w+(?=\?|$)/.exec(url)![0]
    // JSON bodies keep their types, while form bodies turn every value into a string. That is why
    // ids appear as numbers in some expectations and as strings in others.
    const sent = typeof body === 'string' ? JSON.parse(body) : Object.fromEntries((body ?? []) as URLSearchParams)
    // Recorded before the reply is made, so requests that fail or are held back are listed, too.
    requests.push(contentOf[operation] ? [operation, contentOf[operation](sent)] : [operation])
    const data = await reply(operation, sent)
    // A returned `Error` becomes a reply with an error code, 500 unless `cause` names another. An
    // override that throws rejects the request instead, as a lost connection does.
    return Response.json(
      data instanceof Error ? { code: data.cause ?? 500, msg: data.message } : { code: 200, msg: '', data },
    )
  })
  windows.length = 0
  requests = []
  replies = {}
  // The total of 50 keeps the additional node out. The note is required and still empty, so tests
  // that decide have to fill it in first.
  stored = {
    id: 7,
    approvalConfigId: 1,
    status: '2',
    configFields: [{ id: 'total', isRelCondition: '1', conditionSuperiorFlowIds: [20] }],
    fields: [
      { id: 'total', configFieldId: 'total', category: 'FIELD', type: '8', label: '总数', value: '50' },
      { id: 'note', configFieldId: 'note', category: 'FIELD', type: '1', label: '说明', value: '', required: '1' },
    ],
    flows: [launched, shared, following],
  }
})
afterEach(() => close())

/** Opens the approval as its page does, without a view. */
async function open() {
  // The approval's own window is the first entry of `windows`. A length of 1 therefore means that
  // no page for an opinion has been opened.
  openWin('approval_detail_win')
  const hostPage = startPage({
    winName: 'approval_detail_win',
    frameName: 'approval_detail_frm',
    page: '',
    pageParam: { id: 7, pageTitle: '' },
    reload: () => {},
  })
  let approval!: ReturnType<typeof useApproval> & ReturnType<typeof useDecision>
  const Approval = defineComponent(() => {
    const page = usePage<ApprovalParam>()
    const loaded = useApproval(page)
    approval = { ...loaded, ...useDecision(page, loaded) }
    return () => []
  })
  // The page is provided by a parent, because a Vue component does not inject what it provides
  // itself. Mounting runs the setup at once, which assigns `approval`.
  const app = createApp(defineComponent(() => (providePage(hostPage), () => h(Approval))))
  app.mount(document.createElement('div'))
  close = () => {
    app.unmount()
    endPage(hostPage)
  }
  await approval.form.loaded.load()
  // Lets the flow settle before the list of requests is emptied, so that tests see just the
  // requests that they cause.
  await approval.follow()
  requests = []
  return approval
}
type Open = Awaited<ReturnType<typeof open>>

const { agree, refuse, discuss } = APPROVAL_ACTION
const enter = ({ form }: Open, key: string, value: string) =>
  form.set(
    form.fields.value.find((field) => field.key === key)!,
    value,
  )
/** Taps the button of a decision, and enters an opinion if the page asks for it. */
async function act(approval: Open, action: typeof agree | typeof refuse, opinion: Opinion = { comment: {} }) {
  // Without a page for the opinion, the action has stopped at a check, and the toast tells which
  // one. Otherwise the result is "done", "open" or "late". The default opinion is an empty object
  // rather than nothing, so it is still saved.
  await approval.startAction(action)
  if (windows.at(-1)!.page !== 'approval_discuss_win') return toastText.value
  windows.pop()
  return approval.handleFn(action, opinion)
}

test('an agreement sends the next approvers, then the form, then the decision', async () => {
  const approval = await open()
  enter(approval, 'note', '急')
  expect(await act(approval, agree)).toBe('您需要设置下个审批点的审批人')
  approval.flow.choose(approval.next.value!, [user(5)])
  requests = []
  expect(await act(approval, agree)).toBe('done')
  // The details are read before the approvers are sent and once more afterwards, since others may
  // have stored something meanwhile. The opinion and the form follow, and the decision comes last
  // because the node is over after it.
  expect(requests).toEqual([
    ['getApprovalDetails'],
    ['changeUsers', ['3', [5]]],
    ['getApprovalDetails'],
    ['save'],
    ['updateApproval', { total: 50, note: '急' }],
    ['updateShowFields'],
    ['flowAgree', 2],
  ])
})

test('the next approvers are checked after the flow has followed the form', async () => {
  // The next node needs no choice now, so the expected message can only come from node 25, which a
  // total above 100 adds.
  stored.flows[2] = { ...following, approvalType: APPROVER.named, userAuthorityList: [decides(5, DECISION.ahead)] }
  const approval = await open()
  enter(approval, 'note', '急')
  enter(approval, 'total', '400')
  const outdated = approval.follow()
  enter(approval, 'total', '500')
  expect(await act(approval, agree)).toBe('您需要设置下个审批点的审批人')
  // A superseded request for the flow does not count as a failure.
  expect(await outdated).toBe(true)
})

test('late replies about the flow of earlier input change nothing', async () => {
  const approval = await open()
  const answers: ((data: unknown) => void)[] = []
  // Holds the replies back, so that they can be given one by one after the last input.
  replies.getNextFlowsByConfigFlowId = () => new Promise((resolve) => answers.push(resolve))
  const followed = ['80', '500', '80'].map((total) => {
    enter(approval, 'total', total)
    return approval.follow()
  })
  await vi.waitFor(() => expect(answers).toHaveLength(3))
  // The refusal for the first 80 is shown but fails nothing, and node 25 from the reply for 500 is
  // dropped. The flow comes from the last reply alone, although the first request was for the same
  // total.
  answers[0](new Error('系统异常'))
  await expect.poll(() => toastText.value).toContain('系统异常')
  answers[1]({ nextAllConfigFlowList: [additional] })
  answers[2]({ nextAllConfigFlowList: [following] })
  expect(await Promise.all(followed)).toEqual([true, true, true])
  expect(approval.flow.flows.value.map(({ id }) => id)).toEqual([1, 2, 3])
})

test('a late reply does not remove a newer comment', async () => {
  const approval = await open()
  const earlier = stored
  let arrive = () => {}
  replies.getApprovalDetails = () => new Promise((resolve) => (arrive = () => resolve(earlier)))
  const outdated = approval.form.loaded.load()
  // The first request must have reached its override before that is removed; otherwise it would
  // get the current approval, and `arrive` would do nothing.
  await vi.waitFor(() => expect(requests).toHaveLength(1))
  delete replies.getApprovalDetails
  writeComment({ commentContent: '请看附件' })
  const load = approval.form.loaded.load()
  await load
  arrive()
  await outdated
  // Gives whatever the late reply may still trigger a turn to run before the check.
  await new Promise((resolve) => setTimeout(resolve))
  expect(approval.flow.flows.value[1].commentList).toHaveLength(1)
})

test('a node that the form adds is created before its approvers are sent', async () => {
  const approval = await open()
  enter(approval, 'note', '急')
  enter(approval, 'total', '500')
  expect(await act(approval, agree)).toBe('您需要设置下个审批点的审批人')
  approval.flow.choose(approval.next.value!, [user(5)])
  requests = []
  expect(await act(approval, agree)).toBe('done')
  // The choice is first sent with 25, the id of the proposed node. The reply names 4 as the id of
  // the created node, and `changeUsers` uses that.
  expect(requests).toEqual([
    ['getApprovalDetails'],
    ['addFlowsByApprovalId', [[25, [5]]]],
    ['changeUsers', ['4', [5]]],
    ['getApprovalDetails'],
    ['save'],
    ['updateApproval', { total: 500, note: '急' }],
    ['updateShowFields'],
    ['flowAgree', 2],
  ])
})

/** Another approver of the same node agrees, after this user has opened the approval. */
const othersAgree = (chosen: number[]) => {
  // The node stays open, because the current user has yet to agree. `chosen` are the next
  // approvers that the other one has stored.
  stored = {
    ...stored,
    flows: [
      launched,
      { ...shared, userAuthorityList: [decides(ME), decides(2, DECISION.agreed)] },
      { ...following, userAuthorityList: chosen.map((id) => decides(id, DECISION.ahead)) },
    ],
  }
}

/** The user must decide at the next node, too. */
const othersEndNode = () => {
  // The same user is open at node 3, so the right to decide alone does not reveal the change. The
  // difference between node 3 and the remembered node 2 does.
  const { columeAuthorities } = shared
  stored = {
    ...stored,
    flows: [
      launched,
      { ...shared, status: DECISION.agreed },
      { ...following, status: DECISION.open, columeAuthorities, userAuthorityList: [decides(ME)] },
    ],
  }
}

// `chosen` is this user's choice, and the other approver always stores 6. So 5 becomes [5, 6],
// while no choice or the same one leaves nothing to send.
test.each<[string, chosen: number[], sent: unknown[]]>([
  ['is added to that of another approver', [5], [['changeUsers', ['3', [5, 6]]]]],
  ['is not needed if another approver has chosen', [], []],
  ['is not sent if it is the same', [6], []],
])('the choice of the next approvers %s', async (_, chosen, sent) => {
  const approval = await open()
  enter(approval, 'note', '急')
  if (chosen.length) approval.flow.choose(approval.next.value!, chosen.map(user))
  // Happens after the page was loaded, so the page learns of it only by reading the newest
  // approval during the action.
  othersAgree([6])
  expect(await act(approval, agree)).toBe('done')
  expect(requests.filter(([operation]) => /changeUsers|flowAgree/.test(operation))).toEqual([...sent, ['flowAgree', 2]])
})

test('the choices of two approvers who send them at the same time are both kept', async () => {
  const approval = await open()
  enter(approval, 'note', '急')
  approval.flow.choose(approval.next.value!, [user(5)])
  replies.changeUsers = () => {
    // The other choice replaces this one on the server. The next reading finds 6 without 5, so the
    // approvers are sent again, this time with both.
    othersAgree([6])
    delete replies.changeUsers
  }
  expect(await act(approval, agree)).toBe('done')
  expect(requests.filter(([operation]) => operation === 'changeUsers')).toEqual([
    ['changeUsers', ['3', [5]]],
    ['changeUsers', ['3', [5, 6]]],
  ])
})

test('nothing is changed for a node that another approver has decided', async () => {
  const approval = await open()
  enter(approval, 'note', '急')
  await approval.startAction(refuse)
  // The node ends between the tap and the entered opinion. Without the remembered node, the
  // opinion and the form would go to node 3, which waits for the same user.
  othersEndNode()
  replies.flowRefuse = () => new Error('该审批已被处理')
  requests = []
  expect(await approval.handleFn(refuse, { comment: {} })).toBe('late')
  // The decision is sent nevertheless, so that the server's refusal tells the user what has
  // happened. No opinion and no form goes with it.
  expect(requests.filter(([operation]) => !/^get/.test(operation))).toEqual([['flowRefuse', 2]])
})

// `isSent` lists the requests between the first reading and the one that fails. An error at any
// step must keep the later ones, above all `flowAgree`, from being sent.
test.each<[operation: string, isSent: string[]]>([
  ['addFlowsByApprovalId', []],
  ['changeUsers', ['addFlowsByApprovalId']],
  ['updateApproval', ['addFlowsByApprovalId', 'changeUsers', 'getApprovalDetails', 'save']],
])('a failed %s ends the action, unless another user has decided in the meantime', async (operation, isSent) => {
  const approval = await open()
  enter(approval, 'note', '急')
  enter(approval, 'total', '500')
  await approval.follow()
  approval.flow.choose(approval.next.value!, [user(5)])
  replies[operation] = () => new Error('系统异常')
  requests = []
  expect(await act(approval, agree)).toBe('open')
  // After the refusal, the page loads again.
  expect(requests.map(([sent]) => sent)).toEqual(['getApprovalDetails', ...isSent, operation, 'getApprovalDetails'])

  // Once the node is over, the failed step no longer holds the decision back. `flowAgree` is
  // therefore sent as well and has to be refused, too.
  replies[operation] = replies.flowAgree = () => {
    othersEndNode()
    return new Error('该审批已被处理')
  }
  expect(await act(approval, agree)).toBe('late')
})

test('a change that another approver stores while the next approvers are sent is kept', async () => {
  const approval = await open()
  enter(approval, 'note', '急')
  approval.flow.choose(approval.next.value!, [user(5)])
  replies.changeUsers = () => {
    othersAgree([5])
    stored.fields = stored.fields.map((field) => (field.id === 'total' ? { ...field, value: '80' } : field))
  }
  expect(await act(approval, agree)).toBe('done')
  // The user has not touched the total, so the stored 80 replaces the old 50, while the user's own
  // note is kept.
  expect(requests).toContainEqual(['updateApproval', { total: 80, note: '急' }])
})

test.each([
  ['the user, maybe without a reply', ME, 'done'],
  ['another approver', 2, 'late'],
  ['nobody, because the server has failed', undefined, 'late'],
])('a refused decision of an approval that was decided by %s', async (_, userId, ended) => {
  const approval = await open()
  enter(approval, 'note', '急')
  await approval.startAction(refuse)
  replies.flowRefuse = () => {
    if (userId) {
      othersEndNode()
      // Changes the copy that `othersEndNode` has just made, not the constant. If the entry shows
      // this user's own refusal, the refused request counts as done.
      stored.flows[1].userAuthorityList = [decides(userId, DECISION.refused)]
    }
    return new Error('该审批已被处理')
  }
  expect(await approval.handleFn(refuse, { comment: {} })).toBe(ended)
})

test('another tap ends an agreement that waits for the flow', async () => {
  const approval = await open()
  enter(approval, 'note', '急')
  // 90 adds no node, but it differs from the stored 50, so the agreement has to ask for the flow.
  enter(approval, 'total', '90')
  approval.flow.choose(approval.next.value!, [user(5)])
  let arrive = () => {}
  const held = new Promise<void>((resolve) => {
    arrive = resolve
  })
  replies.getNextFlowsByConfigFlowId = () => held
  const agreement = approval.startAction(agree)
  // The agreement must have passed the check of the form and be waiting for the flow, or the
  // interruption would come too early.
  await vi.waitFor(() => expect(approval.isWaiting.value).toBe(true))
  approval.interrupt()
  await approval.startAction(refuse)
  // The agreement goes on after the refusal has opened its page. It finds that it is no longer the
  // newest action and opens nothing.
  arrive()
  await agreement
  const opened = windows.slice(1).map(({ pageParam }) => (pageParam as DiscussParam).type)
  expect([opened, approval.isWaiting.value]).toEqual([[refuse], false])
})

test('an approval cannot be decided before the user has seen all of it', async () => {
  stored.fields.push({ id: 'who', type: '1000', businessCode: '1013', label: '联系人', showFields: [] })
  replies.queryFieldConf = () => new Error('系统异常')
  const approval = await open()
  replies.getApprovalDetails = () => new Error('审批已被删除')
  // With `who` missing, a tap loads the approval again instead of opening the page for the
  // opinion. Here that fails, too.
  await approval.startAction(refuse)
  expect([approval.form.loaded.refusal.value, windows.length]).toEqual(['审批已被删除', 1])
  replies.getApprovalDetails = () => stored
  await approval.form.loaded.load()
  enter(approval, 'note', '急')
  await approval.startAction(refuse)
  expect([approval.shown.value!.missing, windows.length]).toEqual([['who'], 1])
  replies.queryFieldConf = () => []
  // This tap loads the missing field but still opens nothing, because the user has not seen it
  // yet. The next tap goes through.
  await approval.startAction(refuse)
  expect([approval.shown.value!.missing, windows.length]).toEqual([[], 1])
  expect(await act(approval, refuse)).toBe('done')
})

test('a title that another record has prevents an agreement, never a refusal', async () => {
  const title = createFields({ fieldId: 1, fieldCode: 'customerName', fieldName: '公司名称', isAllowCustom: '1' })
  stored.fields.push({ id: 'new', configFieldId: 'new', category: 'COMPONENT', type: CUSTOMERS, mode: 'ADD' })
  stored.flows[1] = {
    ...shared,
    columeAuthorities: ['note', 'new', '1new'].map((fieldId) => ({ fieldId, authority: 'W' })),
  }
  // The next node needs no choice, so the agreement gets as far as the check of the title.
  stored.flows[2] = { ...following, approvalType: APPROVER.named }
  replies.queryFieldConf = () => [title]
  replies.decideRepeatByBusinessCode = () => true
  const approval = await open()
  enter(approval, 'note', '急')
  const record = approval.form.fields.value.find(({ key }) => key === 'new')!
  approval.form.set(record, { customerName: '启明照明' })
  // The agreement passes `startAction` and stops in `isReady`, before anything is saved. A refusal
  // does not run that check.
  expect([await act(approval, agree), toastText.value]).toEqual(['open', expect.stringContaining('已在列表中存在')])
  expect(await act(approval, refuse)).toBe('done')
})

test('a comment takes the chosen approvers along, and keeps other input', async () => {
  const approval = await open()
  enter(approval, 'note', '急')
  await approval.startAction(discuss)
  await approval.handleFn(discuss)
  // No approvers have been chosen, so the approval is just loaded again.
  expect(requests).toEqual([['getApprovalDetails']])

  approval.flow.choose(approval.next.value!, [user(5)])
  expect(approval.form.isChanged.value).toBe(true)
  requests = []
  replies.changeUsers = () => othersAgree([5])
  await approval.handleFn(discuss)
  expect(requests).toEqual([['getApprovalDetails'], ['changeUsers', ['3', [5]]], ['getApprovalDetails']])
  expect(approval.form.values.value.note).toBe('急')
  expect(idsOf(usersOf(approval.next.value!))).toEqual([5])
  // Restores the stored note. The form counts as unchanged only because the choice, now stored on
  // the server, has been forgotten as input.
  enter(approval, 'note', '')
  expect(approval.form.isChanged.value).toBe(false)
})

test('a comment leaves a choice that depends on unsaved input in the form', async () => {
  const approval = await open()
  enter(approval, 'total', '500')
  await approval.follow()
  approval.flow.choose(approval.next.value!, [user(5)])
  requests = []
  await approval.handleFn(discuss)
  // The choice is for node 25, which exists only because of the unsaved 500. Sending it would
  // create a node that the stored total of 50 does not call for.
  expect(requests).toEqual([['getApprovalDetails']])
  expect(idsOf(usersOf(approval.next.value!))).toEqual([5])
})

test('a transfer saves nothing but the new approver', async () => {
  const approval = await open()
  // Remembers node 2 as the one to hand over. The note is entered afterwards and must not reach
  // the server.
  await approval.chooseNewApprover()
  enter(approval, 'note', '急')
  await approval.handleFn(APPROVAL_ACTION.handOn, 5)
  expect(requests).toEqual([['getApprovalDetails'], ['approvalOperation', ['2', '5']]])
})

/** Loses the reply. Five seconds later the pages load once more, so these tests are the last ones. */
const lose = () => {
  throw new TypeError('Failed to fetch')
}

test.each(['changeUsers', 'flowAgree'])(
  'next approvers whose %s got no reply can still be replaced, but not those of another approver',
  async (operation) => {
    const storeUsers = (userIds: number[]) => {
      stored = {
        ...stored,
        flows: [
          launched,
          shared,
          { ...following, userAuthorityList: userIds.map((id) => decides(id, DECISION.ahead)) },
        ],
      }
    }
    storeUsers([4])
    let approval = await open()
    enter(approval, 'note', '急')
    approval.flow.choose(approval.next.value!, [user(5)])
    // The server stores the choice in both cases; what differs is whether the reply to
    // `changeUsers` or the one to `flowAgree` is lost.
    replies.changeUsers = () => {
      storeUsers([5, 4])
      if (operation === 'changeUsers') lose()
    }
    replies.flowAgree = lose
    expect(await act(approval, agree)).toBe('open')
    replies = {}
    // The page must still know which approver it has sent, both while it stays open and after it
    // has been opened anew.
    for (const isReopened of [false, true]) {
      if (isReopened) {
        close()
        approval = await open()
        enter(approval, 'note', '急')
      }
      expect(idsOf(usersOf(approval.next.value!))).toEqual([4, 5])
    }
    // 6 takes the place of 5, which this user had sent. 4 comes from another approver and stays,
    // which gives [6, 4].
    approval.flow.choose(approval.next.value!, [user(6)])
    expect(await act(approval, agree)).toBe('done')
    expect(requests).toContainEqual(['changeUsers', ['3', [6, 4]]])
  },
)

/**
 * Returns nothing, so `endNode(…) ?? OVER` first stores the decision and then answers with the
 * refusal. With `lose()`, the decision is stored and its reply is lost.
 */
const endNode = (userId: number, status: string) => changeNode({ status, userAuthorityList: [decides(userId, status)] })
const OVER = new Error('该审批已被处理')
// `answer` is the reply to the first refusal, `next` is what the user does after it, and `left`
// lists the opinions that remain at the end.
test.each<
  [
    what: string,
    answer: () => unknown,
    next: 'agree' | 'agree in vain' | 'hand on' | 'refuse again' | 'agree at once' | undefined,
    left: string[],
  ]
>([
  ['stays with the decision', () => endNode(ME, DECISION.refused), undefined, ['不同意']],
  ['goes if the server refuses the decision', () => new Error('请先签名', { cause: 400 }), undefined, []],
  ['goes if another approver was faster', () => endNode(2, DECISION.agreed) ?? OVER, undefined, []],
  ['goes before another decision', lose, 'agree', ['同意']],
  ['goes with the next attempt, even if that fails, too', lose, 'agree in vain', ['同意']],
  ['goes before a transfer', lose, 'hand on', []],
  [
    'stays if its decision was stored without a reply',
    () => endNode(ME, DECISION.refused) ?? lose(),
    'refuse again',
    ['不同意'],
  ],
  [
    'stays if the user tries to agree after such a refusal',
    () => endNode(ME, DECISION.refused) ?? lose(),
    'agree at once',
    ['不同意'],
  ],
])('the opinion on a refusal %s', async (_, answer, next, left) => {
  const opinion = (commentContent: string) => ({ comment: { commentContent, commentType: COMMENT_TYPE.opinion } })
  // A comment of the same user that is no opinion. It has to survive each case, since only
  // opinions are deleted.
  writeComment({ commentContent: '请看附件', commentType: COMMENT_TYPE.discussion })
  stored.flows[2] = { ...following, approvalType: APPROVER.named }
  let approval = await open()
  enter(approval, 'note', '急')
  replies.flowRefuse = answer
  await act(approval, refuse, opinion('不同意'))
  // From here on, decisions succeed while the node is open and are refused once it is over. The
  // overrides stay in force when the page is opened again.
  replies.flowAgree = replies.flowRefuse = () => stored.flows[1].status !== DECISION.open && OVER
  // The stored refusal is found, so the action counts as done. The node is no longer open by then,
  // so the new opinion is not saved.
  if (next === 'refuse again') expect(await approval.handleFn(refuse, opinion('太贵'))).toBe('done')
  // The user's stored decision is a refusal, so the agreement is late, and the opinion that
  // belongs to the refusal is kept.
  if (next === 'agree at once') expect(await approval.handleFn(agree, opinion('同意'))).toBe('late')
  if (next === 'agree in vain') {
    // The opinion and the form are sent together, so the new opinion replaces the old one although
    // the form fails.
    replies.updateApproval = lose
    expect(await approval.handleFn(agree, opinion('同意'))).toBe('open')
  }
  if (next === 'agree' || next === 'hand on') {
    // A page that is opened anew has no memory of the first attempt, so the old opinion has to be
    // found among the comments on the server.
    close()
    approval = await open()
  }
  if (next === 'hand on') {
    await approval.chooseNewApprover()
    await approval.handleFn(APPROVAL_ACTION.handOn, 5)
  }
  if (next === 'agree') {
    enter(approval, 'note', '急')
    await act(approval, agree, opinion('同意'))
  }
  expect(comments().map(({ commentContent }) => commentContent)).toEqual(['请看附件', ...left])
})

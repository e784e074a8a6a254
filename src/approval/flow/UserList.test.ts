// @vitest-environment happy-dom
import { afterEach, expect, test } from 'vitest'
import { computed, createApp, defineComponent, h, nextTick, shallowRef } from 'vue'
import { providePage } from '@/host/hostPage'
import { endPage, sendEvent, startPage } from '@/host/openPages'
import { openWin, windows } from '@/host/windows'
import type { Choice } from '@/business/pickers/choices'
import type { Page } from '@/kit/page'
import type { FlowNode, NodeUser } from '../approval'
import { useChosenUsers } from './chosenUsers'
import UserList from './UserList.vue'
import { nodeUsers, type NodeParam } from './userPickers'

/**
 * Ids restart at 1 with every call, so users from two calls share ids. Tests that need different
 * people take them from a single call, or write the ids out.
 */
const people = (...names: string[]): NodeUser[] => names.map((nickname, i) => ({ id: i + 1, nickname }))
const free: FlowNode = { id: 7, type: 'SPR', approvalType: 'AP290004', choseRange: 'ALL', choseType: 'MUlTI' }

let close = () => {}
afterEach(() => {
  close()
  windows.length = 0
})

/** Renders a node's users as in the launch form. `given` is the node as it comes from the server. */
function show(node: FlowNode, userList: NodeUser[], details = false) {
  // The launch window lies at the bottom of the stack, so `pickerParams`, which reads the topmost
  // window, describes the picker only after a tap has opened it.
  openWin('approval_add_win')
  const hostPage = startPage({
    winName: 'approval_add_win',
    frameName: 'approval_add_frm',
    page: '',
    pageParam: {},
    reload: () => {},
  })
  const element = document.createElement('div')
  const given = shallowRef({ ...node, userList })
  // Stands in for the launch form: `choose` writes into `values`, `withUsers` reads from there,
  // and so `shown` is recomputed after a choice as well as after a change of `given`.
  const { withUsers, choose } = useChosenUsers({ values: shallowRef({}), saved: shallowRef({}) })
  const shown = computed(() => withUsers([given.value])[0])
  const app = createApp(
    defineComponent(() => {
      providePage(hostPage)
      return () =>
        h(UserList, {
          attr: shown.value,
          index: 2,
          details,
          onChoose: (users: NodeUser[]) => choose(shown.value, users),
        })
    }),
  )
  app.mount(element)
  close = () => {
    app.unmount()
    endPage(hostPage)
  }
  return {
    given,
    shown,
    names: () => Array.from(element.querySelectorAll('.user > .one-line'), (name) => name.textContent),
    labels: () =>
      Array.from(
        element.querySelectorAll('button'),
        (button) => button.getAttribute('aria-label') ?? button.textContent?.trim(),
      ),
    tap: (label: string) => element.querySelector<HTMLElement>(`[aria-label="${label}"]`)!.click(),
    pickerParams: () =>
      windows.at(-1) && { name: windows.at(-1)!.name, ...(windows.at(-1)!.pageParam as Record<string, unknown>) },
  }
}
/**
 * The default event name ends with 7, the id of `free`. A test whose node takes its answer under
 * another name must pass that name.
 */
const answer = async (data: unknown, event = 'approvalMemberSelectEvent7') => {
  sendEvent(event, { data })
  await nextTick()
  await nextTick()
}

test('two users are shown, the others behind a button', () => {
  const { names, labels } = show(free, people('张三', '李四', '王五'))
  expect(names()).toEqual(['张三', '李四'])
  expect(labels()).toEqual(['查看全部', '移除张三', '移除李四', '添加审批人'])
})

// Nothing has been chosen yet, so `withChosen` returns the server's node as it is. Both users have
// the id 1; only the nickname shows that the new list has arrived.
test('changed form values can change the suggested users', async () => {
  const { names, given } = show({ ...free, approvalType: 'AP290005' }, people('张三'))
  given.value = { ...given.value, userList: people('李四') }
  await nextTick()
  expect(names()).toEqual(['李四'])
})

test.each<[string, Partial<FlowNode>, string[]]>([
  ['a node that was filled in advance', { approvalType: 'AP290001' }, []],
  ['people to be informed', { approvalType: 'AP290001', type: 'CSR', allowChoseCopier: 1 }, ['添加抄送人']],
])('%s can be changed only as far as it allows', (_, node, offered) => {
  expect(show({ ...free, ...node }, people('张三')).labels()).toEqual(offered)
})

// 张三 is merely the server's suggestion, so the first opening counts as having no choice. The
// answer then stores 8 and 9 in his place, and removing 赵六 stores the remaining list, [9], as the
// new choice.
test('from its second opening on, the picker starts with the chosen users, and its result replaces them', async () => {
  const { shown, tap, pickerParams, names } = show(free, people('张三'))
  tap('添加审批人')
  expect(pickerParams()).toMatchObject({
    name: 'approval_member_list_win',
    id: 7,
    pageTitle: '审批人',
    isFrist: true,
    roleId: [],
  })
  await answer([
    { id: 8, nickname: '赵六' },
    { id: 9, nickname: '钱七' },
  ])
  expect([names(), shown.value.users]).toEqual([
    ['赵六', '钱七'],
    [8, 9],
  ])
  windows.pop()
  tap('添加审批人')
  expect(pickerParams()).toMatchObject({ isFrist: false, selectedUserIds: [8, 9] })
  tap('移除赵六')
  await nextTick()
  expect([names(), shown.value.users]).toEqual([['钱七'], [9]])
})

test('candidates are marked, never removed', async () => {
  const { shown, tap, names } = show({ ...free, choseRange: 'APPOINT' }, people('张三', '李四', '王五'))
  expect(names()).toEqual([])
  // The answer's ids are strings, but `users` becomes [1, 3] with numbers, because the ids are
  // taken from the node's own candidates after a comparison with `same`.
  await answer([{ id: '1' }, { id: '3' }])
  expect([names(), shown.value.users]).toEqual([
    ['张三', '王五'],
    [1, 3],
  ])
  tap('移除张三')
  await nextTick()
  expect(shown.value.users).toEqual([3])
  // An empty choice differs from none: `withChosen` still applies it, which unmarks 王五 and leaves
  // all three candidates in `userList`.
  await answer([])
  expect([shown.value.users, shown.value.userList?.length]).toEqual([[], 3])
})

test('users whom the template informs cannot be removed, added ones can, also after the flow has changed', async () => {
  const node: FlowNode = { id: 7, type: 'CSR', allowChoseCopier: '1' }
  const [first, second, third] = people('张三', '李四', '王五')
  const { given, shown, tap, pickerParams } = show(node, [first])
  // For this node the answer is a whole node under a name with an underscore, and its `userList`
  // includes the user whom the template informs.
  await answer({ ...node, userList: [first, second] }, 'approvalMemberSelectEvent_7')
  expect(shown.value.users).toEqual([1, 2])
  // The template now informs 王五 instead. 张三 was part of the stored choice, so he stays, but as an
  // added user: the given user comes first, then the chosen ones not among them, and only 王五 is in
  // `originSelectedUsers`.
  given.value = { ...node, userList: [third] }
  await nextTick()
  tap('添加抄送人')
  expect(pickerParams()).toMatchObject({
    name: 'approval_member_win',
    nodeIndex: 2,
    selectedUsers: [third, first, second],
    originSelectedUsers: [third],
  })
})

test('a choice is kept if the flow is recalculated while the picker is open', async () => {
  const { given, names, tap } = show(free, [])
  tap('添加审批人')
  // The picker was opened for id 7 and still answers under that name, while the node now has id
  // 70. The choice survives because `choose` is called with the node shown when the answer
  // arrives.
  given.value = { ...given.value, id: 70 }
  await answer(people('张三'))
  expect(names()).toEqual(['张三'])
})

// The fixed user has no button to remove him. With `SINGLE`, `usersOf` drops him as soon as
// someone is chosen; otherwise he stays ahead of the chosen users.
test('fixed users are sufficient, and are replaced where only one user is allowed', async () => {
  const locked = { ...free, userAuthorityList: [{ userId: 5, nickname: '孙八' }] }
  for (const [choseType, left] of [
    ['SINGLE', ['张三']],
    ['MUlTI', ['孙八', '张三']],
  ] as const) {
    const { names, labels } = show({ ...locked, choseType }, [])
    expect([names(), labels()]).toEqual([['孙八'], ['添加审批人']])
    await answer([{ id: 1, nickname: '张三' }])
    expect([names(), labels()]).toEqual([left, ['移除张三', '添加审批人']])
    // `show` overwrites `close`, so without this call the first app would stay mounted, and the
    // hook after the test would unmount only the last one.
    close()
  }
})

test('the picker marks locked users and returns the others', async () => {
  const { tap, pickerParams, names } = show({ ...free, userAuthorityList: [{ userId: 5, nickname: '孙八' }] }, [])
  /** Opens the picker and adds these users to the choice. */
  async function choose(...more: Choice[]) {
    tap('添加审批人')
    // The parameters must be read after the tap, since they belong to the window that it opens;
    // the window is popped at the end so that the next round starts from the launch form again.
    const param = pickerParams() as unknown as NodeParam
    const picker = nodeUsers(param)
    const marked = picker.chosen!(param, [])
    await Promise.all([picker.answer(param, [...marked, ...more], {} as Page<NodeParam>), nextTick()])
    await nextTick()
    windows.pop()
    return marked.map(({ text }) => text)
  }
  expect(await choose()).toEqual(['孙八'])
  expect(names()).toEqual(['孙八'])
  expect(await choose({ key: 1, text: '张三' })).toEqual(['孙八'])
  expect(names()).toEqual(['孙八', '张三'])
  // The picker lists chosen users before locked ones, whereas the node shows 孙八 first. He is
  // marked in each round although the choice holds only the others.
  expect(await choose()).toEqual(['张三', '孙八'])
})

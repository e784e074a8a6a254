import { ref } from 'vue'
import { pagedList, type Terms, type Trigger } from '@/business/list/pagedList'
import { setBadge } from '@/host/device'
import { trackNewest } from '@/kit/once'
import type { Page } from '@/kit/page'
import { getColleagues, getPartners, getPrefs, setPrefs } from '@/kit/prefs'
import { http, succeeded } from '@/kit/http'
import { rowsFrom } from '@/kit/rows'
import { queryAllUsers } from '@/kit/session'
import type { WorkflowId } from '@/shared/codes'
import {
  COUNTERS,
  namedUser,
  todoInProject,
  todoOf,
  type MyTodoItem,
  type Todo,
  type ToDoItem,
  type ToDoStatistical,
} from './todos'

interface BoardData {
  list: ToDoItem[]
  statistical: ToDoStatistical
}

declare module '@/kit/prefs' {
  interface Prefs {
    toDoByUser: BoardData
  }
}

/** The number of cards rendered per step while no counter is selected. */
const STEP = 10
const MOST = 300

/** The preference with the last known board, for starting offline. */
const KEPT = 'toDoByUser'

/**
 * The cards of a to-do board. All are loaded at once, so that counters filter without a request. The last known cards
 * are shown until newer ones arrive; `isOld` is true if loading has failed.
 */
export function useBoard(page: Page, workflowId?: () => WorkflowId) {
  const counts = ref<ToDoStatistical>({})
  const isOld = ref(false)
  const newest = trackNewest()
  let all: Todo[] | undefined
  let reading: Promise<void> | undefined

  function show({ list, statistical }: BoardData, todos = rowsFrom(list, todoOf)) {
    all = todos
    counts.value = { ...statistical, allTodoNum: list.length }
  }

  const looked = new Set<string>()
  /** Reloads the directory if it lacks a user, because a new colleague would be shown as deleted. */
  async function knowUsers(todos: Todo[]) {
    const [colleagues, partners] = [getColleagues(), getPartners()]
    // After the sign-in the directory is still loading.
    if (!Object.keys(colleagues).length) return
    const unknown = todos
      .map((todo) => String(namedUser(todo) ?? ''))
      .filter((id) => id && !colleagues[id] && !partners[id] && !looked.has(id))
    unknown.forEach((id) => looked.add(id))
    if (unknown.length) await queryAllUsers(page)
  }

  async function readAll(isNewest: () => boolean) {
    const { ret, err } = await http.get<Partial<BoardData>>('Api/workBench/getToDoByUser')
    if (!isNewest() || !page.isOpen()) return
    isOld.value = !succeeded(ret)
    if (isOld.value) return page.toast(ret?.msg || err?.msg || '加载失败，请稍候再试')
    const board = { list: ret!.data?.list ?? [], statistical: ret!.data?.statistical ?? {} }
    const todos = rowsFrom(board.list, todoOf)
    await knowUsers(todos)
    if (!isNewest() || !page.isOpen()) return
    show(board, todos)
    setPrefs(KEPT, { ...board, list: board.list.slice(0, MOST) })
    setBadge(board.list.length)
    page.sendEvent('updateTDRM', { tdlen: board.list.length })
  }

  async function readProject(isNewest: () => boolean) {
    const { ret } = await http.form<MyTodoItem[]>('Api/workflow/getMyTodo', { workflowId: workflowId!() })
    if (!isNewest()) return
    isOld.value = !succeeded(ret)
    if (isOld.value) return
    const todos = rowsFrom(ret!.data ?? [], todoInProject)
    await knowUsers(todos)
    if (isNewest()) all = todos
  }

  const read = () => {
    reading = (workflowId ? readProject : readAll)(newest())
  }

  const list = pagedList<Todo>(async ({ page: number }, { kind }) => {
    await reading
    if (!all) return
    const found = kind ? all.filter(COUNTERS[kind - 1].holds) : all.slice(0, MOST)
    const first = (number - 1) * STEP
    return {
      list: found.slice(first, first + STEP),
      total: kind ? found.length : all.length,
      totalPage: Math.ceil(found.length / STEP),
    }
  })

  function reload() {
    read()
    return list.refresh()
  }

  const kept = !workflowId && getPrefs(KEPT)
  if (kept) {
    show(kept)
    list.ask('refresh').then(reload)
  }

  return {
    ...list,
    counts,
    isOld,
    reload,
    refresh: reload,
    ask(trigger: Trigger, given?: Partial<Terms>) {
      if (trigger === 'refresh') read()
      return list.ask(trigger, given)
    },
    /** Shows only the cards of a counter, from 1; selecting it again shows all. */
    filter: (counter: number) => list.ask('kind', { kind: counter === list.state.terms.kind ? 0 : counter }),
    /** Removes a card after its action. */
    drop(todo: Todo) {
      all = all?.filter(({ id }) => id !== todo.id)
      list.remove(todo.id)
    },
  }
}

import { computed, proxyRefs, ref } from 'vue'
import { useLoaded } from '@/business/loaded'
import { setBadge } from '@/host/device'
import type { Page } from '@/kit/page'
import { getColleagues, getPartners, getPrefs, setPrefs } from '@/kit/prefs'
import { listOf } from '@/kit/reply'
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

interface Board {
  todos: Todo[]
  counts: ToDoStatistical
  /** What the phone keeps for starting offline. */
  kept?: BoardData
}

/** The number of cards rendered per step. */
const STEP = 10
const MOST = 300

const boardOf = ({ list, statistical }: BoardData): Board => ({
  todos: rowsFrom(list, todoOf),
  counts: { ...statistical, allTodoNum: list.length },
  kept: { list: list.slice(0, MOST), statistical },
})

/**
 * The cards of a to-do board, as a list for `CardList`. All are loaded at once, so that counters filter without a
 * request. The last known cards are shown until newer ones arrive; `isOld` is true if loading has failed.
 */
export function useBoard(page: Page, workflowId?: () => WorkflowId) {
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

  async function ofUser() {
    const reply = await page.ajaxGet<Partial<BoardData>>('Api/workBench/getToDoByUser', {}, { plain: true })
    return reply && boardOf({ list: reply.data?.list || [], statistical: reply.data?.statistical || {} })
  }
  async function ofProject(workflowId: WorkflowId) {
    const found = await listOf(
      page.ajaxPostForm<MyTodoItem[]>('Api/workflow/getMyTodo', { workflowId }, { silent: true }),
    )
    return found && { todos: rowsFrom(found, todoInProject), counts: {} }
  }

  const known = !workflowId && getPrefs('toDoByUser')
  const { data, loading, failed, load } = useLoaded<Board>(
    async () => {
      const found = await (workflowId ? ofProject(workflowId()) : ofUser())
      if (found) await knowUsers(found.todos)
      return found
    },
    {
      known: known ? boardOf(known) : undefined,
      accept({ kept, todos }) {
        if (!kept || !page.isOpen()) return
        setPrefs('toDoByUser', kept)
        setBadge(todos.length)
        page.sendEvent('updateTDRM', { tdlen: todos.length })
      },
    },
  )

  /** The selected counter, from 1. */
  const counter = ref(0)
  /** The number of cards to render. */
  const limit = ref(STEP)
  const found = computed(() => {
    const todos = data.value?.todos ?? []
    return counter.value ? todos.filter(COUNTERS[counter.value - 1].holds) : todos.slice(0, MOST)
  })
  const terms = computed(() => ({ filter: {}, search: '', kind: counter.value }))
  const state = proxyRefs({
    rows: computed(() => found.value.slice(0, limit.value)),
    total: computed(() => data.value && (counter.value ? found.value : data.value.todos).length),
    isComplete: computed(() => limit.value >= found.value.length),
    loading: computed(() => loading.value && 'first'),
    failed: computed(() => failed.value && !data.value),
    terms,
    shownTerms: terms,
    outdated: false,
  })

  return {
    state,
    counts: computed(() => data.value?.counts ?? {}),
    isOld: computed(() => failed.value && !!data.value),
    refresh: load,
    ask: load,
    async more() {
      if (!state.isComplete) limit.value += STEP
    },
    /** Shows only the cards of a counter, from 1; selecting it again shows all. */
    filter(selected: number) {
      counter.value = selected === counter.value ? 0 : selected
      limit.value = STEP
    },
    /** Shows the result of an action before the board has loaded again: a changed to-do, or that it is done. */
    update({ id }: Todo, changes?: Partial<Todo>) {
      const todos = data.value!.todos.flatMap((todo) =>
        todo.id === id ? (changes ? { ...todo, ...changes } : []) : todo,
      )
      data.value = { ...data.value!, todos }
    },
  }
}

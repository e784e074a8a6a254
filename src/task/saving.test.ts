// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { useForm } from '@/business/form/useForm'
import type { Field, Values } from '@/fields/field'
import type { Page } from '@/kit/page'
import { setPrefs } from '@/kit/prefs'
import { useSaving } from './saving'
import type { TaskDetail, TaskParam } from './taskDetail'

const field = (key: string): Field => ({ key, kind: 'text', label: key })
const [title, place] = [field('taskContent'), field('place')]
const date = (key: string): Field => ({ key, kind: 'date', label: key, withTime: true })
const [start, end] = [date('plannedStart'), date('plannedEnd')]
const files: Field = { key: 'files', kind: 'files', label: 'files' }
const fields = [title, place, start, end, files]

/** The task on the server, and the requests that wait for a reply. */
let stored: Values
let requests: { body: Values; reply: (code: number) => void; lose: () => void }[]
// Each test starts with the same stored task, no waiting requests and empty local storage, so that
// nothing is carried over from the one before.
beforeEach(() => {
  localStorage.clear()
  setPrefs('userId', 1)
  // Callbacks for the next frame are dropped and never run.
  vi.stubGlobal('requestAnimationFrame', () => {})
  stored = { taskContent: '测试', place: '', startDate: '2024-06-17 09:00', endDate: '2024-06-18 18:00' }
  requests = []
  // A request stays pending until the test calls `reply` or `lose`, which lets a test change
  // fields while a save is running.
  vi.spyOn(globalThis, 'fetch').mockImplementation(
    (_, init) =>
      new Promise((resolve, reject) => {
        const body = JSON.parse(String(init?.body))
        // Without the ids, the expected bodies below contain just the changed data.
        delete body.id
        delete body.projectId
        // The HTTP status is 200 even for a refusal. Only `code` in the body tells the two apart.
        const reply = (code: number) => resolve(Response.json({ code, msg: code === 200 ? '修改成功' : '内容有误' }))
        requests.push({ body, reply, lose: () => reject(new Error()) })
      }),
  )
})

/**
 * Opens the task as a page would, with a new form. A second call within a test acts like opening
 * the page again, because both forms use the key `task 1` and the same `stored`.
 */
async function opened() {
  const toast = vi.fn()
  const confirmed = vi.fn(async () => true)
  const page = {
    pageParam: { id: 1, projectId: 2 },
    toast,
    confirmed,
    sendEvent: () => {},
    onEnd: () => {},
    trackUnsavedInput: () => {},
    unanswered: ref(false),
    // An open page makes a successful save refresh the form instead of reloading other pages.
    isOpen: () => true,
    busy: (work: Promise<unknown>) => work,
    saving: (work: Promise<unknown>) => work,
  } as unknown as Page<TaskParam>
  // Copies `stored` at the time of the call and adds the dates under the names that the form uses.
  // Later changes to `stored` reach the form only through another load.
  const load = async () => {
    const values = { ...stored, plannedStart: stored.startDate, plannedEnd: stored.endDate }
    return { fields, values, node: { id: 3 }, title } as unknown as TaskDetail
  }
  const form = useForm(page, load, 'task 1')
  const saving = useSaving(page, { ...form, refresh: form.loaded.load, update: form.loaded.load })
  await form.loaded.load()
  return {
    form,
    saving,
    /** What fields say, without empty texts. */
    errors: () => Object.fromEntries(Object.entries(form.errors.value).filter(([, reason]) => reason)),
    toast,
    confirmed,
    /** Fills in a field and leaves it. */
    async enter(field: Field, value: unknown) {
      // Watchers get a turn between the input and the save, as they would when a user types and
      // then leaves the field.
      form.set(field, value)
      await nextTick()
      saving.settle(field)
    },
    /** Replies to the next request, and returns its content. */
    async reply(code: number) {
      // Saves are queued in promises, so a request may not exist yet when a test wants to answer
      // it.
      await vi.waitFor(() => expect(requests).not.toHaveLength(0))
      const { body, reply } = requests.shift()!
      // Stored before the reply, because a successful save loads the task again and must find the
      // new data.
      if (code === 200) Object.assign(stored, body)
      reply(code)
      return body
    },
  }
}

test('a field that is changed again during its save is saved again', async () => {
  const task = await opened()
  await task.enter(title, '测试一')
  await vi.waitFor(() => expect(requests).toHaveLength(1))
  // The first request is still open here, so this value waits in the queue of its field and is
  // sent after the reply.
  await task.enter(title, '测试一二')
  expect(await task.reply(200)).toEqual({ taskContent: '测试一' })
  expect(await task.reply(200)).toEqual({ taskContent: '测试一二' })
})

test('a text that is changed back after a save without a reply is stored', async () => {
  const task = await opened()
  await task.enter(place, '深圳')
  await vi.waitFor(() => expect(requests).toHaveLength(1))
  // The server has stored the text although its reply gets lost, so the form's last confirmed
  // value, an empty text, is out of date.
  stored.place = '深圳'
  requests.shift()!.lose()
  await vi.waitFor(() => expect(task.errors()).toEqual({ place: '没有收到回复' }))
  await task.enter(place, '')
  // The empty text equals the last confirmed value but is sent nevertheless, as the lost attempt
  // may have changed the server's.
  expect(await task.reply(200)).toEqual({ place: '' })
  await vi.waitFor(() => expect(task.form.isChanged.value).toBe(false))
  // The user was not asked: the 深圳 found on the server is their own attempt, not a change by
  // somebody else.
  expect([task.errors(), task.confirmed.mock.calls]).toEqual([{}, []])
})

test('a file that is removed before the task has loaded again is also removed on the server', async () => {
  const task = await opened()
  const file = { dicKey: 'a.pdf', dicValue: 'a.pdf', fieldCode: 'files' }
  await task.enter(files, [file])
  await vi.waitFor(() => expect(requests).toHaveLength(1))
  await task.enter(files, [])
  // The server gives the file an id that the form learns from the next load. The removal has to
  // wait for it, since it names the file by this id.
  stored.files = [{ ...file, id: 7 }]
  await task.reply(200)
  expect(await task.reply(200)).toEqual({ bizAttachmentVoList: [{ ...file, id: 7 }] })
})

test('fields do not wait for each other, and a refused one is only sent again on purpose', async () => {
  const task = await opened()
  await task.enter(title, '???')
  await task.enter(place, '深圳')
  await vi.waitFor(() => expect(requests).toHaveLength(2))
  expect([await task.reply(500), await task.reply(200)]).toEqual([{ taskContent: '???' }, { place: '深圳' }])
  await vi.waitFor(() => expect(task.form.saved.value.place).toBe('深圳'))
  expect(task.errors()).toEqual({ taskContent: '内容有误' })
  await task.enter(place, '东莞')
  expect(await task.reply(200)).toEqual({ place: '东莞' })
  // The refused title is not sent along with 东莞, because each field has its own queue and the
  // title was not completed again.
  expect(requests).toEqual([])
  const done = task.saving.saveRest()
  expect(await task.reply(200)).toEqual({ taskContent: '???' })
  await done
})

test('dates that both move are sent in an order in which the end never comes before the start', async () => {
  // The task starts with June 17 to 18. The first move goes forward, so the end must be stored
  // first, and the second goes back, so the start must be.
  const moves: [startDay: string, endDay: string, first: string][] = [
    ['2024-06-24 09:00', '2024-06-25 18:00', 'endDate'],
    ['2024-06-17 09:00', '2024-06-18 18:00', 'startDate'],
  ]
  const task = await opened()
  for (const [startDay, endDay, first] of moves) {
    // The server refuses the start unless it is moved backward.
    await task.enter(start, startDay)
    await vi.waitFor(() => expect(requests).toHaveLength(1))
    await task.enter(end, endDay)
    // Moving forward, the start was sent alone and refused, since June 24 is after the stored end
    // of June 18. It is tried again after the end has been stored.
    if (first === 'endDate') expect(await task.reply(500)).toEqual({ startDate: `${startDay}:00` })
    expect(Object.keys(await task.reply(200))).toEqual([first])
    await task.reply(200)
    await vi.waitFor(() => expect(task.form.isChanged.value).toBe(false))
  }
  // Here the end fails first and is still due when the start follows. Both are then sent, with the
  // end ahead, as July 1 would be after the stored end.
  await task.enter(end, '2024-07-02 18:00')
  await task.reply(500)
  await task.enter(start, '2024-07-01 09:00')
  expect(await task.reply(200)).toEqual({ endDate: '2024-07-02 18:00:00' })
  expect(await task.reply(200)).toEqual({ startDate: '2024-07-01 09:00:00' })
})

test('restored input is only sent when the user decides so, who is asked about newer texts of others', async () => {
  const before = await opened()
  // Set without `settle`, so the text is kept as a draft but no request is sent.
  before.form.set(place, '三楼实验室')
  await nextTick()
  // Another user changes the same field before the task is opened again.
  stored.place = '二楼'
  const task = await opened()
  expect(task.errors()).toEqual({ place: '尚未保存' })
  await task.enter(title, '测试一')
  expect(await task.reply(200)).toEqual({ taskContent: '测试一' })
  // Saving the title leaves the restored text alone, which waits for `saveRest`.
  expect(requests).toEqual([])

  const done = task.saving.saveRest()
  expect(await task.reply(200)).toEqual({ place: '三楼实验室' })
  await done
  // The question quotes the other user's text. `confirmed` answers yes, so the user's own text has
  // been sent.
  expect(task.confirmed).toHaveBeenCalledWith(expect.objectContaining({ msg: expect.stringContaining('二楼') }))
  expect(task.errors()).toEqual({})
})

// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import type { Field } from '@/fields/field'
import type { useForm } from '@/business/form/useForm'
import type { Page } from '@/kit/page'
import { useSaving } from './saving'
import type { TaskDetail, TaskParam } from './taskDetail'

const field = (key: string): Field => ({ key, kind: 'text', label: key })
const [title, place] = [field('taskContent'), field('place')]

/** An open task, and a server that replies as soon as `reply` is called. */
function opened() {
  const state = { taskContent: '', place: '' }
  const form = { saved: { value: state }, values: { value: state }, loaded: { load: vi.fn() } }
  const requests: { body: object; reply: (code: number) => void }[] = []
  vi.spyOn(globalThis, 'fetch').mockImplementation(
    (_, init) =>
      new Promise((resolve) => {
        const { taskContent, place } = JSON.parse(String(init?.body))
        const reply = (code: number) => resolve(Response.json({ code, msg: code === 200 ? '修改成功' : '标题有误' }))
        requests.push({ body: { taskContent, place }, reply })
      }),
  )
  const page = { pageParam: { id: 1, projectId: 2 }, toast: vi.fn(), sendEvent: () => {}, blurInput: () => {} }
  const saving = useSaving(
    page as unknown as Page<TaskParam>,
    form as unknown as ReturnType<typeof useForm<TaskDetail>>,
  )
  return {
    saving,
    page,
    /** Fills in a field and leaves it. */
    enter(field: Field, text: string) {
      form.values.value = { ...form.values.value, [field.key]: text }
      saving.settle(field)
    },
    /** Replies to the next request, and returns its content. */
    async reply(code: number) {
      await vi.waitFor(() => expect(requests).not.toHaveLength(0))
      const { body, reply } = requests.shift()!
      reply(code)
      return body
    },
  }
}

test('a field that is changed again during its save is saved again', async () => {
  const task = opened()
  task.enter(title, '测试')
  await vi.waitFor(() => expect(fetch).toHaveBeenCalled())
  task.enter(title, '测试电源')
  expect(await task.reply(200)).toEqual({ taskContent: '测试' })
  expect(await task.reply(200)).toEqual({ taskContent: '测试电源' })
})

test('a refused field does not keep the others from being saved', async () => {
  const task = opened()
  task.enter(title, '???')
  expect(await task.reply(500)).toEqual({ taskContent: '???' })
  await vi.waitFor(() => expect(task.saving.errors.value.taskContent).toBe('标题有误'))
  task.enter(place, '深圳')
  expect(await task.reply(500)).toEqual({ taskContent: '???' })
  expect(await task.reply(200)).toEqual({ place: '深圳' })
  await vi.waitFor(() => expect(task.saving.errors.value).toEqual({ taskContent: '标题有误', place: '' }))
  expect(task.page.toast).toHaveBeenLastCalledWith('标题有误')
})

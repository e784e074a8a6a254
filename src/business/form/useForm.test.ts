// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import type { Field, Values } from '@/fields/field'
import type { Page } from '@/kit/page'
import { setPrefs } from '@/kit/prefs'
import { useForm } from './useForm'

const text = (key: string): Field => ({ key, kind: 'text', label: key })
const fields = [text('reason'), text('result')]

/** What the user has read, and what they answer to every question. */
const told: unknown[] = []
let answer: string
/** What the server has stored. */
let stored: { fields: Field[]; values: Values }

const page = {
  busy: (work: Promise<unknown>) => work,
  toast: (said: string) => void told.push(said),
  confirm: async ({ msg }: { msg?: string }) => void told.push(msg),
  confirmed: async ({ msg }: { msg?: string }) => (told.push(msg), answer === 'yes'),
  onEnd: () => {},
  holdsInput: () => {},
} as unknown as Page

async function opened() {
  const form = useForm(page, async () => stored, undefined, 'test')
  await form.loaded.load()
  return form
}
const write = async (form: Awaited<ReturnType<typeof opened>>, key: string, value: string) => {
  form.set(text(key), value)
  await nextTick()
}

beforeEach(() => {
  localStorage.clear()
  setPrefs('userId', 1)
  vi.stubGlobal('requestAnimationFrame', () => {})
  told.length = 0
  answer = 'yes'
  stored = { fields, values: { reason: '急', result: '' } }
})

test('before a save, what others have stored meanwhile is merged and shown', async () => {
  const form = await opened()
  await write(form, 'result', '合格')
  stored = { fields, values: { reason: '不急', result: '' } }
  expect(await form.mergeOtherChanges()).toBe(true)
  expect(form.values.value).toEqual({ reason: '不急', result: '合格' })
  expect(told).toEqual([])

  stored = { fields, values: { reason: '不急', result: '返工' } }
  answer = 'no'
  expect(await form.mergeOtherChanges()).toBe(false)
  expect(form.values.value.result).toBe('合格')
  expect(told).toEqual([expect.stringContaining('result：返工')])
})

test('a field that was closed meanwhile shows what is stored, and the user reads what was not saved', async () => {
  const form = await opened()
  await write(form, 'result', '合格')
  stored = { fields: fields.map((field) => ({ ...field, fixed: true })), values: { reason: '急', result: '返工' } }
  expect(await form.mergeOtherChanges()).toBe(false)
  expect(form.values.value).toEqual(stored.values)
  expect(form.isChanged.value).toBe(false)
  expect(told).toEqual([expect.stringContaining('result：合格')])
})

test('a restored draft holds only what this user has changed', async () => {
  await write(await opened(), 'result', '合格')
  stored = { fields, values: { reason: '不急', result: '' } }
  const restored = await opened()
  expect(restored.values.value).toEqual({ reason: '不急', result: '合格' })
  expect(told).toEqual(['已恢复上次未提交的内容'])

  // Dropped on purpose, it does not come back with the next reading.
  await write(restored, 'result', '')
  await restored.loaded.load()
  expect(restored.values.value.result).toBe('')
})

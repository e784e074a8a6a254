// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import type { Field, Values } from '@/fields/field'
import FormFields from '@/fields/FormFields.vue'
import { providePage } from '@/host/hostPage'
import { startPage } from '@/host/openPages'
import { unansweredChanges } from '@/kit/changes'
import type { Page } from '@/kit/page'
import { setPrefs } from '@/kit/prefs'
import { Refusal } from '@/kit/requests'
import { useForm } from './useForm'

const text = (key: string): Field => ({ key, kind: 'text', label: key })
const fields = [text('reason'), text('result')]

/** The messages shown to the user, and the user's answer to every question. */
const messages: unknown[] = []
let answer: string
/** What happens while the user reads a question. */
let whileAsked: () => void
/** The record on the server. */
let stored: { fields: Field[]; values: Values; isNew?: boolean }
/** Why the server does not return it any more. */
let refusal: string

const page = {
  saving: (work: Promise<unknown>) => work,
  toast: (said: string) => void messages.push(said),
  // Resolves to `undefined`, which `mayRestore` takes as consent because it is not '重新填写'.
  // `answer` has no influence here.
  confirm: async ({ msg }: { msg?: string }) => void messages.push(msg),
  // The order matters: the question is recorded, then `whileAsked` may change the record, and
  // `answer` is read last.
  confirmed: async ({ msg }: { msg?: string }) => (messages.push(msg), whileAsked(), answer === 'yes'),
  // Never calls back, so a form is not closed at the end of its use and its draft stays. That
  // makes a second `opened()` act like a reload of the app.
  onEnd: () => {},
  trackUnsavedInput: () => {},
  blurInput: () => {},
  unanswered: ref(false),
  isOpen: () => true,
} as unknown as Page

/**
 * Opens a form and waits for its first load. `refusal` and `stored` are read at each load, so a
 * test changes the server by assigning them. All these forms share the draft name 'test' and thus
 * count as the same record.
 */
async function opened() {
  const load = async () => {
    if (refusal) throw new Refusal(refusal)
    return { ...stored }
  }
  const form = useForm(page, load, 'test')
  await form.loaded.load()
  return form
}
const write = async (form: Awaited<ReturnType<typeof opened>>, key: string, value: string) => {
  form.set(text(key), value)
  // Lets the watchers run, among them the one that stores the draft.
  await nextTick()
}

beforeEach(() => {
  localStorage.clear()
  // Must be set before a form is opened, because the id becomes part of the draft's key.
  setPrefs('userId', 1)
  vi.stubGlobal('requestAnimationFrame', () => {})
  messages.length = 0
  answer = 'yes'
  whileAsked = () => {}
  refusal = ''
  stored = { fields, values: { reason: '急', result: '' } }
})

test('before a save, changes by other users are merged and shown', async () => {
  const form = await opened()
  await write(form, 'result', '合格')
  // The other user changed `reason`, this one `result`. The changes do not overlap, so they are
  // merged without a question.
  stored = { fields, values: { reason: '不急', result: '' } }
  expect(await form.mergeOtherChanges()).toBe(true)
  expect(form.values.value).toEqual({ reason: '不急', result: '合格' })
  expect(messages).toEqual([])

  // Now both have changed `result`. Declining the question stops the save and leaves the user's
  // text in the form.
  stored = { fields, values: { reason: '不急', result: '返工' } }
  answer = 'no'
  expect(await form.mergeOtherChanges()).toBe(false)
  expect(form.values.value.result).toBe('合格')
  expect(messages).toEqual([expect.stringContaining('result：返工')])

  answer = 'yes'
  stored = { fields, values: { reason: '不急', result: '报废' } }
  // `reason` changes while the question about `result` is open. The merge must include this later
  // state as well, or the save would overwrite '很急' with '不急'.
  whileAsked = () => {
    stored = { fields, values: { reason: '很急', result: '报废' } }
  }
  expect(await form.mergeOtherChanges()).toBe(true)
  expect(form.values.value).toEqual({ reason: '很急', result: '合格' })
})

test('a stored value that no longer fits its field does not prevent changes to others', async () => {
  const amount: Field = { key: 'amount', kind: 'number', label: '数量' }
  stored = { fields: [...fields, amount], values: { amount: '约三万' } }
  const form = useForm(page, async () => ({ ...stored, isStored: true as const }))
  await form.loaded.load()
  // The text is no valid number, but it is what the server holds, so the check passes. The same
  // kind of text entered by the user fails below.
  expect(await form.check()).toBe(true)
  form.set(amount, '约五万')
  expect(await form.check()).toBe(false)
})

test('a row that is added after a failed check shows no errors before the next one', async () => {
  const name: Field = { ...text('name'), required: true }
  const items: Field = { key: 'items', kind: 'rows', label: '明细', fields: [name] }
  const question: Field = { key: 'urgent', kind: 'answer', label: '加急', fields: [{ ...name, key: 'why' }] }
  stored = { fields: [items, question], values: {} }
  const form = await opened()
  const element = document.createElement('div')
  const hostPage = startPage({ winName: 'form', frameName: '', page: '', pageParam: {}, reload: () => {} })
  // The render function reads `form.shown.value`, so the fields are drawn again when the state of
  // the form changes.
  createApp({ setup: () => (providePage(hostPage), () => h(FormFields, form.shown.value)) }).mount(element)
  const errors = async () => (await nextTick(), element.querySelectorAll('[role=alert]').length)
  // The elements are awaited from left to right: errors before the check, its result, errors after
  // it.
  expect([await errors(), await form.check(), await errors()]).toEqual([0, false, 1])
  form.set(
    items,
    [1, 2].map((id) => ({ id, values: {} })),
  )
  form.set(question, '1')
  // New rows and the answered question leave the count at 1 until the next check. That one finds
  // three gaps: `name` in both rows and `why`.
  expect([await errors(), await form.check(), await errors()]).toEqual([1, false, 3])
})

test('a field that became read-only shows the stored value, and the user is told what was not saved', async () => {
  // Declines the offer to copy the lost input, so `tellLost` does not use the clipboard.
  answer = 'no'
  const form = await opened()
  await write(form, 'result', '合格')
  // It has not arrived, so the form does not say that it was saved.
  form.noteAttempt()
  stored = { fields: fields.map((field) => ({ ...field, readOnly: true })), values: { reason: '急', result: '返工' } }
  expect(await form.mergeOtherChanges()).toBe(false)
  // The user can no longer edit the field, so '返工' replaces '合格' and nothing counts as changed.
  expect(form.values.value).toEqual(stored.values)
  expect(form.isChanged.value).toBe(false)
  expect(messages).toEqual([expect.stringContaining('result：合格')])
})

test("a restored draft contains only the user's own changes", async () => {
  await write(await opened(), 'result', '合格')
  stored = { fields, values: { reason: '不急', result: '' } }
  const restored = await opened()
  // In the draft, `reason` equals its initial value '急', so it is no input of the user and the
  // server's '不急' is taken. `result` differs from its initial value and is restored.
  expect(restored.values.value).toEqual({ reason: '不急', result: '合格' })
  expect(messages).toEqual(['已恢复上次未提交的内容'])

  // The next reload does not restore input that was dropped on purpose.
  await write(restored, 'result', '')
  await restored.loaded.load()
  expect(restored.values.value.result).toBe('')
})

test('input outlives a reload, even if the server no longer returns the record', async () => {
  const form = await opened()
  await write(form, 'result', '合格')
  stored = { fields, values: { reason: '不急', result: '' } }
  await form.loaded.load()
  refusal = '您没有查看此条数据的权限'
  await form.loaded.load()
  // While there is unsaved input, a refusal leaves the loaded record and the input in place. Once
  // the input is removed, the same refusal takes effect.
  expect([!!form.loaded.data.value, form.values.value]).toEqual([true, { reason: '不急', result: '合格' }])

  await write(form, 'result', '')
  await form.loaded.load()
  expect([form.loaded.data.value, form.loaded.refusal.value]).toEqual([undefined, refusal])
})

test('input that was stored without a reply is not unsaved, and no change of another user', async () => {
  const form = await opened()
  await write(form, 'result', ' 合格 ')
  // The work resolves to `undefined`, as after a lost reply, so the attempt stays noted as
  // possibly stored.
  const save = form.saving(async () => {})
  await save()
  // The server trims texts.
  stored = { fields, values: { reason: '急', result: '合格' } }
  await write(form, 'reason', '不急')
  expect(await form.mergeOtherChanges()).toBe(true)
  // The stored '合格' is recognised as the sent ' 合格 ', so no question is asked and the form takes
  // the trimmed text.
  expect([form.values.value, messages]).toEqual([{ reason: '不急', result: '合格' }, []])

  await save()
  stored = { fields, values: { reason: '不急', result: '合格' } }
  // Both values are now on the server. The load shows that the attempt has arrived, and the user
  // is told so.
  await form.loaded.load()
  expect([form.isChanged.value, messages]).toEqual([false, ['填写的内容已保存']])
})

test('what the user has stored from another window of the record is no change of another user', async () => {
  const [first, second] = [await opened(), await opened()]
  await write(second, 'result', '合格')
  await second.saving(async () => {})()
  stored = { fields, values: { reason: '急', result: '合格' } }
  second.begin(stored.values)
  // The first form started from an empty `result` and finds '合格' on the server, which would look
  // like a conflict. It knows that value from the broadcast of the second form's save.
  await write(first, 'result', '返工')
  expect(await first.mergeOtherChanges()).toBe(true)
  expect([first.values.value.result, messages]).toEqual(['返工', []])
})

test('after a save without a reply, the original value is a change like any other', async () => {
  const form = await opened()
  const sent: unknown[] = []
  // Records the values of the changed fields at each save and returns nothing, so each save
  // remains unanswered.
  const save = form.saving(async () => void sent.push(form.changedFields().map(({ key }) => form.values.value[key])))
  await write(form, 'result', '合格')
  await save()
  unansweredChanges.value++
  stored = { fields, values: { reason: '急', result: '合格' } }
  await write(form, 'result', '')
  // The field is back at its initial '', yet the server may hold '合格' from the lost save.
  // Comparing with the initial value alone would leave the user's correction unsent.
  expect(form.isChanged.value).toBe(true)
  await save()
  expect([sent, messages]).toEqual([[['合格'], ['']], []])
})

test("input that was stored while the app was reloaded is no other user's change, although it has changed since", async () => {
  const form = await opened()
  await write(form, 'result', '合格')
  await form.saving(async () => {})()
  await write(form, 'result', '合格，已复测')
  stored = { fields, values: { reason: '急', result: '合格' } }
  // This form was not there when '合格' was sent and cannot have heard the broadcast. The attempts
  // stored with the draft still hold that value.
  const restored = await opened()
  // Removes the message about the restored draft, so that only those of the merge are compared.
  messages.length = 0
  expect(await restored.mergeOtherChanges()).toBe(true)
  expect([restored.values.value.result, messages]).toEqual(['合格，已复测', []])
})

test('a new form is remembered after a save without a reply, also if the user sent what it had proposed', async () => {
  stored.isNew = true
  const form = await opened()
  // Nothing was written, so the values equal the proposed ones. The attempt itself has to be the
  // reason to keep the draft.
  form.noteAttempt()
  page.unanswered.value = true
  await nextTick()
  // The app is reloaded.
  Object.assign(page, { unanswered: ref(false) })
  // The new ref starts as false, and the first form still watches the old one. The expected true
  // can therefore only come from the draft.
  await opened()
  expect([page.unanswered.value, messages]).toEqual([true, [expect.stringContaining('内容可能已经保存')]])
  // `page` is shared by all tests and `beforeEach` does not reset this ref.
  page.unanswered.value = false
})

test('an outdated reply changes nothing in the form', async () => {
  // Collects the resolvers, so the test decides the order of the replies: the second load is
  // answered first, and the late reply to the first must be ignored.
  const replies: ((start: typeof stored) => void)[] = []
  const form = useForm(page, () => new Promise<typeof stored>((resolve) => replies.push(resolve)))
  const loads = [form.loaded.load(), form.loaded.load()]
  replies[1](stored)
  await loads[1]
  replies[0]({ fields, values: { reason: '不急', result: '返工' } })
  await loads[0]
  expect([form.values.value, form.saved.value]).toEqual([stored.values, stored.values])
})

test('leaving a form that has not loaded keeps the draft', async () => {
  await write(await opened(), 'result', '合格')
  const left: (() => void)[] = []
  // `loaded.load()` is not called, so this form has not read the draft. Its callbacks for leaving
  // must not remove input that it never showed.
  useForm({ ...page, onEnd: (fn: () => void) => left.push(fn) } as unknown as Page, async () => stored, 'test')
  left.forEach((leave) => leave())
  expect((await opened()).values.value.result).toBe('合格')
})

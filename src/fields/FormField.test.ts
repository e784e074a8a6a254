// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { createApp, h, nextTick, shallowRef, unref, type ShallowRef } from 'vue'
import { dialogs } from '@/host/dialogs'
import { providePage } from '@/host/hostPage'
import { startPage } from '@/host/openPages'
import { openWin, windows } from '@/host/windows'
import { answerField } from '@/kit/answers'
import { setPrefs } from '@/kit/prefs'
import { MASK } from '@/shared/masks'
import { CUSTOMERS } from '@/shared/modules'
import { writeAddress } from './address'
import { LOADED, type Address, type Field, type FieldKind, type Values } from './field'
import FormFields from './FormFields.vue'
import { firstError } from './kinds'
import { readForm, templateField } from './templateFields'
import { withValue } from './values'

/**
 * The page that all the forms belong to. Its winName is the one that answerField is given below,
 * which is how a picker's answer gets back to the form.
 */
const opener = startPage({ winName: 'form', frameName: '', page: 'form', pageParam: {}, reload: () => {} })

/** Renders a form with these fields. */
function open(given: Field[] | ShallowRef<Field[]>, start: Values = {}) {
  // Windows and dialogs pile up over the tests, as afterEach does not clear them. That is why the
  // tests look at the last one.
  openWin('form')
  // A shallowRef only notices that the whole object was replaced, so changes have to assign a new
  // one, as onSet does.
  const values = shallowRef(start)
  const committed: string[] = []
  const element = document.body.appendChild(document.createElement('div'))
  createApp({
    setup: () => {
      providePage(opener)
      return () =>
        h(FormFields, {
          fields: unref(given),
          values: values.value,
          // All the fields are passed, since setting one may clear others that depend on it. They
          // are read at the time of the event because a test may have swapped them.
          onSet: (field: Field, value: unknown) => {
            values.value = withValue(values.value, unref(given), field, value)
          },
          onCommit: ({ key }: Field) => committed.push(key),
        })
    },
  }).mount(element)
  // Returns the first field whose text contains the label, so a label must not occur in the text
  // of an earlier field. Despite the assertion, the result is undefined if there is none, and one
  // test relies on that.
  const row = (label: string) =>
    [...element.querySelectorAll<HTMLElement>('.form-field')].find((field) => field.textContent!.includes(label))!
  return {
    element,
    values,
    committed,
    row,
    // Looks the control up again on each call, since rendering may have replaced it.
    input: (label: string) => row(label).querySelector<HTMLInputElement>('input, textarea')!,
  }
}

/**
 * Replaces the whole text at once, as a paste would. Focus comes first because the fields treat
 * input differently until they lose it.
 */
async function type(input: HTMLInputElement, text: string) {
  input.focus()
  input.value = text
  input.dispatchEvent(new Event('input'))
  await nextTick()
}
/**
 * An element that is not focused ignores blur, so this only has an effect after type.
 */
async function leave(input: HTMLInputElement) {
  input.blur()
  await nextTick()
}

afterEach(() => {
  vi.restoreAllMocks()
  document.body.innerHTML = ''
})

test('input is only corrected and committed when the field loses focus', async () => {
  const { input, values, row, committed } = open([{ key: 'price', kind: 'number', label: '单价', places: 2 }])
  await type(input('单价'), '3.456')
  // While the user types, the text stays as it is and nothing is committed. On leaving, 3.456 is
  // rounded to two places, stored as the text 3.46 and committed once.
  expect([input('单价').value, committed]).toEqual(['3.456', []])
  await leave(input('单价'))
  expect([input('单价').value, values.value.price, committed]).toEqual(['3.46', '3.46', ['price']])

  await type(input('单价'), '三元')
  // An input's value is not part of textContent, so the label alone means that no error is shown
  // yet. After the blur the wrong text stays, for the user to correct.
  expect(row('单价').textContent).toBe('单价')
  await leave(input('单价'))
  expect([input('单价').value, row('单价').textContent]).toEqual(['三元', '单价请输入数字'])
})

test('a stored text keeps its markup until it is edited; new text is trimmed, but not while the user types', async () => {
  // Two blocks become two lines and the entity becomes a plain ampersand, but only on the screen:
  // the stored value must not change just because the form was opened.
  const stored = '<div>低功耗</div><div>R&amp;D</div>'
  const { input, values } = open([{ key: 'goal', kind: 'lines', label: '目标', mayHoldMarkup: true, trimmed: true }], {
    goal: stored,
  })
  expect([input('目标').value, values.value.goal]).toEqual(['低功耗\nR&D', stored])
  // Typed tags are ordinary characters and are kept. Only the stored value loses the outer spaces;
  // trimming the input as well would swallow each space before the next word.
  await type(input('目标'), ' 低功耗 <b>急</b> ')
  expect([input('目标').value, values.value.goal]).toEqual([' 低功耗 <b>急</b> ', '低功耗 <b>急</b>'])
  // A value set from outside must replace the typed text, even though the input still has the
  // focus.
  values.value = { goal: stored }
  await nextTick()
  expect(input('目标').value).toBe('低功耗\nR&D')
})

test('the result of a picker only changes the field that opened it, and clearing it keeps the others', async () => {
  // Both fields use the same picker, so only the id in the window's parameters tells whose answer
  // it is.
  const company = (key: string, label: string): Field => ({ key, kind: 'text', label, picker: 'company' })
  const { row, values } = open([company('a', '甲方'), company('b', '乙方')], { a: '微尔' })
  row('乙方').querySelector('button')!.click()
  await nextTick()
  const { name, pageParam } = windows.at(-1)!
  expect(name).toBe('common_company_search_win')
  const { data } = pageParam as { data: { id: string } }
  // Quotes, a line break and angle brackets must arrive unchanged.
  answerField({ winName: 'form' }, data.id, 'updateVal', '"微尔"\n<电子>')
  await nextTick()
  expect(values.value).toEqual({ a: '微尔', b: '"微尔"\n<电子>' })
  row('乙方').querySelector<HTMLElement>('[aria-label=清空乙方]')!.click()
  // No wait is needed, as onSet replaces the values during the click. toEqual treats an undefined
  // property like a missing one.
  expect(values.value).toEqual({ a: '微尔', b: undefined })
})

test('clearing a region keeps the street', async () => {
  const place: Field = { key: 'place', kind: 'address', label: '收货地址', street: { label: '街道', hint: '' } }
  const { row, input, values } = open([place], { place: { code: '0020', area: '广东省', detail: '' } })
  await type(input('街道'), '科技园路 1 号')
  row('收货地址').querySelector<HTMLElement>('[aria-label=清空收货地址]')!.click()
  // An address is written as code, region and street, separated by commas. With the first two
  // cleared, two commas remain before the street.
  expect(writeAddress(values.value.place as Address)).toBe(',,科技园路 1 号')
})

test("a yes shows the question's fields, and changing the customer clears the previous one's contact", async () => {
  const contact = { id: 3, text: '安晓' }
  const { row, values } = open(
    [
      { key: 'sample', kind: 'answer', label: '需要样品', fields: [{ key: 'num', kind: 'number', label: '数量' }] },
      { key: 'customer', kind: 'text', label: '客户' },
      { key: 'contact', kind: 'relation', label: '联系人', dependsOn: { key: 'customer', query: () => ({}) } },
    ],
    { customer: '甲', contact },
  )
  // The nested field is not rendered at all before the question is answered with yes.
  expect(row('数量')).toBeUndefined()
  const select = row('需要样品').querySelector('select')!
  // Setting the value from code fires no event, so the change has to be dispatched by hand.
  select.value = '1'
  select.dispatchEvent(new Event('change', { bubbles: true }))
  await nextTick()
  expect(row('数量')).toBeDefined()

  // Entering the same customer again is no change and keeps the contact; only a different one
  // clears it.
  await type(row('客户').querySelector('input')!, '甲')
  expect(values.value.contact).toEqual(contact)
  await type(row('客户').querySelector('input')!, '乙')
  expect(values.value.contact).toBeUndefined()
})

test('contacts can be chosen once their company is chosen', async () => {
  const { row, input } = open([
    { key: 'firm', kind: 'text', label: '公司' },
    {
      key: 'contact',
      kind: 'relation',
      label: '联系人',
      source: { path: 'Api/linkman/queryPage' },
      dependsOn: { key: 'firm', query: () => ({}), hint: '请先选择公司' },
    },
  ])
  const contact = () => row('联系人').querySelector('button')!
  expect(contact().textContent).toBe('请先选择公司')
  // The button still opens the selection without a company, but with an empty list of options.
  contact().click()
  await nextTick()
  expect(windows.at(-1)).toMatchObject({ name: 'com_select_win', pageParam: { options: [] } })
  await type(input('公司'), '甲')
  expect(contact().textContent).toBe('请选择')
})

test('masked values of all kinds are read-only, and typed asterisks are text', async () => {
  const kinds: FieldKind[] = [
    'text',
    'number',
    'option',
    'options',
    'date',
    'address',
    'link',
    'switch',
    'files',
    'rows',
  ]
  // All are required, so firstError would report a field if its mask counted as empty.
  const fields = kinds.map((kind): Field => ({ key: kind, kind, label: kind, required: true }))
  const masked = readForm(fields, Object.fromEntries(kinds.map((kind) => [kind, '******'])))
  const { element } = open(fields, masked)
  // Each of the ten kinds shows the mask as plain text, and the whole form contains no control.
  expect([...element.querySelectorAll('.read')].map(({ textContent }) => textContent)).toEqual(
    kinds.map(() => '******'),
  )
  expect([element.querySelector('input, button, select'), firstError(fields, masked)]).toEqual([null, undefined])

  // These asterisks do not pass through readForm. If the field took them for a mask, its input
  // would vanish and the second entry would fail.
  const typed = open([{ key: 'code', kind: 'text', label: '密码' }])
  await type(typed.input('密码'), '******')
  await type(typed.input('密码'), '******a')
  expect([typed.values.value.code, typed.input('密码').value]).toEqual(['******a', '******a'])
})

test('rows can be added and removed, except a stored first row and those of read-only fields', async () => {
  const rivals: Field = {
    key: 'rivals',
    kind: 'rows',
    label: '竞争方案',
    addLabel: '新增竞争方案',
    fields: [{ key: 'model', kind: 'text', label: '型号' }],
  }
  const stored = ['甲', '乙'].map((model, i) => ({ id: i + 1, values: { model } }))
  // Buttons without text, such as those that only have an icon, are left out.
  const buttons = ({ element }: ReturnType<typeof open>) =>
    [...element.querySelectorAll('button')].map(({ textContent }) => textContent.trim()).filter(Boolean)
  // Of two stored rows only the second can be deleted, hence a single delete button.
  expect(buttons(open([rivals], { rivals: stored }))).toEqual(['删除', '新增竞争方案'])
  expect(buttons(open([{ ...rivals, readOnly: true }], { rivals: stored }))).toEqual([])

  const tap = ({ element }: ReturnType<typeof open>, name: string) =>
    [...element.querySelectorAll('button')].find(({ textContent }) => textContent.trim() === name)!.click()
  const form = open([rivals], { rivals: [] })
  tap(form, '新增竞争方案')
  await vi.waitFor(() => expect(form.values.value.rivals).toHaveLength(1))
  // Also after the app was reloaded, when the row comes from the draft.
  const restored = open([rivals], form.values.value)
  // A row that was added but never stored can be deleted even though it is the first.
  tap(restored, '删除')
  dialogs.at(-1)!.answer('确定')
  await vi.waitFor(() => expect(restored.values.value.rivals).toEqual([]))

  // The rows may be loaded again while the user reads the question.
  const reloaded = open([rivals], { rivals: stored })
  tap(reloaded, '删除')
  const added = { id: 3, values: { model: '丙' } }
  // The question was about 乙, at index 1. After reloading, 甲 is at that index and all stored rows
  // are new objects, so the row has to be found by its id: neither the old index nor the old
  // object would remove the right one.
  reloaded.values.value = { rivals: [added, ...structuredClone(stored)] }
  dialogs.at(-1)!.answer('确定')
  await vi.waitFor(() => expect(reloaded.values.value.rivals).toEqual([added, stored[0]]))
})

test('an option with the key 0 can be chosen', async () => {
  // The key 0 is falsy, so a check for truth instead of undefined would treat this choice as none.
  const options = [{ dicKey: 0, dicValue: '无铅' }]
  const { row, values } = open([
    { key: 'option', kind: 'option', label: '工艺', options },
    { key: 'relation', kind: 'relation', label: '类别', options },
  ])
  for (const label of ['工艺', '类别']) {
    row(label).querySelector('button')!.click()
    await nextTick()
    const { refsId } = windows.at(-1)!.pageParam as { refsId: string }
    windows.pop()
    // The answer is routed by refsId, so it arrives although the window is already gone. An option
    // field stores the bare key, a relation the key with its text.
    answerField({ winName: 'form' }, refsId, 'updateValSearch', options[0])
  }
  expect(values.value).toEqual({ option: 0, relation: { id: 0, text: '无铅' } })
})

test('a field offers nothing while the module of its choices is switched off, but still shows its value', async () => {
  const raw = { id: 3, type: '3', label: '客户', fieldCode: 'customerName', options: ['华强', '微尔'] }
  const { row } = open([templateField(raw)!], { 3: '华强' })
  const offered = async () => {
    // Each call opens a new window and removes it again, so the next call cannot count the options
    // of an old one.
    row('客户').querySelector('button')!.click()
    await nextTick()
    return (windows.pop()!.pageParam as { options: unknown[] }).options.length
  }
  setPrefs('menuAuthority', [CUSTOMERS])
  expect(await offered()).toBe(2)
  // The setting changes after the form was rendered, so it has to be read when the button is
  // clicked.
  setPrefs('menuAuthority', [])
  expect([await offered(), row('客户').textContent]).toEqual([0, '客户华强'])
})

test.each([
  [undefined, undefined],
  [true, '2026-03-05'],
] as const)(
  'a date without the time of day is dropped, unless the field may omit the time: %s',
  async (mayOmitTime, kept) => {
    const { row, values } = open([{ key: 'due', kind: 'date', label: '交期', withTime: true, mayOmitTime }])
    row('交期').querySelector('button')!.click()
    dialogs.at(-1)!.answer('确定', '2026-03-05')
    // The time is asked for only after the date was answered. Without this wait, the last dialog
    // could still be the one for the date.
    await vi.waitFor(() => expect(dialogs.at(-1)!.kind).toBe('time'))
    dialogs.at(-1)!.answer()
    // waitFor would not help here: in the first case undefined is expected, which is also the
    // value before the answer, so it would succeed at once.
    await nextTick()
    await nextTick()
    expect(values.value.due).toBe(kept)
  },
)

test('with two customers, the contacts of both are offered, and the second one does not clear the contact', () => {
  const customer = (key: string): Field => ({ key, kind: 'relation', label: key })
  const contact: Field = {
    key: 'contact',
    kind: 'relation',
    label: '联系人',
    source: { path: 'Api/linkman/queryDropDownList' },
    dependsOn: { key: 'buyer', otherKeys: ['user'], query: (id) => ({ id }) },
  }
  const fields = [customer('buyer'), customer('user'), contact]
  const start = { buyer: { id: 3, text: '甲' }, contact: { id: 3, text: '客户3的联系人' } }
  // Adding a second customer where there was none leaves the contact valid, as it may belong to
  // the first. Replacing 4 by 5 clears it, since it could have belonged to 4.
  const second = withValue(start, fields, fields[1], { id: 4, text: '乙' })
  expect(second.contact).toEqual(start.contact)
  expect(withValue(second, fields, fields[1], { id: 5, text: '丙' }).contact).toBeUndefined()

  open(fields, second).row('联系人').querySelector('button')!.click()
  // The first customer makes the main query and the second an additional one, so the contacts of 3
  // and 4 are both requested.
  expect(windows.at(-1)!.pageParam).toMatchObject({
    source: { query: { id: 3 }, otherQueries: [{ id: 4 }] },
    selectedKey: 3,
    selectedText: '客户3的联系人',
  })
})

test('only the stored contact of a customer that the user may not see can be chosen', async () => {
  const dependsOn: Field['dependsOn'] = { key: 'customer', query: (id) => ({ id }) }
  const contact: Field = {
    key: 'contact',
    kind: 'relation',
    label: '联系人',
    source: { path: 'Api/linkman' },
    dependsOn,
  }
  // The masked customer gives no id to query by. The form has no current contact either, so the
  // offered option can only come from the values kept under LOADED.
  const { row } = open([contact], { customer: MASK, [LOADED]: { contact: { id: 3, text: '安晓' } } })
  row('联系人').querySelector('button')!.click()
  await vi.waitFor(() =>
    expect(windows.at(-1)!.pageParam).toMatchObject({ options: [{ dicKey: 3, dicValue: '安晓' }] }),
  )
})

test('a field whose type has changed gets the control of its new type', async () => {
  const photo = (kind: FieldKind) => [{ key: 'photo', kind, label: '现场' }]
  // Passing the ref itself lets the test swap the fields of a form that is already rendered.
  const fields = shallowRef<Field[]>(photo('files'))
  const { row } = open(fields)
  // The key and the label stay the same and only the kind differs, so a control that was reused
  // because of its key would still be the one for files.
  fields.value = photo('images')
  await nextTick()
  expect(row('现场').querySelector('[aria-label=上传图片]')).not.toBeNull()
})

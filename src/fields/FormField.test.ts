// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { createApp, h, nextTick, reactive } from 'vue'
import { providePlace } from '@/host/place'
import { startPlace } from '@/host/places'
import { windows } from '@/host/windows'
import { answerField } from '@/kit/answers'
import { setPrefs } from '@/kit/prefs'
import { fields, FormField } from '.'
import type { ProfileName } from './profiles'
import type { ChildField } from './record'

const place = startPlace({ winName: 'form', frameName: '', page: 'form', pageParam: {}, reload: () => {} })

/** A form of these fields, with their values by label. */
function open(family: ProfileName, records: ChildField[], start: Record<string, unknown> = {}, props = {}) {
  const form = reactive({ records, values: start })
  const element = document.body.appendChild(document.createElement('div'))
  createApp({
    setup: () => {
      providePlace(place)
      return () => form.records.map((attr) => h(FormField, {
        family, attr, value: form.values[attr.label!], writeble: true, ...props, onInput: (value: unknown) => { form.values[attr.label!] = value },
      }))
    },
  }).mount(element)
  const row = (label: string) => [...element.querySelectorAll<HTMLElement>('.form-field')].find((field) => field.textContent!.includes(label))!
  return { ...form, row, input: (label: string) => row(label).querySelector<HTMLInputElement>('input, textarea')! }
}

async function type(input: HTMLInputElement, text: string) {
  input.focus()
  input.value = text
  input.dispatchEvent(new Event('input'))
  await nextTick()
}
async function leave(input: HTMLInputElement) {
  input.dispatchEvent(new Event('change'))
  input.blur()
  await nextTick()
}

afterEach(() => {
  document.body.innerHTML = ''
  vi.unstubAllGlobals()
})

test('what is being written stays as written until the field is left', async () => {
  const { input, values, row } = open('input', [{ label: '单价', type: 8, precision: 2 }, { label: '说明', type: 2 }])
  await type(input('单价'), '3.456')
  expect([input('单价').value, values['单价']]).toEqual(['3.456', '3.46'])
  await leave(input('单价'))
  expect(input('单价').value).toBe('3.46')

  await type(input('单价'), '三元')
  await leave(input('单价'))
  expect([input('单价').value, values['单价'], row('单价').textContent]).toEqual(['', '', '单价请输入数字'])

  await type(input('说明'), ' 两行\n ')
  expect([input('说明').value, values['说明']]).toEqual([' 两行\n ', '两行'])
})

test('a condition of the flow is told when it has changed, not while it is being written', async () => {
  const heard = vi.fn()
  place.listeners.set('update_flows_by_relCondition', new Set([heard]))
  const { input } = open('input', [{ id: 8, label: '金额', type: 8, isRelCondition: '1' }])
  await type(input('金额'), '50000')
  expect(heard).not.toHaveBeenCalled()
  await leave(input('金额'))
  expect(heard).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: 8 }))
})

test('of two fields with one id, the one that asked gets the answer', async () => {
  const company = (label: string): ChildField => ({ id: 10030002, label, type: 1, fieldCode: 'companyName' })
  const { row, values } = open('input', [company('甲方'), company('乙方')])
  row('乙方').querySelector('button')!.click()
  expect(windows.at(-1)).toMatchObject({ name: 'common_company_search_win', pageParam: { winName: 'form', type: 'approvl_add' } })
  answerField({ winName: 'form' }, 10030002, 'updateVal', '"微尔"\n<电子>')
  await nextTick()
  expect(values).toEqual({ 乙方: '"微尔"\n<电子>' })
  expect(row('乙方').querySelector('button')!.textContent).toBe('"微尔"\n<电子>')
})

test('a form of a module replaces stored texts by their keys', async () => {
  setPrefs('addressQueryAll', [{ regionCode: '1005', regionName: '广东省', subordinates: [{ regionCode: '10050006', regionName: '深圳市' }] }])
  const records = [{ label: '状态', fieldType: '3', dictionaryList: [{ dicKey: 'k3', dicValue: '成交' }] }, { label: '地区', fieldType: '4' }]
  const { values, row } = open('generic', records.map((record) => ({ ...record, fieldName: record.label })), { 状态: '成交', 地区: '广东省 深圳市' }, { mode: 0 })
  await nextTick()
  expect(values).toEqual({ 状态: 'k3', 地区: '10050006' })
  expect([row('状态').textContent, row('地区').textContent]).toEqual(['状态成交', '地区广东省深圳市'])
})

test('after a check, required fields ask for what they lack, as long as they lack it', async () => {
  const { input, row } = open('input', [{ label: '事由', type: 1, required: '1' }, { label: '已定', type: 1, required: '1', noEdit: true }], {}, { checked: true })
  expect([row('事由').textContent, row('已定').textContent]).toEqual(['事由请填写事由', '已定'])
  await type(input('事由'), '采购')
  expect(row('事由').textContent).toBe('事由')
})

test('the record chosen last fills the fields below, whichever answer comes last', async () => {
  setPrefs('menuAuthority', ['1003'])
  const replies: Record<string, (name: string) => void> = {}
  vi.stubGlobal('fetch', (url: string) => new Promise((resolve) => {
    replies[url.match(/customer\/(\d+)/)![1]] = (name) => resolve(new Response(JSON.stringify({ code: 200, data: { customerName: name } })))
  }))
  const child: ChildField = reactive({ formCode: 'customerName', fieldType: '1' })
  const { row, values } = open('input', [{ id: 5, label: '客户', type: 1000, businessCode: '1003', showFields: ['customerName'], vfields: [child] }])
  row('客户').querySelector('button')!.click()
  for (const id of [1, 2]) answerField({ winName: 'form' }, 5, 'setNewVal', { id, name: `客户${id}` })
  await vi.waitFor(() => expect(Object.keys(replies)).toEqual(['1', '2']))
  replies[2]('后选的')
  replies[1]('先选的')
  await vi.waitFor(() => expect(child.value).toBe('后选的'))
  await new Promise((resolve) => setTimeout(resolve))
  expect(child.value).toBe('后选的')
  expect(values['客户']).toEqual({ 5: { id: 2, text: '客户2' } })
})

test('the tags of forms place the same fields: a yes opens its group', async () => {
  const attr: ChildField = { label: '需要样品', type: 12, select: '是,否' }
  const taken = vi.fn()
  const element = document.body.appendChild(document.createElement('div'))
  createApp({ setup: () => (providePlace(place), () => h(fields['select-input'], { attr, value: '', onInput: taken })) }).mount(element)
  const select = element.querySelector('select')!
  expect([...select.options].map(({ text }) => text)).toEqual(['请选择', '是', '否'])
  select.value = '是'
  for (const event of ['input', 'change']) select.dispatchEvent(new Event(event, { bubbles: true }))
  expect(taken).toHaveBeenCalledExactlyOnceWith('是')
  expect(attr.expValue).toBe('1')
})

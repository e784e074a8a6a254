// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import type { KindName } from './kinds'
import { pickerOf } from './pickers'
import type { ProfileName } from './profiles'

const take = (kind: KindName, profile: ProfileName, answer: unknown, value: unknown = '', record = {}) =>
  pickerOf(kind, profile, record)!.answer!.take(answer, { profile, record, value, text: '' })

test('what fields take from the answers of pickers', () => {
  const addrInfo = { prov: '广东省', city: ' 深圳市', town: '', addrCode: '10050006', addr: '广东省 深圳市' }
  // Only the region is replaced: the street after the second comma of the old value is kept, and
  // the space before the city is dropped.
  expect(take('address', 'input', { addrInfo }, ',,科技园 1 号').value).toBe('广东省深圳市,10050006,科技园 1 号')
  expect(take('address', 'row', { addrInfo })).toEqual({ value: '10050006', beside: { addr: '广东省 深圳市' } })

  expect(take('option', 'input', { dicKey: '', dicValue: '' }).value).toBe('')
  // The keys are joined in the order of the answer, not sorted.
  expect(take('options', 'view', [{ dicKey: '3', dicValue: 'C' }, { dicKey: '1', dicValue: 'A' }]))
    .toEqual({ value: '3;1' })

  // An id of 0 means that nothing was chosen, so the field is emptied.
  expect(take('relation', 'row', { id: 0, name: '' }).value).toBe('')
  // The title is expected twice beside the value, under both names.
  expect(take('link', 'input', { id: 7, name: 'x' }, undefined, { businessCode: 1022 }))
    .toEqual({ value: { id: 7, text: 'x' }, beside: { businessShowName: 'x', workflowTitleName: 'x' } })
})

test('a firm is looked up, any other text is written', () => {
  expect(pickerOf('text', 'input', { fieldCode: 'companyName' })?.win).toBe('common_company_search_win')
  expect(pickerOf('text', 'input', { fieldCode: 'remark' })).toBeUndefined()
  // The profile decides which field code is looked up: `companyName` for 'input', `customerName`
  // for 'generic'.
  expect(pickerOf('text', 'generic', { fieldCode: 'customerName' })?.win).toBe('common_company_search_win')
  expect(pickerOf('text', 'generic', { fieldCode: 'companyName' })).toBeUndefined()
})

// @vitest-environment happy-dom
import { beforeAll, expect, test } from 'vitest'
import { setPrefs } from '@/kit/prefs'
import { KINDS, kindOf, type KindName } from './kinds'
import { expValueOf, optionsOf } from './options'
import { PROFILES, type ProfileName } from './profiles'
import type { FieldRecord } from './record'

beforeAll(() => {
  setPrefs('menuAuthority', ['1007'])
  setPrefs('addressQueryAll', [{ regionCode: '1005', regionName: '广东省', subordinates: [{ regionCode: '10050006', regionName: '深圳市' }] }])
})

const states = { dictionaryList: [{ dicKey: '100300020003', dicValue: '成交' }, { dicKey: '100300020004', dicValue: '流失' }] }

test('what fills a required field', () => {
  const cases: [KindName, unknown, boolean, FieldRecord?][] = [
    ['text', ' \n', false],
    ['text', '0', true],
    ['number', 0, true],
    ['number', '', false],
    ['option', null, false],
    ['files', [], false],
    ['images', [{}], true],
    ['address', '10050006', true],
    ['address', ',,科技园路 1 号', false],
    ['address', '广东省,1005,', true],
    ['address', '广东省,1005, ', false, { withAdded: 1 }],
    ['link', { id: 0, text: '' }, false],
    ['link', { id: 7, text: '微尔' }, true],
    ['link', '0', false],
    ['switch', '0', true],
  ]
  for (const [kind, value, filled, record = {}] of cases) expect([kind, value, !KINDS[kind].isEmpty(value, record)]).toEqual([kind, value, filled])
})

test('what people read in place of keys and codes', () => {
  const cases: [FieldRecord, unknown, string][] = [
    [{ fieldType: '3', ...states }, 100300020003, '成交'],
    [{ fieldType: 3, ...states }, '流失', '流失'],
    [{ type: '3', select: '是,,否' }, '别的', '别的'],
    [{ type: 11, ...states }, '100300020004;100300020003', '流失;成交'],
    [{ type: 12, options: '有,无' }, '1', '有'],
    [{ type: 12, options: ['有', '无'] }, '无', '无'],
    [{ type: 9, dictionaryList: [{ key: 31, value: '李工' }] }, '31', '李工'],
    [{ type: 4 }, '广东省深圳市,10050006,科技园路 1 号，2 楼', '广东省深圳市 科技园路 1 号，2 楼'],
    [{ type: 4 }, ',,', ''],
    [{ type: 4 }, '10050006', '广东省深圳市'],
    [{ type: 1000 }, { id: 7, text: '<b>微尔</b>' }, '<b>微尔</b>'],
  ]
  for (const [record, value, text] of cases) expect(KINDS[kindOf(record)!].text(value, record)).toBe(text)
})

test('a typed number', () => {
  const read = (text: string, record: FieldRecord = {}, profile: ProfileName = 'input') =>
    KINDS.number.written!.read(text, record, PROFILES[profile])
  expect(['', '-', '.', 'abc', '0', '12.', '-7', '1,200', '１２．５', '12abc'].map((text) => read(text)))
    .toEqual(['', '', '', '', 0, 12, 0, 1200, 12.5, 12])
  expect(read('-7', {}, 'generic')).toBe(-7)
  expect([read('3', { precision: 2 }), read('3.456', { precision: '2' }), read('2.5', { precision: '0' })]).toEqual(['3.00', '3.46', '3'])
  expect(read('1.005', { decimals: 2 })).toBe('1.01')
  expect([read('2.789', { decimalPointNum: 2 }, 'view'), read('2.789', { decimalPointNum: 2 }, 'row')]).toEqual([2.78, '2.79'])
  expect(['02161234567', '123456789012345678'].map((text) => read(text))).toEqual(['02161234567', '123456789012345678'])
})

test('stored markup is taken out only where the web editor writes into the same field', () => {
  const write = (kind: KindName, value: string, profile: ProfileName) => KINDS[kind].written!.write(value, PROFILES[profile])
  expect(write('text', '&LT;B&GT;急件&LT;/B&GT;', 'input')).toBe('急件')
  expect(write('lines', 'a<div>b</div><div>x < 5, y > 3</div>', 'view')).toBe('a\nb\nx < 5, y > 3')
  expect(write('lines', '<div>a</div>', 'generic')).toBe('<div>a</div>')
})

test('a field that draws on a module offers nothing while the module is switched off', () => {
  expect(optionsOf({ fieldCode: 'customerName', select: 'A,B' })).toEqual([])
  expect(optionsOf({ fieldCode: 'productModel', options: [], select: 'A,,B' }).map(({ dicKey }) => dicKey)).toEqual(['A', '', 'B'])
  expect(optionsOf({ dictionaryList: [], options: ['A'] })).toEqual([])
})

test('an extension group opens with its first answer and closes with its second', () => {
  const group = { type: 12, select: '需要,不需要,待定' }
  expect(['需要', '不需要', ''].map((value) => expValueOf(value, group))).toEqual(['1', '0', ''])
  expect(expValueOf('待定', { ...group, expValue: '1' })).toBe('1')
})

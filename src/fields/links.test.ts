// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { setPrefs } from '@/kit/prefs'
import { fillFromProject, fillFromRecord, takeFound } from './links'
import type { ChildField } from './record'

// The first record below holds only the code 1005, so the name 广东省 expected for it has to come
// from this list.
setPrefs('addressQueryAll', [{ regionCode: '1005', regionName: '广东省' }])

test('a linked record fills the fields below it', () => {
  const [industry, region, owner, creator, files, note] = [
    { formCode: 'industry', fieldType: '3', dictionaryList: [{ dicKey: 'k1', dicValue: '电源' }] },
    { formCode: 'area', fieldType: '4' },
    { formCode: 'owner', fieldCode: 'owner', fieldType: '9', apiRest: 'Api/user/queryDropDownList', value: '5', showValue: '上一位' },
    { formCode: 'createUser', fieldCode: 'createUserName', fieldType: '9', apiRest: 'Api/user/queryDropDownList' },
    { formCode: 'files', fieldType: '6', value: [{}] },
    { formCode: 'note', fieldType: '2', value: '上一条' },
  ] as ChildField[]
  // The fields are changed in place. The returned look-ups are still to be made, here one for the
  // owner, whose value in the record is a name without an id.
  const lookUps = fillFromRecord([industry, region, owner, creator, files, note], { industry: 'k1', area: '1005', owner: '李工', createUser: 8, createUserName: '王敏', files: [{}] }, 1003)

  expect(industry.value).toBe('k1')
  expect(region).toMatchObject({ value: '1005', addr: '广东省' })
  // The id is read under the form code and the name under the field code; the number 8 becomes
  // text.
  expect(creator).toMatchObject({ value: '8', showValue: '王敏' })
  // Nothing of the previous record may remain: the note, missing in the new one, is emptied, and
  // the record's files are not taken over.
  expect([files.value, note.value]).toEqual([[], ''])
  expect(lookUps).toMatchObject([{ path: 'Api/user/queryDropDownList', query: { owner: '李工' } }])

  // A found name has to be equal. 李工程师 merely begins with 李工, so the owner is left empty instead
  // of getting the id 30.
  takeFound(lookUps[0], [{ key: 30, value: '李工程师' }])
  expect(owner).toMatchObject({ value: '', showValue: '' })
  takeFound(lookUps[0], [{ key: 30, value: '李工程师' }, { key: 31, value: '李工' }])
  expect(owner).toMatchObject({ value: '31', showValue: '李工' })
})

test('a manufacturer brings its address as text, and the code beside it', () => {
  const region: ChildField = { formCode: 'area', fieldType: '4' }
  // The area is only text here, so the code has to come from addressMap, under the same form code.
  fillFromRecord([region], { area: '广东省 深圳市', addressMap: { area: '10050006' } }, '1004')
  expect(region).toMatchObject({ value: '10050006', addr: '广东省 深圳市' })
})

test('a linked project fills fields by their own ids and empties repeated rows', () => {
  const [address, customer, colleague, group] = [
    { id: 1, fieldType: '4', withAdded: '1' },
    { id: 2, fieldType: '1000', businessCode: '1003' },
    { id: 3, fieldType: '1000', businessCode: 1017 },
    { id: 4, fieldType: '2000', compomentChild: [{ vchildren: [{ fieldType: '1', value: '旧' }] }] },
  ] as ChildField[]
  // Values are matched by configFieldId, although it is text and the ids of the fields are
  // numbers.
  const lookUps = fillFromProject([address, customer, colleague, group], [
    { configFieldId: '1', value1: '广东省,1005,科技园' },
    { configFieldId: '2', value1: '微尔电子', value2: 7 },
    { configFieldId: '3', value1: '李工', value2: '31' },
    { configFieldId: '4', value1: '[]' },
  ])
  expect(address).toMatchObject({ value: '1005', addr: '广东省', detailAddress: '科技园' })
  expect(colleague).toMatchObject({ value: '31', showValue: '李工' })
  expect(group.compomentChild![0].vchildren![0].value).toBe('')
  // The colleague is filled directly from name and id, while the customer is looked up by name
  // even though value2 holds 7.
  expect(lookUps).toMatchObject([{ path: 'Api/customer/queryDropDownListJurisdiction', body: { customerName: '微尔电子', authScope: '' } }])
  takeFound(lookUps[0], [{ key: '7', value: '微尔电子' }])
  expect(customer).toMatchObject({ value: '7', showValue: '微尔电子' })
})

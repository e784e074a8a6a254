// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { changesOf } from '@/business/detail/edits'
import { moduleFields, readFields } from '@/fields/moduleFields'
import { createFields, type FieldConf } from '@/shared/fieldConf'
import { customerBody } from './customerBody'

const conf = (formCode: string, fieldType: string, more: Partial<FieldConf> = {}) =>
  createFields({ fieldCode: formCode, fieldName: formCode, fieldType }, more)
const photo = { id: 3, dicKey: 'a.jpg', dicValue: '图片', fieldCode: 'photo' }
/**
 * `chargeUser` has a separate `tableCode`, so the record holds both an id and a name; the body
 * must take the id, found under the `formCode`. `readOnly` carries an authority entry that must
 * keep it out of the body.
 */
const confs = [
  conf('customerName', '1'),
  conf('employeeNum', '8'),
  conf('creditLimit', '8'),
  conf('phone', '8'),
  conf('chargeUser', '9', { tableCode: 'chargeUserName' }),
  conf('linkmanId', '9'),
  conf('uses', '2000'),
  conf('remark', '2'),
  conf('secret', '1'),
  conf('photo', '7'),
  conf('readOnly', '1', {
    confAccountFieldAuthorityList: [{ correlationType: 2, correlationId: 5, operationType: 2 }],
  }),
]
const record = {
  id: 200,
  customerName: '微尔',
  employeeNum: 30,
  creditLimit: 5,
  chargeUser: 4,
  chargeUserName: '李工',
  uses: ['a'],
  secret: '******',
  readOnly: 'x',
  bizAttachmentList: [photo],
}

test('every field that the user may edit is sent, changed or as stored on the server', () => {
  const fields = moduleFields(confs, { number: { numeric: true } })
  const before = readFields(confs, record)
  // The emptied `creditLimit` must reach `customerBody` as an empty string: `??` would replace
  // null with the stored 5. `phone` has the same type as `employeeNum` but must stay text, or its
  // leading zero would be lost.
  const now = { ...before, employeeNum: '35.50', creditLimit: '', phone: '02161234567', remark: 'x', photo: [] }
  const linked = { ...now, linkmanId: { id: 458, text: '王工' } }
  // `secret` is missing because its stored value is the mask, which would otherwise overwrite the
  // real one. The photo is listed because it was removed.
  expect(customerBody(confs, record, changesOf(fields, before, linked))).toEqual({
    id: 200,
    customerName: '微尔',
    employeeNum: 35.5,
    creditLimit: null,
    phone: '02161234567',
    chargeUser: 4,
    linkmanId: 458,
    uses: ['a'],
    remark: 'x',
    bizAttachmentVoList: [photo],
  })
})

// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import type { FieldConf } from '@/shared/fieldConf'
import { addForms, bodyOf, copyOf, fieldsOf, missing, type AddForm } from './recordForm'

const field = (fieldType: string, formCode: string, more: Partial<FieldConf> = {}) =>
  ({ fieldType, formCode, fieldName: formCode, ifEnabled: '1', isAllowCustom: '1', ...more }) as FieldConf
const codes = (fields: FieldConf[]) => fields.map(({ formCode }) => formCode)
const required = { ifRequired: '1' }
const onlyFor = (correlationId: number) => ({
  confAccountFieldAuthorityList: [{ visibleState: 2, correlationType: 2, correlationId, operationType: 2 }],
})

const configured = [
  field('6', 'papers', { sort: 1, ...required }),
  field('1', 'remark', { sort: 6 }),
  field('7', 'photos', { sort: 2 }),
  field('8', 'amount', { sort: 5, ifSystem: 0 as unknown as string, ...required }),
  field('10', 'urgent', { sort: 4, ...required }),
  field('1', 'title', { sort: 3, ...required }),
  field('5', 'createTime', { sort: 7, ifSystem: '1', isAllowCustom: '0', ...required }),
  field('1', 'gone', { sort: 8, ifEnabled: '0', ifSystem: '1' }),
  field('15', 'unknown', { sort: 9, ...required }),
  field('1', 'costPrice', { sort: 10, ...required, ...onlyFor(4711) }),
]

test('a form asks for what this person can fill in, each form in its own order', () => {
  expect(codes(fieldsOf(addForms.word, configured))).toEqual(['amount', 'urgent', 'title', 'remark', 'photos', 'papers'])
  expect(codes(fieldsOf(addForms.code, configured))).toEqual(['papers', 'photos', 'title', 'urgent', 'amount', 'remark'])
})

test('what is missing is told one by one, files last; zero and a switch that is off are answers', () => {
  const { ask } = addForms.code
  const fields = fieldsOf(addForms.code, configured)
  expect(missing(fields, { amount: 0, title: '  ' }, ask)).toBe('title 必填')
  expect(missing(fields, { amount: 0 })).toBe('请完善必填项目')
  expect(missing(fields, { amount: 0, title: 'A' }, ask)).toBe('请上传papers')
  expect(missing(fields, { amount: 0, title: 'A', papers: [{}] }, ask)).toBeUndefined()
})

test('a record is posted with its files in one list, pictures first, and with the record that it belongs to', () => {
  const values = { title: 'A', papers: [{ dicKey: 'p' }], photos: [{ dicKey: 'i' }] }
  const bizAttachmentVoList = [{ dicKey: 'i' }, { dicKey: 'p' }]
  const posted = (form: AddForm, param = {}) => JSON.parse(JSON.stringify(bodyOf(form, fieldsOf(form, configured), values, { type: 'x', ...param })))
  expect(posted(addForms.code)).toEqual({ title: 'A', urgent: '0', bizAttachmentVoList })
  expect(posted(addForms.word, { businessCode: '1003', businessId: 7 }))
    .toEqual({ title: 'A', urgent: '0', amount: '', remark: '', bizAttachmentVoList, businessCode: '1003', businessId: 7 })
})

test('a copy takes over everything but what is empty', () => {
  const photo = { id: 3, dicKey: 'http://store/a.jpg', dicValue: '图片', fieldCode: 'photos' }
  const original = { id: 9, title: 'A', amount: 0, remark: null, bizAttachmentList: [photo] }
  expect(copyOf(fieldsOf(addForms.code, configured), original)).toEqual({ title: 'A', amount: 0, photos: [photo], papers: [] })
})

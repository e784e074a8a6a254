// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { moduleFields } from '@/fields/moduleFields'
import type { FieldConf } from '@/shared/fieldConf'
import { bodyOf, byCode, byApiName, confsOf, leadingFirst, type AddForm } from './recordForm'

const field = (fieldType: string, formCode: string, more: Partial<FieldConf> = {}) =>
  ({ fieldType, formCode, fieldName: formCode, ifEnabled: '1', isAllowCustom: '1', ...more }) as FieldConf
const required = { ifRequired: '1' }
const onlyFor = (correlationId: number) => ({
  confAccountFieldAuthorityList: [{ visibleState: 2, correlationType: 2, correlationId, operationType: 2 }],
})

/**
 * Array order and `sort` differ on purpose, so that each ordering gives its own result.
 * `createTime` is a system field, and `costPrice` is restricted to 4711; neither is expected in a
 * form. The numeric `ifSystem` of `amount` must work like the string '0'.
 */
const configured = [
  field('6', 'papers', { sort: 1, ...required }),
  field('1', 'remark', { sort: 6 }),
  field('7', 'photos', { sort: 2 }),
  field('8', 'amount', { sort: 5, ifSystem: 0 as unknown as string, ...required }),
  field('10', 'urgent', { sort: 4, ...required }),
  field('1', 'title', { sort: 3, ...required }),
  field('5', 'createTime', { sort: 7, ifSystem: '1', ...required }),
  field('15', 'unknown', { sort: 9, ...required }),
  field('1', 'costPrice', { sort: 10, ...required, ...onlyFor(4711) }),
]
const leading: AddForm = { ...byCode, order: leadingFirst(), untouched: '' }
const fieldsOf = (form: AddForm) => moduleFields(confsOf(form, [...configured]))

test('a form contains the fields that the user may edit, in the order of its module', () => {
  const keys = (form: AddForm) => fieldsOf(form).map(({ key }) => key)
  // Required fields keep their array order, because the comparison gives 0 between them and
  // sorting is stable. `remark` follows as the optional one. `papers` is required too, but its
  // rank as a file field counts first.
  expect(keys(leading)).toEqual(['amount', 'urgent', 'title', 'remark', 'photos', 'papers'])
  // Plain `sort` from 1 to 6: here files get no special place.
  expect(keys(byCode)).toEqual(['papers', 'photos', 'title', 'urgent', 'amount', 'remark'])
})

test("a missing file is named in the message, other missing values use the form's own text", () => {
  const messages = ({ ask }: AddForm) => fieldsOf(leading).map((field) => ask!(field))
  // The fields are the same for both forms, only `ask` differs. `arrayContaining` ignores the
  // order and the messages of the remaining fields.
  expect(messages(byCode)).toEqual(expect.arrayContaining(['title 必填', '请上传photos', '请上传papers']))
  expect(messages(byApiName)).toEqual(expect.arrayContaining(['请完善必填项目', '请上传photos', '请上传papers']))
})

test('a new record is sent with one list of files, pictures first, and with its parent record', () => {
  const values = { title: 'A', papers: [{ dicKey: 'p' }], photos: [{ dicKey: 'i' }] }
  const bizAttachmentVoList = [{ dicKey: 'i' }, { dicKey: 'p' }]
  // The JSON round trip drops keys whose value is `undefined`, so the expectations show what is
  // really sent.
  const posted = (form: AddForm, param = {}) =>
    JSON.parse(JSON.stringify(bodyOf(form, fieldsOf(form), values, { type: 'x', ...param })))
  // `amount` and `remark` are untouched and omitted, while the untouched switch `urgent` is sent
  // as '0'.
  expect(posted(byCode)).toEqual({ title: 'A', urgent: '0', bizAttachmentVoList })
  // With `untouched` set to '', even `papers` and `photos` are sent as empty, since their files
  // travel in `bizAttachmentVoList`.
  expect(posted(leading, { businessCode: '1003', businessId: 7 })).toEqual({
    title: 'A',
    urgent: '0',
    amount: '',
    remark: '',
    papers: '',
    photos: '',
    bizAttachmentVoList,
    businessCode: '1003',
    businessId: 7,
  })
})

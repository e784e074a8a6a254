// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import type { Page } from '@/kit/page'
import { createFields } from '@/shared/fieldConf'
import { filterBody } from './followUps'
import { followUpBody, followUpFields, withPresets } from './followUpForm'

const field = (fieldCode: string, fieldType: string, more = {}) =>
  createFields({ fieldCode, fieldName: fieldCode, fieldType, ifSystem: '0', ...more })
/**
 * `customerId` has no path of its own, so its choices come from the fallback path in
 * `followUpFields`, while `associatedProjects` brings one. The voice note and the visit have types
 * that `followUpFields` replaces.
 */
const fields = followUpFields([
  field('followContent', '2'),
  field('voiceRecord', '6', { sort: 2 }),
  field('customerId', '9', { sort: 3 }),
  field('associatedProjects', '9', { sort: 4, apiRest: 'Api/workflow/queryDropDownList' }),
  field('signinId', '15', { sort: 5 }),
  field('followUpImage', '7', { sort: 6 }),
  field('initiator', '9', { isAllowCustom: '0' }),
])

/**
 * Customers 8 and 9 share a name on purpose: a lookup by name must find exactly one record to
 * count.
 */
const CHOICES: Record<string, object[]> = {
  'Api/customer/queryDropDownList': [
    { key: 7, value: '甲' },
    { key: 8, value: '乙' },
    { key: 9, value: '乙' },
  ],
  'Api/workflow/queryDropDownList': [{ key: 31, value: '样品' }],
}
/**
 * Answers by path alone and ignores the query.
 */
const page = { ajaxGet: vi.fn(async (path: string) => ({ code: 200, data: CHOICES[path] })) } as unknown as Page

test.each([
  ['a name that one customer has', { customerName: '甲' }, { id: 7, text: '甲' }],
  ['an id', { customerId: '8' }, { id: 8, text: '乙' }],
  ['a name that two customers have', { customerName: '乙' }, undefined],
])('the form begins with the customer that is meant by %s', async (_, param, customerId) => {
  const start = await withPresets(page, fields, param)
  // The id "8" is given as a string but comes back as the number 8, since the preset takes its key
  // from the option found.
  expect(start.values.customerId).toEqual(customerId)
  // A customer that could not be determined stays editable, so the user can still choose one.
  expect(start.fields.find(({ key }) => key === 'customerId')?.readOnly).toBe(!!customerId)
})

test('a follow-up is sent with its project, voice note, visit and pictures', async () => {
  // The project has two ids. The opener's 30 is sent as `projectId`, while the lookup by name
  // finds option 31 for `associatedProjects`. The customer comes with both id and name and needs
  // no lookup.
  const param = { currentItem: { key: 30, value: '样品' }, customerId: 7, customerName: '甲' }
  const { values } = await withPresets(page, fields, param)
  const note = { voiceName: 'a.mp3', recordTime: 4200 }
  const picture = { dicKey: 'p', dicValue: '图片' }
  // The voice note and the pictures travel in lists of their own, which leaves their plain fields
  // as empty strings. The visit is reduced to its id.
  expect(
    followUpBody(
      fields,
      {
        ...values,
        followContent: '来访',
        voiceRecord: note,
        signinId: { id: 5, arriveTime: '' },
        followUpImage: [picture],
      },
      param,
    ),
  ).toEqual({
    projectId: 30,
    routineFollowUpRecordProjectList: [],
    followContent: '来访',
    customerId: 7,
    associatedProjects: 31,
    signinId: 5,
    followUpImage: '',
    voiceRecord: '',
    voiceRecordList: [note],
    bizAttachmentVoList: [picture],
  })
  // Without a note or files, the keys of their lists are left out altogether.
  expect(followUpBody([], {}, {})).toEqual({ projectId: '', routineFollowUpRecordProjectList: [] })
})

test('follow-ups can be filtered by each field alone', () => {
  // The body for an empty filter, which the cases below change in one place each. The initiator
  // belongs inside `condition`, unlike the customers and projects.
  const none = { condition: { initiator: [] }, customerIdList: [], followUpMethod: '', projectIdList: [] }
  expect(filterBody({})).toEqual(none)
  expect(filterBody({ projectId: [3] })).toEqual({ ...none, projectIdList: [3] })
  expect(filterBody({ customerId: [3] })).toEqual({ ...none, customerIdList: [3] })
  expect(filterBody({ initiator: [3] })).toEqual({ ...none, condition: { initiator: [3] } })
})

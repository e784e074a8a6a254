// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { createFields, type AccountFieldAuthority } from '@/shared/fieldConf'
import { filterFieldsForJur } from './fieldRights'
import { setPrefs } from './prefs'

// `filterFieldsForJur` judges rights for the stored user, so the cases below are seen by user 415.
beforeEach(() => setPrefs('userInfo', { id: 415 }))

test('a created field combines the given settings; later ones win', () => {
  const [price, amount] = ['price', 'amount'].map((fieldCode) =>
    createFields({ fieldCode, fieldName: '单价', fieldType: '3', isSingle: true }, { fieldType: '8' }),
  )
  // The second argument turns type "3" into "8", while `formCode` and `tableCode` follow from
  // `fieldCode`.
  expect(price).toMatchObject({
    formCode: 'price',
    tableCode: 'price',
    fieldType: '8',
    ifRequired: '1',
    sort: 1,
    isSingle: true,
  })
  expect(price.fieldId).not.toBe(amount.fieldId)
  // An empty name is rejected like a missing one.
  expect(() => createFields({ fieldCode: 'price', fieldName: '' })).toThrow('fieldCode,fieldName is required.')
})

/**
 * State 1 opens the field to everyone, although the entry carries the number 9 and not 415. With
 * state 2, only those whom an entry matches see the field.
 */
const anybody: AccountFieldAuthority = { visibleState: 1, correlationType: 2, correlationId: 9, operationType: 1 }
const named = { ...anybody, visibleState: 2 }
/**
 * The id is text here and a number in `userInfo`; they must still match.
 */
const me = { ...named, correlationId: '415', operationType: '2' }
/**
 * A department entry matches through `allUserIdList`, not through its own number. With
 * `correlationId` 415 and no list, the field therefore stays hidden.
 */
const myDepartment = { ...named, correlationType: '1', correlationId: 3, allUserIdList: [415], operationType: 1 }

test.each([
  ['without rights', [], 'visible'],
  ['open to all', [anybody], 'visible'],
  ['open to all, which I may edit', [anybody, me], 'editable'],
  ['for another user', [named], 'hidden'],
  ['for me among others', [named, me], 'editable'],
  ['for my department', [myDepartment], 'visible'],
  [
    'for a department whose number is mine',
    [{ ...myDepartment, correlationId: 415, allUserIdList: undefined }],
    'hidden',
  ],
])('a field %s', (_, confAccountFieldAuthorityList, expected) => {
  // Only the list of readers hides a field; the field's own state does not.
  const field = {
    ...createFields({ fieldCode: 'price', fieldName: '单价' }),
    visibleState: 2,
    confAccountFieldAuthorityList,
  }
  // Filters anew on each call, because the test changes `field` in between. A dropped field leaves
  // `seen` undefined; otherwise `canEdit`, set by the filter, decides.
  const state = () => {
    const [seen] = filterFieldsForJur([field])
    return !seen ? 'hidden' : seen.canEdit ? 'editable' : 'visible'
  }
  expect(state()).toBe(expected)
  // A field switched off is dropped before its authorities are looked at, so even an editable one
  // disappears.
  field.isShowField = '0'
  expect(state()).toBe('hidden')
})

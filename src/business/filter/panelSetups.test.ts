// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { createFields, type FieldConf } from '@/shared/fieldConf'
import { setPrefs } from '@/kit/prefs'
import { modulePanel, recordPanel } from './panelSetups'

const field = (formCode: string, fieldType: string, more: Partial<FieldConf> = {}) =>
  createFields({ fieldCode: formCode, fieldName: formCode, fieldType, ...more })
const names = (fields: FieldConf[]) => fields.map(({ fieldName }) => fieldName)
/**
 * Grants the right to user 9 only, while the test runs as user 1.
 */
const forAnotherUser = [{ visibleState: 2, correlationType: 2, correlationId: 9, operationType: 1 }]

it('offers the fields that the user may see, even if lists hide them', () => {
  // Must come before the panels select their fields, since the rights are judged for this user.
  setPrefs('userInfo', { id: 1 })
  const conf = [
    field('customerId', '9', { sort: 4, isShowField: '0' }),
    field('createTime', '5', { sort: 3 }),
    field('followContent', '2', { sort: 2 }),
    field('taskState', '3', { sort: 1 }),
    field('initiator', '9', { sort: 5 }),
    field('projectId', '9', { confAccountFieldAuthorityList: forAnotherUser }),
    field('followUpMethod', '3', { ifFilter: '0' }),
    field('forNobody', '3', { visibleState: 2 }),
  ]
  // The result follows `sort`: 1, 3, 4, 5. `customerId` stays although lists hide it;
  // `followContent` goes because panels do not offer its kind.
  expect(names(modulePanel.fields(conf, 'demand'))).toEqual(['taskState', 'createTime', 'customerId', 'initiator'])
  const projects = [field('projectName', '9'), field('projectId', '9')]
  expect(names(modulePanel.fields(projects, 'routineFollowUpRecord'))).toEqual(['projectId'])
  // Here the order is that of `RECORD_FIELDS`, not of `sort`, and `createTime` keeps its
  // configured name because none is given there.
  expect(names(recordPanel.fields(conf, 'routineFollowUpRecord'))).toEqual(['发起人', 'createTime', '涉及客户'])
  // The field had no options of its own; for tasks the panel supplies the two states.
  expect(modulePanel.fields(conf, 'projectTask')[0].dictionaryList).toHaveLength(2)
})

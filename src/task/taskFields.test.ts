// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { textOf } from '@/fields/kinds'
import type { TaskNode } from '@/shared/nodes'
import type { TaskRights } from '@/shared/taskRights'
import { readTask, taskFields, type TaskFieldConf } from './taskFields'

/**
 * One string serves as fieldCode, formCode and name, so a field's key, its rule and its stored
 * value can all be looked up by it.
 */
const choice = (fieldCode: string, dictionaryList?: TaskFieldConf['dictionaryList']) => ({
  fieldCode,
  formCode: fieldCode,
  fieldName: fieldCode,
  fieldType: '3',
  dictionaryList,
})
/**
 * Without dictionaryList, `category` covers stored texts for which the configuration offers no
 * option.
 */
const confs = [
  choice('version', [
    { dicKey: '101', dicValue: '初版' },
    { dicKey: '102', dicValue: '更新' },
  ]),
  choice('category'),
]

test('the dates of a task are those that are planned', () => {
  const node = {
    previewStartDate: '2027-01-04 09:00:00',
    previewOvertimeDate: '2027-01-08 18:00:00',
    startDate: '2027-01-05 10:00:00',
  } as TaskNode
  // The seconds are dropped, and `startDate`, a day later, does not replace the planned start.
  expect(readTask(node, [])).toMatchObject({ plannedStart: '2027-01-04 09:00', plannedEnd: '2027-01-08 18:00' })
})

// Key 102 is resolved to its text, while a stored text reads as itself, even if confs does not
// list it.
test.each([
  ['version', '102', '更新'],
  ['version', '更新', '更新'],
  ['version', '调用版本', '调用版本'],
  ['category', '升级', '升级'],
])('the choice of %s that is stored as %s reads %s', (code, stored, text) => {
  const node = { task: { [code]: stored } } as unknown as TaskNode
  const fields = taskFields(node, confs, { taskPriority: [], labelTag: [] }, {} as TaskRights)
  expect(
    textOf(
      fields.find(({ key }) => key === code)!,
      readTask(node, fields)[code],
    ),
  ).toBe(text)
})

// A single rule is enough to drop all custom fields that have no rule of their own, so hiding the
// pictures leaves nothing. In the last row, type 1 makes the attachment necessary and shows it
// without a rule.
test.each<[what: string, node: Partial<TaskNode>, shown: string[]]>([
  ['without settings', {}, ['taskImage', 'version', 'category']],
  ['with hidden pictures', { authorities: [{ fieldCode: 'taskImage', authority: '1' }] }, []],
  [
    'with other files',
    { authorities: [{ fieldCode: 'taskAttachment', authority: '' }, { fieldCode: 'version' }] },
    ['taskAttachment', 'taskImage', 'version'],
  ],
  [
    'that needs a file',
    { taskAttachmentType: 1, authorities: [{ fieldCode: 'version', authority: 0 }] },
    ['taskAttachment', 'taskImage', 'version'],
  ],
])('the fields of a task %s', (_, node, shown) => {
  const fields = taskFields(node as TaskNode, confs, { taskPriority: [], labelTag: [] }, {} as TaskRights)
  // The first four fields, from labelColor to taskRemark, are present whatever the rules say, so
  // they are skipped.
  expect(fields.slice(4).map(({ key }) => key)).toEqual(shown)
})

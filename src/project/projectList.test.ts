/*
 * Checks both directions of the project filter: template fields becoming filter fields, and a
 * chosen filter becoming the request body. Small page stubs stand in for the server.
 */
import { expect, test, vi } from 'vitest'
import { projectFilter, projectPage } from './projectList'

test('the filter offers the options of a template, in any form', async () => {
  const fields = [
    { id: 'a', type: 3, label: '应用', options: '汽车,医疗' },
    { id: 'b', type: '3', label: '等级', options: ['汽车', { dicKey: 2, dicValue: '医疗' }] },
    { id: 'c', type: '3', label: '阶段' },
  ]
  // The `id` is all that `projectFilter` reads from the parameters.
  const page = { pageParam: { data: { id: 3 } }, ajaxPostForm: async () => ({ data: { fields } }) }
  const { fields: shown } = await projectFilter(page as unknown as Parameters<typeof projectFilter>[0])
  // The template's fields precede the common ones, so the first three are those defined above. The
  // third has no options and yields an empty list.
  expect(shown.slice(0, 3).map(({ dictionaryList }) => dictionaryList?.map(({ dicKey }) => dicKey))).toEqual([
    ['汽车', '医疗'],
    ['汽车', 2],
    [],
  ])
})

test("a filter is sent in the server's format", async () => {
  const ajaxPostJson = vi.fn()
  const page = { pageParam: { data: { id: 3, workflowName: '量产转移' } }, ajaxPostJson } as unknown as Parameters<
    typeof projectPage
  >[0]
  // The length of 32 alone makes this a template field, which moves it into `form`.
  const templateField = 'a'.repeat(32)
  await projectPage(page)(
    { page: 1, rows: 10 },
    {
      kind: 1,
      search: '电源',
      filter: { [templateField]: ['工业控制'], workflowName: ['甲', '乙'], chargeUser: [103] },
    },
  )
  expect(ajaxPostJson.mock.calls[0][1]).toEqual({
    configId: 3,
    page: 1,
    rows: 10,
    type: 'reponse',
    workflowName: '电源',
    workflowNameMultiple: ['甲', '乙'],
    chargeUser: [103],
    form: { [templateField]: ['工业控制'] },
  })
})

import { expect, test, vi } from 'vitest'
import { projectPage } from './projectList'

test("a filter is sent in the server's format", async () => {
  const ajaxPostJson = vi.fn()
  const page = { pageParam: { data: { id: 3, workflowName: '量产转移' } }, ajaxPostJson } as unknown as Parameters<
    typeof projectPage
  >[0]
  const own = 'a'.repeat(32)
  await projectPage(page)(1, {
    kind: 1,
    search: '电源',
    filter: { [own]: ['工业控制'], workflowName: ['甲', '乙'], chargeUser: [103] },
  })
  expect(ajaxPostJson.mock.calls[0][1]).toEqual({
    configId: 3,
    page: 1,
    rows: 10,
    type: 'reponse',
    workflowName: '电源',
    workflowNameMultiple: ['甲', '乙'],
    chargeUser: [103],
    form: { [own]: ['工业控制'] },
  })
})

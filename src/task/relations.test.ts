// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { relationsOf } from './relations'

const record = (id: number, relationTime: string) => ({
  id,
  createUser: 102,
  createTime: '2026-05-01 09:00:00',
  relationTime,
  wikiTitle: `纹波 ${id}`,
})
/**
 * The keys are module codes. An empty list differs from a missing key: BUG still gets a section,
 * while 需求 has no key and gets none.
 */
const relativeData = {
  1032: [record(3, '')],
  1006: [record(1, '2026-05-02 10:00:00'), record(2, '2026-05-04 10:00:00'), record(4, '')],
  1005: [],
}
const project = {
  id: 7,
  workflowName: '补测',
  workflowState: '05',
  workflowConfigName: '样品申请',
  chargeUser: 103,
  createTime: '2026-05-03 09:59:59',
}

test('all relations are counted, including unsupported kinds', () => {
  const { count, sections } = relationsOf({ relativeData, workflowState: '05' }, [project])
  // One record under 1032, three under 1006 and one project make five, although the 客服客诉 section
  // shows no records.
  expect(count).toBe(5)
  expect(sections.map(({ title, records, isToCome }) => [title, records.length, !!isToCome])).toEqual([
    ['子项目', 1, false],
    ['WIKI', 3, false],
    ['BUG', 0, false],
    ['客服客诉', 0, true],
  ])
  expect(relationsOf({ workflowState: '05' }, [])).toEqual({ count: 0, sections: [] })
})

test('relations of an archived project cannot be removed', () => {
  const staying = (workflowState: string, fileTime?: string) =>
    relationsOf({ relativeData, workflowState, fileTime }, [project])
      .sections.flatMap(({ records }) => records)
      .filter(({ stays }) => stays)
      .map(({ id }) => id)
  // The project was created one second before the archiving and record 1 a day earlier, so both
  // stay. Record 2 came later, and record 4 has no time.
  expect(staying('10', '2026-05-03 10:00:00')).toEqual([7, 1])
  // Neither the archived state without a time nor a time without that state makes a relation stay.
  expect([staying('10'), staying('05', '2026-05-03 10:00:00')]).toEqual([[], []])
})

/*
 * Checks the labels, the zoom and the filter panel of statistics without a server. The two small
 * functions run over lists of samples, while `chartPanel` gets a stub page and has its hooks
 * called directly, so no panel is opened.
 */
import { expect, test } from 'vitest'
import { createFields } from '@/shared/fieldConf'
import type { Page } from '@/kit/page'
import { statusLines } from './followed'
import { chartPanel, labelOf, zoomStart } from './statistics'

// '12-250K' is cut although it begins like a month and a day, because that pattern must reach the
// end of the text. '2021' stays for its length alone.
test('a chart shortens names but not dates', () => {
  expect(
    ['AB', '深圳市砚澜屿', '12345', '2021', '2021-03', '2021-03-05', '12-25', '12-250K', '型号 5号'].map(labelOf),
  ).toEqual(['AB', '深圳市砚...', '1234...', '2021', '2021-03', '2021-03-05', '12-25', '12-2...', '型号 5...'])
})

// From ten points on, about nine stay visible: 12 points give 100 - floor(900 / 12) = 25.
test('a long series shows its last points first', () => {
  expect([9, 10, 12, 30, 100].map(zoomStart)).toEqual([0, 10, 25, 70, 91])
})

test('the filter offers the configured conditions, names records by their first title, and sends requests only to the own server', async () => {
  const condition = (fieldType: number, formCode: string, sort: number, more = {}) => ({
    conditionType: 0,
    fieldType,
    formCode,
    tableCode: `${formCode}Name`,
    showName: formCode,
    sort,
    ...more,
  })
  const page = {
    pageParam: { id: 7 },
    ajaxPostJson: async () => ({
      data: [
        condition(5, 'date', 3),
        condition(1, 'text', 1),
        condition(3, 'fixed', 0, { conditionType: 1 }),
        condition(1000, 'record', 2),
      ],
    }),
  } as unknown as Page
  // 'fixed' is dropped for its `conditionType` and 'text' by `isInPanel`. Type 1000 becomes '9',
  // and sort 2 puts 'record' before 'date'.
  expect((await chartPanel.load!(page))!.map(({ formCode, fieldType }) => [formCode, fieldType])).toEqual([
    ['record', '9'],
    ['date', '5'],
  ])
  expect(chartPanel.options!({ list: [{ id: 1, linkmanName: '陆知遥', companyName: '云栖电子' }, { id: 2 }] })).toEqual(
    [
      { key: 1, value: '陆知遥' },
      { key: 2, value: '' },
    ],
  )
  // One leading slash is removed. Two slashes would name another host and `..` would climb out of
  // the path, so both give an empty path.
  const paths = ['/Api/product/queryPage?rows=100', '//example.com/Api/user', 'Api/../store/'].map((apiRest) =>
    chartPanel.optionsPath(createFields({ fieldCode: 'a', fieldName: 'a', apiRest }), ''),
  )
  expect(paths).toEqual(['Api/product/queryPage?rows=100', '', ''])
})

test('a followed project shows its last milestone, a case its state', () => {
  const item = { id: 1, type: '2', name: '' }
  const milestone = (lastMilestoneId: number | undefined, lastMilestoneContinuousTime?: number) =>
    statusLines({
      ...item,
      workflowDetailVo: { milestoneInfo: { lastMilestoneId, lastMilestoneName: '送样', lastMilestoneContinuousTime } },
    })
  expect([milestone(3, 0), milestone(3), milestone(undefined, 4)]).toEqual([['送样', '0天'], ['送样'], []])
  expect([
    statusLines({ ...item, customerService: { status: '103200010004' } }),
    statusLines({ ...item, bizTechnicalSupport: { status: 5 } }),
  ]).toEqual([['解决'], []])
})

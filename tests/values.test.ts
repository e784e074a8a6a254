/*
 * Gives pages chosen values that are easily confused and checks that each one appears with its own
 * label. One table holds the page, the reply and the expected texts, and a single test goes
 * through it step by step.
 */
import { FOLLOWED_TYPE } from '@/shared/recordTypes'
import { expect, openWin, test, window } from './app.ts'

/**
 * The distances differ on purpose: 2d1h from the first to the second, 1d1h from there to the last,
 * and 3d2h in all. The expected 3d2h therefore tells which two dates were used.
 */
const [FIRST, SECOND, LAST] = ['2031-01-01 09:00', '2031-01-03 10:00', '2031-01-04 11:00']
const late = {
  id: 1,
  nodeState: 'DOING',
  alarmState: 'OVERTIME',
  taskContent: '补测纹波',
  startDate: FIRST,
  previewStartDate: SECOND,
  previewOvertimeDate: LAST,
}
const template = { workflowConfigId: 1, projectDoingNum: 3, projectAlarmNum: 1, projectOverTimeNum: 2 }
/**
 * The amount is shown in units of ten thousand, as 60万, and the number in thousands, as 30k.
 */
const order = { id: 1, createTime: FIRST, receiveTime: SECOND, totalAmount: 600_000, totalNumber: 30_000 }

/** Pages with similar values, the reply that they show, and the values with their labels. */
const PAGES = [
  ['todo_reminder_frm', 'getToDoByUser', { list: [{ ...late, toDoType: 'TASK' }] }, [`预计截止时间：${LAST}`]],
  [
    'home_attention',
    'workBench/queryPage',
    // Records of different kinds can have the same id.
    {
      list: [
        { id: 1, type: FOLLOWED_TYPE.customer, name: '云栖试制' },
        { id: 1, type: FOLLOWED_TYPE.demand, name: '电源方案' },
      ],
    },
    ['云栖试制', '电源方案'],
  ],
  ['project_min', 'getPageByClassificationIdAndGroupId', { list: [template], total: 1 }, ['3正常1预警2超期']],
  [
    'project_overview_frm',
    'findOverview',
    { workflow: { links: [{ nodes: [late] }] }, taskNormalNumber: 3, taskAlarmNumber: 1, taskOvertimeNumber: 2 },
    ['正常:3', '预警:1', '超期:2', '预计耗时：3d2h', `实际开始：${FIRST}`],
  ],
  ['order_detail_win', '', {}, [`下单时间：${FIRST}`, `接收时间：${SECOND}`, '60万总金额', '30k总数量']],
] as const

test('similar values are not mistaken for each other', async ({ app: page }) => {
  for (const [name, operation, data, texts] of PAGES)
    await test.step(name, async () => {
      if (operation) await page.route(`**/${operation}`, (route) => route.fulfill({ json: { code: 200, data } }))
      // Each window gets its own name, so the texts are looked for in that page alone.
      await openWin(page, name, { id: 1, data: order } as never, `values ${name}`)
      // A soft check lets the remaining texts and pages be tested after a failure.
      for (const text of texts) await expect.soft(window(page, `values ${name}`)).toContainText(text)
    })
})

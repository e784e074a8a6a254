/** Records of the modules, with their comments, follow-ups, visits and reports. */
import type { Page } from '@playwright/test'
import { DEMANDS } from '@/shared/modules'
import { bugs } from '../../server/data/bugList'
import { customers } from '../../server/data/customer'
import { demandSteps } from '../../server/data/demandSteps'
import { demands } from '../../server/data/demand'
import { followUps } from '../../server/data/followUp'
import { visits } from '../../server/data/visits'
import { workReports } from '../../server/data/workReport'
import { keyOf } from '../../server/store/fields'
import { comments } from '../../server/store/comments'
import type { Stored } from '../../server/store/table'
import type { TableDefinition, World } from '../../server/store/world'
import { choose, expect, openWin, sample, window } from '../app.ts'
import { answerRepeat } from '../connection.ts'
import { ADMIN, countOf, enter, oneFile, type Changes, type Edit } from './change.ts'

/** Returns the first record, which the tests change. */
const first = <R extends Stored>(world: World, table: TableDefinition<R>) => sample(world, table, () => true)

/**
 * The length acts as the condition: a report with 0 items is passed over. Users of this function
 * can therefore read `items[0]`.
 */
const myReport = (world: World) =>
  sample(world, workReports, ({ createUser, items }) => createUser === ADMIN && items.length)

/**
 * Works backwards from the stored key: each of the two names is turned into its key, and the one
 * that equals the demand's state is returned. A demand in another state gives undefined.
 */
const stateOfDemand = (world: World) =>
  ['送样', '小批量'].find((name) => keyOf(demands.fields, 'demandState', name) === first(world, demands).demandState)

/** Returns a report of the user, which may have no items. */
const anyReport = (world: World) => sample(world, workReports, ({ createUser }) => createUser === ADMIN)

/** Opens the user's own report, which they also review. */
async function openReport(page: Page, world: World) {
  const report = myReport(world)
  // Being the reviewer as well as the creator lets the user review the report. The check for a
  // deleted report also recognises it by these two being equal.
  report.reviewUser = ADMIN
  // Puts the report back to not reviewed, so that "1" can later prove the review. Both fields have
  // to be set before the window loads the report.
  report.reportState = '0'
  await openWin(page, 'report_detail_win', { id: report.id })
}

/** Opens the page for visits and chooses the first customer. */
async function openVisit(page: Page) {
  await openWin(page, 'sign_win')
  await page.getByRole('button', { name: '请选择客户' }).click()
  // The choice is looked up inside the customer window, since that is where the list appears after
  // the click.
  await window(page, 'sign_customer_select_mask').locator('.choice').first().click()
}

/**
 * Returns undefined for a deleted record, which the check for the deletion relies on.
 */
const bug = (world: World, id: number) =>
  world
    .table(bugs)
    .all()
    .find((each) => each.id === id)

/** Adds an item to a report without any, and changes its text or, without one, removes it. */
const newItem = (values: Edit['values']): Edit => ({
  operation: 'Api/workReport/edit',
  async prepare(page, world) {
    // `anyReport` is needed here and in `stored`, as `myReport` would no longer find the report
    // once its items are cleared.
    const report = anyReport(world)
    // Starts from an empty list, so that the joined text in `stored` consists of the new item
    // alone.
    report.items = []
    await openWin(page, 'report_detail_win', { id: report.id })
    // A locator is evaluated when it is used, so it can be made here although the edit window
    // opens later.
    const form = window(page, 'report_edit_win')
    const item = form.locator('.item')
    // An empty text means that the item should be gone. For "确认用量" then "确认交期", the first run adds
    // an item and fills it, and the second just fills it again. For "确认用量" then an empty text, the
    // second run removes it.
    return async (text) => {
      // The edit window may still be open from an earlier run, and then the work goes on in it
      // with its present contents.
      if (!(await form.isVisible())) {
        await page.getByRole('button', { name: '更多' }).click()
        await page.getByRole('button', { name: '编辑', exact: true }).click()
        // The count below does not wait, so the form has to be ready first. Otherwise an existing
        // item could be missed and added twice.
        await form.getByRole('button', { name: '添加细则' }).waitFor()
      }
      // Read once before the branches, so that an item removed by the first is not taken for
      // missing by the second.
      const isThere = !!(await item.count())
      if (isThere && !text) {
        await item.getByRole('button', { name: /^移除/ }).click()
        await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
      }
      // An item comes from the picker and not from typing: the first entry offered is ticked and
      // submitted, and its text is replaced further down.
      if (!isThere && text) {
        await form.getByRole('button', { name: '添加细则' }).click()
        const picker = window(page, 'report_relate_add_win')
        await picker.getByRole('checkbox').first().click()
        await picker.getByRole('button', { name: '提交' }).click()
      }
      // Serves both the item just added and one that was there before.
      if (text) await item.getByRole('textbox').fill(text)
      await form.getByRole('button', { name: '提交' }).click()
    }
  },
  values,
  // Without items the result is an empty string, which equals the second value of the removal
  // case.
  stored: (world) =>
    anyReport(world)
      .items.map(({ workReportContent }) => workReportContent)
      .join(),
})

export default {
  newRecords: {
    'a record': {
      operation: 'Api/bugList/save',
      async prepare(page, world) {
        await openWin(page, 'common_add_new_win', { type: 'bugList', pageBusinessCode: '1005' })
        const form = window(page, 'common_add_new_win')
        // The number of stored records makes the title distinct: with 20 records it ends in 20.
        await form.getByRole('textbox', { name: '标题' }).fill(`低温启动失败 ${world.table(bugs).all().length}`)
        await choose(form.getByRole('button', { name: '严重程度' }), '严重')
        return () => form.getByRole('button', { name: '确定' }).click()
      },
      count: countOf(bugs),
      text: (page) => page.getByRole('textbox', { name: '标题' }),
    },
    'a comment': {
      operation: 'Api/comment/save',
      async prepare(page) {
        await openWin(page, 'common_detail_win', { pageBusinessCode: '1005', row_from_list: { id: 7 } })
        const record = window(page, 'common_detail_win')
        // The field for the comment belongs to this tab, so the tab has to be opened before it is
        // filled in.
        await record.getByRole('tab', { name: '讨论' }).click()
        await record.getByLabel('讨论内容').fill('数据在这里')
        return () => record.getByRole('button', { name: '发送' }).click()
      },
      count: countOf(comments),
      text: (page) => page.getByLabel('讨论内容'),
    },
    'a step of a demand': {
      operation: 'Api/demand/addDemandFollowUpRecord',
      async prepare(page, world) {
        await openWin(page, 'need_step_add_win', { demandId: first(world, demands).id })
        const form = window(page, 'need_step_add_win')
        await form.getByRole('textbox').fill('首批已出货')
        return () => form.getByRole('button', { name: '提交' }).click()
      },
      count: countOf(demandSteps),
      text: (page) => window(page, 'need_step_add_win').getByRole('textbox'),
    },
    'a follow-up': {
      operation: 'Api/routineFollowUpRecord/save',
      async prepare(page, world) {
        // The window takes the customer's name along with the id, so both are read from the same
        // record.
        const { id: customerId, customerName } = first(world, customers)
        await openWin(page, 'record_add_win', { customerId, customerName })
        const form = window(page, 'record_add_win')
        await form.getByRole('textbox', { name: '跟进内容' }).fill('电话未接')
        // No option is named, as the way of contact has no part in what is checked.
        await choose(form.getByRole('button', { name: /^跟进方式/ }))
        return () => form.getByRole('button', { name: '提交' }).click()
      },
      count: countOf(followUps),
      text: (page) => page.getByRole('textbox', { name: '跟进内容' }),
    },
    'a work report': {
      operation: 'Api/workReport/save',
      async prepare(page) {
        await openWin(page, 'report_add_win')
        const form = window(page, 'report_add_win')
        // The type is named, whereas the date and the reviewer below are left to `choose`.
        await choose(form.getByRole('button', { name: '报告类型' }), '周报')
        await choose(form.getByRole('button', { name: '报告日期' }))
        await choose(form.getByRole('button', { name: '批阅人' }))
        await form.getByRole('textbox', { name: '工作总结' }).fill('走访三家客户')
        return () => form.getByRole('button', { name: '提交' }).click()
      },
      count: countOf(workReports),
      text: (page) => page.getByRole('textbox', { name: '工作总结' }),
    },
  },
  edits: {
    'a field of a record': {
      operation: 'Api/bugList/edit',
      async prepare(page) {
        await openWin(page, 'common_detail_win', { pageBusinessCode: '1005', row_from_list: { id: 5 } })
        const record = window(page, 'common_detail_win')
        return async (title) => {
          // The last argument switches the record to editing and is passed as a function, so that
          // `enter` can call it when needed.
          await enter(record.getByRole('textbox', { name: '标题' }), title, () => record.getByLabel('编辑').click())
          await record.getByRole('button', { name: '确定' }).click()
        }
      },
      values: ['上电过冲', '下电过冲'],
      // Reads the same record 5 that the page has open.
      stored: (world) => bug(world, 5)?.bugTitle,
    },
    'the files of a record': {
      operation: 'Api/bugList/edit',
      async prepare(page) {
        await openWin(page, 'common_detail_win', { pageBusinessCode: '1005', row_from_list: { id: 5 } })
        const record = window(page, 'common_detail_win')
        return async (name) => {
          // The "确定" button shows that the record is being edited already. Pressing edit is then
          // left out, and files entered earlier stay in the form.
          if (!(await record.getByRole('button', { name: '确定' }).isVisible())) await record.getByLabel('编辑').click()
          // The file has to be in the form before the confirmation below saves it.
          await oneFile.enter(record, name)
          await record.getByRole('button', { name: '确定' }).click()
        }
      },
      values: oneFile.values,
      stored: (world) => oneFile.stored(bug(world, 5)!),
    },
    'the company data of a customer': {
      operation: 'Api/customer/edit',
      async prepare(page, world) {
        await openWin(page, 'customer_detail_win', { id: first(world, customers).id })
        const customer = window(page, 'customer_detail_win')
        // The survey field belongs to the company tab. The tab is chosen once, and later runs stay
        // on it.
        await customer.getByRole('tab', { name: '公司信息' }).click()
        return async (text) => {
          const edit = () => customer.getByRole('button', { name: '编辑' }).click()
          await enter(customer.getByRole('textbox', { name: '背景调查' }), text, edit)
          await customer.getByRole('button', { name: '提交' }).click()
        }
      },
      values: ['明年用量翻倍', '明年用量减半'],
      stored: (world) => first(world, customers).backgroundSurvey,
    },
    'the owner of a demand': {
      operation: 'Api/demand/edit',
      async prepare(page, world) {
        const row_from_list = { id: first(world, demands).id }
        await openWin(page, 'common_detail_win', { pageBusinessCode: DEMANDS, row_from_list })
        const record = window(page, 'common_detail_win')
        return async (name) => {
          // The menu is opened on each run, because transferring the demand is one of its entries.
          await record.getByLabel('更多').click()
          await choose(record.getByRole('menuitem', { name: '转移负责人' }), name)
        }
      },
      values: ['季舟', '苏柠'],
      // The demand stores the owner's id, so it is turned into the nickname that the action chose.
      stored: (world) => world.user(first(world, demands).chargeUser)?.nickname,
    },
    'the state of a demand': {
      operation: 'Api/demand/editField',
      async prepare(page, world) {
        await openWin(page, 'need_detail_win', { id: first(world, demands).id })
        return async (name) => {
          // The dot demands at least one character after the colon, so the click waits until the
          // button shows a state.
          await page.getByRole('button', { name: /^状态：./ }).click()
          // Without `exact` the name "送样" would also match the button "状态：送样" from the line above.
          await page.getByRole('button', { name, exact: true }).click()
          await page.getByRole('button', { name: '确认' }).click()
          // Choosing the stored state changes nothing.
          if (stateOfDemand(world) !== name)
            await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
        }
      },
      values: ['送样', '小批量'],
      stored: stateOfDemand,
    },
    'the text of a new item in a report': newItem(['确认用量', '确认交期']),
    'a new item in a report': newItem(['确认用量', '']),
    'the state of an item in a report': {
      operation: 'Api/workReport/editWorkReportContent',
      async prepare(page, world) {
        await openReport(page, world)
        return async (text) => {
          // Opens the first finished item, which has to be the one that `stored` reads as
          // `items[0]`.
          const edit = () => page.locator('.done').first().click()
          await enter(page.locator('.shown').getByRole('textbox', { name: '报告说明' }), text, edit)
          await page.getByRole('button', { name: '提交' }).click()
        }
      },
      values: ['客户来电', '客户来信'],
      stored: (world) => myReport(world).items[0].reportExplain,
    },
  },
  finals: {
    'deleting a record': {
      operation: 'Api/bugList/delete',
      async prepare(page) {
        await openWin(page, 'common_detail_win', { pageBusinessCode: '1005', row_from_list: { id: 6 } })
        const record = window(page, 'common_detail_win')
        // Waits until the record's contents are on the page, so that the action does not start on
        // a window that is still loading.
        await expect(record.getByText('创建人')).toBeVisible()
        return async () => {
          // The menu can still be open from an earlier run. The button is pressed only when the
          // entry is not visible.
          if (!(await record.getByRole('menuitem', { name: '删除' }).isVisible()))
            await record.getByLabel('更多').click()
          await record.getByRole('menuitem', { name: '删除' }).click()
          await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
        }
      },
      // Looks for record 6, which no other entry here touches, so its removal does not disturb the
      // edits of record 5.
      isDone: (world) => !bug(world, 6),
      showsEnd: (page) => expect(window(page, 'common_detail_win').getByText('数据不存在或已被删除')).toBeVisible(),
    },
    'marking a step of a demand as done': {
      operation: 'editDemandFollowUpRecord',
      async prepare(page, world) {
        const step = first(world, demandSteps)
        // The step must begin as not done, or the click on its checkbox would not lead to the
        // state 1 that `isDone` expects. It is set before the page loads.
        step.followUpState = 0
        await openWin(page, 'need_detail_win', { id: step.demandId })
        return async () => {
          // The row is found by the step's text, as its checkbox is not told apart by a name here.
          await page.getByRole('listitem').filter({ hasText: step.followUpContent }).getByRole('checkbox').click()
          await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
        }
      },
      isDone: (world) => first(world, demandSteps).followUpState === 1,
      showsEnd: (page) => expect(page.getByRole('checkbox').last()).toBeChecked(),
    },
    'reviewing a report': {
      operation: 'Api/workReport/reviewWorkReport',
      async prepare(page, world) {
        await openReport(page, world)
        return async () => {
          await page.getByRole('button', { name: '更多' }).click()
          // `exact` keeps the match from falling on names that contain the word, such as "批阅人".
          await page.getByRole('button', { name: '批阅', exact: true }).click()
        }
      },
      // `openReport` set the state to "0", so "1" comes from the review itself.
      isDone: (world) => myReport(world).reportState === '1',
      // The page is tested by trying to review once more: the message that the report has been
      // reviewed proves that it knows the new state.
      async showsEnd(page) {
        await page.getByRole('button', { name: '更多' }).click()
        await page.getByRole('button', { name: '批阅' }).click()
        await expect(page.getByRole('status')).toContainText('该报告已批阅')
      },
    },
    'deleting a report': {
      operation: 'Api/workReport/delete',
      async prepare(page, world) {
        await openReport(page, world)
        return async () => {
          await page.getByRole('button', { name: '更多' }).click()
          await page.getByRole('button', { name: '删除' }).click()
          await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
        }
      },
      // `openReport` made the reviewer and the creator the same, and that pair identifies the
      // report. `myReport` would not do, as it could find another report of the user after the
      // deletion.
      isDone: (world) => !sample(world, workReports, ({ reviewUser, createUser }) => reviewUser === createUser),
      showsEnd: (page) => expect(page.getByText('数据不存在或已被删除')).toBeVisible(),
    },
    'arriving at a customer': {
      operation: 'Api/signIn/save',
      async prepare(page) {
        await openVisit(page)
        // Belongs to one preparation, so a new test starts with false again.
        let isRepeated = false
        return async () => {
          await page.getByRole('button', { name: /^到达/ }).click()
          // From the second run on, the page asks whether to submit again and has to be answered.
          // The first run must skip this, as there would be no question to answer.
          if (isRepeated) await answerRepeat(page, '再次提交')
          // Set after the click and its answer, so it takes effect on the next run.
          isRepeated = true
        }
      },
      // A visit that has been started but not ended has no `leaveTime`.
      isDone: (world) => !!sample(world, visits, ({ leaveTime }) => !leaveTime),
      showsEnd: (page) => expect(page.getByRole('button', { name: /^离开/ })).toBeVisible(),
    },
    'leaving a customer': {
      operation: 'Api/signIn/operateLeave',
      async prepare(page) {
        await openVisit(page)
        // There is nothing to leave before an arrival, so it is made here and not counted as part
        // of the change.
        await page.getByRole('button', { name: /^到达/ }).click()
        // The click waits for the leave button, which gives the arrival time to be processed.
        return () => page.getByRole('button', { name: /^离开/ }).click()
      },
      // The condition ends in the time itself, so a visit without one does not match. `!!` turns
      // the found visit into a boolean.
      isDone: (world) => !!sample(world, visits, ({ createUser, leaveTime }) => createUser === ADMIN && leaveTime),
      showsEnd: (page) => expect(page.getByRole('button', { name: /^离开/ })).toHaveCount(0),
    },
  },
} satisfies Changes

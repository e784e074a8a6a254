/** Orders, prices and quotations, and what belongs to the user. */
import { OFFER_STATE } from '@/shared/dictionaries'
import { orders, quotations } from '../../server/data/orders'
import { messages } from '../../server/store/messages'
import type { World } from '../../server/store/world'
import { choose, expect, openWin, window } from '../app.ts'
import { ADMIN, countOf, countWith, enter, type Changes } from './change.ts'

/**
 * Takes the first row in table order at each call. `prepare` and `isDone` both go through this, so
 * they look at the same record.
 */
const quotation = (world: World) => world.table(quotations).all()[0]

export default {
  newRecords: {
    'an order': {
      operation: 'Api/ordermanagementInfo/insert',
      // Only opens and fills the form. The submission comes back as a function, so the caller
      // decides when the request goes out.
      async prepare(page) {
        await openWin(page, 'common_order_add_win', {})
        const form = window(page, 'common_order_add_win')
        for (const label of ['供应商', '客户名称']) await choose(form.getByRole('button', { name: label }), '禾岫云')
        await choose(form.getByRole('button', { name: '产品型号' }), 'YLY62079')
        await form.getByRole('textbox', { name: '数量' }).fill('38217')
        return () => form.getByRole('button', { name: '提交' }).click()
      },
      count: countOf(orders),
      text: (page) => page.getByRole('textbox', { name: '数量' }),
    },
    'a price': {
      operation: 'Api/ordermanagementPrice/insertDiscountPrice',
      async prepare(page) {
        await openWin(page, 'common_price_simp_add_win', {})
        const form = window(page, 'common_price_simp_add_win')
        await choose(form.getByRole('button', { name: '客户名称' }), '禾岫云')
        await choose(form.getByRole('button', { name: '产品型号' }), 'YLY62079')
        await form.getByRole('textbox', { name: '优惠价格' }).fill('0.0123')
        return () => form.getByRole('button', { name: '提交' }).click()
      },
      // The prices are nested in the quotations, so their lists are flattened into one before
      // counting: quotations with two and three prices give one list of five.
      count: (world, text) =>
        countWith(
          world
            .table(quotations)
            .all()
            .flatMap(({ discountPriceList }) => discountPriceList),
          text,
        ),
      text: (page) => page.getByRole('textbox', { name: '优惠价格' }),
    },
  },
  edits: {
    "the user's own name": {
      operation: 'Api/user/edit',
      // The window is not opened here, because `enter` gets the opening as a callback. The
      // returned function takes the name, so it can run once for each of the `values`.
      async prepare(page) {
        const form = window(page, 'my_info_win')
        return async (name) => {
          await enter(form.getByRole('textbox', { name: '姓名' }), name, () => openWin(page, 'my_info_win'))
          await form.getByRole('button', { name: '提交' }).click()
        }
      },
      values: ['沈砚冬', '沈砚东'],
      stored: (world) => world.user(ADMIN)?.nickname,
    },
  },
  finals: {
    'messages marked as read': {
      operation: 'Api/workBench/updateIsRead',
      async prepare(page) {
        await openWin(page, 'get_message_win')
        // Waits for the list to load before the button can be pressed.
        await expect(page.locator('.message').first()).toBeVisible()
        return () => page.getByRole('button', { name: '全部标记已读' }).click()
      },
      // Messages of other users pass whatever their state. One message of this user with another
      // value than the string '1' makes the result false.
      isDone: (world) =>
        world
          .table(messages)
          .all()
          .every(({ userId, isRead }) => userId !== ADMIN || isRead === '1'),
      // A string is compared with the whole text, so a heading with an addition, such as a number,
      // does not match.
      showsEnd: (page) => expect(window(page, 'get_message_win').getByRole('heading', { level: 1 })).toHaveText('提醒'),
    },
    'sending a quotation': {
      operation: 'Api/ordermanagementShowPrice/send',
      async prepare(page, world) {
        // Written straight into the stored row before the window loads its list. The clicks below
        // act on the first quotation on the page, while `isDone` reads this row, so both must be
        // the same one.
        Object.assign(quotation(world), { offerState: OFFER_STATE.unsent, updateTime: '2099-01-01 09:00:00' })
        await openWin(page, 'order_price_list_win')
        return async () => {
          await page.locator('.quotation').first().getByRole('button', { name: '发送' }).click()
          await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
        }
      },
      isDone: (world) => quotation(world).offerState === OFFER_STATE.sent,
      showsEnd: (page) =>
        expect(page.locator('.quotation').first().getByRole('button', { name: '发送' })).toHaveCount(0),
    },
  },
} satisfies Changes

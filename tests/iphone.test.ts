/*
 * Runs the app with an iPhone's user agent to test the edge swipe and the comment field above the
 * on-screen keyboard. The hook before each test changes the page before its own scripts run: it
 * adds safe areas at the top and bottom and delays every frame. The tests then compare positions
 * in pixels, so the numbers in the drags, the safe areas and the simulated keyboard belong
 * together.
 */
import { devices } from '@playwright/test'
import { drag, expect, openWin, test, window } from './app.ts'

const { userAgent } = devices['iPhone 13']
test.use({ userAgent })

/** A phone with bars above and below the page, whose frames appear late. */
test.beforeEach(({ page }) =>
  page.addInitScript(() => {
    // The original function is kept first; calling the global one inside the replacement would
    // recurse without end.
    const { requestAnimationFrame } = globalThis
    // The drawing function runs 60 ms late but still receives the time of its frame, passed on as
    // the extra argument of setTimeout.
    globalThis.requestAnimationFrame = (draw) => requestAnimationFrame((time) => setTimeout(draw, 60, time))
    // An init script runs before the head exists, so the style has to wait.
    addEventListener('DOMContentLoaded', () => {
      const bars = document.createElement('style')
      // The doubled selector outranks a plain :root rule, wherever that stands.
      bars.textContent = ':root:root { --safe-top: 47px; --safe-bottom: 34px }'
      document.head.append(bars)
    })
  }),
)

test('swiping from the left edge closes the window; a short or vertical swipe, or unsaved input, keeps it open', async ({
  app: page,
}) => {
  await openWin(page, 'customer_list_win')
  await openWin(page, 'customer_detail_win', { id: 3 })
  const list = window(page, 'customer_list_win')
  const customer = window(page, 'customer_detail_win')
  await customer.getByRole('tab', { name: '联系人' }).click()
  await expect(list).toBeHidden()

  // Moves 95 px to the right. The callback runs during the drag, when the window has followed the
  // finger and the list below shows.
  await drag(page, [5, 500], [100, 510], async () => {
    expect((await customer.boundingBox())!.x).toBeGreaterThan(80)
    await expect(list).toBeVisible()
  })
  await expect(list).toBeHidden()
  // Moves 145 px sideways but 400 px down, so it counts as scrolling and the window stays at 0.
  await drag(page, [5, 300], [150, 700])
  expect((await customer.boundingBox())!.x).toBe(0)
  await expect(customer.getByRole('tab', { name: '联系人' })).toHaveAttribute('aria-selected', 'true')

  await customer.getByRole('button', { name: '添加联系人' }).click()
  const form = window(page, 'common_add_win')
  await form.getByRole('textbox', { name: '姓名' }).fill('新来的')
  // Long enough to close a window, but the typed name raises a question first.
  await drag(page, [5, 500], [300, 500])
  await page.getByRole('button', { name: '取消' }).click()
  await expect(form.getByRole('textbox', { name: '姓名' })).toHaveValue('新来的')
  expect((await form.boundingBox())!.x).toBe(0)
  await drag(page, [5, 500], [300, 500])
  await page.getByRole('button', { name: '确定' }).click()
  await expect(form).toHaveCount(0)

  await drag(page, [5, 500], [300, 500])
  await expect(customer).toHaveCount(0)
  await expect(list).toBeVisible()
})

test('the comment input stays above the keyboard', async ({ app: page }) => {
  await openWin(page, 'common_detail_win', { pageBusinessCode: '1005', row_from_list: { id: 5 } })
  const record = window(page, 'common_detail_win')
  await record.getByRole('tab', { name: '讨论' }).click()
  await record.getByLabel('讨论内容').tap()
  // Selects by focus as well, because the tap may leave more than one element with this label.
  const line = record.getByLabel('讨论内容').and(record.locator(':focus'))
  await expect(line).toBeEditable()

  // The keyboard covers the lower part of the page, and the browser has scrolled the page up.
  const [top, height] = [120, 500]
  await page.evaluate(
    ([top, height]) => {
      // Own properties on the object hide the browser's getters, which cannot be assigned to. No
      // event follows from that, so resize is sent by hand.
      for (const [name, value] of Object.entries({ height, pageTop: top }))
        Object.defineProperty(visualViewport, name, { value })
      visualViewport!.dispatchEvent(new Event('resize'))
    },
    [top, height],
  )
  const box = (await line.boundingBox())!
  // The keyboard begins at 120 + 500 = 620. The lower edge of the input must lie above 600 and at
  // most at 620: not covered, yet close to the keyboard.
  expect(box.y + box.height).toBeLessThanOrEqual(top + height)
  expect(box.y + box.height).toBeGreaterThan(top + height - 20)
  // The header moves with the visible part and keeps clear of the upper bar: 120 + 47 = 167.
  expect((await record.getByRole('button', { name: '返回' }).boundingBox())!.y).toBeGreaterThanOrEqual(top + 47)

  await page.keyboard.type('波形已上传')
  await record.getByRole('button', { name: '发送' }).last().tap()
  await expect(record.getByText('波形已上传')).toBeVisible()
})

import type { Locator, Page } from '@playwright/test'

interface Watched {
  tasks: number[]
  painted: Promise<number>
}

/** Runs in the page. Resolves when an element has been painted, with the time since the page was requested, in ms. */
const paintOf = (selector: string) =>
  new Promise<number>((done) => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => done(performance.now())
    // A message sent during an animation frame arrives after the frame has been painted.
    const look = () => (document.querySelector(selector) ? port2.postMessage(0) : requestAnimationFrame(look))
    requestAnimationFrame(look)
  })

/**
 * Slows a page down to a quarter of this machine's speed, and measures actions in ms. Only the front page is rendered.
 */
export async function slowPhone(page: Page) {
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable')
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  const busySeconds = async () =>
    (await session.send('Performance.getMetrics')).metrics.find(({ name }) => name === 'TaskDuration')!.value

  /** Swipes by a distance in px, at a speed in px per second. */
  const swipe = (xDistance: number, yDistance: number, speed: number) =>
    session.send('Input.synthesizeScrollGesture', { x: 200, y: 500, xDistance, yDistance, speed })

  /** Returns the longest task that would have delayed a tap; 0 if none took over 50 ms. */
  async function longestTask(work: () => Promise<unknown>) {
    await page.bringToFront()
    await page.evaluate(() => {
      const tasks: number[] = []
      new PerformanceObserver((list) => tasks.push(...list.getEntries().map(({ duration }) => duration))).observe({
        type: 'longtask',
      })
      Object.assign(window, { tasks })
    })
    await work()
    return page.evaluate(() => Math.max(0, ...(window as unknown as Watched).tasks))
  }

  return {
    page,
    swipe,
    longestTask,

    /** Returns the longest task, in ms, of a fast swipe down and up a list. */
    longestTaskOfScroll: () =>
      longestTask(async () => {
        await swipe(0, -5000, 3000)
        await swipe(0, 5000, 3000)
      }),

    /** Returns how long the page was busy. */
    async workFor(work: () => Promise<unknown>) {
      await page.bringToFront()
      const before = await busySeconds()
      await work()
      return ((await busySeconds()) - before) * 1000
    },

    /** Measures from the tap until its result has been painted. */
    async tapToPaint(target: Locator, brought: string) {
      await page.bringToFront()
      await page.evaluate(`void (painted = new Promise((done) => addEventListener('click', () => {
        const tapped = performance.now();
        (${paintOf})(${JSON.stringify(brought)}).then((at) => done(at - tapped))
      }, { capture: true, once: true })))`)
      await target.tap()
      return page.evaluate(() => (window as unknown as Watched).painted)
    },

    /** Measures from the last reply until its result has been painted. */
    async replyToPaint(work: () => Promise<unknown>, brought: string) {
      await page.bringToFront()
      await page.evaluate(
        `performance.clearResourceTimings(); void (painted = (${paintOf})(${JSON.stringify(brought)}))`,
      )
      await work()
      return page.evaluate(async () => {
        const at = await (window as unknown as Watched).painted
        const ends = (performance.getEntriesByType('resource') as PerformanceResourceTiming[]).map(
          ({ responseEnd }) => responseEnd,
        )
        return at - Math.max(...ends.filter((end) => end < at))
      })
    },

    /** Measures from a key press until its result has been painted. */
    async keyToPaint(key: string) {
      await page.bringToFront()
      await page.evaluate(
        () =>
          void Object.assign(window, {
            painted: new Promise<number>((done) =>
              addEventListener(
                'keydown',
                ({ timeStamp }) => {
                  const { port1, port2 } = new MessageChannel()
                  port1.onmessage = () => done(performance.now() - timeStamp)
                  requestAnimationFrame(() => port2.postMessage(0))
                },
                { capture: true, once: true },
              ),
            ),
          }),
      )
      await page.keyboard.press(key)
      return page.evaluate(() => (window as unknown as Watched).painted)
    },

    /** Measures from the request for the page until an element has been painted. */
    async startToPaint(address: string, brought: string) {
      await page.bringToFront()
      const watching = await page.addInitScript(`painted = (${paintOf})(${JSON.stringify(brought)})`)
      await page.goto(address)
      await watching.dispose()
      return page.evaluate(() => (window as unknown as Watched).painted)
    },
  }
}

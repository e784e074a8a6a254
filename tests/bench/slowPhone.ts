import type { Locator, Page } from '@playwright/test'

interface Watched {
  tasks: number[]
  painted: Promise<number>
}

/** Runs in the page: when something has been painted, in ms since the page was asked for. */
const paintOf = (selector: string) =>
  new Promise<number>((done) => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => done(performance.now())
    // A message that is sent while a frame is being made arrives when the frame is done.
    const look = () => (document.querySelector(selector) ? port2.postMessage(0) : requestAnimationFrame(look))
    requestAnimationFrame(look)
  })

/** A page at a quarter of this machine's speed, and what things take there, in ms. Only the page in front is drawn. */
export async function slowPhone(page: Page) {
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable')
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  const busySeconds = async () =>
    (await session.send('Performance.getMetrics')).metrics.find(({ name }) => name === 'TaskDuration')!.value

  return {
    page,

    /** A finger moves the page by so many px, at so many px a second. */
    stroke: (xDistance: number, yDistance: number, speed: number) =>
      session.send('Input.synthesizeScrollGesture', { x: 200, y: 500, xDistance, yDistance, speed }),

    /** The longest time for which no tap would have been answered. Up to 50 ms nobody notices: they count as none. */
    async longestTask(work: () => Promise<unknown>) {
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
    },

    /** How long the page was at work. */
    async workFor(work: () => Promise<unknown>) {
      await page.bringToFront()
      const before = await busySeconds()
      await work()
      return ((await busySeconds()) - before) * 1000
    },

    /** From the moment a tap reaches the page until what it brings has been painted. */
    async tapToPaint(target: Locator, brought: string) {
      await page.bringToFront()
      await page.evaluate(`void (painted = new Promise((done) => addEventListener('click', () => {
        const tapped = performance.now();
        (${paintOf})(${JSON.stringify(brought)}).then((at) => done(at - tapped))
      }, { capture: true, once: true })))`)
      await target.tap()
      return page.evaluate(() => (window as unknown as Watched).painted)
    },

    /** From the last reply that came before until what they bring has been painted. */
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

    /** From the moment a key is pressed until what it has written is painted. */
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

    /** From the moment a page is asked for until this has been painted. */
    async startToPaint(address: string, brought: string) {
      await page.bringToFront()
      const watching = await page.addInitScript(`painted = (${paintOf})(${JSON.stringify(brought)})`)
      await page.goto(address)
      await watching.dispose()
      return page.evaluate(() => (window as unknown as Watched).painted)
    },
  }
}

/*
 * Measures a folder of 5,000 files: opening it, sorting it, and scrolling it fully loaded. The
 * folder is written straight into the tables of the bench's own server before the page opens, so
 * no upload is needed. The first two measurements use the app's normal paging and return to the
 * parent folder after each run. Only then does a route enlarge the pages, so the order of the
 * three matters.
 */
import { FILE_TYPE } from '../../src/shared/resources'
import { resources } from '../../server/data/resources'
import { best, results, server, signedInPage } from './phone'
import { slowPhone } from './slowPhone'

const WIN = '[data-window=file_management_com_win]'
const COUNT = 5000

/** Creates a folder with as many files as a year of production. */
function fillFolder(showName: string) {
  const { world } = server
  const table = world.table(resources)
  // Borrows the owner and the stored content of a file that exists already. Without any file in
  // the table, this line throws.
  const [{ accKey, createUser, createTime, dicKey }] = table.all().filter(({ fileType }) => fileType === FILE_TYPE.file)
  const common = { accKey, createUser, createTime: world.now(), allcan: true, permissions: [] }
  const folder = table.add({ ...common, showName, fileType: FILE_TYPE.folder, dicKey: '', fileSize: 0, parentId: 0 })
  // The padded numbers make the order of names equal to that of numbers. The sizes jump about, so
  // sorting by size really moves files: file 11 gets 87,109 and file 12 gets 5,028. No two of them
  // are equal.
  for (let i = 1; i <= COUNT; i++) {
    table.add({
      ...common,
      createTime,
      showName: `批次${String(i).padStart(5, '0')}测试记录.csv`,
      fileType: FILE_TYPE.file,
      dicKey,
      fileSize: (i * 7919) % 90_000,
      parentId: folder.id,
    })
  }
}

/** A folder of 5,000 files: opened, sorted, and scrolled with all files loaded. */
export default async function files() {
  fillFolder('量产档案')
  const page = await signedInPage()
  await page.evaluate(() => window.host.openWin({ name: 'file_management_com_win' }))
  const folder = page.locator(`${WIN} .open`, { hasText: '量产档案' })
  const crumb = page.locator(`${WIN} nav button`).first()
  await folder.waitFor()
  const phone = await slowPhone(page)

  const FIRST = `${WIN} [aria-label^=批次]`
  results['from a tap on a folder of 5,000 files until the first are painted, ms'] = {
    app: await best(async () => {
      const ms = await phone.tapToPaint(folder, FIRST)
      // Goes back up through the first crumb and waits for the folder, which the next run taps.
      await crumb.tap()
      await folder.waitFor()
      return ms
    }),
    limit: 300,
  }

  // Locating by role would itself keep the page busy.
  const sort = page.locator(`${WIN} .sort-bar button`).last()
  results['longest task while such a folder opens and is put in order, ms'] = {
    app: await best(() =>
      phone.longestTask(async () => {
        await folder.tap()
        await page.locator(FIRST).first().waitFor()
        await sort.tap()
        await page.locator(WIN).locator('text=文件大小倒序').last().tap()
        // Lies within the measured part, so that the work of showing the new order counts too.
        await page.waitForTimeout(300)
        await crumb.tap()
        await folder.waitFor()
      }),
    ),
    limit: 50,
  }

  // Returns all files at once instead of 500 pages.
  await page.route('**/Api/resourceInfo/queryAllList', (route) =>
    route.continue({ postData: { ...route.request().postDataJSON(), rows: COUNT } }),
  )
  const loaded = () =>
    page
      .locator(FIRST)
      .nth(COUNT - 1)
      .waitFor({ state: 'attached' })
  await folder.tap()
  await loaded()
  results['longest task while 5,000 files scroll, ms'] = {
    app: await best(phone.longestTaskOfScroll),
    limit: 50,
  }
  await page.close()
}

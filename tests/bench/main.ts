/**
 * How the built app does on a phone with a quarter of this machine's speed, where it helps beside a plain HTML page that
 * shows the same: `npm run bench`, or `npm run bench customers` for one area. Busy neighbours make the figures worse, so each
 * is the best of several runs. An area's figures are a file here: a function that puts them into `results`, and a row below.
 */
import { spawnSync } from 'node:child_process'

const areas: Record<string, () => Promise<{ default: () => Promise<void> }>> = {
  shell: () => import('./shell'),
  home: () => import('./home'),
  customers: () => import('./customers'),
  projects: () => import('./projects'),
  files: () => import('./files'),
  followUps: () => import('./followUps'),
  approvals: () => import('./approvals'),
}

async function measure(area: string) {
  const { default: run } = await areas[area]()
  await run()
  const { browser, results, server } = await import('./phone')
  const shown = (ms?: number) => (ms === undefined ? '' : Number(ms.toFixed(ms < 10 ? 1 : 0)))
  console.table(
    Object.fromEntries(
      Object.entries(results).map(([measured, { app, plain, limit }]) => [
        measured,
        {
          app: shown(app),
          'plain HTML': shown(plain),
          limit: limit ?? '',
          '': limit !== undefined && app > limit ? 'too much' : '',
        },
      ]),
    ),
  )
  await browser.close()
  server.stop()
}

const wanted = process.argv.slice(2)
if (wanted.length === 1) await measure(wanted[0])
// Each in a process of its own: what one leaves behind would weigh on the next.
else
  for (const area of wanted.length ? wanted : Object.keys(areas))
    spawnSync(process.execPath, [...process.execArgv, import.meta.filename, area], { stdio: 'inherit' })

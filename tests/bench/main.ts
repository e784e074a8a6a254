/**
 * Measures the built app at a quarter of this machine's speed, with a plain HTML page of the same content for
 * comparison: `npm run bench`, or `npm run bench customers` for one area. Run it on an idle machine. Each area is a
 * file in this folder with a function that adds to `results`, and a row below.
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
// Each area runs in a process of its own, so that they do not affect each other.
else
  for (const area of wanted.length ? wanted : Object.keys(areas))
    spawnSync(process.execPath, [...process.execArgv, import.meta.filename, area], { stdio: 'inherit' })

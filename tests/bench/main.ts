/**
 * How the built app does on a phone with a quarter of this machine's speed, where it helps beside a plain HTML page that
 * shows the same: `npm run bench`, or `npm run bench customers` for one area. Busy neighbours make the figures worse, so each
 * is the best of several runs. An area's figures are a file here: a function that puts them into `results`, and a row below.
 */
import approvals from './approvals'
import customers from './customers'
import files from './files'
import followUps from './followUps'
import home from './home'
import { browser, results, server } from './phone'
import projects from './projects'
import shell from './shell'

const areas = { shell, home, customers, projects, files, followUps, approvals }

const wanted = process.argv.slice(2)
for (const [name, measure] of Object.entries(areas)) {
  if (!wanted.length || wanted.includes(name)) await measure()
}

const shown = (ms?: number) => (ms === undefined ? '' : Number(ms.toFixed(ms < 10 ? 1 : 0)))
console.table(Object.fromEntries(Object.entries(results).map(([measure, { app, plain, limit }]) =>
  [measure, { app: shown(app), 'plain HTML': shown(plain), limit: limit ?? '', '': limit !== undefined && app > limit ? 'too much' : '' }])))
await browser.close()
server.stop()

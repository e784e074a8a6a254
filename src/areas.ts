/**
 * The areas of the app. An area's code is loaded when one of its pages is first opened, or in idle time in this order.
 */
import approval from './approval/pages'
import bugs from './bugs/pages'
import business from './business/pages'
import crm from './crm/pages'
import files from './files/pages'
import fixtures from './fixtures/pages'
import home from './home/pages'
import type { PageArea, PageTable } from './host'
import { getMenuAuthority, isClosed } from './kit/rights'
import { modulesWith } from './shared/modules'
import orders from './orders/pages'
import project from './project/pages'
import records from './records/pages'
import reports from './reports/pages'
import shell from './shell/pages'
import task from './task/pages'

/** An area for all users, because some of its pages belong to no module. */
const open = (pages: PageTable): PageArea => ({ pages, isAvailable: () => true })

/** An area for users who may use at least one module whose list or detail page it contains. */
function area(pages: PageTable): PageArea {
  const modules = modulesWith((window) => window in pages)
  return { pages, isAvailable: () => modules.some((code) => getMenuAuthority(code) && !isClosed(code)) }
}

export default [
  open(business),
  open(home),
  area(crm),
  area(approval),
  area(bugs),
  area(files),
  area(orders),
  area(project),
  area(records),
  area(reports),
  area(task),
  open(shell),
  // Test pages are never loaded in advance.
  { pages: fixtures, isAvailable: () => false },
  /** Shown in place of pages that only newer versions of the app have. */
  open({ later: () => import('./home/later.vue') }),
]

/** The areas of the app. Their code is fetched when the first of their pages is opened, or ahead in this order. */
import approval from './approval/pages'
import bugs from './bugs/pages'
import business from './business/pages'
import crm from './crm/pages'
import files from './files/pages'
import fixtures from './fixtures/pages'
import home from './home/pages'
import type { Area, Pages } from './host'
import { getMenuAuthority, isClosed } from './kit/rights'
import { modulesWith } from './shared/modules'
import orders from './orders/pages'
import project from './project/pages'
import records from './records/pages'
import reports from './reports/pages'
import shell from './shell/pages'
import task from './task/pages'

/** An area for every user: it also holds what belongs to no module. */
const open = (pages: Pages): Area => ({ pages, isOpen: () => true })

/** An area for users who may use a module of which it has the list or the details. */
function area(pages: Pages): Area {
  const modules = modulesWith((window) => window in pages)
  return { pages, isOpen: () => modules.some((code) => getMenuAuthority(code) && !isClosed(code)) }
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
  // Nobody needs them ahead.
  { pages: fixtures, isOpen: () => false },
  /** Stands for pages that only newer versions of the app have. */
  open({ later: () => import('./home/later.vue') }),
]

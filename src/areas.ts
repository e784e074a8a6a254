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
import {
  APPROVALS,
  BUGS,
  CONTACTS,
  CUSTOMERS,
  DEMANDS,
  FILES,
  FOLLOW_UPS,
  ORDERS,
  PARTNERS,
  PRODUCTS,
  PROJECTS,
  QUOTATIONS,
  SHIPMENTS,
  WIKI,
  WORK_REPORTS,
} from './shared/modules'
import orders from './orders/pages'
import project from './project/pages'
import records from './records/pages'
import reports from './reports/pages'
import shell from './shell/pages'
import task from './task/pages'

/** An area for whoever may use one of its modules; without any, for everybody. */
const area = (pages: Pages, ...modules: string[]): Area => ({
  pages,
  isOpen: () => !modules.length || modules.some((code) => getMenuAuthority(code) && !isClosed(code)),
})

export default [
  area(business),
  area(home),
  area(crm, CUSTOMERS, DEMANDS, CONTACTS, PRODUCTS, WIKI, PARTNERS),
  area(approval, APPROVALS),
  area(bugs, BUGS),
  area(files, FILES),
  area(orders, QUOTATIONS, ORDERS, SHIPMENTS),
  area(project, PROJECTS),
  area(records, FOLLOW_UPS),
  area(reports, WORK_REPORTS),
  area(task, PROJECTS),
  area(shell),
  // Nobody needs them ahead.
  { pages: fixtures, isOpen: () => false },
  /** Stands for pages that only newer versions of the app have. */
  area({ later: () => import('./home/later.vue') }),
]

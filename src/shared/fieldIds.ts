/** The `fieldId`s of configured fields that need special treatment: the module's code and four digits. */
import { COLLEAGUES, CUSTOMERS, PACKAGING_ORDERS, PACKAGING_PROGRESS } from './modules'

/** Progress in percent. */
export const PROGRESS_FIELD = {
  packaging: `${PACKAGING_PROGRESS}1007`,
  onLine: `${PACKAGING_ORDERS}1017`,
  returned: `${PACKAGING_ORDERS}1021`,
} as const

/** The times of a batch at a site. The fields repeat below each site's heading. */
export const SITE_FIELD = {
  startTime: `${PACKAGING_PROGRESS}1010`,
  stayTime: `${PACKAGING_PROGRESS}1011`,
  finishTime: `${PACKAGING_PROGRESS}1012`,
} as const

/** The fields of a colleague that approvals show. */
export const COLLEAGUE_FIELD = {
  roleName: `${COLLEAGUES}1001`,
  deptNames: `${COLLEAGUES}1002`,
  phone: `${COLLEAGUES}1003`,
  email: `${COLLEAGUES}1004`,
} as const

/** A filter field that has no choices to load. */
export const FIELD_WITHOUT_CHOICES = `${CUSTOMERS}2026`

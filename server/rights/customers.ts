/** Customers, what belongs to them, and visits. */
import { CONTACTS, CUSTOMERS, DEMANDS, FOLLOW_UPS } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import { customers } from '../data/customer'
import { demands } from '../data/demand'
import { demandSteps } from '../data/demandSteps'
import { followUps } from '../data/followUp'
import { linkmen } from '../data/linkman'
import { visits, type Visit } from '../data/visits'
import type { Person } from '../store/firm'
import { contact, customer, demand, recordOf, SECRET, world } from './records'
import { all, anybody, byId, idAs, nothing, only, own, view, writes } from './rules'

/**
 * Any one of these rights is enough, so a role that may edit customers is expected to add contacts
 * even without a right on contacts.
 */
const addsContacts = anybody(CONTACTS + RIGHT.add, CONTACTS + RIGHT.addContact, CUSTOMERS + RIGHT.edit)
const seesCustomers = own(view(CUSTOMERS))
const editsDemands = own(DEMANDS + RIGHT.edit)
/**
 * Names no right, so the test skips the attempts without the right and with the sample roles. What
 * remains is whose visit it is.
 */
const visitor = own()

const followUp = (user: Person) =>
  recordOf(followUps, user, { customerId: customer(user).id, signinId: '', associatedProjects: '' })
/**
 * The secret is in the step, not in its demand, so only a reply that shows the step counts as
 * revealing it.
 */
const step = (user: Person) => recordOf(demandSteps, user, { demandId: demand(user).id, followUpContent: SECRET })
const changedCustomer = (user: Person) => {
  const change = { formCode: 'backgroundSurvey', fieldName: '', createUser: user.id, createTime: '', beforeValue: '' }
  return recordOf(customers, user, { changes: [{ ...change, afterValue: SECRET }] })
}

/**
 * `more` comes last and so overrides the defaults, as `openVisit` does with the leave time.
 */
const visit = (user: Person, more: Partial<Visit> = {}) =>
  recordOf(visits, user, { customerId: customer(user).id, arriveLocation: SECRET, ...more })
const openVisit = (user: Person) => visit(user, { leaveTime: '' })
/** A customer for somebody whose last visit has ended. */
function nextCustomer(user: Person) {
  // `||=` fills in only a missing leave time; visits that have ended keep theirs.
  for (const each of world.table(visits).below('createUser', user.id)) each.leaveTime ||= '9999'
  return customer(user)
}

/**
 * Each call takes a function that makes the record, one that turns it into the input, and the
 * paths to try. The input must use the names of the path's segments: step 7 of demand 3 becomes `{
 * id: 3, stepId: 7 }` for `demand/:id/:stepId/editDemandFollowUpRecord`. Paths are written as
 * registered, but without `/Api/`.
 */
export const customerRights = [
  ...writes('customer', customers, customer),
  ...writes('linkman', linkmen, contact, own, addsContacts),
  ...writes('demand', demands, demand, own, own(DEMANDS + RIGHT.add)),
  ...writes('routineFollowUpRecord', followUps, followUp),

  ...seesCustomers(changedCustomer, idAs('customerId'), 'customer/findPage'),
  ...own(view(CONTACTS))(contact, byId, 'linkman/:id/find'),
  ...own(view(FOLLOW_UPS))(followUp, byId, 'routineFollowUpRecord/:id/findBizRoutineFollowUpRecord'),
  ...own(view(DEMANDS))(step, ({ demandId: id }) => ({ id }), 'demand/:id/queryDemandFollowUpRecord'),
  ...editsDemands(
    step,
    ({ id: stepId, demandId: id }) => ({ id, stepId }),
    'demand/:id/:stepId/editDemandFollowUpRecord',
  ),
  ...editsDemands(demand, ({ id }) => ({ demandId: id, followUpContent: '新' }), 'demand/addDemandFollowUpRecord'),
  ...editsDemands(demand, ({ id }) => ({ ids: id, formCode: 'demandDetail', newFieldValue: '' }), 'demand/editField'),

  ...seesCustomers(nextCustomer, ({ id }) => ({ customerId: id, arriveLocation: '门口' }), 'signIn/save'),
  ...visitor(visit, all, 'signIn/queryPage'),
  ...visitor(visit, byId, 'signIn/:id/findSignIn'),
  ...visitor(visit, only('customerId'), 'routineFollowUpRecord/queryLocation/:page/:rows/:customerId'),
  ...visitor(openVisit, nothing, 'signIn/findNewFinishSignIn'),
  ...visitor(openVisit, only('id', 'arriveLocation'), 'signIn/edit'),
  ...visitor(openVisit, ({ id }) => ({ id, leaveLocation: '门口' }), 'signIn/operateLeave'),
]

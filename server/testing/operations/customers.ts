/** Operations on customers, their records, and visits. */
import { CONTACTS, CUSTOMERS, DEMANDS, FOLLOW_UPS } from '@/shared/modules'
import { RIGHT } from '@/shared/rights'
import { customers } from '../../data/customer'
import { demands } from '../../data/demand'
import { demandSteps } from '../../data/demandSteps'
import { followUps } from '../../data/followUp'
import { linkmen } from '../../data/linkman'
import { visits, type Visit } from '../../data/visits'
import type { User } from '../../store/firm'
import { edit } from '../../store/transaction'
import { changedCustomer, contact, customer, demand, recordOf, SECRET, world } from './records'
import { all, byId, idAs, newRecord, nothing, only, ownRecord, view, writes } from './rules'

/**
 * A right is written as a module's code followed by the right itself, the same text grantAllBut
 * builds from a menu's code. In any other order it would match nothing there and the right would
 * stay granted.
 */
const addsContacts = newRecord(CONTACTS + RIGHT.add, CONTACTS + RIGHT.addContact, CUSTOMERS + RIGHT.edit)
const seesCustomers = ownRecord(view(CUSTOMERS))
const editsDemands = ownRecord(DEMANDS + RIGHT.edit)
/**
 * No right is named, so these visit rules rest on the record alone. Starting a visit is the
 * exception: signIn/save begins from a customer and uses seesCustomers.
 */
const visitor = ownRecord()

const followUp = (user: User) =>
  recordOf(followUps, user, { customerId: customer(user).id, signinId: '', associatedProjects: '' })
/**
 * A step has its own id and that of its demand, and the rules need both. Step 7 of demand 3 is
 * edited with id 3 and stepId 7, matching the placeholders of the path.
 */
const step = (user: User) => recordOf(demandSteps, user, { demandId: demand(user).id, followUpContent: SECRET })

/**
 * The extra fields are spread last, so a caller can replace the customer or the location as well
 * as add fields.
 */
const visit = (user: User, more: Partial<Visit> = {}) =>
  recordOf(visits, user, { customerId: customer(user).id, arriveLocation: SECRET, ...more })
const openVisit = (user: User) => visit(user, { leaveTime: '' })
/** A customer for a new visit, after ending the user's visits in progress. */
function nextCustomer(user: User) {
  // The assignment happens only where leaveTime is still empty, so visits that have ended keep
  // their time. Going through edit makes it part of the running transaction, which undone rolls
  // back.
  for (const each of world.table(visits).where('createUser', user.id)) edit(each).leaveTime ||= '9999'
  return customer(user)
}

/**
 * Contacts and demands pass a fifth argument to writes because adding them depends on other rights
 * than the default. The rules for finishing or changing a visit use openVisit, while those that
 * only read visits mostly use an ordinary one.
 */
export const customerRules = [
  ...writes('customer', customers, customer),
  ...writes('linkman', linkmen, contact, ownRecord, addsContacts),
  ...writes('demand', demands, demand, ownRecord, ownRecord(DEMANDS + RIGHT.add)),
  ...writes('routineFollowUpRecord', followUps, followUp),

  ...seesCustomers(changedCustomer, idAs('customerId'), 'customer/findPage'),
  ...ownRecord(view(CONTACTS))(contact, byId, 'linkman/:id/find'),
  ...ownRecord(view(FOLLOW_UPS))(followUp, byId, 'routineFollowUpRecord/:id/findBizRoutineFollowUpRecord'),
  ...ownRecord(view(DEMANDS))(step, ({ demandId: id }) => ({ id }), 'demand/:id/queryDemandFollowUpRecord'),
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

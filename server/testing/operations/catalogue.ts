/** Operations on data of the whole firm: products, partners, bugs, production and statistics. */
import { PARTNER_TYPE } from '@/shared/dictionaries'
import {
  AGENTS,
  BUSINESS_FORECASTS,
  CUSTOMERS,
  FAB_DATA,
  MANUFACTURERS,
  PACKAGING_ORDERS,
  PACKAGING_PROGRESS,
  PARTNERS,
  PRODUCTS,
  RETURN_PLAN,
  STATISTICS,
  SUMMARY_FORECASTS,
  WAFERS_OUT,
  YEARLY_BUSINESS_FORECASTS,
  YEARLY_SUMMARY_FORECASTS,
} from '@/shared/modules'
import { WIKI_READERS } from '@/shared/recordTypes'
import { bugs } from '../../data/bugList'
import { customers } from '../../data/customer'
import { demands } from '../../data/demand'
import { partners } from '../../data/partner'
import { packagingOrders, waferLots } from '../../data/production'
import { products } from '../../data/product'
import { statistics } from '../../data/statistics'
import { wikis } from '../../data/wiki'
import { keyOf } from '../../store/fields'
import type { User } from '../../store/firm'
import { dayFromNow } from '..'
import { customer, partner, product, project, recordOf, SECRET, secretUser } from './records'
import { all, byId, firmRecord, idAs, nothing, ownRecord, reads, view, writes } from './rules'

/**
 * Binding the right first leaves a function that takes a record maker, an input maker and one or
 * more paths, so several entries of the table can share it. The makers receive the user, which
 * lets one entry serve whichever test user is sending the request.
 */
const seesPartners = firmRecord(view(PARTNERS))
const seesWafers = firmRecord(view(FAB_DATA))
const seesStatistics = firmRecord(view(STATISTICS))

/**
 * The partner type is fixed here because this maker feeds the rules for the agent list and for the
 * path built from AGENTS. A partner of the other type belongs with the manufacturer rules instead.
 */
const agent = (user: User) => recordOf(partners, user, { cooperativePartnerCompanyType: PARTNER_TYPE.agent })
const manufacturer = (user: User) =>
  recordOf(partners, user, { cooperativePartnerCompanyType: PARTNER_TYPE.manufacturer })
const bug = (user: User) => recordOf(bugs, user)
/**
 * Reading is limited to chosen roles while the list of chosen ones is empty, so the record names
 * no role that could read it.
 */
const wiki = (user: User) => recordOf(wikis, user, { dataAuthType: WIKI_READERS.chosenRoles, authBusinessDataList: [] })
/**
 * The lot needs the id of a product, which is obtained for the same user first. SECRET goes into
 * the lot number, a text that can be looked for in a reply.
 */
const wafers = (user: User) => recordOf(waferLots, user, { waferLotNo: SECRET, productId: product(user).id })
/**
 * One record serves the progress, return plan and packaging order lists. It has a single lot of 5
 * that started yesterday, since dayFromNow(-1) counts one day back from today.
 */
const packaging = (user: User) =>
  recordOf(packagingOrders, user, {
    productId: product(user).id,
    lots: [{ lotNo: '', amount: 5, startDate: dayFromNow(-1) }],
  })

/** A project for a customer of a partner. */
function servedProject(user: User) {
  // The partner comes first because the customer stores its id. Its account administrator is
  // secretUser, the same user whose id the query sends as projectParticipator.
  const { id } = recordOf(partners, user, { accountAdminUserId: secretUser.id })
  // The member list is empty, so secretUser is connected to this project only through the chain
  // from project to customer to partner.
  return project(user, [], { customerId: recordOf(customers, user, { cooperativePartnerId: id }).id })
}

/**
 * This describes customers by customerName, so the rule for its data makes a customer as the
 * record and creates the statistic inside the input maker, where only the statistic's id is sent.
 */
const statistic = (user: User) =>
  recordOf(statistics, user, { title: SECRET, of: CUSTOMERS, by: 'customerName', per: undefined, sum: undefined })
/**
 * All four forecast rules use this demand. The state is given by its label, and keyOf turns that
 * into the key the field stores, so the label must exist among the field's options.
 */
const soldDemand = (user: User) =>
  recordOf(demands, user, {
    customerId: customer(user).id,
    productId: product(user).id,
    demandState: keyOf(demands.fields, 'demandState', '小批量'),
    productBatch: 100,
  })
/**
 * No month is longer than 31 days, so this date is never in the current month: 1 May gives 1 June.
 * From 31 January it reaches early March and passes over February. Being a function, it reads the
 * clock when the input is made.
 */
const month = () => ({ month: dayFromNow(31), ...all() })
const year = () => ({ year: dayFromNow(0), ...all() })

/**
 * Each helper returns a list that is spread into this one flat table. The wiki entry leaves out
 * the firmRecord argument that products, bugs and partners pass, and so takes the default of
 * writes.
 */
export const catalogueRules = [
  ...writes('product', products, product, firmRecord),
  ...writes('bugList', bugs, bug, firmRecord),
  ...writes('wiki', wikis, wiki),
  ...writes('cooperativePartner', partners, partner, firmRecord),
  ...reads('agent', PARTNERS, agent, firmRecord),
  ...reads('original', PARTNERS, manufacturer, firmRecord),
  ...seesPartners(agent, byId, `cooperativePartner/${AGENTS}/:id/findCooperativePartner`),
  ...seesPartners(manufacturer, byId, `cooperativePartner/${MANUFACTURERS}/:id/findCooperativePartner`),
  ...firmRecord(view(PRODUCTS))(product, byId, 'product/getReportStatistics/:id'),
  ...ownRecord(view(PARTNERS))(
    servedProject,
    () => ({ projectParticipator: secretUser.id }),
    'cooperativePartner/queryCooperativeProjectPage',
  ),

  ...seesWafers(wafers, all, 'engineerBatchProgress/queryList', 'engineeringBatchProgress/queryPage'),
  ...seesWafers(
    wafers,
    nothing,
    'engineerBatchProgress/queryDropDownList',
    'engineeringBatchProgress/queryDropDownListJurisdiction',
  ),
  ...seesWafers(wafers, byId, 'engineerBatchProgress/:id/findEngineeringBatchProgress'),
  ...seesWafers(wafers, ({ fab }) => ({ showName: fab, businessCode: WAFERS_OUT, ...all() }), 'fabData/queryList'),
  ...firmRecord(view(PACKAGING_PROGRESS))(packaging, all, 'fzProgressSummary/queryList'),
  ...firmRecord(view(RETURN_PLAN))(packaging, all, 'returnPlan/queryList'),
  ...firmRecord(view(PACKAGING_ORDERS))(packaging, all, 'unonlineSummary/queryList'),

  ...ownRecord(view(BUSINESS_FORECASTS))(soldDemand, month, 'businessForecast/getList'),
  ...ownRecord(view(SUMMARY_FORECASTS))(soldDemand, month, 'summaryForecast/getList'),
  ...ownRecord(view(YEARLY_BUSINESS_FORECASTS))(soldDemand, year, 'businessForecastYear/getList'),
  ...ownRecord(view(YEARLY_SUMMARY_FORECASTS))(soldDemand, year, 'summaryForecastYear/getList'),

  ...ownRecord(view(STATISTICS))(customer, (_, user) => ({ statisId: statistic(user).id }), 'statis/queryStatisData'),
  ...seesStatistics(statistic, nothing, 'statis/queryAllStatis'),
  ...seesStatistics(statistic, idAs('statisId'), 'statis/queryStatisCondition'),
  ...seesStatistics(statistic, idAs('statisticaId'), 'statis/addStatisticalFollow', 'statis/removeStatisticalFollow'),
]

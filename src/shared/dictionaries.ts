/** The values of the modules' dictionaries that code speaks of. They travel in the records' fields. */
import { COMPLAINTS, CONTACTS, ORDERS, PARTNERS, QUOTATIONS, SHIPMENTS } from './modules'

/** Makes the keys of a module's dictionaries: four digits each for the module, the dictionary and the value's place from 1. */
export const keysOf = (code: string) => (dictionary: number, place: number) =>
  code + String(dictionary).padStart(4, '0') + String(place).padStart(4, '0')

const values = <Name extends string>(code: string, dictionary: number, ...names: Name[]) =>
  Object.fromEntries(names.map((name, i) => [name, keysOf(code)(dictionary, i + 1)])) as Record<Name, string>

/** `offerState` of a quotation. */
export const OFFER_STATE = values(QUOTATIONS, 1, 'unsent', 'sent', 'revoked')
/** `showType` of a price list counts from 0. */
export const SHOW_TYPES = ['未发送', '已发送', '已撤销']
/** `orderState` of an order. */
export const ORDER_STATE = values(ORDERS, 1, 'unsent', 'waiting', 'received', 'revoked')
/** `shipmentState` of a shipment. */
export const SHIPMENT_STATE = values(SHIPMENTS, 1, 'unsent', 'waiting', 'received', 'revoked')

/** `cooperativePartnerCompanyType` of a partner. The app takes every partner that is no agent for a manufacturer. */
export const PARTNER_TYPE = values(PARTNERS, 3, 'agent', 'manufacturer')
/** `companyType` of a contact: where the contact works. */
export const COMPANY_TYPE = values(CONTACTS, 2, 'customer', 'partner')

/** How complaints and support cases stand, by their `status`. */
export const CASE_STATES: Record<string, string | undefined> = Object.fromEntries(
  ['发布', '受理', '评估', '解决', '验收'].map((name, i) => [keysOf(COMPLAINTS)(1, i + 1), name]),
)

/** The dictionary values that the code refers to. Records hold them in their fields. */
import { COMPLAINTS, CONTACTS, ORDERS, PARTNERS, QUOTATIONS, SHIPMENTS } from './modules'

/**
 * Builds the keys of a module's dictionary values: the module's code, then four digits each for the dictionary and for
 * the value's position from 1.
 */
export const keysOf = (code: string) => (dictionary: number, position: number) =>
  code + String(dictionary).padStart(4, '0') + String(position).padStart(4, '0')

const values = <Name extends string>(code: string, dictionary: number, ...names: Name[]) =>
  Object.fromEntries(names.map((name, i) => [name, keysOf(code)(dictionary, i + 1)])) as Record<Name, string>

/** `offerState` of a quotation. */
export const OFFER_STATE = values(QUOTATIONS, 1, 'unsent', 'sent', 'revoked')
/** The texts for `showType` of a price list, which counts from 0. */
export const SHOW_TYPES = ['未发送', '已发送', '已撤销']
/** `orderState` of an order. */
export const ORDER_STATE = values(ORDERS, 1, 'unsent', 'waiting', 'received', 'revoked')
/** `shipmentState` of a shipment. */
export const SHIPMENT_STATE = values(SHIPMENTS, 1, 'unsent', 'waiting', 'received', 'revoked')

/** `cooperativePartnerCompanyType` of a partner. Every partner that is not an agent counts as a manufacturer. */
export const PARTNER_TYPE = values(PARTNERS, 3, 'agent', 'manufacturer')
/** `companyType` of a contact: the kind of company they work for. */
export const COMPANY_TYPE = values(CONTACTS, 2, 'customer', 'partner')

/** The states of complaints and support cases, by `status`. */
export const CASE_STATES: Record<string, string | undefined> = Object.fromEntries(
  ['发布', '受理', '评估', '解决', '验收'].map((name, i) => [keysOf(COMPLAINTS)(1, i + 1), name]),
)

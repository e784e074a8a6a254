import type { ModuleRecord } from '@/business/record'
import type { Page } from '@/kit/page'
import { fromPrefs } from '@/kit/prefs'
import { api } from '@/kit/requests'
import type { Code } from '@/shared/codes'

export interface Customer extends ModuleRecord {
  customerName?: string
  /** 1: the signed-in user follows the customer. */
  isFollow?: Code
}

/** A customer as it is read: texts in place of keys. */
export const findCustomer = (page: Page, id: Customer['id']) =>
  page.find<Customer>(api`Api/customer/${id}/findCustomerForApp`)

/** The names that the phone knows since the sign-in, by id: there before the customer is. */
export const customerNames = fromPrefs('customerQueryAll', (names) => names || {})

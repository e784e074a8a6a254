import type { ModuleRecord } from '@/business/record'
import type { Page } from '@/kit/page'
import { customerNames, setPrefs } from '@/kit/prefs'
import { api } from '@/kit/http'
import type { Code } from '@/shared/codes'

export interface Customer extends ModuleRecord {
  customerName?: string
  /** 1: the current user follows the customer. */
  isFollow?: Code
}

/** Loads a customer with display texts, and updates its stored name. */
export async function findCustomer(page: Page, id: Customer['id']) {
  const customer = await page.find<Customer>(api`Api/customer/${id}/findCustomerForApp`)
  const name = customer?.customerName
  if (name && name !== customerNames()[id]) setPrefs('customerQueryAll', { ...customerNames(), [id]: name })
  return customer
}

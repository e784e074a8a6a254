import type { ModuleRecord } from '@/business/record'
import type { Page } from '@/kit/page'
import { customerNames, setPrefs } from '@/kit/prefs'
import { api } from '@/kit/requests'
import type { Code } from '@/shared/codes'

export interface Customer extends ModuleRecord {
  customerName?: string
  /** 1: the signed-in user follows the customer. */
  isFollow?: Code
}

/** Reads a customer, with texts in place of keys. Its name may have changed since the names were read. */
export async function findCustomer(page: Page, id: Customer['id']) {
  const customer = await page.find<Customer>(api`Api/customer/${id}/findCustomerForApp`)
  const name = customer?.customerName
  if (name && name !== customerNames()[id]) setPrefs('customerQueryAll', { ...customerNames(), [id]: name })
  return customer
}

import { dial, systemType } from '@/host/device'
import type { Page } from './page'

/** Dials a number. iPhones show their own confirmation; on other phones the app asks first. */
export async function apiCall(page: Page, number: string) {
  if (!number) return
  if (systemType === 'android' && !(await page.confirmed({ msg: '是否拨打该号码' }, '是', '否'))) return
  dial(number)
}

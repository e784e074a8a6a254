import { dial, systemType } from '@/host/device'
import type { Page } from './page'

/** Dials a number. iPhones show their own confirmation; on other phones the app asks first. */
export async function apiCall(page: Page, number: string) {
  if (!number) return
  if (systemType === 'android' && (await page.confirm({ msg: '是否拨打该号码' }, '否', '是')) !== '是') return
  dial(number)
}

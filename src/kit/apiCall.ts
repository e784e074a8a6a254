import { dial, systemType } from '@/host/device'
import type { Page } from './page'

/** Dials a number. iPhones ask by themselves, all others are asked here. */
export async function apiCall(page: Page, number: string) {
  if (!number) return
  if (systemType === 'android' && (await page.confirm({ msg: '是否拨打该号码' }, '否', '是')) !== '是') return
  dial(number)
}
